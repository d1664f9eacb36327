#pragma once

#include "collection/units/HeroCards.h"
#include "ui/StarRating.h"
#include "ui/UIThingCell.h"

// Tool-tips of a unit's abilities, scrolls and shards. The type of the record selects the panel:
//     Tip GameScreenHero::ExplainCraft() { return UIProfessionAbility{*hero.professionAbilityInfo, true}; }
namespace kelmor
{

// Shows a cost with symbols for three, two and one.
class UIAbilityCostBar : public UIWidget
{
    COMPONENT(UIAbilityCostBar)
    UIAbilityCostBar() { SetSize({200, 30}); }
    int Cost() const { return m_cost; }
    void SetCost(int cost); // 0 to 100

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    int m_cost = 0;
};

// An ability of a race or profession.
struct UIProfessionAbility
{
    UIHeroAbilityInfo ability;
    bool growsWithStars = false;
};
class UIProfessionTips : public Component
{
    COMPONENT(UIProfessionTips)
    Ref<UILabel> labelSkillName, labelLevel, labelDescription, labelStats, labelScale, labelStar, labelNext, labelNextStats;
    Ref<StarRating> starGrid;
    Ref<UIAbilityCostBar> energyGrid;
    void Show(const UIProfessionAbility& info);

protected:
    void Created() override;
};

struct UIAwakeningScrollDetail
{
    std::string id, name;                  // name: a key
    std::string iconHero, iconFrame, desc; // desc: a finished text
};
class UIAwakeningScrollPanel : public Component
{
    COMPONENT(UIAwakeningScrollPanel)
    Ref<UISprite> iconScrollHero, iconScrollFrame;
    Ref<UILabel> labelName, labelInfo;
    void Show(const UIAwakeningScrollDetail& scroll);
};

struct UIAwakeningShardDetail
{
    std::string id, name, iconHero, iconFrame, desc; // finished texts
    int colorRank = 0;
    int value = 0; // selling price
    std::string currency;
};
class UIAwakeningShardPanel : public Component
{
    COMPONENT(UIAwakeningShardPanel)
    Ref<UISprite> iconShardHero, iconShardFrame;
    Ref<UILabel> labelName, labelInfo;
    Ref<UIAmount> labelCost;
    void Show(const UIAwakeningShardDetail& shard);
};

// An ability that an army brings into battle.
struct UIArmyAbilityInfo : UIBattlePveHeroInfo
{
    std::string detail; // a finished text
    bool isEnergyCost = false;
};
class UIPopupAbilityInfoPanel : public Component
{
    COMPONENT(UIPopupAbilityInfoPanel)
    Ref<UILabel> heroName, skillName, description;
    Ref<UISprite> icon;
    Ref<UIAbilityCostBar> grid;
    void Show(const UIArmyAbilityInfo& info);
};

} // namespace kelmor
