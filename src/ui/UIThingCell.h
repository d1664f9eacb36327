#pragma once

#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "player/Price.h"
#include "ui/Press.h"
#include "ui/Things.h"

namespace kelmor
{

// One thing in a list: its picture in a frame of its rank, its amount, stars, and its name where there is room below.
// Held down, it explains itself. A tap is told to whoever lies above.
class UIThingCell : public UIWidget
{
    COMPONENT(UIThingCell)
    UIThingCell();

    bool Show(const Thing& thing);
    const Thing& Shown() const { return m_thing; }
    void ShowEmpty();
    std::string Amount() const; // as it is shown: empty where nobody counts

protected:
    void Created() override;
    Tip ExplainThing();
    void Draw(Canvas& canvas, const Rect& area) const override;

private:
    void Click();
    void DrawFrame(Canvas& canvas, const Rect& tile) const;
    void DrawAmount(Canvas& canvas, const Rect& tile) const;

    Thing m_thing;
    bool m_isEmpty = true;
};
inline Message<Thing> OnItemClicked_{"OnItemClicked"};

// A line of what a battle has brought: the thing, its name, "x 3".
class UIRewardItem : public Component
{
    COMPONENT(UIRewardItem)
    Ref<UIThingCell> item;
    Ref<UILabel> nameValue, countValue;
    bool Show(const Thing& thing);
};

// An icon and a number: what the player has of it, or a price.
class UIAmount : public UIWidget
{
    PLAIN_COMPONENT(UIAmount)
    UIAmount() { SetSize({190, 52}); }

    void Show(const std::string& icon, int amount, bool isShort = false) { Show(icon, std::to_string(amount), isShort); }
    void Show(std::string icon, std::string text, bool isShort = false);
    void Show(const Price& price) { Show(price.Icon(), price.amount, !price.IsHeld()); }
    const std::string& GetText() const { return m_text; }
    void SetPlus(bool hasPlus); // a press leads to more of it

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::string m_icon, m_text;
    bool m_isShort = false, m_hasPlus = false;
};

// The tool-tip of a thing.
class UIPopLootCommonPanel : public Component
{
    COMPONENT(UIPopLootCommonPanel)
    Ref<UIThingCell> item;
    Ref<UILabel> labelTitle, labelOwned, labelInfo, labelDropRate, labelRateInfo;
    void Show(const Thing& thing);
};

struct UIResTipsInfo
{
    Text desc;
};
// The tool-tip that is only a text.
class UIPopResTips : public Component
{
    COMPONENT(UIPopResTips)
    Ref<UILabel> labelInfo;
    void Show(const UIResTipsInfo& info);
};

} // namespace kelmor
