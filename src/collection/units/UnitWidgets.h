#pragma once

#include "collection/units/UnitRecords.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/StarRating.h"
#include "ui/UIThingCell.h"

// Small parts that the screens of heroes, troops and towers share.
namespace kelmor
{

// One of those between whom the player goes back and forth: a portrait in the frame of its rank.
class UIHeroSelectItem : public UIThingCell
{
    PLAIN_COMPONENT(UIHeroSelectItem)
    UIHeroSelectItem() { SetSize({118, 126}); }
    bool Show(const UIHeroSelectInfo& hero);
    void SetChosen(bool isChosen);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isTaken = false;
};

// A stat: its name, what it is, and what is added or what it becomes.
class UIHeroStatEvolvedItem : public Component
{
    COMPONENT(UIHeroStatEvolvedItem)
    Ref<UILabel> labelStat, labelValueOld, labelValueNew;
    bool Show(const UIHeroStatEntry& stat);
    void Set(const std::string& name, const std::string& before, const std::string& after);
};

// The same for what a change has brought.
class UIHeroStatLevelupItem : public UIHeroStatEvolvedItem
{
    PLAIN_COMPONENT(UIHeroStatLevelupItem)
    bool Show(const UIHeroStatChangedEntry& stat);
};

// "30 / 50", and the bar behind it. Where nothing more is needed (below 1) it is complete.
void ShowProgress(UIProgress& bar, UILabel& label, int now, int needed);

// Celebrates: what has risen, and the ability that it opened. A tap puts it away.
//     panelEvolveup->Show(info, "HERO/RANK_INCREASED");
class UIHeroEvolvePanel : public Component
{
    COMPONENT(UIHeroEvolvePanel)
    Ref<UISurface> back;
    Ref<UILabel> labelLevelup;
    Rows<UIHeroStatLevelupItem> statGrid;
    Ref<UISprite> skillIcon;
    Ref<UILabel> skillName, skillStatsOld, skillStatsNew;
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
    // With what has changed itself as the first row.
    void Show(const char* what, int before, int after, const UIHeroStatsChangedInfo& info, const Text& title);
    std::optional<UIHeroAbilityInfo> m_explained; // the ability that it opened, if it tells more of itself
};

} // namespace kelmor
