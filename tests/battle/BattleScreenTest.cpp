#include "battle/Battle.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/CreateArmy.h"
#include "battle/ui/CombatArmyHUD.h"
#include "battle/ui/GameScreenCombatNew.h"
#include "battle/ui/UICastTitle.h"
#include "collection/heroes/HeroRows.h"
#include "collection/units/UnitTips.h"
#include "core/GameCore.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Geometry.h"
#include "engine/Guard.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

using BattleWidgetTest = EngineTest;

TEST_F(BattleWidgetTest, AGreatLossIsSeenForAMomentASmallOneIsNot)
{
    auto& bar = Object::Make("bar").Add<UIHPBar>();
    EXPECT_TRUE(bar.SetHP(1000, 1000));
    EXPECT_FALSE(bar.SetHP(1000, 1000));
    bar.SetHP(950, 1000);
    EXPECT_FLOAT_EQ(bar.Trailing(), 0.95f);
    bar.SetHP(600, 1000);
    Run(0.1);
    EXPECT_FLOAT_EQ(bar.Trailing(), 0.95f);
    bar.SetHP(590, 1000); // the animation continues meanwhile
    Run(1.3);
    EXPECT_FLOAT_EQ(bar.Trailing(), 0.59f);
    bar.SetHP(0, 0);
    Run(2);
    EXPECT_FLOAT_EQ(bar.Trailing(), 0);
}

TEST_F(BattleWidgetTest, MarksStandForRoundNumbers)
{
    for (const auto& [largest, unit] : {std::pair{0, 1}, {1000, 100}, {1001, 200}, {2001, 500}, {2'000'000'000, 200'000'000}})
        EXPECT_EQ(UIHPBar::UnitHP(largest), unit) << largest;
}

TEST_F(BattleWidgetTest, ABossHasAsManyLayersAsHeIsFullInPerCent)
{
    struct
    {
        int current, max, layers, number, left, size;
    } const cases[]{{10000, 10000, 100, 100, 100, 100},
                    {5050, 10000, 100, 51, 50, 100},
                    {5000, 10000, 100, 50, 100, 100},
                    {50, 10000, 100, 1, 50, 100},
                    {0, 10000, 100, 0, 0, 1},
                    {-7, 10000, 100, 0, 0, 1},
                    {20, 50, 100, 40, 1, 1}, // fewer hit points than layers
                    {2'000'000'000, 2'000'000'000, 10000, 10000, 200'000, 200'000}};
    for (const auto& one : cases) {
        const auto segment = CombatArmyHUD::SegmentOf(one.current, one.max, one.layers);
        EXPECT_EQ(segment.number, one.number) << one.current;
        EXPECT_EQ(segment.left, one.left) << one.current;
        EXPECT_EQ(segment.size, one.size) << one.current;
    }
}

TEST_F(BattleWidgetTest, BuffsOfOneKindShareAnIconAndWhatHelpsComesFirst)
{
    const UICombatBuffInfo harm{.buffStat = ABU_Stun, .isDebuff = true, .time = 1}, long_{.buffStat = ABU_Speed, .time = 8},
        short_{.buffStat = ABU_PhysDef, .id = 3, .time = 5}, again{.buffStat = ABU_PhysDef, .id = 4, .time = 6};
    const auto stacks = UICombatBuffHUD::StacksOf({&harm, &long_, &short_, &again});
    ASSERT_EQ(stacks.size(), 3);
    EXPECT_EQ(stacks[0].buff, &again);
    EXPECT_EQ(stacks[0].count, 2);
    EXPECT_EQ(stacks[1].buff, &long_);
    EXPECT_EQ(stacks[2].buff, &harm);
}

TEST_F(BattleWidgetTest, EnergyStaysWithinItsCells)
{
    auto& grid = Object::Make("grid").Add<UIEnergyGrid>();
    grid.SetTotal(80);
    EXPECT_EQ(grid.Total(), 50);
    grid.SetCurrent(25);
    for (const auto& [cell, share] : {std::pair{0, 1.0f}, {1, 1.0f}, {2, 0.5f}, {3, 0.0f}, {4, 0.0f}})
        EXPECT_EQ(grid.Filled(cell), share) << cell;
    grid.SetTotal(20);
    grid.SetCurrent(35);
    EXPECT_EQ(grid.Current(), 20);
    grid.SetCurrent(-3);
    EXPECT_EQ(grid.Current(), 0);
}

// Maren is behind another army and can always use her ability.
struct BattleScreenTest : PlayerTest
{
    BattleScreenTest()
    {
        Configure({{"MaxPlayerEnergy", "50"}});
        Battle::Enter().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
        CombatTimebase::Instance();
        EnergyMgr::ResetBoth();
        Place("HC001", TEAM_ENEMY);
        hero = &Place("HC002", TEAM_FRIEND);
        CombatObjMgr::onNews().Add(
            [](const CombatNews& news) { s_casts += news.what == CombatNews::Ability && news.ability == s_ability; });
        s_ability = hero->ActiveAbility().Data().Name;
        s_casts = 0;
    }
    static Army& Place(const char* id, Team team)
    {
        return *CreateArmy(
            {.hero = MakeHero(NewHero(id, 1)), .id = CommandRunner::CreateHeroId(team), .team = team, .isSeen = false});
    }
    GameScreenCombatNew& Open()
    {
        GameUI::SwitchScreen("CombatNew", false, CombatMgr::Instance());
        Frame();
        Frame();
        return *root->GetObject().GetBelow<GameScreenCombatNew>();
    }
    // Lets a camera see the bars over the armies.
    void ShowBars(const Vec3& eye, const Vec3& direction)
    {
        Object::Make("hud", &root->GetObject()).Add<UIHudRoot>();
        Object& camera = Object::Make("camera");
        camera.SetTag("MainCamera");
        camera.SetPosition(eye);
        camera.SetRotation(LookAlong(direction));
        camera.Add<Camera>();
    }
    Army* hero;
    inline static std::string s_ability;
    inline static int s_casts = 0;
};

TEST_F(BattleScreenTest, ATapOnAReadyHeroFiresOnceAndWhoHasFallenStaysPale)
{
    const GameScreenCombatNew& screen = Open();
    UICombatCommanderBarItem* card = screen.commanderBarPlayer->GetCommanderItem(hero->ICO_Id);
    ASSERT_TRUE(card);
    using State = UICombatCommanderBarItem::State;
    EXPECT_NE(card->GetState(), State::Ready);
    EnergyMgr::Of(TEAM_FRIEND).AddEnergy(50);
    for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
    ASSERT_TRUE(Wait("a ready hero", [&] { return card->GetState() == State::Ready; }, 40));
    card->button->GetObject().Tell(OnClick_);
    card->button->GetObject().Tell(OnClick_);
    Run(4);
    EXPECT_EQ(s_casts, 1);
    Post::Die(hero->ICO_Id);
    Run(0.2);
    EXPECT_EQ(card->GetState(), State::Death);
    EXPECT_FALSE(card->button->IsClickable());
}

TEST_F(BattleScreenTest, EachTouchOfAThumbOnAReadyHeroCasts)
{
    const GameScreenCombatNew& screen = Open();
    const UICombatCommanderBarItem& card = *screen.commanderBarPlayer->GetCommanderItem(hero->ICO_Id);
    EnergyMgr::Of(TEAM_FRIEND).AddEnergy(50);
    for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
    ASSERT_TRUE(Wait("a ready hero", [&] { return card.GetState() == UICombatCommanderBarItem::State::Ready; }, 40));
    static int s_taps;
    s_taps = 0;
    card.button->TakeClicks(); // the hero stays ready
    card.button->AddClick({[] { ++s_taps; }});
    const auto shown = std::ranges::find(UIView::All(), card.button.Get(), &UIView::Shown::widget);
    ASSERT_NE(shown, UIView::All().end());
    const Vec2 place = UITouch::PlaceOf(*shown).value();
    const float roll = 2 * static_cast<float>(Device::Facts().screenHeight) / 65; // 2 mm
    int touches = 0;
    for (const double held : {0.06, 0.25, 0.45})
        for (const Vec2 way : {Vec2(roll, 0), Vec2(-roll, 0), Vec2(0, roll), Vec2(0, -roll)}) {
            Input::Press(0, place);
            Input::Move(0, place + way);
            Run(held);
            Input::Release(0);
            Frame();
            EXPECT_EQ(s_taps, ++touches) << held << " " << way.x << " " << way.y;
        }
}

TEST_F(BattleScreenTest, AHeroWithNobodyInReachSaysSo)
{
    const Army& harl = Place("HC001", TEAM_FRIEND);
    const GameScreenCombatNew& screen = Open();
    const UICombatCommanderBarItem& card = *screen.commanderBarPlayer->GetCommanderItem(harl.ICO_Id);
    card.button->GetObject().Tell(OnClick_);
    EXPECT_THAT(voice.toasts, IsEmpty()) << "he is grey";
    EnergyMgr::Of(TEAM_FRIEND).AddEnergy(50);
    Frame();
    card.button->GetObject().Tell(OnClick_);
    EXPECT_THAT(voice.toasts, ElementsAre("COMBAT/NOBODY_NEAR"));
}

TEST_F(BattleScreenTest, AHeroWhoIsHeldTellsWhatHeWouldDo)
{
    const GameScreenCombatNew& screen = Open();
    Object& card = screen.commanderBarPlayer->GetCommanderItem(hero->ICO_Id)->button->GetObject();
    card.Tell(OnPress_, true);
    Run(0.5);
    const auto* tip = dynamic_cast<UIPopupAbilityInfoPanel*>(Tips::Shown());
    ASSERT_TRUE(tip);
    EXPECT_EQ(tip->grid->Cost(), 2);
    EXPECT_THAT(tip->description->GetText(), testing::HasSubstr("Heals the weakest friend by "));
    card.Tell(OnPress_, false);
    EXPECT_FALSE(Tips::Shown());
}

TEST_F(BattleScreenTest, ACloseUpNamesItsOwnAbility)
{
    Army& runa = Place("HC005", TEAM_FRIEND);
    const std::string shields = runa.ActiveAbility().Data().Name;
    const auto* title = Open().GetObject().GetBelow<UICastTitle>();
    ASSERT_TRUE(title);
    const auto happens = [](CombatNews::What what, const Army& army, std::string_view ability) {
        CombatObjMgr::onNews()({.army = army.ICO_Id, .what = what, .ability = ability});
    };
    CombatTimebase::PauseCombat();
    happens(CombatNews::Ability, runa, shields);
    const std::string name = title->GetText();
    EXPECT_FALSE(name.empty());
    happens(CombatNews::Ability, *hero, "Arrow"); // in the same moment
    Frame();
    EXPECT_EQ(title->GetText(), name);
    CombatTimebase::UnpauseCombat(); // however it ended: the hero may have fallen
    Frame();
    EXPECT_EQ(title->GetText(), "");
}

TEST_F(BattleScreenTest, ASpellRestsFirstAndIsCastOnce)
{
    const Guard asBefore = [before = BroughtSpell::chosen] { BroughtSpell::chosen = before; };
    BroughtSpell::chosen = []() -> std::optional<BroughtSpell> {
        return BroughtSpell{.id = "Spell_Rain", .icon = "icon_spell", .cooldown = 3};
    };
    static int s_spells;
    s_spells = 0;
    CombatObjMgr::onNews().Add(
        [](const CombatNews& news) { s_spells += news.what == CombatNews::Ability && news.ability == "Rain"; });
    hero->ICO_Stats.SetCurrentHp(hero->ICO_Stats.MaxHp() / 2);
    SpellAbilityBot::Create(-1).InitSpell("Spell_Rain", 1);
    const UISpellButton& spell = *Open().spell;
    spell.spellTrigger->GetObject().Tell(OnClick_);
    Run(2.8);
    EXPECT_EQ(hero->Health(), hero->ICO_Stats.MaxHp() / 2) << "it rests";
    Run(0.4);
    spell.spellTrigger->GetObject().Tell(OnClick_);
    spell.spellTrigger->GetObject().Tell(OnClick_);
    Run(2);
    EXPECT_GT(hero->Health(), hero->ICO_Stats.MaxHp() / 2);
    EXPECT_LE(s_spells, 1);
    EXPECT_FALSE(spell.spellTrigger->GetObject().IsActive());
}

TEST_F(BattleScreenTest, TheBackKeyPauses)
{
    Open();
    PressKey(Key::Back);
    EXPECT_TRUE(Wait("the pause", [] { return GameUI::IsDialogOpened("CombatPause"); }));
}

TEST_F(BattleScreenTest, AReplayShowsNoCardsAndItsPauseStopsTheClock)
{
    Battle::Current().isReplay = true;
    const GameScreenCombatNew& screen = Open();
    EXPECT_FALSE(screen.commanderBarPlayer->GetObject().IsActive());
    EXPECT_FALSE(screen.energyGrid->GetObject().IsActive());
    ASSERT_TRUE(Press("buttonPause"));
    EXPECT_TRUE(GameCore::IsPaused());
    ASSERT_TRUE(Press("btnResume"));
    EXPECT_FALSE(GameCore::IsPaused());
}

TEST_F(BattleScreenTest, ABossHasHisBarOnTheScreenAndHisLossIsSeenThere)
{
    Battle::Current().mode = &ModeOf(BATTLE_MODE_MINIBOSS);
    ShowBars({}, {0, 0, 1});
    Army& boss = Place("HC007", TEAM_ENEMY);
    boss.IsBoss = true;
    CombatArmyHUD::Create(boss);
    const GameScreenCombatNew& screen = Open();
    const CombatArmyHUD* hud = screen.bossHPGrid->GetObject().GetBelow<CombatArmyHUD>();
    ASSERT_TRUE(hud);
    Frame();
    EXPECT_TRUE(hud->HP->GetObject().IsActive());
    EXPECT_EQ(hud->percent->GetText(), "×5") << "bars are left";
    boss.ICO_Stats.SetCurrentHp(boss.ICO_Stats.MaxHp() / 2);
    Frame();
    EXPECT_EQ(hud->percent->GetText(), "×3");
}

TEST_F(BattleScreenTest, APartnerOfTheTenHeroesBossHasABarOfHisOwn)
{
    ShowBars({0, 20, -60}, {0, -0.3f, 1});
    for (const auto& [mode, hasBar] : {std::pair{BATTLE_MODE_TEN_HERO, true}, {BATTLE_MODE_WORLDBOSS, false}}) {
        Battle::Current().mode = &ModeOf(mode);
        Army& partner = Place("HC007", TEAM_ENEMY);
        partner.PartnerType = 1;
        CombatArmyHUD::Create(partner);
        Open();
        Frame();
        EXPECT_EQ(CombatArmyHUD::Of(partner)->HP->IsActive(), hasBar) << mode;
    }
}

TEST_F(BattleScreenTest, ABarIsSeenEmptyAndThoseOfSomeBossesStayForTheirPartners)
{
    ShowBars({0, 20, -60}, {0, -0.3f, 1});
    for (const auto& [mode, stays] : {std::pair{BATTLE_MODE_TEN_HERO, false}, {BATTLE_MODE_WORLDBOSS, true}}) {
        Battle::Current().mode = &ModeOf(mode);
        Army& boss = Place("HC007", TEAM_ENEMY);
        boss.IsBoss = true;
        CombatArmyHUD::Create(boss);
        const Ref<CombatArmyHUD> hud(CombatArmyHUD::Of(boss));
        Open();
        Post::Die(boss.ICO_Id);
        Run(0.2);
        ASSERT_FALSE(boss.IsAlive());
        EXPECT_TRUE(hud && hud->HP->IsActive()) << mode;
        Run(1);
        EXPECT_EQ(hud && hud->HP->IsActive(), stays) << mode;
    }
}

// Three armies are close together, each about to attack.
TEST_F(BattleScreenTest, TheNameOfABlowLiesOnNobodysBar)
{
    ShowBars({0, 20, -40}, {0, -0.4f, 1});
    std::vector<CombatArmyHUD*> huds;
    std::vector<int> ids;
    for (const Vec3& place : {Vec3(0, 0, 0), Vec3(1.5f, 0, 3), Vec3(-1.5f, 0, 6)}) {
        Army& army = Place("HC004", TEAM_ENEMY);
        army.GetObject().SetPosition(place);
        CombatArmyHUD::Create(army);
        huds.push_back(CombatArmyHUD::Of(army));
        ASSERT_TRUE(huds.back());
        ids.push_back(army.ICO_Id);
    }
    Open();
    for (const int id : ids) CombatObjMgr::onNews()({.army = id, .what = CombatNews::Ability, .ability = "LanceCharge"});
    const auto lies = [](const UIWidget& one, const UIWidget& other) {
        const Vec2 away = glm::abs(Vec2(one.GetObject().Position() - other.GetObject().Position()));
        const float unit = one.GetObject().ToWorld()[0][0] / one.GetObject().LocalScale().x;
        return away.x < (one.Width() + other.Width()) / 2 * unit && away.y < (one.Height() + other.Height()) / 2 * unit;
    };
    int names = 0;
    for (int frame = 0; frame < 60; ++frame) {
        Engine::Step(1.0 / 30);
        for (const CombatArmyHUD* hud : huds)
            for (const UILabel* name : hud->CritNumber->GetObject().GetAllBelow<UILabel>())
                for (const CombatArmyHUD* other : huds) {
                    names += name->GetText() == "Lance Charge";
                    if (frame > 10 && other->HP->IsActive()) EXPECT_FALSE(lies(*name, *other->HP)) << frame;
                }
    }
    EXPECT_GT(names, 0);
}

TEST_F(BattleScreenTest, ProgressIsShownWhereTheKindOfBattleHasSome)
{
    for (const auto& [mode, isShown] : {std::pair{BATTLE_MODE_CAMPAIGN, false}, {BATTLE_MODE_ALLIANCE_CAMPAIGN, true}}) {
        Battle::Current().mode = &ModeOf(mode);
        const GameScreenCombatNew& screen = Open();
        CombatMgr::Instance().onProgressUpdate(0.25f, 1234);
        EXPECT_EQ(screen.progressBar->GetObject().IsActive(), isShown);
        if (isShown) EXPECT_FLOAT_EQ(screen.progressBar->Value(), 0.25f);
        if (isShown) EXPECT_EQ(screen.progressTime->GetText(), "1,234");
        GameUI::SwitchScreen("Init", false);
        Frame();
    }
}

TEST_F(BattleScreenTest, APauseLastsAsLongAsItsDialog)
{
    Open();
    ASSERT_TRUE(Press("buttonPause"));
    ASSERT_TRUE(Wait("the dialog", [] { return GameUI::IsDialogOpened("CombatPause"); }));
    EXPECT_TRUE(GameCore::IsPaused());
    ASSERT_TRUE(Press("buttonResume"));
    EXPECT_FALSE(GameCore::IsPaused());
}

} // namespace
} // namespace kelmor
