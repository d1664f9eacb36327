#pragma once

#include "battle/report/GameScreenCombatReport.h"
#include "battle/report/PvpTeamPanel.h"
#include "proto/pvp.pb.h"

namespace kelmor
{

struct Battle;

using UIPVPReportTeamInfo = UIPVPTeamBaseInfo;
UIPVPReportTeamInfo GetOwner(const Battle& battle, const proto::MsgCombatEndRsp& end);
UIPVPReportTeamInfo GetOpponent(const Battle& battle, const proto::MsgCombatEndRsp& end);
std::string GetSiegeNote(const Battle& battle, const proto::MsgCombatEndRsp& end); // empty: there is nothing to say
// Who leaves a siege without a fight hears of it as if there had been one.
proto::MsgCombatEndRsp ResultOfRetreat(const proto::MsgSiegeRetreatRsp& retreat);

// The arena and the siege of a city: both sides beside each other.
class GameScreenCombatReportPVP : public CombatReportScreen
{
    COMPONENT(GameScreenCombatReportPVP)
    Ref<UIPvpTeamPanel> owner, opponent;
    Ref<UILabel> labelPlunderLimit;
    Rows<UIBroughtItem> rewards;
    float playSiegeTimeOutDelay = 4.5f; // seconds until the note

protected:
    void Fill(CombatMgr& battle) override;

private:
    void ShowNote();
};

} // namespace kelmor
