#pragma once

#include "engine/ui/UITouch.h"
#include "engine/ui/UIView.h"

// A screen runs, and can be looked at, before anyone has arranged it: its parts are placed by what they are. The title
// stands on top, "close" and "back" in the corners, tabs below the title, pictures to the left, texts in columns with
// captions, as the description tells them, beside their values, lists and panels in the middle, buttons in a row at the bottom.
namespace kelmor
{

enum class UIForm
{
    Screen, // fills the window
    Dialog, // fitted to its content, at most 980 wide and its lists 892, over a dimmed background that takes the touches
    Panel,  // as wide as it may be, as high as its content
    Tip,    // a small dialog that lets the touches through
    Cell    // a row or tile of a list
};

// A tap beside a dialog, told to the dialog.
inline Message<> OnTapOutside_{"OnTapOutside"};

class UIButton;

class UIArrangement : public UILayout
{
    COMPONENT(UIArrangement)

    void Arrange(Component& subject, UIForm form);
    void SetSeeThrough() { m_seeThrough = true; } // no backdrop: the world is seen behind it
    void SetRoom(Vec2 room);                      // for panels and cells; a height of 0: as high as needed
    Vec2 Size() const { return m_size; }          // as it came out
    void Layout() override;
    static void FollowAll(); // lays out again where a part was hidden, resized or got another text

protected:
    void Enabled() override;
    void Disabled() override;

private:
    struct Flow;
    struct Sorted;
    std::size_t Look() const;
    Sorted Sort() const;
    UIWidget& Own(const char* name, const TypeInfo& type, int depth);
    float WidthOfDialog(const Sorted& parts) const;
    void PlaceTexts(Sorted& parts, Flow& flow);
    void PlaceBlocks(const std::vector<Component*>& blocks, Flow& flow, float height);
    void PlaceHead(const Sorted& parts, Flow& flow, float edge);
    void GuessRoles(std::vector<UIButton*>& buttons) const;
    void PlaceButtons(const std::vector<UIButton*>& buttons, Flow& flow);

    void Put(Object& object, Vec2 place) { m_placed.emplace_back(&object, place); }

    std::vector<std::pair<Object*, Vec2>> m_placed; // during Layout
    Ref<Component> m_subject; // whose parts; in a layout file that says nothing, the object's own component with parts
    UIForm m_form = UIForm::Panel;
    Vec2 m_room{1000, 0}, m_size{0, 0};
    std::size_t m_look = 0;
    bool m_seeThrough = false;
};

// An inactive object with a component of this type, arranged by its parts.
Object& MakeArranged(const TypeInfo& type, Object* parent, UIForm form);
// An inactive object below the parent. From the template file of this name: null if there is none. Without a name from
// "ui/" and the name of the type, if somebody has written that file, else arranged by the type's description.
Object* MakeUI(const std::string& templateName, const TypeInfo& type, Object& parent, UIForm form);

// "labelGoldIncome": "Gold income".
std::string WordsOf(std::string_view partName);

} // namespace kelmor
