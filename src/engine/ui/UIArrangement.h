#pragma once

#include "engine/ui/UITouch.h"
#include "engine/ui/UIView.h"

// Generates a layout for screens and dialogs that have no layout file. Parts are placed by their type and name: the title at
// the top, "close" and "back" in the corners, tabs below the title, pictures on the left, texts in columns with their captions
// beside them, lists and panels in the middle, and buttons in a row at the bottom. Words in their names
// decide, such as "title", "back", "cost" or "resPanel"; `Sort` and `GuessRoles` list them.
namespace kelmor
{

enum class UIForm
{
    Screen, // fills the window
    Dialog, // fits its content, at most 980 wide (lists: 892); dims the background and blocks touches outside
    Panel,  // uses the full width; the height fits the content
    Tip,    // a small dialog that doesn't block touches
    Cell    // a row or tile of a list
};

// Sent to a dialog when the player taps outside it.
inline Message<> OnTapOutside_{"OnTapOutside"};

class UIButton;

class UIArrangement : public UILayout
{
    COMPONENT(UIArrangement)

    void Arrange(Component& subject, UIForm form);
    void SetSeeThrough() { m_seeThrough = true; } // shows the world instead of a backdrop
    void SetRoom(Vec2 room);                      // for panels and cells; height 0: as high as needed
    Vec2 Size() const { return m_size; }          // the resulting size
    void Layout() override;
    static void FollowAll(); // updates layouts in which a part was hidden, resized or given another text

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

    std::vector<std::pair<Object*, Vec2>> m_placed; // only used during Layout
    Ref<Component> m_subject; // the component whose parts are placed; by default the one with parts on the same object
    UIForm m_form = UIForm::Panel;
    Vec2 m_room{1000, 0}, m_size{0, 0};
    std::size_t m_look = 0;
    bool m_seeThrough = false;
};

// Creates an inactive object with a component of this type and a generated layout.
Object& MakeArranged(const TypeInfo& type, Object* parent, UIForm form);
// Creates an inactive object below the parent. With a template name, uses that file; returns null if it doesn't exist. With an
// empty name, uses the file "ui/" + the type's name if it exists, or else a generated layout.
Object* MakeUI(const std::string& templateName, const TypeInfo& type, Object& parent, UIForm form);

// Turns "labelGoldIncome" into "Gold income".
std::string WordsOf(std::string_view partName);

} // namespace kelmor
