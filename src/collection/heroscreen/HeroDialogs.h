#pragma once

#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/HeroCouncil.h"
#include "collection/heroscreen/AbilityPanel.h"
#include "ui/Dialog.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// Shows a hero or troop with all abilities, also one that the player doesn't own. Does nothing for an unknown id.
//     ShowHeroPreview("HC012", 5, HeroMgr::maxAbilityLevel);
void ShowHeroPreview(std::string_view heroId, int star = 0, std::span<const int> abilityLevels = {}, bool showPower = false);
void ShowTroopPreview(std::string_view troopType, int star = 0);

// An ability's icon and name. Holding it shows the description.
class UIHeroAbilityItem : public Component
{
    COMPONENT(UIHeroAbilityItem)
    Ref<UISprite> icon;
    Ref<UILabel> abilityName;
    bool Show(const UIHeroAbilityInfo& ability);

private:
    Tip Explain() { return UIProfessionAbility{m_info}; }
    UIHeroAbilityInfo m_info;
};

class GameDialogHeroPreview : public Dialog<UIHeroPreviewInfo>
{
    COMPONENT(GameDialogHeroPreview)
    Ref<UIStage> previewer;
    Ref<UILabel> labelName, profession, description, labelHeroPower, troopAbilityName, troopAbility, troopLevelAbility;
    Ref<StarRating> starRating;
    Ref<UISprite> iconRarity, iconRace, roleIcon, iconSoloCmd, iconTeamCmd;
    Rows<UIHeroAbilityItem> grid;
    Ref<UIButton> buttonClose;

protected:
    void Created() override { grid->SetRoom({620, 330}); }
    void Fill(const UIHeroPreviewInfo& info) override;

private:
    Tip ExplainRarity();
    Tip ExplainRace();
    Tip ExplainRole();
    Tip ExplainSoloCmd();
    Tip ExplainTeamCmd();
};

// The tool-tip of a skin, with a model of the hero wearing it.
struct UIHeroSkinTipsInfo
{
    Text name;
    std::string model;
};
class UIPopHeroSkinTips : public Component
{
    COMPONENT(UIPopHeroSkinTips)
    Ref<UIStage> heroView;
    Ref<UILabel> heroName;
    void Show(const UIHeroSkinTipsInfo& skin);

protected:
    void Created() override { heroView->SetSize({300, 340}); }
};

// Shown when the player receives a hero's stones: their number, and how many are needed. Closes by itself.
class GameDialogHeroRelicGains : public Dialog<UIHeroCouncilInfo>
{
    COMPONENT(GameDialogHeroRelicGains)
    Ref<UISprite> heroIcon;
    Ref<UILabel> labelName, relicCurrent;
    Ref<StarRating> starRating;
    Ref<UIProgress> relicProgressBar;
    static constexpr double S_CLOSE_DELAY_TIME = 2, kFades = 0.5;

protected:
    void Fill(const UIHeroCouncilInfo& info) override;

private:
    Process GoAway();
};

// Opens it for the first hero in `rewards` that the player doesn't own yet. False if there is none.
bool ShowHeroRelicGains(const std::vector<proto::GameThingInfo>& rewards, const std::string& context);

// A hero can now be awakened.
struct UIUnlockScroll
{
    std::string scroll; // the item
    std::string awakeningType;
};
class GameDialogUnlockScroll : public Dialog<UIUnlockScroll>
{
    COMPONENT(GameDialogUnlockScroll)
    Ref<UILabel> title_relic, scrollInfo;
    Ref<UISprite> iconAwakening;
    Ref<UIStage> viewer;
    Ref<UIButton> buttonClose;

protected:
    void Fill(const UIUnlockScroll& info) override;
};

} // namespace kelmor
