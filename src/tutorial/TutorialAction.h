#pragma once

#include "config/Spreadsheet.h"
#include "core/Lessons.h"
#include "engine/Object.h"

#include <map>
#include <memory>

// The actions of lessons: a text, a button to press, a wait. An action is a component that exists while it is running; its
// event handlers end with it.
//     struct TActionDelay : TutorialAction
//     {
//         PLAIN_COMPONENT(TActionDelay)
//         void LoadFrom(const ActionRow& row) override { left = row.Number<float>("Time"); }
//         void Execute() override { UpdateAction(); }
//         void UpdateAction() override { if ((left -= Clock::Frame()) <= 0) ActionComplete(); }
//         float left = 0;
//     };
//     const ActionSheet delay{"TutorialDelay", "Delay", &TypeOf<TActionDelay>};
// Each row of that tab is now an action that lessons can name.
namespace kelmor
{

class TutorialLesson;

// The parameters of an action. The fallback is used if the sheet lacks the column; an empty cell is an empty text.
struct ActionRow
{
    std::shared_ptr<const Spreadsheet> sheet;
    std::string tab;
    int row = 0;

    std::string Text(std::string_view heading, std::string_view fallback = "") const
    {
        return sheet->GetString(tab, heading, row, fallback);
    }
    // Whether the cell contains the word, in any letter case.
    bool Says(std::string_view heading, std::string_view word, std::string_view fallback = "") const;
    template <class T>
    T Number(std::string_view heading, T fallback = {}) const
    {
        if constexpr (std::is_integral_v<T>)
            return sheet->GetInt(tab, heading, row, fallback);
        else
            return sheet->GetFloat(tab, heading, row, fallback);
    }
    template <class E>
    E Value(std::string_view heading, E fallback = {}) const
    {
        return sheet->GetEnum(tab, heading, row, fallback);
    }
};

class TutorialAction : public Component
{
    PLAIN_COMPONENT(TutorialAction)
public:
    virtual void LoadFrom(const ActionRow&) {}
    virtual void Execute() = 0;    // called when its step begins
    virtual void UpdateAction() {} // called in each frame until the action is complete
    virtual void OnEventTrigger(TutorialEventTrigger) {}
    virtual void Abort() {} // removes everything that it shows
    // Whether the action has a lasting effect, which Abort must undo if the lesson is aborted later.
    virtual bool CancelableAfterEffect() const { return false; }
    virtual bool OnlyWaits() const { return false; } // shows nothing and changes nothing

    void ActionComplete();
    bool IsComplete() const { return m_isComplete; }

protected:
    void FailStep();      // the action is impossible: after this step, all lessons of this name count as done
    void SuperComplete(); // the lesson goes on; at its end, all lessons of this name count as done
    void GiveUp();        // aborts the lesson

private:
    friend class TutorialLesson;
    Ref<TutorialLesson> m_lesson; // null if the action runs outside of a lesson
    bool m_isComplete = false;
};

// A tab whose rows are actions of one kind. For actions that only do something at once or wait for a condition, a function is
// sufficient.
class ActionSheet
{
public:
    using Kind = const TypeInfo& (*)();
    using Deed = void (*)(const ActionRow&);
    using Test = bool (*)(const ActionRow&);
    ActionSheet(const char* sheet, const char* tab, Kind type) : sheet(sheet), tab(tab), type(type), next(first)
    {
        first = this;
    }
    ActionSheet(const char* sheet, const char* tab, Deed deed) : sheet(sheet), tab(tab), deed(deed), next(first)
    {
        first = this;
    }
    ActionSheet(const char* sheet, const char* tab, Test isSo) : sheet(sheet), tab(tab), isSo(isSo), next(first)
    {
        first = this;
    }
    const char *sheet, *tab;
    Kind type = nullptr;
    Deed deed = nullptr;
    Test isSo = nullptr;
    const ActionSheet* next;
    inline static const ActionSheet* first = nullptr;
};

// An action without parameters: a function that runs at once (`undo` reverts it if the lesson is aborted), a condition to wait
// for, or a component.
class BuiltInAction
{
public:
    using Deed = void (*)();
    using Test = bool (*)();
    BuiltInAction(const char* name, Deed deed, Deed undo = nullptr) : name(name), deed(deed), undo(undo), next(first)
    {
        first = this;
    }
    BuiltInAction(const char* name, Test isSo) : name(name), isSo(isSo), next(first) { first = this; }
    BuiltInAction(const char* name, ActionSheet::Kind type) : name(name), type(type), next(first) { first = this; }
    const char* name;
    Deed deed = nullptr, undo = nullptr;
    Test isSo = nullptr;
    ActionSheet::Kind type = nullptr;
    const BuiltInAction* next;
    inline static const BuiltInAction* first = nullptr;
};

// Named flags by which one lesson waits for another. All are off at first.
void SetTutorialSwitch(const std::string& name, bool isOn);

// All actions that lessons can use, by name.
class ActionRegistry
{
public:
    ActionRegistry(); // reads the sheets
    bool Has(std::string_view name) const { return m_rows.contains(name) || m_builtIns.contains(name); }
    std::string PortraitOf(std::string_view name) const; // the speaker beside its text; empty if there is none
    // Creates the action, ready to be executed; null if the name is unknown.
    TutorialAction* Create(std::string_view name, Object& on) const;

private:
    std::map<std::string, std::pair<const ActionSheet*, ActionRow>, std::less<>> m_rows;
    std::map<std::string, const BuiltInAction*, std::less<>> m_builtIns;
};

} // namespace kelmor
