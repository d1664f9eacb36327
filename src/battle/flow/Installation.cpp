#include "assets/ResourceMgr.h"
#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/CreateArmy.h"
#include "battle/flow/Defences.h"
#include "battle/flow/DeployArea.h"
#include "battle/flow/DeployHelper.h"
#include "battle/flow/OwnRules.h"
#include "battle/flow/Replays.h"
#include "battle/flow/UsedAssets.h"
#include "battle/show/BattleSounds.h"
#include "collection/Hero.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/runes/RuneAbilities.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "config/Configurations.h"
#include "core/Lessons.h"
#include "core/Restart.h"
#include "engine/Geometry.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "platform/Sound.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

// The armies come to the field, a few in each frame.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kMusicDeploy{"MusicDeploy", ""};
constexpr int kPatience = 20;     // seconds for a bundle that is being fetched
constexpr float kPrepared = 0.3f; // of the progress: models and effects
const Setting<int> kCreateArmyWaitInterval{"CreateArmyWaitInterval", 3};

bool ShouldWaitForUpdate(int created)
{
    const int interval = kCreateArmyWaitInterval;
    return interval < 1 || created % interval == interval - 1;
}

void TriggerTutorialInBattle(const Battle& battle)
{
    using enum TutorialEventCondition;
    Lessons::Enter(In_Battle);
    const bool isTest = battle.mode->lessons == In_Battle_PVP && (battle.isTest || battle.isTestOfAll);
    if (battle.mode->lessons != None) Lessons::Add(isTest ? In_Battle_TEST : battle.mode->lessons);
}

bool BattleHeroValid(const BattleHero& hero)
{
    return hero.memHero.Has() && hero.heroId.Has() && hero.row.Has() && hero.column.Has();
}

} // namespace

bool Equip(BattleHero& hero, Team team, const std::vector<CombatHeroState>& before)
{
    const auto isHis = [&](const CombatHeroState& state) { return state.heroId == hero.memHero->id && state.ownedBy == team; };
    const auto state = std::find_if(before.rbegin(), before.rend(), isHis); // the last one counts
    if (state != before.rend()) {
        if (state->defeat) return false;
        if (state->maxHp > 0) hero.maxHp = state->maxHp;
        if (state->casualty > 0) hero.casualty = state->casualty;
    }
    if (hero.runeAbilities.empty()) hero.runeAbilities = RuneAbilitiesOf(*hero.memHero);
    hero.troopTacitParam = TroopOverrideMgr::BondFactor(hero.troopTacitParam);
    return true;
}

ArmyExtras ExtrasOf(const BattleHero& hero, Team team, std::string_view commander)
{
    return {.troop = hero.troopOverrideData,
            .troopLevel = hero.troopOverrideLevel,
            .troopStar = hero.troopOverrideStar,
            .troopAbility = hero.troopRandomAbility,
            .levelAbility = hero.troopLevelAbility,
            .tacit = hero.troopTacitParam,
            .guards = hero.guardAbilities,
            .runes = hero.runeAbilities,
            .hasProfession = team == TEAM_FRIEND || hero.enableProfession,
            .isTeamCommander = hero.memHero->id == commander,
            .activeAbilityOff = hero.activeAbilityOff,
            .maxHp = hero.maxHp,
            .casualty = hero.casualty};
}

ArmyPlan PlanOf(const BattleHero& hero, Team team, std::string_view commander)
{
    const bool looksAside = hero.facingRow.Has() && hero.facingColumn.Has();
    return {.hero = MakeHero(*hero.memHero),
            .id = hero.heroId,
            .team = team,
            .row = hero.row,
            .column = hero.column,
            .facing = looksAside ? std::optional<DeployGridPosition>({hero.facingColumn, hero.facingRow}) : std::nullopt,
            .isBoss = hero.isBoss,
            .extras = ExtrasOf(hero, team, commander)};
}

// Enemies of the campaign are awakened according to their rank; the data of other players' heroes contains their awakening.
static void Awaken(MemHero& met)
{
    const std::string type = met.awakening.Has() ? std::string() : GetAwakeningByRank(met.colorRank);
    if (!type.empty()) met.awakening = AwakeningData{.awakenings = {type}, .selected = type};
}

// In a replay, ids and cells come from the log. Otherwise they are assigned here and written to the log.
void CombatMgr::Install(BattleHero& hero, Team team)
{
    const Battle& battle = Battle::Current();
    if (team == TEAM_ENEMY && !battle.isReplay && battle.opponent.empty()) Awaken(hero.memHero.Make());
    if (battle.isReplay) {
        if (!BattleHeroValid(hero)) return LogWarning("A fighter of the log can't be");
    } else {
        if (team == TEAM_FRIEND) Me().Get<TroopOverrideMgr>().FollowHero(hero);
        if (!Equip(hero, team, m_entry.state)) return;
        hero.heroId = CommandRunner::CreateHeroId(team);
        if (team == TEAM_FRIEND && !battle.isDefence) {
            const DeployGridPosition own{hero.column, hero.row};
            const bool hasOwn = battle.isAhead && hero.row.Has() && DeployArea::IsFree(own); // the hero was already placed
            const auto cell = hasOwn ? std::optional(own) : DeployArea::FindCell(hero.memHero->id);
            if (!cell) return LogWarning("{} finds no place on the field", hero.memHero->id);
            hero.row = cell->y;
            hero.column = cell->x;
        }
    }
    ArmyPlan plan = PlanOf(hero, team, team == TEAM_FRIEND ? m_entry.playerCmdHeroId : m_entry.opponentCmdHeroId);
    if (team == TEAM_FRIEND) plan.extras.guinnessAbility = m_entry.guinnessAbility;
    Army* army = CreateArmy(plan);
    if (army && army->ICO_IsTower() && AreTowersFixed(battle)) ForceSetTeam(*army, TEAM_ENEMY);
}

// Keeps a bundle loaded until the armies exist and hold their own assets. Bundles that take too long are left out.
Process CombatMgr::HoldBundle(std::string bundle)
{
    using enum ResourceMgr::AssetStatus;
    ++m_awaitedBundles;
    {
        const Guard hasCome = [this] { --m_awaitedBundles; };
        const RestartHold untilLoaded;
        ResourceMgr::Prioritize(bundle);
        for (int waited = 1; waited <= kPatience && !IsRestarting() && ResourceMgr::GetAssetBundleStatus(bundle) == Updating;
             ++waited) {
            co_await RealSeconds(1);
            Log("Waiting for used assetbundle to be ready \"{}\", totalWait={}.", bundle, waited);
        }
        if (!co_await ResourceMgr::LoadAssetBundle(bundle, "Combat Load")) co_return;
    }
    const Guard giveBack = [&bundle] { ResourceMgr::UnloadAssetBundle(bundle, "Combat Unload"); };
    co_await Until([this] { return !IsInstalling(); });
}

// `joins`: create only the enemy's armies; the player's already exist.
Process CombatMgr::InstallBattleProcess(bool joins)
{
    Battle& battle = Battle::Current();
    const auto isOver = [this, id = battle.id] { return !m_sm->IsState(kInstall) || Battle::Current().id != id; };

    Battlefield::SetMarchDirections(kForward, Vec3(0), battle.isDefence);
    CharacterDef::LockCache();
    const Guard unlock = [] { CharacterDef::UnlockCache(); };
    if (!battle.isReplay) // decides the soldiers that the heroes lead
        for (BattleHero& hero : battle.playerHeroes) Me().Get<TroopOverrideMgr>().FollowHero(hero);
    UsedAssets used;
    used.GatherUsedAssets(battle);
    for (const std::string& bundle : used.bundles) HoldBundle(bundle);
    BattleSounds::Preload(used.sounds);
    if (EffectPlayer::s_current)
        for (const auto& [effect, count] : used.effects) FXMgr::PreAllocateFX(effect, count);
    m_progress = kPrepared;
    co_await Until([this] { return m_awaitedBundles == 0; });
    if (isOver()) co_return;

    const auto units = static_cast<float>(std::max<std::size_t>(battle.enemyHeroes.size() + battle.playerHeroes.size(), 1));
    int created = 0;
    if (!battle.isReplay) {
        TriggerTutorialInBattle(battle);
        DeployHelper::Arrange(battle.enemyHeroes);
    }
    for (const Team team : {TEAM_ENEMY, TEAM_FRIEND}) {
        if (joins && team == TEAM_FRIEND) break;
        std::vector<BattleHero>& heroes = team == TEAM_ENEMY ? battle.enemyHeroes : battle.playerHeroes;
        for (std::size_t i = 0; i < heroes.size(); ++i) {
            Install(heroes[i], team);
            m_progress = kPrepared + (1 - kPrepared) * static_cast<float>(++created) / units;
            if (ShouldWaitForUpdate(created)) co_await NextFrame();
            if (isOver()) co_return;
        }
    }
    m_progress = 1;
    if (const auto rules = BattleModeFeature::Of(battle.mode->mode).rules; rules && !battle.isDefence) {
        battle.rules = rules(battle);
        if (!battle.rules) co_return GiveUp("ERROR/SYSTEM");
    }
    if (!joins) OnFieldSeen();
    if (!joins && !battle.isReplay && !kMusicDeploy.Get().empty()) PlayMusic(kMusicDeploy.Get());
    if (!battle.isDefence && (!battle.replay || battle.replay->screen.empty())) GameUI::PreloadScreen("CombatNew", *this);
    if (battle.isReplay) {
        m_sm->Transition(kHold);
    } else if (joins) {
        m_sm->Transition(kStartBattle);
    } else if (battle.mode->end == EndRule::Never) { // controlled by the tutorial: no deploying and no server
        m_sm->Transition(kWalkIn);
    } else {
        m_sm->Transition(kDeploy);
    }
    HandleWaittingTask();
}

} // namespace kelmor
