#include "modes/awakening/AwakeningTrials.h"

#include "battle/Battle.h"
#include "battle/Encounters.h"
#include "battle/Modes.h"
#include "battle/team/EditTeam.h"
#include "battle/team/GameScreenCombatSetup.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/awakening/AwakeningMgr.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "config/ServerTime.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "net/CombatMessage.h"
#include "player/PlayerMgr.h"
#include "player/Price.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"

#include <cmath>

namespace kelmor
{
using namespace proto;

namespace
{
const ResAwakeningTrial* PlaceOf(std::string_view awakeningId)
{
    const ResAwakening* row = FindAwakening(&ResAwakening::awakeningId, awakeningId);
    return row ? GetAwakeningTrialRes(row->bossId) : nullptr;
}

// The cost of the next try.
Price CostOf(std::string_view awakeningId)
{
    const ResAwakeningTrial* place = PlaceOf(awakeningId);
    const AwakeningTrial* trial = AwakeningMgr::GetAwakeningTrialById(awakeningId);
    return {GameFoodCurrency, place && trial ? place->GetFoodCost(trial->tryCount) : 0};
}

// The place may be gone by a new version of the game.
bool CheckPlace(std::string_view awakeningId)
{
    if (PlaceOf(awakeningId)) return true;
    LogError("can't find res awakening trial with the awakening id {}", awakeningId);
    Notice("ERROR/EXCEPTION_TITLE", "ERROR/CAMPAIGN_IS_NONE", {.yes = "OKAY"});
    return false;
}

BattlePlan PlanFor(std::string id)
{
    const AwakeningTrial* trial = AwakeningMgr::GetAwakeningTrialById(id);
    return {.mode = BATTLE_MODE_AWAKENING,
            .team = BattleTeam_Awakening,
            .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
            .cost = [id] { return CostOf(id); },
            .check = [id] { return CheckPlace(id); },
            .until = trial ? AwakeningMgr::EndOf(*trial) : Deadline(),
            .closed = ErrorText(AWAKENING_TRIAL_TIME_OUT),
            .send =
                [id](std::string_view commander) {
                    const ResAwakeningTrial& place = *PlaceOf(id);
                    CombatMessage::SendAwakeningTrialInitReq(id, {place.campaignId, place.EncounterId()}, commander);
                }};
}

// Null: there is no such trial now.
std::shared_ptr<BattleEditTeamBasicSnapshot> TeamFor(const std::string& id)
{
    return AwakeningMgr::GetAwakeningTrialById(id) ? BattleEditTeamBasicSnapshot::Make(PlanFor(id)) : nullptr;
}

// The real power of the enemy: a giant has the health of many heroes, but the attack of one.
int PowerOfAll(std::string_view encounter, const std::vector<UIBattlePveHeroInfo>& cards)
{
    constexpr const char* kUsual = "HC001";
    float power = 0;
    for (std::size_t i = 0; const EncounterInfo& unit : Encounters::GetEncounterData(encounter, CampaignDifficultyNormal)) {
        if (i == cards.size()) break;
        const UIBattlePveHeroInfo& card = cards[i++];
        const auto health = [&](std::string_view who) {
            return GetHeroStats(who, card.level, card.colorRank, card.starRating).Int(HeroStatsEnum::Health);
        };
        const float many = static_cast<float>(health(unit.UnitId)) / static_cast<float>(std::max(health(kUsual), 1));
        power += static_cast<float>(card.power) * std::sqrt(std::max(many, 1.0f));
    }
    return static_cast<int>(power);
}

int BossHealth(std::string_view encounter)
{
    int health = 0;
    for (const EncounterInfo& unit : Encounters::GetEncounterData(encounter, CampaignDifficultyNormal))
        if (unit.IsBoss)
            health += GetHeroStats(unit.UnitId, unit.UnitLevel, unit.ColorRank, unit.Stars).Int(HeroStatsEnum::Health);
    return health;
}

std::string NameOf(const Battle& battle)
{
    const ResAwakeningTrial* place = PlaceOf(battle.awakening);
    return Text(place ? place->nameKey : "COMBAT/AWAKENING").Shown();
}
const BattleModeFeature battles{BATTLE_MODE_AWAKENING, {.title = &NameOf}};
} // namespace

// ---- what waits there

AwakeningTrialInfoProvider::AwakeningTrialInfoProvider(const AwakeningTrial& trial)
    : m_trial(trial), m_row(FindAwakening(&ResAwakening::awakeningId, trial.awakeningId)), m_place(PlaceOf(trial.awakeningId))
{}

std::shared_ptr<AwakeningTrialInfoProvider> AwakeningTrialInfoProvider::Enter(const NodeParameters& parameters)
{
    const AwakeningTrial* trial = AwakeningMgr::GetAwakeningTrialById(parameters.Get(key::AwakeningId));
    return trial ? std::make_shared<AwakeningTrialInfoProvider>(*trial) : nullptr;
}

std::optional<UICampaignBaseInfo> AwakeningTrialInfoProvider::GetCampaignInfo() const
{
    if (!m_place) return {};
    const HeroDef* hero = m_row ? HeroMgr::GetDef(m_row->heroId) : nullptr;
    UICampaignBaseInfo info{.campaignName = m_place->nameKey,
                            .campaignDescription = Text(m_place->descKey, {Text(hero ? hero->DisplayName : "").Shown()}),
                            .cost = {GameFoodCurrency, m_place->GetFoodCost(m_trial.tryCount)},
                            .armyHeros = ArmyOf(m_place->EncounterId(), m_trial.heroes),
                            .until = AwakeningMgr::EndOf(m_trial),
                            .progress = AwakeningMgr::GetAwakeningProgress(m_trial),
                            .rule = {.title = "AWAKENING/INTRODUCT_TITLE", .content = "AWAKENING/INTRODUCT_CONTENT"}};
    info.enemiesPower = PowerOfAll(m_place->EncounterId(), info.armyHeros);
    return info;
}

bool AwakeningTrialInfoProvider::Back()
{
    SwitchOut(); // to the hero's page, or to that of the ten heroes
    return true;
}

bool AwakeningTrialInfoProvider::EnterEdit()
{
    const std::string id(m_trial.awakeningId);
    const auto team = TeamFor(id);
    return Afford(CostOf(id)) && team &&
           SwitchIn(ContextNodeType::AwakeningTrialEditTeam,
                    {key::Snapshot = Passby(team), key::BI = "screen_awakening_setup_btn_enter"});
}

const Feature awakeningTrials = [](Game& game) {
    game.screens
        .Add<GameScreenCombatSetupBase>("Trial", {.prefab = "Game/screen_awakening_trial", .indoors = true, .place = "tower"})
        .sample = [] {
        const AwakeningTrial half{.awakeningId = "HC001_FLAME",
                                  .startTime = KUtility::NowSecond() - 100'000,
                                  .tryCount = 1,
                                  .casualities = {{.heroId = "Smith", .casualty = 24'000}},
                                  .heroes = {{.level = 20, .color = 3, .star = 2},
                                             {.level = 20, .color = 3, .star = 2},
                                             {.level = 26, .color = 4, .star = 3}}};
        GameUI::SwitchWhenIdle("Trial", std::make_shared<AwakeningTrialInfoProvider>(half));
    };
    game.screens
        .Add<GameScreenBasicEditTeam>("AwakeningTrialEditTeam",
                                      {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"})
        .sample = [] {
        GameUI::SwitchWhenIdle("AwakeningTrialEditTeam", BattleEditTeamBasicSnapshot::Make(PlanFor("HC001_FLAME")));
    };
    game.nodes.Add(ContextNodeType::Trial, {.passby = &AwakeningTrialInfoProvider::Enter});
    game.nodes.Add(ContextNodeType::AwakeningTrialEditTeam, {.passby = [] { return nullptr; }}); // the caller passes the team
    AwakeningMgr::s_bossHealth = &BossHealth;
};

} // namespace kelmor
