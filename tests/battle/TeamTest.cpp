#include "battle/Battle.h"
#include "battle/NextFight.h"
#include "battle/flow/CombatMgr.h"
#include "battle/team/FortressEditTeam.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "core/BattleProgressContextLock.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "support/PlayerTest.h"
#include "tests/alliance/Ally.h"
#include "tests/battle/FieldTest.h"

namespace kelmor
{
namespace
{
using testing::SizeIs;

constexpr std::array kSeven{"HC001", "HC002", "HC003", "HC004", "HC005", "HC006", "HC007"};

MsgPlayerDataRsp WithHeroes(std::span<const char* const> ids)
{
    MsgPlayerDataRsp data;
    int power = 1000;
    for (const char* id : ids)
        data.heroInfo.push_back({.heroInfo = MemHero{.id = id,
                                                     .level = 1,
                                                     .colorRank = 1,
                                                     .star = 1,
                                                     .abilityLevels = {1, 1, -1, -1, -1},
                                                     .state = HERO_STATE_READY,
                                                     .power = power -= 10}});
    return data;
}

// ---- the rules

struct TeamTest : PlayerTest
{
    TeamTest()
    {
        HeroMgr::LoadFromDesignSheets();
        Load(WithHeroes(kSeven));
    }
    BattleEditTeamBasicSnapshot Make(std::vector<TeamHeroInfo> heroes = {}) const
    {
        return BattleEditTeamBasicSnapshot({.mode = BATTLE_MODE_CAMPAIGN, .team = BattleTeam_Campaign}, {.heroes = heroes});
    }
};

TEST_F(TeamTest, FiveGoAndTheSixthStays)
{
    auto team = Make();
    for (const char* id : {"HC001", "HC002", "HC003", "HC004", "HC005"}) EXPECT_TRUE(team.HeroSelected(id));
    EXPECT_FALSE(team.HeroSelected("HC006"));
    EXPECT_TRUE(team.HeroSelected("HC002")) << "a second tap takes him out";
    EXPECT_TRUE(team.HeroSelected("HC006"));
    EXPECT_THAT(team.HeroIdList(), ElementsAre("HC001", "HC003", "HC004", "HC005", "HC006"));
    EXPECT_TRUE(team.SwapHero("HC006", "HC001"));
    EXPECT_TRUE(team.SwapHero("HC004", ""));
    EXPECT_THAT(team.HeroIdList(), ElementsAre("HC006", "HC003", "HC005", "HC001"));
    EXPECT_EQ(team.Power(), 940 + 970 + 950 + 990);
}

TEST_F(TeamTest, WhoIsGoneTakesNobodyAlong)
{
    auto team = Make({{.HeroId = "HC001"}, {.HeroId = "HC099"}, {.HeroId = "HC002"}});
    EXPECT_THAT(team.HeroIdList(), ElementsAre("HC001", "HC002"));
    PlayerMgr::Instance().InitPresetTeam({{.heroes = {"HC003", "HC099", "HC004"}, .index = 1}});
    EXPECT_THAT(team.GetTeamList(), SizeIs(5));
    EXPECT_THAT(team.GetTeamList().at(1).teamList, SizeIs(2));
    EXPECT_TRUE(team.GetFilteredTeam(1));
    EXPECT_THAT(team.HeroIdList(), ElementsAre("HC003", "HC004"));
    PlayerMgr::Instance().InitPresetTeam({{.heroes = {"HC004", "HC003"}, .index = 1}, {.heroes = {"HC001"}, .index = 2}});
    EXPECT_FALSE(team.WouldReplacePreset(0)) << "nothing is saved there";
    EXPECT_FALSE(team.WouldReplacePreset(1)) << "the same heroes";
    EXPECT_TRUE(team.WouldReplacePreset(2));
    Me().Get<HeroMgr>().RemoveHero("HC003");
    EXPECT_THAT(team.GetSelectedHeros(), SizeIs(1));
    EXPECT_THAT(team.HeroIdList(), ElementsAre("HC004"));
}

// At a boss with several tries, heroes who have fought stay away.
TEST_F(TeamTest, ASavedTeamThatHasFoughtChangesNothing)
{
    BattleEditTeamBasicSnapshot team({.mode = BATTLE_MODE_CAMPAIGN,
                                      .mayFight = [](UnitKind, std::string_view id) { return id != "HC003" && id != "HC004"; }},
                                     {.heroes = {{.HeroId = "HC001"}}});
    PlayerMgr::Instance().InitPresetTeam(
        {{.heroes = {"HC003", "HC004"}, .index = 0}, {.heroes = {"HC004", "HC002"}, .index = 1}});
    const UITeamListItemBaseInfo saved = team.GetTeamList().front();
    for (const UIBattlePlayerHeroInfo& card : saved.teamList) EXPECT_EQ(card.status, HeroItemStatus::Invalid);
    EXPECT_FALSE(team.GetFilteredTeam(0));
    EXPECT_THAT(team.HeroIdList(), ElementsAre("HC001"));
    EXPECT_THAT(voice.toasts, ElementsAre("EDITTEAM/BARRED"));
    EXPECT_TRUE(team.GetFilteredTeam(1));
    EXPECT_THAT(team.HeroIdList(), ElementsAre("HC002"));
}

TEST_F(TeamTest, WithoutTheSoldiersOfASavedTeamNoOthersLeadIt)
{
    MsgPlayerDataRsp data = WithHeroes(kSeven);
    for (const char* troop : {"1", "2"}) data.troops.push_back({.type = "Lancers", .index = troop, .unlock = true});
    Load(std::move(data));
    PlayerMgr::Instance().InitPresetTeam({{.heroes = {"HC003"}, .troopType = "1", .index = 0}});
    const BattlePlan plan{.mode = BATTLE_MODE_CITY_SIEGE,
                          .team = BattleTeam_Siege,
                          .mayFight = [](UnitKind, std::string_view id) { return id != "1"; }};
    BattleEditTeamBasicSnapshot team(plan);
    ASSERT_TRUE(team.DeployTroop("2"));
    ASSERT_TRUE(team.GetFilteredTeam(0));
    EXPECT_EQ(team.DeployTroopId(), "");
    EXPECT_EQ(BattleEditTeamBasicSnapshot(plan).DeployTroopId(), "") << "nor when the page is opened again";
}

TEST_F(TeamTest, WhoNeverFoughtThereBeginsWithTheCampaignsTeam)
{
    HeroMgr& heroes = Me().Get<HeroMgr>();
    heroes.UpdateBattleTeams(BattleTeam_Campaign, {.heroes = {{.HeroId = "HC001"}, {.HeroId = "HC002"}}});
    const auto team =
        BattleEditTeamBasicSnapshot::Make({.mode = BATTLE_MODE_RANDOM_CHALLENGE, .team = BattleTeam_RandomChallenge});
    EXPECT_THAT(team->HeroIdList(), ElementsAre("HC001", "HC002"));
}

TEST_F(TeamTest, AChosenTeamAndAwakeningWaitForTheFight)
{
    const BattlePlan boss{.mode = BATTLE_MODE_TEN_HERO, .team = BattleTeam_TenHero, .secondary = "FURNACE", .slots = 10};
    const auto choose = [&](std::initializer_list<const char*> heroes) {
        BattleEditTeamBasicSnapshot team(boss);
        for (const char* hero : heroes) team.HeroSelected(hero);
    };
    const auto idsFor = [](const BattlePlan& plan) { return BattleEditTeamBasicSnapshot(plan).HeroIdList(); };
    choose({"HC003", "HC001", "HC006"});
    EXPECT_THAT(idsFor(boss), ElementsAre("HC003", "HC001", "HC006"));
    choose({});
    EXPECT_THAT(idsFor(boss), ElementsAre("HC003", "HC001", "HC006")) << "a look changes nothing";
    BattlePlan other = boss;
    other.slots = 2;
    EXPECT_THAT(idsFor(other), ElementsAre("HC003", "HC001"));
    EXPECT_THAT(idsFor(boss), ElementsAre("HC003", "HC001", "HC006")) << "nor does a look at a place with less room";
    choose({"HC001"});
    EXPECT_THAT(idsFor(boss), ElementsAre("HC003", "HC006"));
    other = boss;
    other.secondary = "GLASS";
    EXPECT_THAT(idsFor(other), IsEmpty());
    other = boss;
    other.mayFight = [](UnitKind, std::string_view id) { return id != "HC003"; };
    EXPECT_THAT(idsFor(other), ElementsAre("HC006"));

    const auto awakened = [](BattleMode mode, const char* selected) {
        MemHero hero{.id = "HC001", .awakening = AwakeningData{.awakenings = {"ICE", "FLAME"}, .selected = selected}};
        NextFight::Awaken(mode, hero);
        return std::string(hero.awakening->selected);
    };
    const auto awaken = [] {
        const MemHero hero{.id = "HC001", .awakening = AwakeningData{.awakenings = {"ICE", "FLAME"}, .selected = "ICE"}};
        NextFight::KeepAwakening(BATTLE_MODE_TEN_HERO, hero, "FLAME");
    };
    awaken();
    EXPECT_EQ(awakened(BATTLE_MODE_TEN_HERO, "ICE"), "FLAME");
    EXPECT_EQ(awakened(BATTLE_MODE_CAMPAIGN, "ICE"), "ICE");
    EXPECT_EQ(awakened(BATTLE_MODE_TEN_HERO, "ICE"), "ICE") << "the player has been in another mode";
    awaken();
    EXPECT_EQ(awakened(BATTLE_MODE_TEN_HERO, "SUN"), "SUN") << "selected on the hero's page since";
    awaken();
    Battle begun;
    begun.plan = std::make_shared<const BattlePlan>(boss);
    NextFight::Begins(begun);
    EXPECT_EQ(awakened(BATTLE_MODE_TEN_HERO, "ICE"), "ICE");
    EXPECT_THAT(idsFor(boss), IsEmpty());
}

TEST_F(TeamTest, EveryTeamHearsEveryAnswer)
{
    auto one = Make(), other = Make();
    static std::vector<std::string> s_heard;
    s_heard.clear();
    for (BattleEditTeamBasicSnapshot* team : {&one, &other}) {
        team->onSavePresetTeamUpdate.Add(
            [](const PresetTeam& preset) { s_heard.push_back("saved " + std::string(preset.name)); });
        team->onUnlockPresetTeamUpdate.Add([](const int& count) { s_heard.push_back("places " + std::to_string(count)); });
        team->onHeroListUpdate.Add([] { s_heard.emplace_back("allies"); });
    }
    Hear<MSG_SAVE_PRESET_TEAM_RSP>({.presetTeam = PresetTeam{.index = 0, .name = "Van"}});
    Hear<MSG_UNLCOK_TEAM_PRESET_RSP>({.totalIndex = 7});
    Hear<MSG_ALLIANCE_GUARDIANS_HIREABLE_RSP>({});
    EXPECT_THAT(s_heard, ElementsAre("saved Van", "saved Van", "places 7", "places 7", "allies", "allies"));
    EXPECT_THAT(one.GetTeamList(), SizeIs(10)) << "no more than there may be";
}

TEST_F(TeamTest, OneAllyAtMostComesAlongAndNoBetterThanThePlayer)
{
    Me().SetLevel(12);
    const auto ally = [](const char* id) {
        return AllianceGuardianInfo{.hero = HeroInfo{.id = id, .level = 40, .colorRank = 1, .star = 2, .power = 9000}};
    };
    Hear<MSG_ALLIANCE_GUARDIANS_HIREABLE_RSP>({.guardians = {ally("HC008@17"), ally("HC009@18")}});
    auto team = Make();
    EXPECT_TRUE(team.HeroSelected("HC008@17"));
    EXPECT_FALSE(team.HeroSelected("HC009@18"));
    EXPECT_EQ(team.GetGuardianHeros().front().level, 40);
    EXPECT_EQ(team.GetSelectedHeros().front().level, 12);
    EXPECT_LT(team.GetSelectedHeros().front().power, 9000) << "nor is the power that of the owner's level";
    EXPECT_FALSE(team.SendSavePresetTeamReq(0, "", "")) << "an ally alone isn't a team to save";
    const BattleEditTeamBasicSnapshot later({.mayFight = [](UnitKind, std::string_view id) { return id != "HC008@17"; }});
    EXPECT_EQ(later.GetGuardianHeros().front().status, HeroItemStatus::Invalid) << "this hero has fought there already";
    Hear<MSG_ALLIANCE_GUARDIANS_HIREABLE_RSP>({});
    EXPECT_THAT(team.GetSelectedHeros(), IsEmpty()) << "he has gone home";
}

// ---- the screen

struct TeamScreenTest : GameTest
{
    void Open(std::span<const char* const> heroes)
    {
        settings["TeamPresetMaxCount"] = "10";
        server.With("player", [&](practice::Player& player) {
            player.Change<MSG_PLAYER_DATA_RSP>().heroInfo = WithHeroes(heroes).heroInfo;
            player.Change<MSG_PLAYER_DATA_RSP>().battleTeam.clear();
            for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo)
                if (hero.heroInfo->id == "HC003") hero.heroInfo.Make().commander = CommanderData{.teamCmdId = "Banner"};
        });
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(Press("buttonBattle"));
        ASSERT_TRUE(Reach("Campaign"));
        ASSERT_TRUE(Press("Fight"));
        ASSERT_TRUE(Reach("BattlePveEditTeam"));
        screen = Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>();
        Run(0.5);
    }
    std::vector<std::string> Team() const { return screen->GetProvider()->HeroIdList(); }
    // A point on the card, in pixels.
    static Vec2 PlaceOf(const UIWidget& card)
    {
        const UIRoot* root = UIRoot::Above(card.GetObject());
        return root->ToScreen(UIView::VisibleBox(card).Center());
    }
    void TapCard(int place) const { Tap(PlaceOf(*screen->grideReserveHeros->Cell(place))); }
    Vec2 Place(int slot) const { return PlaceOf(*screen->grideSelected->Cell(slot)); }
    Ref<GameScreenBasicEditTeam> screen;
};

TEST_F(TeamScreenTest, TapsAndDragsMakeATeamAndOneRequestSendsIt)
{
    server.With("player", [](practice::Player& player) { SitDown(player); });
    server.Next({.on = "MSG_ALLIANCE_GUARDIANS_HIREABLE_REQ", .delay = 2});
    const ConnectingWatch connecting;
    Open(kSeven);
    EXPECT_FALSE(screen->tabGuardian->GetObject().IsActive());
    EXPECT_THAT(Team(), SizeIs(5)) << "the strongest stand there already";
    while (!Team().empty()) Tap(Place(0));
    for (int card = 0; card < 6; ++card) TapCard(card);
    Input::Press(0, Place(0));
    Input::Move(0, Place(2));
    Frame();
    Input::Clear(); // the window loses the focus
    Frame();
    EXPECT_THAT(Team(), ElementsAre("HC001", "HC002", "HC003", "HC004", "HC005"));
    for (const auto& [finger, from, to] : {std::tuple(0, 0, 2), {1, 4, 3}}) {
        Input::Press(finger, Place(from));
        Input::Move(finger, Place(to));
        Frame();
    }
    Input::Release(1);
    Frame();
    EXPECT_THAT(Team(), ElementsAre("HC001", "HC002", "HC003", "HC004", "HC005")) << "the other thumb drops nobody";
    Input::Release(0);
    Frame();
    EXPECT_THAT(Team(), ElementsAre("HC003", "HC002", "HC001", "HC004", "HC005"));
    Swipe(Place(1), Place(1) - Vec2(0, 500));
    EXPECT_TRUE(Wait("the allies' heroes", [&] { return screen->tabGuardian->GetObject().IsActive(); }));
    EXPECT_FALSE(connecting.wasShown) << "the player waited for them";
    EXPECT_THAT(Team(), ElementsAre("HC003", "HC001", "HC004", "HC005"));
    ASSERT_TRUE(Press("btnFight"));
    screen->btnFight->Tell(OnClick_); // before its answer
    ASSERT_TRUE(Reach("CombatDeploy"));
    EXPECT_EQ(server.Count(MSG_COMBAT_INIT_REQ), 1);
    server.With("player", [](practice::Player& player) {
        const MsgCombatInitRsp& battle = player.Get<MSG_COMBAT_INIT_RSP>(); // says again what it was asked
        EXPECT_EQ(battle.campaignName, "C1_E1_Normal");
        EXPECT_EQ(battle.playerCmdHeroId, "HC003") << "the only one who can lead";
    });
}

TEST_F(TeamScreenTest, ATeamIsSavedNamedAndUsedAgain)
{
    Open(kSeven);
    ASSERT_TRUE(Press("tabPreset"));
    ASSERT_TRUE(Press("btnSave"));
    const auto& saved = PlayerMgr::Instance().presetTeam;
    ASSERT_TRUE(Wait("the saved team", [&] { return !saved.empty(); }));
    ASSERT_TRUE(Press("btnEdit"));
    Run(0.5);
    ASSERT_TRUE(Type("input", "Van guard"));
    EXPECT_EQ(saved.at(0).name, "") << "the server hasn't agreed yet";
    ASSERT_TRUE(Press("btnOK"));
    ASSERT_TRUE(Wait("its name", [&] { return saved.at(0).name == "Vanguard"; }));
    Run(0.5); // the dialog fades
    EXPECT_TRUE(Object::Find("teamRoot")->Get<UIScrollView>()->Fits()) << "a swipe over its heroes scrolls the teams";
    Tap(Place(0));
    EXPECT_THAT(Team(), SizeIs(4));
    ASSERT_TRUE(Press("tabPreset"));
    ASSERT_TRUE(Press("btnLoad"));
    EXPECT_THAT(Team(), SizeIs(5));
}

// ---- soldiers

struct SoldiersTest : FieldTest
{
    void Begin()
    {
        server.With("player", [](practice::Player& player) {
            MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
            for (TroopInfo& troop : data.troops) troop.unlock = true;
            data.heroInfo.at(0).heroInfo.Make().troopId = 1; // Pikemen
        });
        ASSERT_TRUE(EnterCity());
    }
    static GameScreenBasicEditTeam& Screen() { return *Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>(); }
    void Choose(const char* troop) // by a tap
    {
        ASSERT_TRUE(Press("tabTroops"));
        const auto& cards = Screen().troopRoot->Records();
        const auto card = std::ranges::find(cards, troop, &UIAuxiliaryItemBaseInfo::type);
        ASSERT_NE(card, cards.end());
        Screen().troopRoot->Cell(static_cast<int>(card - cards.begin()))->GetObject().Tell(OnClick_);
        Run(0.5);
    }
    static std::set<std::string> Led(const std::vector<BattleHero>& heroes)
    {
        std::set<std::string> kinds;
        for (const BattleHero& hero : heroes) kinds.emplace(hero.troopOverrideData);
        return kinds;
    }
};

TEST_F(SoldiersTest, ATeamLeadsWhomItHasChosenAlsoWhenItIsWatchedAgain)
{
    Begin();
    ASSERT_TRUE(TakeSteps({{"buttonBattle", "Campaign"}, {"CampaignFight", "BattlePveEditTeam"}}));
    Choose("Ironbeards");
    ASSERT_TRUE(Press("tabPreset"));
    ASSERT_TRUE(Press("btnSave"));
    ASSERT_TRUE(Wait("the saved team", [] { return !PlayerMgr::Instance().presetTeam.empty(); }));
    const auto* saved = Screen().presetRoot->Cell(0)->GetObject().Get<UITeamItem>();
    EXPECT_TRUE(Wait("their card", [&] { return saved->troop->GetObject().IsActive() && !saved->troop->IsEmpty(); }));
    Choose("Ironbeards"); // once more: each hero leads the usual soldiers again
    EXPECT_EQ(Screen().GetProvider()->DeployTroopId(), "");
    ASSERT_TRUE(Press("tabPreset"));
    ASSERT_TRUE(Press("btnLoad"));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    const Battle& battle = Battle::Current();
    EXPECT_EQ(Led(battle.playerHeroes), std::set<std::string>{"Ironbeards"});
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport" && GameUI::IsIdle(); }, 130));
    CombatMgr::Instance().RequestCombatReplay(battle.id, RM_InstantReplay);
    ASSERT_TRUE(Wait("the replay", [&] { return battle.isReplay; }));
    EXPECT_EQ(Led(battle.playerHeroes), std::set<std::string>{"Ironbeards"});
}

TEST_F(SoldiersTest, WhoDefendsLeadsThemToo)
{
    Begin();
    ASSERT_TRUE(SwitchIn(ContextNodeType::DefendDeploy));
    ASSERT_TRUE(Reach("BattleFortressEditTeam"));
    ASSERT_TRUE(Screen().GetProvider()->HeroSelected("HC001"));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("DefenderDeploy"));
    const Battle& battle = Battle::Current();
    EXPECT_EQ(Led(battle.playerHeroes), std::set<std::string>{"Pikemen"}) << "his own";
    ASSERT_TRUE(Press("DefendDeployEditTeam"));
    ASSERT_TRUE(Reach("BattleFortressEditTeam"));
    Choose("Lancers");
    ASSERT_TRUE(TakeSteps(
        {{"EditTeamConfirm", "DefenderDeploy"}, {"CombatTest", "BattleTestPvpEditTeam"}, {"EditTeamConfirm", "CombatDeploy"}}));
    EXPECT_EQ(Led(battle.enemyHeroes), std::set<std::string>{"Lancers"});
    EXPECT_GT(PowerOfDefence(), 0) << "of those who are tried, although nothing has been saved";
}

} // namespace
} // namespace kelmor
