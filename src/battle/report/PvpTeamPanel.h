#pragma once

#include "battle/team/AuxiliaryItems.h"
#include "battle/team/TeamGroup.h"
#include "engine/ui/UIRows.h"
#include "ui/UIReportLabelControl.h"

namespace kelmor
{

// One side of a battle between players: who it is, who fights for him, and after a battle how his rating has changed.
struct UIPVPTeamBaseInfo
{
    std::string guildShortName, name, playerIcon, playerFrameIcon;
    int level = 0, power = 0, rating = 0;
    std::vector<UIBattlePlayerHeroInfo> heroes;         // his tower is one of them
    std::optional<UIAuxiliaryItemDetailInfo> troopInfo; // whom they lead; none: their usual soldiers
    std::optional<int> addRating;                       // none: nobody has fought
};

// Held down, he tells of himself as he fights there.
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

// Looked at before a fight and after it. A layout begins as "ui/PvpTeamPanel"; with a `teamView` all stand there in person.
class UIPvpTeamPanel : public Component
{
    COMPONENT(UIPvpTeamPanel)
    Ref<UILabel> labelName, allianceName, labelLevel, labelPower, addRatingValue, noRatingChange;
    Ref<UIReportLabelControl> labelRating; // counts up to the new one
    Ref<UISprite> icon, iconFrame;
    Rows<UITeamMemberItem> heroes;
    Ref<UITeamMemberItem> towerItem;
    Ref<UITroopDeployItem> troopItem;
    Ref<UITeamGroup> teamView;
    float RatingAnimationTime = 2, RatingAniamtionDelay = 2; // seconds
    bool isOwn = false;
    void Show(const UIPVPTeamBaseInfo& team);

private:
    void ShowRating(const UIPVPTeamBaseInfo& team);
};

} // namespace kelmor
