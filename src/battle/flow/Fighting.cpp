#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/NextFight.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/BattleMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/IncompleteBattle.h"
#include "battle/show/BattleSounds.h"
#include "config/Configurations.h"
#include "core/GameCore.h"
#include "core/HalcyraMgr.h"
#include "core/Lessons.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Preferences.h"
#include "net/Send.h"
#include "platform/Trace.h"
#include "ui/GameUI.h"
#include "ui/tools/DebugConsoleMgr.h"

// The battle itself: from the server's permission to begin until the last hit.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<float> kTimeLimit{"PvpTimer", 0};
constexpr const char* kNoManaDrops = "ForbidCampaignManaDropFX";

const ConsoleCommand manaDrops{
    "switchcampaignmanafx", "whether fallen enemies of the campaign leave mana behind", [](const ConsoleCommand::Words&) {
        const bool areSeen = Preferences::Has(kNoManaDrops);
        if (areSeen)
            Preferences::Delete(kNoManaDrops);
        else
            Preferences::SetText(kNoManaDrops, "Yes");
        Preferences::Save();
        DebugConsoleMgr::AppendText(std::string("Enable Campaign Mana fx now is state: ") + (areSeen ? "True" : "False"));
    }};
} // namespace

void CombatMgr::EnterStartBattle(StateName)
{
    m_combatStartTime = Clock::Real();
    CombatTracker::TraceStart();
    Trace("battle_initiated", {{"encounter_name", GetCombatBattleName()}});
    AskToStart();
}

Process CombatMgr::AskToStart()
{
    const Answer answer = co_await Send<MSG_COMBAT_START_REQ>({.battleId = Battle::Current().id});
    if (!m_sm->IsState(kStartBattle)) co_return;
    answer ? m_sm->Transition(kBattle) : AbortDeploy();
}

void CombatMgr::EnterBattle(StateName)
{
    const Choices choices = ChoicesNow();
    SetAutoBattleMode(choices.isAuto && CanAutoBattleMode());
    SetUse2XBattleMode(choices.isFast && Can2XBattle());
    GameUI::SwitchWhenIdle("CombatNew", *this, "entry_battle?");
    BeginCombat();
}

MsgCombatCommandSetHeader CombatMgr::CreateBattleData() const
{
    const Battle& battle = Battle::Current();
    MsgCombatCommandSetHeader header{.battleId = battle.id, .mode = battle.mode->mode, .scene = battle.scene};
    if (!battle.opponent.empty()) header.opponentUserId = battle.opponent;
    const auto asEntered = [&](const Army& army) { // completed with the data from the server
        const auto& heroes = army.ICO_Team == TEAM_FRIEND ? battle.playerHeroes : battle.enemyHeroes;
        const auto* entered = FindIn(heroes, army.ICO_Id, &BattleHero::heroId);
        return entered ? *entered : BattleHero{.heroId = army.ICO_Id};
    };
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        BattleHero hero = asEntered(*army);
        hero.memHero = army->GetHero().info;
        hero.row = army->ICO_DeployRow();
        hero.column = army->ICO_DeployCol();
        hero.maxHp = army->ICO_Stats.MaxHp();
        hero.troopTacitParam = army->ICO_TroopTacitParam(); // `asEntered` doesn't know it for armies that the mode has created
        hero.isBoss = army->IsBoss ? Opt<bool>(true) : Opt<bool>();
        const int casualty = army->ICO_Stats.MaxHp() - army->ICO_Stats.CurrentHp();
        hero.casualty = casualty > 0 ? Opt<std::int32_t>(casualty) : Opt<std::int32_t>();
        (army->ICO_Team == TEAM_FRIEND ? header.playerHeroes : header.enemyHeroes).push_back(std::move(hero));
    }
    header.siegeTowerBotId = SiegeTowerAbilityBot::Standing();
    return header;
}

void CombatMgr::BeginCombat()
{
    Battle& battle = Battle::Current();
    CommandRunner::Clear();
    BattleWork::BeginAll();
    EnergyMgr::ResetBoth();
    BattleMgr::Begin();
    NextFight::Begins(battle);
    if (battle.mode->timer && Configuration().GetBool(battle.mode->timer, false)) battle.timeLimit = kTimeLimit;
    // Armies that it creates are part of the log's header.
    if (const auto begin = BattleModeFeature::Of(battle.mode->mode).begin) begin(battle);
    CommandRunner::CombatInitData() = CreateBattleData();
    SpellAbilityBot::Bring(battle, CommandRunner::CombatInitData());
    if (!battle.isDebug) CombatCommandSender::StartCombat(battle.id);
    m_timeOutAt = CombatTimebase::TotalTime() + battle.timeLimit;
    m_combatTracker = {.AutoBattleModeUsed = m_auto, .Use2XBattleMode = m_2XBattleMode};
    On(CombatObjMgr::onNews(), &CombatMgr::OnNews);
    onCombatReady();
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs())) mind->BeginCombat();
    EnemyBot::StartCombat();
    Lessons::Trigger(TutorialEventTrigger::CombatStart);
    BattleSounds::Enable();
    GameCore::PreventSleep();
    HalcyraMgr::StartTimedSnapshot("CombatBegin");
    RefreshIncompleteBattle();
}

void CombatMgr::OnNews(const CombatNews& news)
{
    if (!IsInCombat()) return;
    if (news.what == CombatNews::Fell) {
        RefreshIncompleteBattle();
        HandleCampaignUnitDied(news.army);
    }
    const Army* army = news.what == CombatNews::Ability ? CombatObjMgr::GetArmy(news.army) : nullptr;
    if (army && army->ICO_Team == TEAM_FRIEND && army->ActiveAbilityInProgress())
        m_combatTracker.abilityFired.emplace_back(news.ability);
}

void CombatMgr::HandleCampaignUnitDied(int armyId)
{
    const Battle& battle = Battle::Current();
    const Army* army = CombatObjMgr::GetArmy(armyId);
    const bool isSeen =
        battle.mode->mode == BATTLE_MODE_CAMPAIGN && !battle.campaign.empty() && !Preferences::Has(kNoManaDrops);
    if (!isSeen || !army || army->ICO_Team != TEAM_ENEMY || !EffectPlayer::s_current) return;
    constexpr float kAtMost = 5; // seconds, if the effect repeats
    const EffectHandle mana = FXMgr::PlayFX(CAMPAIGN_DROP_MANA_FX, nullptr, army->ICO_Center());
    if (FXInstance* shown = FXMgr::Find(mana.Id()); shown && shown->loop) shown->KillSelf(kAtMost);
}

void CombatMgr::UpdateBattle()
{
    PauseIfAway();
    m_combatTracker.CombatTime += CombatTimebase::DeltaTime();
    BattleMgr::Update(IsTimeOut());
    if (BattleMgr::IsComplete()) m_sm->Transition(kEndBattle);
}

void CombatMgr::ExitBattle(StateName)
{
    m_isAway = false;
    EnemyBot::StopCombat();
    CommandRunner::EndCombat();
    AbilityQueue::Reset();
    for (Army* army : std::vector(CombatObjMgr::GetAllArmies())) {
        army->ICO_OnEndCombat();
        for (Ability& ability : army->abilities)
            if (ability) ability.Cancel();
    }
    BuffManager::DisableAllBuffs();
    if (CombatTimebase::CombatPaused()) CombatTimebase::UnpauseCombat();
    Choose({m_auto, m_2XBattleMode});
    SetUse2XBattleMode(false);
    BattleSounds::Disable();
    GameCore::RestoreSleep();
}

bool CombatMgr::AutoBattleMode() const { return IsInDeploy() ? ChoicesNow().isAuto : m_auto; }
bool CombatMgr::Use2XBattleMode() const { return IsInDeploy() ? ChoicesNow().isFast : m_2XBattleMode; }

constexpr int kAutoBit = 1, kFastBit = 2;
static std::string KeyOfChoices() { return "Fight_" + EnumName(Battle::Current().mode->mode); }

CombatMgr::Choices CombatMgr::ChoicesNow()
{
    const std::int64_t chosen = Preferences::GetInt(KeyOfChoices());
    return {.isAuto = (chosen & kAutoBit) != 0, .isFast = (chosen & kFastBit) != 0};
}
void CombatMgr::Choose(Choices choices)
{
    Preferences::SetInt(KeyOfChoices(), (choices.isAuto ? kAutoBit : 0) | (choices.isFast ? kFastBit : 0));
    Preferences::Save();
}

void CombatMgr::SetAutoBattleMode(bool isAuto)
{
    if (IsInDeploy()) return Choose({isAuto, ChoicesNow().isFast});
    m_auto = isAuto;
    m_combatTracker.AutoBattleModeUsed |= isAuto;
    EnemyBot::EnableCombat(TEAM_FRIEND, isAuto);
}

void CombatMgr::SetUse2XBattleMode(bool isFast)
{
    if (IsInDeploy()) return Choose({ChoicesNow().isAuto, isFast});
    if (std::exchange(m_2XBattleMode, isFast) == isFast) return;
    m_combatTracker.Use2XBattleMode |= isFast;
    isFast ? CombatTimebase::RequestSpeedup(2, true) : CombatTimebase::SpeedupFinish(true);
}

} // namespace kelmor
