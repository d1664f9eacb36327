#pragma once

#include "engine/ui/UIButton.h"

#include <memory>
#include <optional>
#include <typeinfo>

// Buttons have names by which the tutorial points at them, waits for them or forbids them:
//     type.Button<&Self::buttonFight>(&Self::Fight, "EditTeamConfirm");       or from the record: open->SetName("Quest_" + id)
// A widget that is held down explains itself:
//     type.Part<&Self::iconFood>(ShowsTip(&Self::FoodTip));
//     Tip GameScreenManor::FoodTip() { return UIResTipsInfo{"TIPS/FOOD"}; }
namespace kelmor
{

// What a tool-tip shows: the record's type picks the panel. Empty: nothing to tell.
struct Tip
{
    Tip() = default;
    template <class Record>
        requires(!std::is_same_v<Record, Tip>)
    Tip(Record record, Vec2 offset = Vec2(0))
        : record(std::make_shared<Record>(std::move(record))), type(&typeid(Record)), offset(offset)
    {}
    std::shared_ptr<const void> record;
    const std::type_info* type = nullptr;
    Vec2 offset{0};            // from above the middle of the widget
    std::optional<Vec2> place; // on the screen, instead: from its middle
};

// The panel of each kind of record: a component with `void Show(const Record&)`, made when first needed. One tip at a time.
class Tips
{
public:
    template <class Panel>
    static void Add(const char* sound = "show_item_tips")
    {
        AddPanel(
            &TypeOf<Panel>(), RecordOf(&Panel::Show),
            [](Component& panel, const void* record) { ShowIn(static_cast<Panel&>(panel), &Panel::Show, record); }, sound);
    }
    static void Show(const Tip& tip, const Object& at);
    static void Hide();
    static Component* Shown(); // the panel, else null

private:
    using Fill = void (*)(Component& panel, const void* record);
    template <class Panel, class Record>
    static const std::type_info* RecordOf(void (Panel::*)(const Record&))
    {
        return &typeid(Record);
    }
    template <class Panel, class Owner, class Record>
    static void ShowIn(Panel& panel, void (Owner::*show)(const Record&), const void* record)
    {
        (panel.*show)(*static_cast<const Record*>(record));
    }
    static void AddPanel(const TypeInfo* panel, const std::type_info* record, Fill fill, const char* sound);
};

// Shows it on press and when a finger is dragged over, and hides it on release, when the finger leaves or the widget goes.
// With a delay it is a long press: a shorter one is a tap as usual, a longer one isn't.
class UITipTrigger : public Component
{
    COMPONENT(UITipTrigger)

    void Set(std::function<Tip()> tip, double delay = 0);

protected:
    void Disabled() override { Release(); }

private:
    void Press(const bool& down) { down ? Hold() : Release(); }
    void Hold();
    void Release();
    void Show();

    std::function<Tip()> m_tip;
    double m_delay = 0;
    bool m_shows = false;
};

template <class Owner>
auto ShowsTip(Tip (Owner::*tip)(), double delay = 0)
{
    return [tip, delay](Owner& owner, UIWidget& widget) {
        widget.SetTouchable(true);
        widget.GetObject().GetOrAdd<UITipTrigger>().Set(
            [owner = Ref<Owner>(owner), tip] { return owner ? (owner.Get()->*tip)() : Tip(); }, delay);
    };
}

} // namespace kelmor
