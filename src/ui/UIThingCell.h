#pragma once

#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "player/Price.h"
#include "ui/Press.h"
#include "ui/Things.h"

#include <array>

namespace kelmor
{

// A hero's rune slots as screens arrange them, in two rows of three.
inline constexpr std::array kRunePlaces{proto::RUNE_SLOT_LEFT,         proto::RUNE_SLOT_MIDDLE,
                                        proto::RUNE_SLOT_RIGHT,        proto::RUNE_SLOT_LEFT_LOWER,
                                        proto::RUNE_SLOT_MIDDLE_LOWER, proto::RUNE_SLOT_RIGHT_LOWER};

// A thing in a list: its picture in a frame for its rank, amount, stars, and the name if there is room below. Holding it shows
// a tool-tip. A tap is sent upwards.
class UIThingCell : public UIWidget
{
    COMPONENT(UIThingCell)
    UIThingCell();

    bool Show(const Thing& thing);
    const Thing& Shown() const { return m_thing; }
    void ShowEmpty();
    std::string Amount() const; // the text shown; empty if the amount doesn't matter

protected:
    void Created() override;
    Tip ExplainThing();
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 4; } // a long word of the name may use some of the gap between cells

private:
    void Click();
    void DrawFrame(Canvas& canvas, const Rect& tile) const;
    void DrawAmount(Canvas& canvas, const Rect& tile) const;

    Thing m_thing;
    bool m_isEmpty = true;
};
inline Message<Thing> OnItemClicked_{"OnItemClicked"};

// A reward of a battle: the thing, its name and "x 3".
class UIRewardItem : public Component
{
    COMPONENT(UIRewardItem)
    Ref<UIThingCell> item;
    Ref<UILabel> nameValue, countValue;
    bool Show(const Thing& thing);
};

// An icon and a number, for an amount or a price.
class UIAmount : public UIWidget
{
    COMPONENT(UIAmount)
    bool isFramed = true; // false: on a button; the tint is the colour of the number
    UIAmount() { SetSize({190, 52}); }

    void Show(const std::string& icon, int amount, bool isShort = false) { Show(icon, std::to_string(amount), isShort); }
    void Show(std::string icon, std::string text, bool isShort = false);
    void Show(const Price& price) { Show(price.Icon(), price.amount, !price.IsHeld()); }
    const std::string& GetText() const { return m_text; }
    void SetPlus(bool hasPlus); // a tap leads to the place where the player can get more

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    void DrawOnButton(Canvas& canvas, const Rect& area, const std::string& number) const;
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
// A tool-tip with only a text.
class UIPopResTips : public Component
{
    COMPONENT(UIPopResTips)
    Ref<UILabel> labelInfo;
    void Show(const UIResTipsInfo& info);
};

} // namespace kelmor
