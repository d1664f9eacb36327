#pragma once

#include "collection/units/UnitRecords.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/StarRating.h"
#include "ui/UIThingCell.h"

// Small parts that the screens of heroes, troops and towers share.
namespace kelmor
{

// A unit in the selection strip: a portrait in the frame of its rank.
class UIHeroSelectItem : public UIThingCell
{
    PLAIN_COMPONENT(UIHeroSelectItem)
    UIHeroSelectItem() { SetSize({118, 126}); }
    bool Show(const UIHeroSelectInfo& hero);
    void SetChosen(bool isChosen);

protected:
    void Created() override;

private:
    bool ShowHero();
    void Draw(Canvas& canvas, const Rect& area) const override;
    UIHeroSelectInfo m_hero;
    bool m_isChosen = false;
};

// A stat with its name, value, and bonus or new value.
class UIHeroStatEvolvedItem : public Component
{
    COMPONENT(UIHeroStatEvolvedItem)
    Ref<UILabel> labelStat, labelValueOld, labelValueNew;
    bool Show(const UIHeroStatEntry& stat);
    void Set(const std::string& name, const std::string& before, const std::string& after);
};

// The same for the effects of an upgrade.
class UIHeroStatLevelupItem : public UIHeroStatEvolvedItem
{
    PLAIN_COMPONENT(UIHeroStatLevelupItem)
    bool Show(const UIHeroStatChangedEntry& stat);
};

// Shows "30 / 50" and fills the bar. If `needed` is below 1, the bar is full.
void ShowProgress(UIProgress& bar, UILabel& label, int now, int needed);

// Shows the effects of an upgrade and the ability that it unlocked. A tap closes it.
//     panelEvolveup->Show(info, "HERO/RANK_INCREASED");
class UIHeroEvolvePanel : public Component
{
    COMPONENT(UIHeroEvolvePanel)
    Ref<UISurface> back;
    Ref<UILabel> labelLevelup;
    Rows<UIHeroStatLevelupItem> statGrid;
    Ref<UISprite> skillIcon;
    Ref<UILabel> skillName, skillStatsOld, skillStatsNew, unlockAllDesc;
    Ref<UIButton> btnClose;

    void Show(const UIHeroLevelUpInfo& info, const Text& title);
    void Show(const UIHeroEvolvedInfo& info, const Text& title);
    void Show(const UIHeroPromotedInfo& info, const Text& title);
    void HandleClosePanel() { GetObject().SetActive(false); }

protected:
    void Created() override { statGrid->SetRoom({500, 340}); }

private:
    Tip ExplainSkill();
    void Fit(float height);
    // Shows the upgraded value itself (`what`) in the first row.
    void Show(const char* what, int before, int after, const UIHeroStatsChangedInfo& info, const Text& title);
    std::optional<UIHeroAbilityInfo> m_explained; // the unlocked ability, if it has a tool-tip
};

} // namespace kelmor
