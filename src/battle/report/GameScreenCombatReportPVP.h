#pragma once

#include "battle/report/GameScreenCombatReport.h"
#include "battle/team/HeroItems.h"
#include "proto/pvp.pb.h"

namespace kelmor
{

struct Battle;

// One side of a battle between players: who it is, how his rating has changed, and who fought for him.
struct UIPVPReportTeamInfo
{
    std::string name, playerIcon, playerFrameIcon;
    int level = 0, power = 0, rating = 0, addRating = 0;
    std::vector<UIBattlePlayerHeroInfo> heroes;
};
UIPVPReportTeamInfo GetOwner(const Battle& battle, const proto::MsgCombatEndRsp& end);
UIPVPReportTeamInfo GetOpponent(const Battle& battle, const proto::MsgCombatEndRsp& end);
std::string GetSiegeNote(const Battle& battle, const proto::MsgCombatEndRsp& end); // empty: there is nothing to say
// Who leaves a siege without a fight hears of it as if there had been one.
proto::MsgCombatEndRsp ResultOfRetreat(const proto::MsgSiegeRetreatRsp& retreat);

class UIPvpTeamPanel : public Component
{
    COMPONENT(UIPvpTeamPanel)
    Ref<UILabel> labelName, labelLevel, labelPower, labelRating;
    Ref<UISprite> icon, iconFrame;
    Rows<UIPresetHeroItem> heroes;
    void Show(const UIPVPReportTeamInfo& team);
};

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
