#pragma once

#include "battle/team/AuxiliaryItems.h"
#include "battle/team/TeamGroup.h"
#include "engine/ui/UIRows.h"
#include "ui/UIPortrait.h"
#include "ui/UIReportLabelControl.h"

namespace kelmor
{

// One side of a battle between players: the player, the heroes, and after a battle the change of the rating.
struct UIPVPTeamBaseInfo
{
    std::string guildShortName, name, playerIcon, playerFrameIcon;
    int level = 0, power = 0, rating = 0;
    std::vector<UIBattlePlayerHeroInfo> heroes;     // including the tower
    std::optional<UITroopItemDetailInfo> troopInfo; // the soldiers of the team; none: the heroes' usual ones
    std::optional<int> addRating;                   // none: before the fight
    bool isPast = false;                            // a fight of the history: its rating is shown without counting
};

// A hero's card; a long press shows the details.
class UITeamMemberItem : public UIPresetHeroItem
{
    PLAIN_COMPONENT(UITeamMemberItem)
    bool Show(const UIBattlePlayerHeroInfo& member);

protected:
    void Created() override;

private:
    Tip Explain() { return m_isEmpty ? Tip() : TipOf(m_member); }
    UIBattlePlayerHeroInfo m_member;
};

// Shown before and after a fight. Layouts are based on "ui/PvpTeamPanel"; with a `teamView` the heroes are shown as models.
class UIPvpTeamPanel : public Component
{
    COMPONENT(UIPvpTeamPanel)
    Ref<UILabel> labelName, allianceName, labelLevel, labelPower, addRatingValue, noRatingChange;
    Ref<UIReportLabelControl> labelRating; // counts up to the new one
    Ref<UIPortrait> icon;
    Rows<UITeamMemberItem> heroes;
    Ref<UITeamMemberItem> towerItem;
    Ref<UITeamTroopItem> troopItem;
    Ref<UITeamGroup> teamView;
    float RatingAnimationTime = 2, RatingAniamtionDelay = 2; // seconds
    bool isOwn = false;
    void Show(const UIPVPTeamBaseInfo& team);

private:
    void ShowRating(const UIPVPTeamBaseInfo& team);
};

} // namespace kelmor
