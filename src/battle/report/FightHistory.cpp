#include "battle/report/FightHistory.h"

#include "config/Friendly.h"
#include "config/ServerTime.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "engine/TextFormat.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "player/Player.h"
#include "ui/Tabs.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{

// ---- one fight

void UIPvpHistroyItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::labelName, &Self::labelPower, &Self::passTimeValue, &Self::labelResult, &Self::ratingValue,
               &Self::labelBattleId>();
    type.Button<&Self::btnReplay>(&Self::Replay);
    type.Button<&Self::btnShare>(&Self::Share);
    type.Button<&Self::btnStats>(&Self::Stats);
    type.Button<&Self::btnReport>(&Self::Report);
    type.Button<&Self::btnRevenge>(&Self::Revenge);
    type.Button<&Self::btnDetail>(&Self::Detail);
    type.Text<&Self::btnRevenge>("REPLAY/REVENGE");
    type.Text<&Self::btnDetail>("HISTORY/DETAIL");
}

// Whether the entry stands for a whole raid, not for one of its fights.
static bool IsRaid(const UIReplayInfo& fight) { return fight.mode == proto::BATTLE_MODE_CITY_SIEGE && fight.place.empty(); }

bool UIPvpHistroyItem::Show(const std::shared_ptr<const UIReplayInfo>& fight)
{
    m_info = fight;
    if (!fight) return false;
    const UIReplayPlayerInfo& other = fight->Opponent();
    icon->Show(other.icon, other.iconFrame, other.level);
    labelName->SetText(fight->place.empty() ? Text::Plain(other.name) : Text::Ready(fight->place));
    labelPower->GetObject().SetActive(other.power > 0);
    labelPower->SetText(Text("REPORT/POWER", {UIUtility::NumFormat(other.power)}));
    const std::int64_t passed = (KUtility::NowMilliSec() - fight->battleEndTime) / 1000;
    passTimeValue->SetText(Text("HISTORY/PASS_TIME_STR", {KUtility::GetFriendlyTimeString(
                                                             static_cast<double>(std::max<std::int64_t>(passed, 0)), true)}));
    labelResult->SetText(Text(fight->IsVictory() ? "COMBAT/VICTORY" : "COMBAT/DEFEAT"));
    labelResult->SetColor(fight->IsVictory() ? theme::kGood : theme::kBad);
    ratingValue->GetObject().SetActive(fight->place.empty()); // only the whole raid changes it
    ratingValue->SetText(fmt::format("{:+}", fight->Own().ratingChange));

    const bool canBeWatched = fight->battleId > 0;
    labelBattleId->GetObject().SetActive(canBeWatched);
    labelBattleId->SetText(Text("HISTORY/BATTLE_ID", {std::to_string(fight->battleId)}));
    const auto offer = [](UIButton& button, bool isOffered, bool isClickable) {
        button.GetObject().SetActive(isOffered);
        button.SetClickable(isClickable);
    };
    offer(*btnReplay, static_cast<bool>(fight->replayCallback), canBeWatched);
    offer(*btnShare, static_cast<bool>(fight->shareCallback), canBeWatched);
    offer(*btnStats, static_cast<bool>(fight->statsCallback), canBeWatched);
    offer(*btnReport, static_cast<bool>(fight->cheatReportCallback), !fight->hasBeenReported);
    offer(*btnRevenge, fight->isDefender && fight->revengeCallback, fight->CanAvenge());
    offer(*btnDetail, IsRaid(*fight), !fight->battleList.empty());
    const bool isAlone = !btnRevenge->GetObject().IsActiveSelf() && !btnDetail->GetObject().IsActiveSelf();
    if (Object* deeds = GetObject().Child("deeds")) deeds->SetLocalPosition({isAlone ? 240 : 0, 0, 0}); // up to the edge
    return true;
}

void UIPvpHistroyItem::Do(std::function<void()> UIReplayInfo::* deed)
{
    const auto fight = m_info; // the deed may fill the list anew
    if (fight && (*fight).*deed) ((*fight).*deed)();
}

void UIPvpHistroyItem::Tapped()
{
    if (!m_info || !IsRaid(*m_info))
        Do(&UIReplayInfo::subMenuCallback);
    else if (!m_info->battleList.empty())
        Detail();
}

void UIPvpHistroyItem::Detail()
{
    if (m_info) kelmor::Show(RaidFightsOf(*m_info));
}

void UIPvpHistroyItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (!m_info) return;
    const Color side = m_info->IsVictory() ? theme::kGood : theme::kBad;
    canvas.Fill(Shape::Box({area.x + 8, area.y + 16, 8, area.height - 32}, 4), side);
}

// ---- all of them

void GameScreenHistory::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::playerName, &Self::playerLevel, &Self::rankValue, &Self::ratingValue,
               &Self::historyRoot, &Self::labelEmpty, &Self::updatingRoot, &Self::noticeDefend>();
    type.Text<&Self::labelTitle>("HISTORY/TITLE");
    type.Text<&Self::labelEmpty>("HISTORY/EMPTY");
    type.Text<&Self::updatingRoot>("PLAYER/UPDATING");
    type.Part<&Self::tabAttack>(IsTab("attack"));
    type.Part<&Self::tabDefend>(IsTab("defend"));
    type.Text<&Self::tabAttack>("HISTORY/ATTACKS");
    type.Text<&Self::tabDefend>("HISTORY/DEFENCES");
    type.Button<&Self::btnReturn>(&Self::OnButtonCloseClick, "HistoryBack");
    type.On(OnTabFilterChanged_, &Self::ShowTab);
}

void GameScreenHistory::Created()
{
    btnReturn->TakeBackKey();
    historyRoot->SetRoom({1300, 760});
    historyRoot->perLine = 1;
}

void GameScreenHistory::Disabled()
{
    const ClientContext& places = ClientContext::Instance();
    m_returns = places.HasNodeInStack(ContextNodeType::PvpHistory) || places.HasNodeInStack(ContextNodeType::SiegeHistory);
    ProviderScreen::Disabled();
}

void GameScreenHistory::Attach(IPvpHistoryInfoProvider& fights)
{
    if (!std::exchange(m_returns, false)) GetObject().Get<TabManager>()->SwitchToTab("attack");
    Follow(fights.onHistoryUpdateComplete, &Self::Changed);
    Await(fights.RequestUpdateHistory());
}

void GameScreenHistory::Mask(bool isWaiting)
{
    m_isWaiting = isWaiting;
    updatingRoot->GetObject().SetActive(isWaiting);
    historyRoot->GetObject().SetActive(!isWaiting);
}

void GameScreenHistory::Fill(IPvpHistoryInfoProvider& fights)
{
    playerName->SetText(Text::Plain(Me().Name()));
    playerLevel->SetText(Text("REPORT/LEVEL", {std::to_string(Me().Level())}));
    rankValue->GetObject().SetActive(fights.rank() > 0);
    rankValue->SetText(Text("HISTORY/RANK", {std::to_string(fights.rank())}));
    ratingValue->SetText(Text("REPORT/RATING", {UIUtility::NumFormat(fights.rating())}));
    if (m_areDefences && !m_isWaiting && fights.HasUnseenDefences()) fights.SeeDefences();
    noticeDefend->GetObject().SetActive(fights.HasUnseenDefences());
    const auto& list = m_areDefences ? fights.GetDefendHistoryList() : fights.GetAttackHistoryList();
    labelEmpty->GetObject().SetActive(list.empty() && !m_isWaiting);
    historyRoot.Show(list, {.keepPlace = true});
}

void GameScreenHistory::ShowTab(const std::string& filter)
{
    m_areDefences = filter == "defend";
    historyRoot->ScrollTo(0);
    Changed();
}

void GameScreenHistory::OnButtonCloseClick() { SwitchOut(); }

std::shared_ptr<const UIReplayInfo> SampleFight(int ratingChange, bool isDefender)
{
    const auto fight = std::make_shared<UIReplayInfo>();
    const auto side = [](const char* name, const char* icon, int change) {
        UIReplayPlayerInfo player;
        player.name = name;
        player.icon = icon;
        player.level = 40;
        player.power = 39'000;
        player.rating = 1400;
        player.ratingChange = change;
        return player;
    };
    fight->attacker = side(isDefender ? "Torvald" : "Ansa", "icon_player_02", isDefender ? -ratingChange : ratingChange);
    fight->defender = side(isDefender ? "Ansa" : "Torvald", "icon_player_01", isDefender ? ratingChange : -ratingChange);
    fight->isDefender = isDefender;
    fight->battleId = 4711;
    fight->battleEndTime = KUtility::NowMilliSec() - 7'200'000;
    fight->result = ratingChange > 0 ? proto::CombatResult_Victory : proto::CombatResult_Defeat;
    fight->revengeId = "another";
    fight->replayCallback = fight->shareCallback = fight->statsCallback = fight->revengeCallback = fight->subMenuCallback =
        fight->cheatReportCallback = [] {};
    return fight;
}

// ---- those of one raid

UIRaidFights RaidFightsOf(const UIReplayInfo& raid)
{
    const auto coloured = [](int value) {
        return fmt::format("{}{}{}[-]", value > 0 ? "[7CC56B]+" : "[F0755F]", value < 0 ? "-" : "",
                           UIUtility::NumFormat(std::abs(value)));
    };
    const UIReplayPlayerInfo& own = raid.Own();
    return {.title = Text::Plain(raid.Opponent().name),
            .facts = Text::Ready(
                Format(Localisation::Get("HISTORY/RAID_FACTS"), coloured(own.ratingChange), coloured(own.resourceChange))),
            .fights = raid.battleList};
}

void GameDialogRaidFights::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelFacts, &Self::fights>();
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogRaidFights::Created()
{
    fights->SetRoom({1300, 650});
    fights->perLine = 1;
}

void GameDialogRaidFights::Fill(const UIRaidFights& info)
{
    labelTitle->SetText(info.title);
    labelFacts->SetText(info.facts);
    fights.Show(info.fights);
}

} // namespace kelmor
