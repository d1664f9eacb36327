#include "SampleMode.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/Encounters.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "battle/flow/OwnRules.h"
#include "battle/team/EditTeam.h"
#include "battle/team/GameScreenCombatSetup.h"
#include "battle/team/GameScreenEditTeam.h"
#include "config/Configurations.h"
#include "core/Nodes.h"
#include "net/CombatMessage.h"

// A complete mode, from its building in the city to its report: a hunt, won by defeating one enemy in time. Everything that
// isn't defined here is the same for all modes. All battle modes already have an owner, so this one replaces the dungeons
// during a test; a real mode registers with `const BattleModeFeature` and `const practice::BattleKind`.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<float> kSeconds{"HuntSeconds", 60};
const Setting<std::string> kPlace{"HuntPlace", "C1_E1"}, kTired{"HuntTired", ""}; // an encounter; a hero
const Setting<int> kFood{"HuntFood", 6};
const Setting<std::string> kGone{"HuntGone", ""}; // why there is nothing left to hunt

// Each quarter of the enemy's hit points gives a reward.
struct Hunt : OwnRules
{
    explicit Hunt(Army& hunted) : prey(hunted) {}
    Standing Update(float step) override
    {
        left -= step;
        const int most = prey ? prey->ICO_Stats.MaxHp() : 0;
        const float lost = most < 1 ? 1 : 1 - static_cast<float>(prey->Health()) / static_cast<float>(most);
        Standing now{.score = static_cast<int>(lost * 4), .progress = lost, .value = std::max(left, 0.0f)};
        if (!prey || !prey->IsAlive())
            now.result = CombatResult_Victory;
        else if (left <= 0 || !Battlefield::HasEnemies(TEAM_ENEMY))
            now.result = CombatResult_Defeat;
        return now;
    }
    bool Counts(const Army& army) const override { return army.ICO_Team == TEAM_FRIEND || &army == prey.Get(); }

    Ref<Army> prey;
    float left = kSeconds;
};

std::shared_ptr<OwnRules> RulesOf(const Battle&)
{
    for (Army* army : CombatObjMgr::GetAllArmies())
        if (army->IsBoss) return std::make_shared<Hunt>(*army);
    return nullptr;
}
std::vector<BattleHero> EnemiesOf(const Battle&)
{
    std::vector<BattleHero> enemies;
    for (const EncounterInfo& unit : Encounters::GetEncounterData(kPlace.Get(), CampaignDifficultyNormal))
        enemies.push_back({.memHero = HeroOf(unit), .row = unit.Row, .column = unit.Column, .isBoss = enemies.empty()});
    return enemies;
}
const BattleModeFeature::Functions kHunt{.rules = &RulesOf, .enemies = &EnemiesOf};

Price Cost() { return {GameFoodCurrency, kFood}; }
Deadline s_end;

std::shared_ptr<BattleEditTeamBasicSnapshot> Team()
{
    return BattleEditTeamBasicSnapshot::Make(
        {.mode = BATTLE_MODE_DUNGEON,
         .team = BattleTeam_Dungeon,
         .secondary = "hunt",
         .slots = 10,
         .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
         .mayFight = [](UnitKind, std::string_view id) { return id != kTired.Get(); },
         .cost = &Cost,
         .until = s_end,
         .gone = [] { return Text(kGone.Get()); },
         .mayRepeat = [] { return true; },
         .send = [](std::string_view commander) { CombatMessage::SendDungeonCombatInitReq("hunt", commander); }});
}

struct Setup : PassbyRecord, IBattleBaseSetupInfoProvider
{
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override
    {
        return UICampaignBaseInfo{.campaignName = "COMBAT/DUNGEON",
                                  .cost = Cost(),
                                  .armyHeros = ArmyOf(kPlace.Get(), {}),
                                  .rewards = {ThingOf(GameGoldCurrency, 500)},
                                  .until = s_end,
                                  .progress = 0.4f,
                                  .ways = {{"RANKING/TIER", [] { GameUI::OpenDialog("PvpRankingRol"); }}}};
    }
    bool Back() override
    {
        SwitchOut();
        return true;
    }
    bool EnterEdit() override
    {
        return Afford(Cost()) && SwitchIn(ContextNodeType::RolEditTeam, {key::Snapshot = Passby(Team())});
    }
};

void Enter(const BuildingVisit&)
{
    s_end = Deadline::After(600);
    SwitchIn(ContextNodeType::RolSetup, {key::Snapshot = Passby(std::make_shared<Setup>())});
}

// ---- the practice server's part

const practice::BattleRules kFights{
    .mode = BATTLE_MODE_DUNGEON,
    .heroes =
        [](const practice::Player& player, const MsgCombatInitReq& request) {
            return practice::TeamOf(player, BattleTeam_Dungeon, request.dungeonId, 10);
        },
    .begin =
        [](practice::Player&, const MsgCombatInitReq&, MsgCombatInitRsp& battle) {
            battle.scene = "battle/Meadows";
            return NONE;
        },
    .end =
        [](practice::Player&, const MsgCombatInitRsp&, const MsgCombatEndReq& report, MsgCombatEndRsp& answer) {
            answer.realmResult =
                CombatRealmResult{.tier = 1, .stage = report.score, .progress = report.progress, .maxProgress = 1};
        }};
} // namespace

std::unique_ptr<ModeInPlace> TheHunt() { return std::make_unique<ModeInPlace>(kHunt, kFights, &Enter); }

} // namespace kelmor
