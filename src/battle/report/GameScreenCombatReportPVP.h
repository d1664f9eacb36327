#pragma once

#include "battle/report/GameScreenCombatReport.h"
#include "battle/team/HeroItems.h"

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
// Why there was nothing to plunder; empty if there was.
Text GetSiegeNote(const Battle& battle, const proto::MsgCombatEndRsp& end);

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
    Rows<UIThingCell> rewards;

protected:
    void Fill(CombatMgr& battle) override;
};

} // namespace kelmor
