#pragma once

// Not used yet: lists and wheels in which the chosen entry moves to the middle. Features use Rows (engine/ui/UIRows.h).

#include "engine/Template.h"
#include "engine/ui/UILayouts.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIScrollView.h"
#include "ui/StarRating.h"

// A tap on an entry selects it.
namespace kelmor
{

// Sent upwards by a button that was tapped.
inline Message<Ref<Object>> OnSelectorItemClick_{"OnSelectorItemClick"};

// The button of each entry. Its name for the tutorial is "SelectorClick", or "SelectorClick_" followed by the option.
class UISelectorClick : public UIButton
{
    COMPONENT(UISelectorClick)
    UISelectorClick() { SetName("SelectorClick"); }
    bool centerOnClick = true;
    void SetFocus();

private:
    void Tapped() override;
    void Draw(Canvas&, const Rect&) const override {} // invisible, because its content is drawn
};

// Puts the given objects into buttons, side by side.
class UISelectorGrid : public UIGrid
{
    COMPONENT(UISelectorGrid)
    bool centerOnClick = true;
    bool adjustMaxLine = false; // as many columns as fit into the view
    Event<Object&> onItemSelected;

    void AddItem(Object& content, const std::string& option = {});
    void SetFocus(const Object& content); // selects it like a tap
    void Clear();
    void ResetPosition(); // resets the scroll position
    void Layout() override;

protected:
    void Enabled() override;

private:
    void OnSelectorItemClick(const Ref<Object>& button);
};

// A few slots that scroll endlessly. A slot's index can be outside the data; IndexWrap converts it. Initially, the first slot
// is selected.
class UISelectorWheel : public UIWrapContent
{
    COMPONENT(UISelectorWheel)
    Event<Object&> onItemSelected; // the slot's content, or the slot itself if it is empty
    static int IndexWrap(int index, int count);
    void RefreshContents(bool reselect); // fills all slots again, starting from the beginning

protected:
    void Started() override;
    // Vertical wheels are read downwards.
    void UpdateItem(Object& item, int index) override { onItem(item, IsHorizontal() ? index : -index); }

private:
    void ChooseFirst();
    void OnSelectorItemClick(const Ref<Object>& button);
};

// Interface for components that create and fill the items of a wheel.
class ISelectorWheelCtx
{
public:
    virtual ~ISelectorWheelCtx() = default;
    virtual Object* CreateWheelItem() = 0; // for an empty slot
    virtual void OnWheelUpdate(Object& item, int index) = 0;
    virtual void OnWheelSelect(Object& item) = 0;
    virtual void Reset() {}
};
class UISelectorWheelCtrl : public Component
{
    PLAIN_COMPONENT(UISelectorWheelCtrl)
    void AttachWheel(UISelectorWheel& wheel);
    void LoadCtx(const Ref<ISelectorWheelCtx>& context, bool reselect);
    void UnloadCtx(); // destroys the items

private:
    void OnWheelUpdate(Object& slot, int index);
    void OnWheelSelect(Object& item);
    Ref<UISelectorWheel> m_wheel;
    Ref<ISelectorWheelCtx> m_context;
    std::vector<Ref<Object>> m_items;
};

// A character in such a list with only a name and a picture.
class SelectorHeroItem : public Component
{
    COMPONENT(SelectorHeroItem)
    Ref<UILabel> labelName, labelLevel;
    Ref<UITexture> image;
    Ref<UISprite> highlight;
    Ref<StarRating> stars;
    int ItemId = 0;

    void SetNameTag(const std::string& nameTag) { labelName->SetText(Text(nameTag)); }
    void SetImage(const std::string& imageName); // a built-in picture; hides it if the name is unknown
    void SetStars(int numStars) { stars->SetStars(numStars); }
    void SetLevel(int level) { labelLevel->SetText(level < 1 ? std::string() : std::to_string(level)); }
    void ShowHighlight(bool show) { highlight->GetObject().SetActive(show); }
    void SetSpecial(const std::string& nameTag, const std::string& imageName); // without level and stars
};

} // namespace kelmor
