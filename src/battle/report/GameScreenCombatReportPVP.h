#pragma once

#include "battle/report/CombatReportScreen.h"
#include "battle/report/PvpTeamPanel.h"
#include "proto/pvp.pb.h"

namespace kelmor
{

struct Battle;

using UIPVPReportTeamInfo = UIPVPTeamBaseInfo;
UIPVPReportTeamInfo GetOwner(const Battle& battle, const proto::MsgCombatEndRsp& end);
UIPVPReportTeamInfo GetOpponent(const Battle& battle, const proto::MsgCombatEndRsp& end);
std::string GetSiegeNote(const Battle& battle, const proto::MsgCombatEndRsp& end); // empty: there is nothing to say
// A siege that is left without a fight gets a report, too.
proto::MsgCombatEndRsp ResultOfRetreat(const proto::MsgSiegeRetreatRsp& retreat);

// The report of the arena and of city sieges: both sides beside each other.
class GameScreenCombatReportPVP : public CombatReportScreen
{
    COMPONENT(GameScreenCombatReportPVP)
    Ref<UISurface> card;
    Ref<UIPvpTeamPanel> owner, opponent;
    Ref<UILabel> labelPlunderLimit;
    Rows<UIBroughtItem> rewards;
    float playSiegeTimeOutDelay = 4.5f;  // seconds until the note
    float SummonTowerAniamtionDelay = 4; // seconds until a new tower is presented

protected:
    void Fill(CombatMgr& battle) override;

private:
    void FitPanel(bool isShort);
    void ShowNote();
    void ShowTower();
};

} // namespace kelmor
