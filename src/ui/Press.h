#pragma once

#include "engine/ui/UIButton.h"

#include <memory>
#include <optional>
#include <typeinfo>

// Buttons have names for the tutorial, which can point at them, wait for a press or forbid it:
//     type.Button<&Self::buttonFight>(&Self::Fight, "EditTeamConfirm");       or set by code: open->SetName("Quest_" + id)
// Holding a widget can show a tool-tip:
//     type.Part<&Self::iconFood>(ShowsTip(&Self::FoodTip));
//     Tip GameScreenManor::FoodTip() { return UIResTipsInfo{"TIPS/FOOD"}; }
namespace kelmor
{

// The content of a tool-tip. The type of the record selects the panel. Empty: no tool-tip.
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
    Vec2 offset{0};            // relative to the position above the widget's middle
    std::optional<Vec2> place; // a fixed position instead, relative to the screen's middle
};

// The panels for each type of record. A panel is a component with `void Show(const Record&)`, created at first use. Only one
// tool-tip is shown at a time.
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
    static Component* Shown(); // the visible panel; null if there is none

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

// Shows the tool-tip when the widget is pressed or a finger is dragged onto it, and hides it when the finger is lifted or
// leaves. With a delay, only a long press shows it, and a shorter one is an ordinary tap.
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
