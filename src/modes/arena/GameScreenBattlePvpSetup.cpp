#include "modes/arena/GameScreenBattlePvpSetup.h"

#include "battle/team/FortressEditTeam.h"
#include "config/Configurations.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "ui/ButtonHabits.h"
#include "ui/Notices.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

static const Setting<int> kCoins{"PvpVictoryCoins", 0}; // 0: unknown

void GameScreenBattlePvpSetup::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelRating, &Self::labelPrize, &Self::defenceCaption, &Self::defencePower,
               &Self::updatingRoot, &Self::opponentList, &Self::defenseTeamView, &Self::defence, &Self::oppTeam,
               &Self::refreshValue, &Self::costTicketValue, &Self::towerLock>();
    type.Part<&Self::resPanel>(ShowsResources({GamePvpTicket, GamePvpCurrency, GameGoldCurrency, GameGemCurrency}));
    type.Text<&Self::labelTitle>("COMBAT/PVP");
    type.Text<&Self::updatingRoot>("PLAYER/UPDATING");
    type.Button<&Self::btnBack>([] { SwitchOut(); }, "PvpBack");
    type.Button<&Self::btnRule>(&Self::Explain);
    type.Button<&Self::btnFight>(&Self::Fight, "PvpFightOpponent");
    type.Button<&Self::btnSmallClose>(&Self::CloseOpponent);
    type.Button<&Self::btnRefresh>(&Self::Refresh);
    type.Button<&Self::btnRefill>(&Self::Refill);
    type.Button<&Self::btnEdit>(&Self::EditTeam, "PvpDefTeam");
    type.Button<&Self::btnTower>(&Self::EditTower, "PvpTower");
    type.Button<&Self::btnRankings>(&Self::ShowRankings);
    type.Button<&Self::btnHistory>(&Self::ShowHistory, "PvpHistory");
    type.Button<&Self::btnRedeem>(&Self::Redeem);
    type.Text<&Self::btnFight>("SETUP/TO_TEAM");
    type.Text<&Self::btnRefresh>("PVP/REFRESH");
    type.Text<&Self::btnRefill>("PVP/REFILL");
    type.Text<&Self::btnEdit>("PVP/EDIT_DEFENCE");
    type.Text<&Self::btnTower>("PVP/TOWER");
    type.Text<&Self::btnRankings>("PVP/RANKING");
    type.Text<&Self::btnHistory>("PVP/HISTORY");
    type.Text<&Self::btnRedeem>("PVP/STORE");
    type.Part<&Self::btnTower>(ShowsNotice("Towers"));
    type.Part<&Self::btnHistory>(ShowsNotice("PvpHistory"));
    type.On(OnOpponentTapped_, &Self::Choose);
}

void GameScreenBattlePvpSetup::Enabled()
{
    ProviderScreen::Enabled();
    Lessons::Add(TutorialEventCondition::In_PvpBuilding);
}
void GameScreenBattlePvpSetup::Disabled()
{
    ProviderScreen::Disabled();
    Lessons::Leave(TutorialEventCondition::In_PvpBuilding);
    opponentList->Select({});
}

void GameScreenBattlePvpSetup::Attach(PvpMgr& arena)
{
    btnBack->TakeBackKey();
    btnSmallClose->TakeBackKey();
    btnRefresh->GetObject().GetOrAdd<UIButtonCooldown>().cooldown = 1; // a second tap would pay for opponents never seen
    Follow(arena.OnPvpMatchRefresh, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    Await(arena.RequestOpponents());
    arena.AskRefills();
}

void GameScreenBattlePvpSetup::Mask(bool isWaiting)
{
    updatingRoot->GetObject().SetActive(isWaiting);
    opponentList->GetObject().SetActive(!isWaiting);
    btnFight->SetTouchable(!isWaiting);
}

void GameScreenBattlePvpSetup::Fill(PvpMgr& arena)
{
    const std::vector<UIPVPPlayerTeamInfo> teams = arena.GetMatchList();
    opponentList->Show(CardsOf(teams, "PvpOpponent_"));
    const UIPVPPlayerTeamInfo* chosen = opponentList->ChosenOf(teams);
    const bool hasChosen = chosen != nullptr;
    oppTeam->GetObject().SetActive(hasChosen);
    btnSmallClose->GetObject().SetActive(hasChosen);
    btnFight->PaintDisabled(!hasChosen);
    labelPrize->GetObject().SetActive(hasChosen && kCoins > 0);
    labelPrize->SetText(Text("PVP/WINS", {std::to_string(*kCoins)}));
    costTicketValue->GetObject().SetActive(hasChosen);
    defence->GetObject().SetActive(!hasChosen);
    if (hasChosen) {
        oppTeam->Show(*chosen);
        costTicketValue->Show({GamePvpTicket, chosen->fightCost});
    } else
        ShowDefence();

    refreshValue->Show({GameGoldCurrency, arena.RefreshCost()});
    btnRefill->GetObject().SetActive(PvpMgr::GetRefillCost(0) > 0 &&
                                     PvpMgr::Tickets() < PlayerMgr::GetResourceLimit(ResPvpTicket));
    btnRedeem->GetObject().SetActive(ClientContext::CanEnter(ContextNodeType::Store));
    const bool isLocked = !FortressEditTeamSnapshot::HasUnlockedTowers() || PvpMgr::TowerLocked();
    towerLock->GetObject().SetActive(isLocked);
    btnTower->GetObject().GetOrAdd<GameUIPlaySound>().element = isLocked ? "pvp_match_tower_lock" : "pvp_match_tower";
}

void GameScreenBattlePvpSetup::ShowDefence()
{
    const UIPVPPlayerTeamInfo own = PvpMgr::GetOwnTeam();
    defenseTeamView->Show(own.heroes, false);
    defenceCaption->SetText(Text(own.heroes.empty() ? "PVP/NO_DEFENCE" : "PVP/YOUR_DEFENCE"));
    btnEdit->SetRole(own.heroes.empty() ? ButtonRole::Main : ButtonRole::Usual);
    defencePower->GetObject().SetActive(!own.heroes.empty());
    defencePower->SetText(Text("REPORT/POWER", {UIUtility::NumFormat(own.power)}));
    labelRating->SetText(Text("REPORT/RATING", {UIUtility::NumFormat(own.rating)}));
}

void GameScreenBattlePvpSetup::Choose(const std::string& playerId)
{
    opponentList->Toggle(playerId);
    Changed();
}
void GameScreenBattlePvpSetup::CloseOpponent() { Choose(opponentList->Chosen()); }

void GameScreenBattlePvpSetup::Fight()
{
    if (opponentList->Chosen().empty()) return Toast("SIEGE/CHOOSE_AIM");
    PvpMgr::Instance().Fight(opponentList->Chosen());
}

void GameScreenBattlePvpSetup::Refresh()
{
    if (PvpMgr::Instance().Refresh()) CloseOpponent();
}

void GameScreenBattlePvpSetup::Explain() { ShowRule({.title = "RULE/PVP_TITLE", .content = "RULE/PVP_CONTENT"}); }

void GameScreenBattlePvpSetup::EditTeam()
{
    SwitchIn(ContextNodeType::DefendDeploy);
    Lessons::Trigger(TutorialEventTrigger::EditTeamConfirm);
}

} // namespace kelmor
