#pragma once

// Not used yet: lists and wheels in which the chosen entry moves to the middle. Features use Rows (engine/ui/UIRows.h).

#include "engine/Template.h"
#include "engine/ui/UILayouts.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIScrollView.h"
#include "ui/StarRating.h"

// Lists to choose from by a tap, which brings the chosen one into the middle.
namespace kelmor
{

// What was tapped, told upwards by its button.
inline Message<Ref<Object>> OnSelectorItemClick_{"OnSelectorItemClick"};

// On each thing that can be chosen. The tutorial knows it as "SelectorClick", or "SelectorClick_" and its option.
class UISelectorClick : public UIButton
{
    COMPONENT(UISelectorClick)
    UISelectorClick() { SetName("SelectorClick"); }
    bool centerOnClick = true;
    void SetFocus();

private:
    void Tapped() override;
    void Draw(Canvas&, const Rect&) const override {} // its content shows
};

// Puts whatever it is given into buttons, side by side.
class UISelectorGrid : public UIGrid
{
    COMPONENT(UISelectorGrid)
    bool centerOnClick = true;
    bool adjustMaxLine = false; // as many beside each other as the view is wide
    Event<Object&> onItemSelected;

    void AddItem(Object& content, const std::string& option = {});
    void SetFocus(const Object& content); // as a tap does
    void Clear();
    void ResetPosition(); // of the view that it scrolls in
    void Layout() override;

protected:
    void Enabled() override;

private:
    void OnSelectorItemClick(const Ref<Object>& button);
};

// A ring of a few slots that scrolls without end. A slot's number may be below 0 or beyond the data: IndexWrap leads it back.
// The first slot is chosen at the start.
class UISelectorWheel : public UIWrapContent
{
    COMPONENT(UISelectorWheel)
    Event<Object&> onItemSelected; // what lies in the slot, else the slot
    static int IndexWrap(int index, int count);
    void RefreshContents(bool reselect); // back to the start, with all slots filled anew

protected:
    void Started() override;
    // Upright, it is read downwards.
    void UpdateItem(Object& item, int index) override { onItem(item, IsHorizontal() ? index : -index); }

private:
    void ChooseFirst();
    void OnSelectorItemClick(const Ref<Object>& button);
};

// What a wheel shows: for a component that makes the items and fills them.
class ISelectorWheelCtx
{
public:
    virtual ~ISelectorWheelCtx() = default;
    virtual Object* CreateWheelItem() = 0; // for a slot that is still empty
    virtual void OnWheelUpdate(Object& item, int index) = 0;
    virtual void OnWheelSelect(Object& item) = 0;
    virtual void Reset() {}
};
class UISelectorWheelCtrl : public Component
{
    PLAIN_COMPONENT(UISelectorWheelCtrl)
    void AttachWheel(UISelectorWheel& wheel);
    void LoadCtx(const Ref<ISelectorWheelCtx>& context, bool reselect);
    void UnloadCtx(); // its items go

private:
    void OnWheelUpdate(Object& slot, int index);
    void OnWheelSelect(Object& item);
    Ref<UISelectorWheel> m_wheel;
    Ref<ISelectorWheelCtx> m_context;
    std::vector<Ref<Object>> m_items;
};

// Somebody in such a list of whom only a name and a picture are known.
class SelectorHeroItem : public Component
{
    COMPONENT(SelectorHeroItem)
    Ref<UILabel> labelName, labelLevel;
    Ref<UITexture> image;
    Ref<UISprite> highlight;
    Ref<StarRating> stars;
    int ItemId = 0;

    void SetNameTag(const std::string& nameTag) { labelName->SetText(Text(nameTag)); }
    void SetImage(const std::string& imageName); // one of the game's own; none for an unknown one
    void SetStars(int numStars) { stars->SetStars(numStars); }
    void SetLevel(int level) { labelLevel->SetText(level < 1 ? std::string() : std::to_string(level)); }
    void ShowHighlight(bool show) { highlight->GetObject().SetActive(show); }
    void SetSpecial(const std::string& nameTag, const std::string& imageName); // nobody's: without level and stars
};

} // namespace kelmor
