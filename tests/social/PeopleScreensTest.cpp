#include "collection/abilities/AbilityData.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "social/Credits.h"
#include "social/PeekMgr.h"
#include "social/PlayerCenterDialogs.h"
#include "social/Rankings.h"
#include "support/GameTest.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

template <class T>
T& Shown()
{
    return *Object::FindAll<T>().front();
}

// ---- names

struct NameTest : PlayerTest
{
    NameTest() { OnMoreWanted().Add(&Sell); }
    ~NameTest() override { OnMoreWanted().Remove(&Sell); }
    static void Sell(const Price&, const std::string&) {}
    // Types a new name and presses the button; answers what is asked.
    std::vector<std::string> Rename(int gems)
    {
        Me().SetGemCurrency(gems);
        GameUI::OpenDialog("PlayerEditor", PlayerMgr::Instance());
        Run(1);
        EXPECT_TRUE(Type("inputName", "Berit"));
        EXPECT_TRUE(Press("btnUpdateName"));
        return voice.Boxes();
    }
};

TEST_F(NameTest, ARenameAsksForItsPriceOrForMoreGems)
{
    Configure({{"ChangePlayerNameCost", "50"}});
    Load({.name = "Ansa", .level = 3, .shouldSetNameCost = true});
    EXPECT_THAT(Rename(49), ElementsAre("RECHANGE_DESC"));
    ASSERT_TRUE(voice.Press("RECHANGE_DESC", false));
    EXPECT_THAT(Rename(50), ElementsAre("PLAYER/UPDATE_PLAYER_NAME_CONTENT"));
}

TEST_F(NameTest, DoneAlsoTakesTheTypedName)
{
    Configure({{"ChangePlayerNameCost", "50"}});
    Load({.name = "Ansa", .level = 3, .shouldSetNameCost = false});
    const auto isOpen = [] {
        Run(1);
        return GameUI::IsDialogOpened("PlayerEditor");
    };
    GameUI::OpenDialog("PlayerEditor", PlayerMgr::Instance());
    Run(1);
    EXPECT_THAT(Shown<GameDialogPlayerEditor>().nameCaption->GetText(), testing::HasSubstr("50")) << "while it is free";
    ASSERT_TRUE(Type("inputName", "Be"));
    ASSERT_TRUE(Press("btnEditorClose"));
    EXPECT_TRUE(isOpen()) << "the name is too short";
    Hear<MSG_PLAYER_SET_NAME_RSP>({.name = "Berit"});
    Run(1);
    EXPECT_THAT(Shown<GameDialogPlayerEditor>().nameCaption->GetText(), Not(testing::HasSubstr("50")));
    Me().SetGemCurrency(50);
    ASSERT_TRUE(Type("inputName", "Linnet"));
    ASSERT_TRUE(Press("btnEditorClose"));
    EXPECT_THAT(voice.Boxes(), ElementsAre("PLAYER/UPDATE_PLAYER_NAME_CONTENT"));
    ASSERT_TRUE(voice.Press("PLAYER/UPDATE_PLAYER_NAME_CONTENT", false));
    EXPECT_FALSE(isOpen());

    for (const bool getsGems : {true, false}) {
        Me().SetGemCurrency(49);
        GameUI::OpenDialog("PlayerEditor", PlayerMgr::Instance());
        Run(1);
        ASSERT_TRUE(Type("inputName", "Linnet"));
        ASSERT_TRUE(Press("btnEditorClose"));
        ASSERT_TRUE(voice.Press("RECHANGE_DESC", false));
        ASSERT_TRUE(isOpen());
        EXPECT_EQ(Shown<GameDialogPlayerEditor>().inputName->Value(), "Linnet");
        if (getsGems) Me().SetGemCurrency(50);
        ASSERT_TRUE(Press("btnEditorClose"));
        EXPECT_EQ(voice.Press("PLAYER/UPDATE_PLAYER_NAME_CONTENT", false), getsGems);
        EXPECT_FALSE(isOpen());
    }
}

TEST_F(NameTest, AFirstNameIsTidyAndLongEnough)
{
    static std::string s_confirmed;
    s_confirmed.clear();
    Show(UISetPlayerNameInfo{[](std::string_view name) { s_confirmed = name; }});
    Run(1);
    const struct
    {
        const char *typed, *held, *toast, *confirmed;
    } cases[] = {{"", "", "SET_PLAYER_NAME_INVALID_NAME", ""},
                 {"A b\tc", "Abc", "ERROR/NAME_MIN_LENGTH", ""},
                 {"[-]Be rit", "Berit", nullptr, "Berit"},
                 {"ABCDEFGHIJKLMNOPQ", "ABCDEFGHIJKLMNOP", nullptr, "ABCDEFGHIJKLMNOP"}};
    for (const auto& one : cases) {
        voice.toasts.clear();
        ASSERT_TRUE(Type("inputName", one.typed));
        EXPECT_EQ(Shown<GameDialogPlayerName>().inputName->Value(), one.held);
        ASSERT_TRUE(Press("buttonConfirm"));
        EXPECT_EQ(voice.toasts, one.toast ? std::vector<std::string>{one.toast} : std::vector<std::string>()) << one.typed;
        EXPECT_EQ(s_confirmed, one.confirmed);
    }
    EXPECT_TRUE(GameUI::IsDialogOpened("SetPlayerName")); // the server may still refuse
}

// ---- rankings

struct RankingTest : PlayerTest
{
    static std::vector<std::string> Names()
    {
        std::vector<std::string> names;
        for (const auto* row : Object::FindAll<UIPowerRankingListItem>()) names.push_back(row->playerName->GetText());
        std::ranges::sort(names);
        return names;
    }
    static void Know(const char* id, const char* name, const char* alliance = "")
    {
        Hear<MSG_ID_NAME_MAPPING_RSP>({.idnames = {{.userId = id, .userName = name, .level = 9, .allianceName = alliance}}});
        Frame();
    }
};

TEST_F(RankingTest, WhoHasNoNameYetKeepsHisRankAndGetsItLate)
{
    GameUI::SwitchScreen("PowerRank", false);
    Run(0.1);
    EXPECT_FALSE(Shown<UIRankingList>().updatingRoot->IsActive()); // what was refused isn't waited for
    Hear<MSG_PLAYER_RANK_RSP>({.rank = {{.maxTeamPower = 900, .userid = "a"},
                                        {.maxTeamPower = 800},
                                        {.mapping = IdNameMapping{.userId = "b"}, .maxTeamPower = 700}},
                               .type = PRT_POWER});
    Run(0.5);
    const PowerRankMgr::List& rows = PowerRankMgr::GetRankList(RankList::Power);
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0].index, 1);
    EXPECT_EQ(rows[1].index, 3);
    EXPECT_THAT(Names(), ElementsAre("", ""));
    Know("a", "Alva");
    EXPECT_THAT(Names(), ElementsAre("", "Alva"));
    Know("b", "[ff0000]Bo[-]");
    EXPECT_THAT(Names(), ElementsAre("Alva", "[ff0000]Bo[-]"));
    for (const auto* row : Object::FindAll<UIPowerRankingListItem>()) // shown unchanged, without markup
        EXPECT_EQ(row->playerName->Characters(), static_cast<int>(row->playerName->GetText().size()));
}

TEST_F(RankingTest, HisOwnLineStandsBelowTheListWhileItIsOutOfSight)
{
    GameUI::SwitchScreen("PowerRank", false);
    std::vector<PlayerRankData> rank;
    for (int place = 1; place <= 30; ++place)
        rank.push_back({.maxTeamPower = 900 - place,
                        .userid = place == 27 ? PlayerMgr::GetLocalPlayer()->UserId() : "p" + std::to_string(place)});
    Hear<MSG_PLAYER_RANK_RSP>({.rank = rank, .type = PRT_POWER});
    Run(0.5);
    const auto& list = Shown<UIRankingList>();
    const float room = list.rankListRoot->Frame().BaseClip().Height();
    EXPECT_TRUE(list.own->IsActive());
    EXPECT_EQ(list.own->rankValue->GetText(), "27");
    for (const auto& [row, isBelow] : {std::pair{22, false}, {0, true}, {29, false}, {0, true}}) {
        list.rankListRoot->ScrollTo(row);
        Run(1);
        EXPECT_EQ(list.own->IsActive(), isBelow) << row;
        EXPECT_EQ(list.rankListRoot->Frame().BaseClip().Height() > room, !isBelow) << "its place is the list's then";
    }
}

TEST_F(RankingTest, ACardIsAsHighAsItsRowsNeed)
{
    const auto hear = [](int count) {
        std::vector<PlayerRankData> rank;
        for (int place = 1; place <= count; ++place) rank.push_back({.userid = "p" + std::to_string(place)});
        Hear<MSG_PLAYER_RANK_RSP>({.rank = rank, .type = PRT_TOC});
        Run(0.5);
    };
    hear(2);
    GameUI::OpenDialog("RankingToc");
    Run(1);
    const Object& card = Shown<UICardOfList>().GetObject();
    const auto height = [&] { return card.Get<UIWidget>()->Height(); };
    const auto titleBelowEdge = [&] {
        return card.LocalPosition().y + height() / 2 - Shown<GameDialogRanking>().labelTitle->GetObject().LocalPosition().y;
    };
    const float low = height(), title = titleBelowEdge();
    EXPECT_LT(low, 600);
    hear(30);
    EXPECT_EQ(height(), 1044) << "as high as it may be";
    EXPECT_NEAR(titleBelowEdge(), title, 1);
    hear(2);
    EXPECT_EQ(height(), 1044) << "what is under the finger stays there";
    GameUI::CloseDialog("RankingToc");
    Run(1);
    GameUI::OpenDialog("RankingToc");
    Run(1);
    EXPECT_NEAR(height(), low, 1);
}

TEST_F(RankingTest, EachAnswerReplacesOnlyItsOwnLists)
{
    const auto dungeon = [](const char* user, const char* id) {
        return PlayerRankData{.rolRank = PlayerROLRankData{.id = id}, .userid = user};
    };
    Hear<MSG_PLAYER_RANK_RSP>({.rank = {{.userid = "a"}}, .type = PRT_TOC});
    Hear<MSG_PLAYER_RANK_RSP>(
        {.rank = {dungeon("a", "goblins"), dungeon("b", "armored"), dungeon("x", "Goblins"), dungeon("c", "goblins")},
         .type = PRT_ROL});
    const auto ranks = [](RankList list) {
        std::string text;
        for (const auto& row : PowerRankMgr::GetRankList(list)) text += row.playerId + std::to_string(row.index) + " ";
        return text;
    };
    EXPECT_EQ(ranks(RankList::Goblins), "a1 c2 ");
    EXPECT_EQ(ranks(RankList::Armored), "b1 ");
    EXPECT_EQ(ranks(RankList::Toc), "a1 ");
    Hear<MSG_PLAYER_RANK_RSP>({.type = PRT_ROL});
    EXPECT_EQ(ranks(RankList::Goblins), "");

    Hear<MSG_PLAYER_RANK_RSP>({.rank = {{.alliancewartotalscore = 9, .alliancewardefensescore = 1, .userid = "a"},
                                        {.alliancewartotalscore = 5, .alliancewardefensescore = 3, .userid = "b"}},
                               .type = PRT_AW});
    const auto byDefence = PowerRankMgr::GetAllianceWarRankList(AllianceWarSort::DefenseScore);
    EXPECT_EQ(byDefence.front().playerId, "b");
    EXPECT_EQ(byDefence.front().index, 1);
    EXPECT_EQ(ranks(RankList::AllianceWar), "a1 b2 ");
}

// ---- another player

TEST_F(RankingTest, WhoIsInNoAllianceSharesNone)
{
    const struct
    {
        const char *mine, *his;
        bool isSame;
    } cases[] = {{"", "", false}, {"Owls", "", false}, {"", "Owls", false}, {"Owls", "Larks", false}, {"Owls", "Owls", true}};
    for (const auto& one : cases) {
        Me().SetAllianceName(one.mine);
        Know("b", "Berit", one.his);
        EXPECT_EQ(PeekMgr::GetInSameAlliance("b"), one.isSame) << one.mine << " " << one.his;
    }
    Me().SetAllianceName("");
    EXPECT_FALSE(PeekMgr::GetInSameAlliance("nobody knows him"));
}

TEST_F(RankingTest, AnotherPlayersHeroesStandInOrderAndMayKeepTheirStats)
{
    PeekMgr::Peek("b", "[b]Berit", "Level 9");
    auto& dialog = Shown<GameDialogPlayerPeek>();
    EXPECT_EQ(dialog.labelUserName->Characters(), 8);
    const auto hero = [](const char* id, HeroState state, int power) {
        return MemHero{
            .id = id, .level = 5, .colorRank = 1, .star = 2, .abilityLevels = {1, 3, 2}, .state = state, .power = power};
    };
    const std::vector<MemHero> heroes{hero("HC001", HERO_STATE_STATUE, 900), hero("HC002", HERO_STATE_READY, 500),
                                      hero("nobody", HERO_STATE_READY, 999), hero("HC003", HERO_STATE_READY, 600)};
    dialog.Show(heroes, true);
    std::vector<std::string> order;
    for (const UIHeroSelectInfo& row : dialog.selectItemListView->Records()) order.push_back(row.id);
    EXPECT_THAT(order, ElementsAre("HC003", "HC002", "HC001"));
    EXPECT_EQ(dialog.labelHeroName->GetText(), "Tilo");
    EXPECT_EQ(dialog.abilityPanel->Count(), 2u); // slot 0 is never shown
    EXPECT_FALSE(dialog.tabStats->GetObject().IsActiveSelf());
    dialog.Show(heroes, false);
    EXPECT_TRUE(dialog.tabStats->GetObject().IsActiveSelf());
}

// ---- credits

TEST_F(PlayerTest, TheCreditsStandBelowEachOther)
{
    Object& object = Object::Make("credits", &root->GetObject());
    object.SetActive(false);
    auto& roll = object.Add<CreditMoveAuto>();
    roll.grid = Object::Make("grid", &object).Add<UIWidget>();
    const int height = roll.CreateCreditItems(
        {{.itemTitle = "A", .isBegin = true}, {.itemTitle = "B", .itemTeam = "C", .isNormal = true}, {}});
    std::vector<Object*> lines = roll.grid->GetObject().Children();
    ASSERT_EQ(lines.size(), 3u);
    const float first = lines[0]->Get<UICreditItem>()->GetHeight(), second = lines[1]->Get<UICreditItem>()->GetHeight();
    EXPECT_FLOAT_EQ(lines[1]->LocalPosition().y, -first - 20);
    EXPECT_FLOAT_EQ(lines[2]->LocalPosition().y, -first - second - 40);
    EXPECT_EQ(height, static_cast<int>(first + second + 20 + 60)); // the empty line has only its margin
}

// ---- by taps

struct SocialGameTest : GameTest
{};

TEST_F(SocialGameTest, FromTheCityToThePlayersPageAndToTheHeroesOfOthers)
{
    static std::string s_asked;
    s_asked.clear();
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Press("buttonTopRightMenu"));
    ASSERT_TRUE(Press("Settings"));
    ASSERT_TRUE(Reach("PlayerCenter"));
    ASSERT_TRUE(Press("btnEdit"));
    ASSERT_TRUE(Wait("the dialog", [] { return GameUI::IsDialogOpened("PlayerEditor") && GameUI::IsIdle(); }));
    ASSERT_TRUE(Type("inputName", "Berit"));
    ASSERT_TRUE(Press("btnUpdateName")); // the first change is free
    ASSERT_TRUE(Wait("the new name", [] { return PlayerMgr::LocalPlayerName() == "Berit"; }));
    ASSERT_TRUE(Press("btnEditorClose"));
    ASSERT_TRUE(Press("btnBack"));
    ASSERT_TRUE(Reach("Manor"));

    ASSERT_TRUE(Press("PowerRank"));
    ASSERT_TRUE(Reach("PowerRank"));
    ASSERT_TRUE(Wait("twenty others", [] { return PowerRankMgr::GetRankList(RankList::Power).size() == 21; }));
    ASSERT_TRUE(Press("UIPowerRankingListItem"));
    ASSERT_TRUE(Press("buttonInspect"));
    ASSERT_TRUE(Wait("his heroes", [] {
        return GameUI::IsDialogOpened("PlayerPeek") && Shown<GameDialogPlayerPeek>().selectItemListView->Count() == 6;
    }));
    Shown<GameDialogPlayerPeek>().abilityPanel->Cell(0)->Tell(OnClick_);
    EXPECT_TRUE(Shown<GameDialogPlayerPeek>().abilityWindow->IsActive()); // the player's abilities are visible
    Shown<GameDialogPlayerPeek>().abilityWindow->buttonClose->Tell(OnClick_);
    ASSERT_TRUE(Press("tabStats"));
    EXPECT_TRUE(Wait("his stats", [] { return Shown<GameDialogPlayerPeek>().statsMore->Cell(0) != nullptr; }));
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Press("btnClose"));
    ASSERT_TRUE(Reach("Manor"));
}

TEST_F(SocialGameTest, ThePortraitsAreThoseOfTroopsHeroesLearntAbilitiesAndOwnSkins)
{
    ASSERT_TRUE(EnterCity());
    HeroMgr& heroes = Me().Get<HeroMgr>();
    Hero harl = *heroes.Find("HC001");
    harl.info.abilityLevels = {1, 1, 0, -1, -1};
    heroes.UpdateHero(harl);
    const auto canChoose = [](const std::string& icon) { return Contains(PlayerMgr::GetSelectIconList(), icon); };
    EXPECT_TRUE(canChoose("portrait_pikeman"));
    EXPECT_TRUE(canChoose("portrait_harl"));
    EXPECT_FALSE(canChoose("portrait_borek")) << "another hero";
    EXPECT_TRUE(canChoose(AbilityData::GetAbilityData("DoorSlam").Icon));
    EXPECT_FALSE(canChoose(AbilityData::GetAbilityData("StandBehindMe").Icon)) << "not learnt yet";
    EXPECT_FALSE(canChoose("portrait_harlgold"));
    Me().ModItem("Skin_HarlGold", 1);
    EXPECT_TRUE(canChoose("portrait_harlgold"));
}

} // namespace
} // namespace kelmor
