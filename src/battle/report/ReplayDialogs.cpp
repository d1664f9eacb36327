#include "battle/report/ReplayDialogs.h"

#include "battle/flow/CombatMgr.h"
#include "core/Ask.h"
#include "engine/draw/Theme.h"

namespace kelmor
{

static UIPVPReportTeamInfo SideOf(const UIReplayPlayerInfo& player)
{
    return {.name = player.name,
            .playerIcon = player.icon,
            .playerFrameIcon = player.iconFrame,
            .level = player.level,
            .power = player.power,
            .rating = player.rating,
            .addRating = player.ratingChange,
            .isPast = true};
}

void GameDialogReplayInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::attacker, &Self::defender>();
    type.Button<&Self::buttonReplay>(&Self::Replay);
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonReplay>("REPORT/WATCH");
    type.Text<&Self::buttonClose>("REPORT/CLOSE");
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogReplayInfo::Fill(const UIReplayInfo& info)
{
    labelTitle->SetText(Text(info.IsVictory() ? "COMBAT/VICTORY" : "COMBAT/DEFEAT"));
    labelTitle->SetColor(info.IsVictory() ? theme::kGold : theme::kBad);
    attacker->Show(SideOf(info.attacker));
    defender->Show(SideOf(info.defender));
}

bool MayWatchHere()
{
    const std::string screen = GameUI::CurrentScreen();
    const bool mayWatch = screen == "Manor" || screen == "Campaign";
    if (!mayWatch) Toast("CHAT/REPLAY_IN_CITY", MessageType::Warning);
    return mayWatch;
}

void GameDialogReplayInfo::Replay()
{
    if (!MayWatchHere()) return;
    const UIReplayInfo info = Info();
    Reply(true);
    if (info.replayCallback)
        info.replayCallback();
    else
        CombatMgr::Instance().RequestCombatReplay(info.battleId, proto::RM_HistoryReplay,
                                                  std::make_shared<const UIReplayInfo>(info), true);
}

void GameDialogReplayShare::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelBattle>();
    type.Text<&Self::labelTitle>("REPLAY/SHARE");
    type.Button<&Self::buttonWorld>(&Self::ShareWorld);
    type.Button<&Self::buttonAlliance>(&Self::ShareAlliance);
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonWorld>("REPLAY/SHARE_WORLD");
    type.Text<&Self::buttonAlliance>("REPLAY/SHARE_ALLIANCE");
}

void GameDialogReplayShare::Fill(const UIReplayShare& share)
{
    labelBattle->SetText(Text::Ready(share.battleName));
    buttonAlliance->SetClickable(share.shareAllianceable);
}

} // namespace kelmor
