#include "AbilityField.h"
#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "battle/Battlefield.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/army/ArmyTexts.h"
#include "battle/army/ShootingTower.h"
#include "collection/heroes/HeroRows.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "engine/Animator.h"
#include "support/MoreSheets.h"

namespace kelmor
{
namespace
{
using namespace proto;

// Armies as one sees them: with leaders and soldiers.
struct ArmyTest : AbilityField
{
    ArmyTest() { UseLooseBundles(SourceFolder("data/bundles")); }

    static Fighter& Lead(Team team, int soldiers, int row = 2)
    {
        Fighter& army = Place(team, row, 0);
        army.RelocateArmy(army.Position(), army.GetObject().LocalRotation());
        army.Soldiers.Muster(army, soldiers, "RIG_INF_Footman", "SoldierStrike");
        return army;
    }
    static bool IsSeen(const Object* object) { return object->IsActive(); }
    static std::ptrdiff_t CountBodies()
    {
        return std::ranges::count_if(Object::FindAll<CharacterDef>(), [](const auto* model) { return model->IsActive(); });
    }
    static void Wound(Fighter& army, int left, const Troop::Loss& how = {})
    {
        army.ICO_Stats.SetCurrentHp(left);
        army.Soldiers.AdjustCount(how);
    }
};

// ---- states

TEST_F(ArmyTest, ItWalksItsWayButNotWhileTheClockStands)
{
    Fighter& army = Lead(TEAM_FRIEND, 4);
    army.ICO_Stats.RegisterBuff(1, {}, ABU_Speed, 4);
    const Vec3 begin = army.Position(), corner = begin + Vec3(0, 0, 6), end = corner + Vec3(6, 0, 0);
    Post::FollowPath(army.ICO_Id, std::array{begin, corner, end});
    Run(1);
    EXPECT_TRUE(army.IsMoving());
    EXPECT_NEAR(army.Position().z, begin.z + 4, 0.3f);
    CombatTimebase::PauseCombat();
    Frame();
    const Vec3 held = army.Position();
    Run(1);
    EXPECT_EQ(army.Position(), held);
    CombatTimebase::UnpauseCombat();
    Run(3);
    EXPECT_LT(glm::distance(army.Position(), end), 1.1f);
    EXPECT_TRUE(army.IsIdle());
}

// The new state for each command in each state.
TEST_F(ArmyTest, OrdersLeadFromStateToState)
{
    enum Order
    {
        Walk,
        Stand,
        Follow,
        Leave,
        March,
        Stun,
        Wake,
        Hide,
        Appear,
        Turtle,
        Fall,
        Cheer
    };
    const auto give = [](Fighter& army, const Fighter& friendOf, Order order) {
        const int id = army.ICO_Id;
        const Vec3 far = army.Position() + Vec3(0, 0, 50);
        switch (order) {
        case Walk:
            return Post::MoveToPoint(id, far);
        case Stand:
            return Post::FollowPath(id, {});
        case Follow:
            return Post::MoveToTarget(id, friendOf.ICO_Id, Vec3(30, 0, 0));
        case Leave:
            return Post::MoveStop(id, far);
        case March:
            return Post::March(id);
        case Stun:
            return Post::StunArmy(id, true);
        case Wake:
            return Post::StunArmy(id, false);
        case Hide:
            return Post::HideArmy(id, true);
        case Appear:
            return Post::HideArmy(id, false);
        case Turtle:
            return Post::TurtleArmy(id);
        case Fall:
            return Post::Die(id);
        case Cheer:
            return Post::Victory(id);
        }
    };
    const struct
    {
        std::vector<Order> orders;
        const char* state;
    } cases[]{
        {{Walk}, "MovePathState"},         {{Walk, Stand}, "IdleState"},
        {{Follow}, "MoveTargetState"},     {{Follow, Stand}, "MoveTargetState"},
        {{Follow, Leave}, "IdleState"},    {{March, Stand}, "IdleState"},
        {{Stun, Wake}, "IdleState"},       {{Hide, Wake}, "HideState"},
        {{Hide, Appear}, "IdleState"},     {{Stun, Appear}, "StunState"},
        {{Turtle, Walk}, "MovePathState"}, {{Fall, Cheer}, "DeathState"},
        {{Cheer, Fall}, "VictoryState"},
    };
    for (const auto& [orders, state] : cases) {
        Begin();
        Fighter &army = Place(TEAM_FRIEND, 0, 0), &other = Place(TEAM_FRIEND, 4, 0);
        army.ICO_Stats.RegisterBuff(1, {}, ABU_Speed, 1);
        for (const Order order : orders) {
            give(army, other, order);
            Run(0.1);
        }
        EXPECT_EQ(army.ArmyState().Text(), state) << "after " << orders.size() << " orders, the first one " << orders.front();
    }
}

TEST_F(ArmyTest, NobodyRunsIntoWhoMarchesBeforeHim)
{
    Fighter &first = Place(TEAM_FRIEND, 0, 0), &second = Place(TEAM_FRIEND, 0, 1);
    first.ICO_Stats.RegisterBuff(1, {}, ABU_Speed, 2);
    second.ICO_Stats.RegisterBuff(2, {}, ABU_Speed, 3);
    for (const Fighter* army : {&first, &second}) Post::March(army->ICO_Id);
    const float before = first.Position().z - second.Position().z;
    Run(2);
    EXPECT_NEAR(first.Position().z - second.Position().z, before + 0.1f, 0.03f);
    Run(60);
    EXPECT_TRUE(Battlefield::IsInside(first.Position())) << "at the field's end they stand";
    EXPECT_FALSE(first.IsMoving());
}

// A clip without an end event blocks neither the commander nor the army.
TEST_F(ArmyTest, TheClipsEndCounts)
{
    Fighter &army = Lead(TEAM_FRIEND, 0), &foe = Place(TEAM_ENEMY, 2, 0);
    const Ref<Object> body = CharacterDef::Load("RIG_HC101_Harl", LoadType::Combat);
    body->Get<Animator>()->sendsEvents = false;
    army.MyCommander->SetBody(*body);
    Fire(army, &foe, "Hail");
    Run(1);
    EXPECT_TRUE(army.ActiveAbilityInProgress());
    Run(1.5);
    EXPECT_TRUE(army.IsIdle());
    EXPECT_GT(foe.Lost(), 0) << "the blow has fallen all the same";
}

TEST_F(ArmyTest, AHitThatNamesUnknownRowsIsDropped)
{
    Fighter &army = Lead(TEAM_FRIEND, 4), &foe = Place(TEAM_ENEMY, 2, 0);
    for (const auto& [ability, payload, behavior] : {std::tuple{"Nothing", "Strike", "StrikeDamage"},
                                                     {"Strike", "Nothing", "StrikeDamage"},
                                                     {"Strike", "Strike", "Nothing"}})
        Post::TakeDamage(army.ICO_Id, {.attackerId = foe.ICO_Id,
                                       .abilityName = ability,
                                       .payloadName = payload,
                                       .behaviorName = behavior,
                                       .abilityLevel = 1});
    Run(0.1);
    EXPECT_EQ(army.Lost(), 0);
}

// ---- places

TEST_F(ArmyTest, SoldiersTakeTheirPlacesByPriorityAndGatherWhereTheyAreAttacked)
{
    AttackFormation places = AttackFormationMgr::CreateFormation(INFANTRY, true);
    const Vec3 ahead{0, 0, 1};
    const int first = places.OccupyNext(), second = places.OccupyNext();
    EXPECT_GT(glm::dot(places.Offset(first), ahead), 3) << "the first one stands in front";
    EXPECT_NE(first, second);
    EXPECT_GT(AttackFormationMgr::CreateFormation(INFANTRY, false).MaxLocations(), 20);

    EXPECT_EQ(places.GetPreferredDirection(first), AttackFormation::None) << "nobody attacks";
    EXPECT_FALSE(places.IsCombatActive(first));
    places.SetAttackDirection(AttackFormation::DirectionOf(ahead));
    EXPECT_TRUE(places.IsCombatActive(first));
    EXPECT_EQ(places.GetPreferredDirection(first), AttackFormation::None) << "he stands there already";
    places.SetAttackDirection(AttackFormation::DirectionOf(-ahead));
    int node = first;
    for (int step = 0; step < 6; ++step) node = places.GetMyNode(node, places.GetPreferredDirection(node));
    EXPECT_LT(glm::dot(places.Offset(node), ahead), -3) << "place by place he has gone to the other side";
    EXPECT_TRUE(places.IsCombatActive(node));

    int taken = 2;
    while (places.OccupyNext() != AttackFormation::kNoNode) ++taken;
    EXPECT_EQ(taken, places.MaxLocations());
    places.ReleaseNode(second);
    EXPECT_EQ(places.OccupyNext(), second);
}

// ---- soldiers

TEST_F(ArmyTest, SoldiersShowHowStrongItIs)
{
    Fighter& army = Lead(TEAM_FRIEND, 20);
    army.ICO_Stats.SetMaxHp(1000);
    army.ICO_Stats.SetCurrentHp(1000);
    for (const auto& [hitPoints, soldiers] : {std::pair{1000, 20}, {540, 10}, {530, 10}, {900, 10}, {499, 9}, {1, 0}}) {
        Wound(army, hitPoints);
        EXPECT_EQ(army.Soldiers.Count(), soldiers) << hitPoints;
    }
}

TEST_F(ArmyTest, SoldiersWalkStrikeFlyAndVanishAndTheirModelsComeBack)
{
    Fighter &army = Lead(TEAM_FRIEND, 14), &foe = Lead(TEAM_ENEMY, 0);
    army.Soldiers.ShowBodies();
    Run(0.1);
    EXPECT_EQ(CountBodies(), 14);
    army.RelocateArmy({0, 0, -3.5f}, army.GetObject().LocalRotation());
    foe.RelocateArmy({0, 0, 3.5f}, foe.GetObject().LocalRotation());
    army.CurrentTarget = &foe;
    Post::FireAbility(army.ICO_Id, AS_Default);
    Run(0.5);
    const auto strikes = [] {
        return std::ranges::count_if(Object::FindAll<CharacterDef>(), [](const CharacterDef* model) {
            return AnimatorProxy(model->GetObject()).IsState("DefaultAttack");
        });
    };
    EXPECT_GE(strikes(), 3) << "those in front";
    EXPECT_LT(strikes(), 14);

    Wound(army, 5000, {.throws = AD_ThrowForward, .place = army.Position(), .direction = {0, 0, -1}});
    EXPECT_EQ(army.Soldiers.Count(), 7);
    Run(0.6);
    const auto highest = [] {
        float height = 0;
        for (const CharacterDef* model : Object::FindAll<CharacterDef>())
            if (model->IsActive()) height = std::max(height, model->GetObject().Position().y);
        return height;
    };
    EXPECT_GT(highest(), 3);
    Run(8);
    EXPECT_EQ(CountBodies(), 7) << "the fallen are gone";
    CombatObjMgr::Clear();
    Frame();
    EXPECT_EQ(CountBodies(), 0);
    EXPECT_EQ(Object::Find("Soldier"), nullptr);
    EXPECT_EQ(Count(LogKind::Error), 0);
}

// A sweep throws the soldiers that it reaches. The remaining soldiers of a dead army fall at its end, also without a direction.
TEST_F(ArmyTest, NobodyIsLeftStandingBehindAThrow)
{
    for (const float x : {1.0f, 0.0f}) {
        Fighter& army = Lead(TEAM_FRIEND, 12);
        Wound(army, 5000, {.throws = AD_ThrowLeft, .place = army.Position(), .direction = {x, 0, 0}});
        Post::Die(army.ICO_Id);
        Frame();
        EXPECT_EQ(army.Soldiers.Count() > 0, x > 0) << "some wait for the sweep";
        Run(1);
        EXPECT_EQ(army.Soldiers.Count(), 0);
    }
}

// ---- abilities

TEST_F(ArmyTest, ItBringsWhatItsHeroHasLearnt)
{
    Fighter& army = Place(TEAM_FRIEND, 0, 0);
    Hero hero = army.GetHero();
    hero.info.colorRank = 3;
    hero.abilities = {{AS_Default, "Strike", 0},      {AS_Active, "DoorSlam", 4},  {AS_Passive1, "StandBehindMe", 2},
                      {AS_Passive2, "Hardened", 1},   {AS_TeamCmd, "Hardened", 1}, {AS_Profession, "Hardened", 1},
                      {AS_Passive1, "FellingBlow", 1}}; // not one for that place
    const ArmyExtras extras{
        .runes = {{}, {.ability = "Hardened", .level = 3}}, .hasProfession = false, .isTeamCommander = false};
    army.CreateArmyFrom(hero, army.ICO_Id, TEAM_FRIEND, 0, 0, extras);
    std::vector<int> slots;
    for (int slot = 0; slot <= AS_HeroEgg; ++slot)
        if (army.abilities[static_cast<std::size_t>(slot)]) slots.push_back(slot);
    EXPECT_THAT(slots, testing::ElementsAre(AS_Default, AS_Active, AS_Passive1, AS_Rune1));
    EXPECT_EQ(army.ICO_GetAbilityLevel("DoorSlam"), 4);
}

TEST_F(ArmyTest, AnAbilityThatIsSwitchedOffWaitsForTheFinger)
{
    Fighter &off = Place(TEAM_FRIEND, 0, 0), &on = Place(TEAM_FRIEND, 1, 0);
    off.CreateArmyFrom(off.GetHero(), off.ICO_Id, TEAM_FRIEND, 0, 0, {.activeAbilityOff = true});
    static std::vector<int> fired;
    fired.clear();
    const auto fire = std::exchange(AbilityQueue::fire, [](int army) { fired.push_back(army); });
    for (Fighter* army : {&off, &on}) army->SetAbility(AS_Active, "GreatHorn", 1);
    EnemyBot::EnableCombat(TEAM_FRIEND, true);
    EnemyBot::StartCombat();
    Run(1);
    EXPECT_THAT(fired, testing::ElementsAre(on.ICO_Id));
    TriggerCommanderAbility(off.ICO_Id);
    EXPECT_TRUE(AbilityQueue::IsQueued(off.ICO_Id));
    AbilityQueue::fire = fire;
}

// ---- texts over an army

TEST_F(ArmyTest, WhatHappensToItIsToldInItsOwnWay)
{
    using Printer = ArmyTexts::Printer;
    using testing::ElementsAre;
    const Fighter& army = Place(TEAM_FRIEND, 0, 0);
    const auto told = [&](CombatNews news) {
        std::vector<std::pair<Printer, bool>> lines; // and whether it contains a number
        ArmyTexts::Tell(army, news, [&](const ArmyTexts::Line& line) {
            lines.emplace_back(line.printer, line.text.find("120") != std::string::npos);
        });
        return lines;
    };
    const CombatNews hit{.what = CombatNews::Damage, .amount = 120, .damageType = ADT_Physical, .ability = "Strike"};
    EXPECT_THAT(told(hit), ElementsAre(std::pair(Printer::Default, true)));
    CombatNews other = hit;
    other.ability = "DoorSlam";
    EXPECT_THAT(told(other), ElementsAre(std::pair(Printer::Active, true)));
    other.isCritical = true;
    other.flankBonus = FLANK_BONUS_FLANK;
    EXPECT_THAT(told(other), ElementsAre(std::pair(Printer::Critical, false), std::pair(Printer::Flank, true)));
    other = hit;
    other.amount = 0;
    EXPECT_THAT(told(other), testing::IsEmpty());
    other.absorbed = 120;
    EXPECT_THAT(told(other), ElementsAre(std::pair(Printer::Critical, true))) << "a shield took it all";
}

// ---- towers

TEST_F(ArmyTest, ATowerShootsAtWhoeverIsNearest)
{
    MoreSheets::Use({{"ShootingTowerDef", "Category,Type,Tower Def\ntowers,Ballista,Watchtower\n"}});
    Begin();
    Fighter &near = Place(TEAM_FRIEND, 2, 0), &far = Place(TEAM_FRIEND, 2, 1), &own = Place(TEAM_ENEMY, 2, 0);
    using Tower = kelmor::ShootingTower;
    const auto build = [](const char* type) -> Tower& {
        Object& object = Object::MakeInactive(type);
        auto& tower = object.Add<Tower>();
        tower.type = type;
        object.SetLocalPosition({0, 0, 20});
        object.SetActive(true);
        return tower;
    };
    Tower &tower = build("Ballista"), &unknown = build("Catapult");
    Run(4);
    EXPECT_TRUE(tower.InCombat());
    EXPECT_EQ(CombatObjMgr::GetCalcAttacker(tower.ICO_Id), &tower);
    EXPECT_EQ(CombatObjMgr::GetArmy(tower.ICO_Id), nullptr) << "nobody can strike it";
    EXPECT_GT(near.Lost(), 0);
    EXPECT_EQ(far.Lost() + own.Lost(), 0);
    EXPECT_EQ(unknown.ICO_Id, -1);
    CombatObjMgr::Clear();
    tower.Join();
    EXPECT_EQ(CombatObjMgr::GetCalcAttacker(tower.ICO_Id), &tower) << "it is there for the next fight, too";
}

TEST_F(ArmyTest, AHeroBringsHisAwakeningAndHisTroop)
{
    MoreSheets::Use({{"Awakening", "Category,AwakeningId,HeroId,AwakeningType,AwakeningAbility\na,HarlSun,HC001,Sun,Hardened\n"
                                   "a,HarlMoon,HC001,Moon,LastStand\n"}});
    MemHero harl = NewHero("HC001", 1);
    harl.troopId = 3;
    harl.awakening.Make() = {.awakenings = {"Sun", "Moon"}, .selected = "Moon"};
    const Hero hero = MakeHero(harl);
    const auto awakened = std::ranges::find(hero.abilities, AS_Awaken, &HeroAbility::slot);
    ASSERT_NE(awakened, hero.abilities.end());
    EXPECT_EQ(awakened->name, "LastStand");

    TroopOverrideMgr troops;
    troops.Load({{.type = "Guards", .star = 2, .level = 7, .index = "3", .abilityId = 1, .unlock = true, .tacitValue = 80},
                 {.type = "Locked", .star = 2, .level = 7, .index = "4", .unlock = false}});
    const auto follow = [&](int troopId, const char* given) {
        harl.troopId = troopId;
        BattleHero fighter{.memHero = harl, .troopOverrideData = given};
        troops.FollowHero(fighter);
        return fmt::format("{} {} {}", fighter.troopOverrideData.Get(), fighter.troopOverrideLevel.Get(),
                           fighter.troopTacitParam.Get());
    };
    EXPECT_EQ(follow(3, ""), "Guards 7 80");
    EXPECT_EQ(follow(3, "Lent"), "Lent 7 80") << "the battle's word comes first";
    EXPECT_EQ(follow(4, ""), " 0 0");
    EXPECT_EQ(follow(5, "Lent"), " 0 0");
}

} // namespace
} // namespace kelmor
