#include "battle/deploy/GameScreenDeployNew.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/flow/CombatTracker.h"
#include "battle/flow/Defences.h"
#include "battle/team/FortressEditTeam.h"
#include "battle/ui/BattlePrice.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Engine.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"
#include "ui/UIUtility.h"
#include "ui/hud/GameUICommon.h"

#include <numeric>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kShowAuto{"ShowAutoBattleInDeploy", false}, kShow2X{"Show2XBattleInDeploy", false};

int EnemyPower()
{
    const auto& armies = CombatObjMgr::GetAllArmies();
    return std::accumulate(armies.begin(), armies.end(), 0, [](int sum, const Army* army) {
        return sum + (army->ICO_Team == TEAM_ENEMY ? PowerOfArmy(*army) : 0);
    });
}
} // namespace

void GameScreenDeployNew::Describe(Type<Self>& type)
{
    type.Parts<&Self::costValue, &Self::ticketValue, &Self::enemyPower, &Self::playerHeroInfo, &Self::OpponentHeroInfo,
               &Self::playerArmy, &Self::hint, &Self::labelTime>();
    type.On(OnPlayerPanelHeroSelected_, &Self::OnPlayerPanelHeroSelected);
    type.Button<&Self::buttonStart>(&Self::Start, "CombatStart");
    type.Button<&Self::buttonBack>(&Self::GoBack, "ExitDeploy");
    type.Text<&Self::buttonStart>("COMBAT/START");
}

void GameScreenDeployNew::Created() { playerArmy->SetRoom({150, 640}); }

void GameScreenDeployNew::Attach(CombatMgr&)
{
    Follow(DeployMgr::onArmySelect, &Self::HandleArmySelected);
    Follow(DeployMgr::onPlaced, &Self::ShowArmies);
}

void GameScreenDeployNew::Fill(CombatMgr&)
{
    const Battle& current = Battle::Current();
    buttonBack->TakeBackKey();
    ShowPrice();
    enemyPower->SetText(!current.isDefence && current.mode->mode == BATTLE_MODE_SIEGE
                            ? Text("REPORT/POWER", {UIUtility::NumFormat(EnemyPower())})
                            : Text());
    const auto until = BattleModeFeature::Of(current.mode->mode).deployUntil;
    labelTime->Show(until ? until(current) : Deadline(), current.isDefence ? "TOURNAMENT/DEPLOY_PHASE" : "TIME_LEFT",
                    &Self::TimeIsUp);
    ShowChoices();
    ShowArmies();
    ShowSelected();
}

void GameScreenDeployNew::ShowPrice()
{
    ShowBattlePrice(Battle::Current().plan.get(), *costValue, *ticketValue, {0, -394, 0}, {-80, 0, 0});
}

// Hides the descriptions and the hint while an army is dragged, and the hint while the tutorial prevents dragging.
void GameScreenDeployNew::Update()
{
    const bool isHeld = DeployMgr::IsMovingArmy(), isTaught = TutorialOverlay::IsOpMasked();
    const bool hasChanged = isHeld != m_isHeld || isTaught != m_isTaught;
    m_isHeld = isHeld;
    m_isTaught = isTaught;
    if (hasChanged) ShowSelected();
    if (Clock::Real() < m_nextCheck) return;
    m_nextCheck = Clock::Real() + 1;
    CheckPlan();
}

// The price can change while the player places the armies, for example at midnight. Others may win the fight meanwhile.
void GameScreenDeployNew::CheckPlan()
{
    CombatMgr* battle = GetProvider();
    if (!battle || !battle->IsInDeploy() || KUtility::InRealtimeUpdateProgress()) return;
    ShowPrice();
    const Text why = WhyGone();
    if (why.IsEmpty()) return;
    Toast(why, MessageType::Warning);
    battle->AbortDeploy();
}

Text GameScreenDeployNew::WhyGone() const
{
    const auto& plan = Battle::Current().plan;
    return plan && plan->gone ? plan->WhyGone() : Text();
}

void GameScreenDeployNew::HandleArmySelected(Army*) { ShowSelected(); }

void GameScreenDeployNew::OnPlayerPanelHeroSelected(const int& army)
{
    if (DeployMgr* deploying = DeployMgr::Current()) deploying->SelectArmy(CombatObjMgr::GetArmy(army));
}

void GameScreenDeployNew::ShowArmies() { playerArmy.Show(UIDeployHeroInfoPanel::GetArmyHeros(), {.keepPlace = true}); }

void GameScreenDeployNew::ShowSelected()
{
    const DeployMgr* deploying = DeployMgr::Current();
    const bool isHeld = DeployMgr::IsMovingArmy();
    const Army* army = deploying && !isHeld ? deploying->Selected() : nullptr;
    const bool isOurs = army && army->ICO_Team == TEAM_FRIEND;
    playerHeroInfo->Show(isOurs ? army : nullptr);
    OpponentHeroInfo->Show(isOurs ? nullptr : army);
    playerArmy->GetObject().SetActive(!army || isOurs); // an enemy's description is shown in the same place
    playerArmy->Choose(isOurs ? std::to_string(army->ICO_Id) : std::string());
    hint->GetObject().SetActive(!army && !isHeld && !m_isTaught);
    const CombatMgr* battle =
        army || Battle::Current().isDefence ? nullptr : GetProvider(); // hidden behind an army's description
    buttonAutoBattle->GetObject().SetActive(kShowAuto && battle && battle->CanAutoBattleMode());
    timeScaleControl->GetObject().SetActive(kShow2X && battle && battle->Can2XBattle());
    const bool coversChat = isOurs && Battle::Current().isDefence; // the description is shown there
    GameUICommon* hud = std::exchange(m_coversChat, coversChat) != coversChat ? GameUICommon::Current() : nullptr;
    if (hud) hud->SetChatToggle(!coversChat);
}

// ---- on, or back

void GameScreenDeployNew::Start()
{
    if (CombatMgr* battle = DeployMgr::LetGo() ? GetProvider() : nullptr) battle->FinishDeploy();
}
void GameScreenDeployNew::GoBack()
{
    if (DeployMgr::LetGo()) DeployArea::Save(); // the player may only want to exchange a hero
    if (CombatMgr* battle = GetProvider()) battle->AbortDeploy();
}

// The fight wouldn't count any more. Nor would one with another team, so the player returns to the mode's page.
void GameScreenDeployNew::TimeIsUp()
{
    CombatMgr* battle = GetProvider();
    if (!battle || !battle->IsInDeploy()) return;
    const auto& plan = Battle::Current().plan;
    Toast(plan ? plan->closed : Text("TIME_IS_UP"), MessageType::Warning);
    battle->Leave();
}

// ---- a defence

void GameScreenDefendDeploy::Describe(Type<Self>& type)
{
    type.Button<&Self::buttonEditTeam>(&Self::EditTeam, "DefendDeployEditTeam");
    type.Text<&Self::buttonEditTeam>("DEFENCE/EDIT_TEAM");
    type.Button<&Self::buttonTest>(&Self::TestDefenderBattle, "CombatTest");
    type.Text<&Self::buttonTest>("DEFENCE/TEST");
}

void GameScreenDefendDeploy::Fill(CombatMgr& battle)
{
    GameScreenDeployNew::Fill(battle);
    buttonStart->SetText(Text("DEFENCE/SAVE"));
    hint->SetText(Text(DefenceOf(Battle::Current()).hint));
    buttonTest->GetObject().SetActive(DefenceOf(Battle::Current()).canBeTried);
    enemyPower->SetText(Text("DEFENCE/POWER", {UIUtility::NumFormat(FortressEditTeamSnapshot().Power())}));
    // Without armies there is nothing to place: open the team first. Some places always begin with it.
    const bool isFirst = std::exchange(context, {}) == "begin";
    if (battle.Defenders().heros.empty() || (isFirst && DefenceOf(Battle::Current()).beginsWithTeam))
        Later(0, &GameScreenDefendDeploy::EditTeam);
}

void GameScreenDefendDeploy::EditTeam()
{
    if (GetProvider() && DeployMgr::LetGo())
        GameUI::SwitchWhenIdle("BattleFortressEditTeam", std::make_shared<FortressEditTeamSnapshot>());
}

void GameScreenDefendDeploy::TestDefenderBattle()
{
    if (GetProvider() && DeployMgr::LetGo()) TryOut();
}

Process GameScreenDefendDeploy::TryOut()
{
    if (co_await GetProvider()->SaveDefenderCfg(true) && GetProvider())
        GameUI::SwitchWhenIdle("BattleTestPvpEditTeam", std::make_shared<TestDefenderPvpBattleEditTeamSnapshot>());
}

// Without the time limit, at which TimeIsUp saves the defence.
Text GameScreenDefendDeploy::WhyGone() const
{
    const BattlePlan plan = DefenceOf(Battle::Current()).plan(Battle::Current().place);
    return plan.gone ? plan.gone() : Text();
}

// Whether the suggested armies stand there, but have never been saved.
static bool IsPlaceOpen(const CombatMgr& battle)
{
    const DefenceRules& rules = DefenceOf(Battle::Current());
    return rules.suggest && rules.load(Battle::Current().place).heros.empty() && !battle.Defenders().heros.empty();
}

bool GameScreenDefendDeploy::MustSave() const
{
    CombatMgr* battle = GetProvider();
    if (!battle || !battle->IsInDeploy()) return false;
    const BattlePlan plan = DefenceOf(Battle::Current()).plan(Battle::Current().place);
    const bool isComplete = std::cmp_greater_equal(battle->Defenders().heros.size(), std::max(plan.least, 1));
    return isComplete && (IsPlaceOpen(*battle) || battle->AreDefendersChanged());
}

// When the time is over, a complete defence is saved.
void GameScreenDefendDeploy::TimeIsUp()
{
    CombatMgr* battle = GetProvider();
    if (!battle) return;
    const Text why = WhyGone();
    if (why.IsEmpty() && MustSave()) return static_cast<void>(Save(true));
    Toast(why.IsEmpty() ? Text("TIME_IS_UP") : why, MessageType::Warning);
    if (why.IsEmpty()) battle->DiscardDefenders();
    battle->AbortDeploy();
}

void GameScreenDefendDeploy::AppPaused()
{
    if (CombatMgr* battle = GetProvider()) battle->SaveDefendersInTime();
}

void GameScreenDefendDeploy::Start()
{
    if (GetProvider() && DeployMgr::LetGo()) Save(false);
}

Process GameScreenDefendDeploy::Save(bool isLast)
{
    const bool isSaved = co_await GetProvider()->SaveDefenderCfg();
    if (!isSaved && !isLast) co_return; // the player can change the defence and try again
    if (isSaved) Toast("DEFENCE/SAVED", MessageType::Success);
    if (CombatMgr* battle = GetProvider()) battle->AbortDeploy();
}

void GameScreenDefendDeploy::GoBack() { AskToLeave(); }

Process GameScreenDefendDeploy::AskToLeave()
{
    CombatMgr* leaving = GetProvider();
    const bool isOpen = leaving && IsPlaceOpen(*leaving);
    if (isOpen || (leaving && leaving->AreDefendersChanged())) {
        const bool isSure =
            co_await Ask("EXIT_DEFENDER_DEPLOY_PROMPT_TITLE", isOpen ? "DEFENCE/STILL_OPEN" : "EXIT_DEFENDER_DEPLOY_PROMPT_MSG",
                         {.yes = "EXIT", .no = "CANCEL", .isCurrent = [] { return CombatMgr::Instance().IsInDeploy(); }});
        if (!isSure) co_return;
    }
    if (CombatMgr* battle = GetProvider()) {
        battle->DiscardDefenders();
        battle->AbortDeploy();
    }
}

} // namespace kelmor
