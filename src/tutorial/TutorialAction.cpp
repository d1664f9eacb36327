#include "tutorial/TutorialAction.h"

#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "tutorial/TutorialMgr.h"

namespace kelmor
{
namespace
{
class TActionDeed : public TutorialAction
{
    PLAIN_COMPONENT(TActionDeed)
    std::function<void()> deed;
    void (*undo)() = nullptr;
    void Execute() override
    {
        deed();
        ActionComplete();
    }
    void Abort() override
    {
        if (undo) undo();
    }
    bool CancelableAfterEffect() const override { return undo; }
};

class TActionWait : public TutorialAction
{
    PLAIN_COMPONENT(TActionWait)
    std::function<bool()> isSo;
    void Execute() override {}
    void UpdateAction() override
    {
        if (isSo()) ActionComplete();
    }
    bool OnlyWaits() const override { return true; }
};
} // namespace

bool ActionRow::Says(std::string_view heading, std::string_view word, std::string_view fallback) const
{
    return ToLower(Text(heading, fallback)).find(ToLower(word)) != std::string::npos;
}

void TutorialAction::ActionComplete()
{
    if (std::exchange(m_isComplete, true)) return;
    if (m_lesson) m_lesson->OnActionComplete(*this);
}

void TutorialAction::FailStep()
{
    if (m_lesson) m_lesson->FailStep();
}

void TutorialAction::SuperComplete()
{
    if (m_lesson) m_lesson->SuperComplete();
}

void TutorialAction::GiveUp()
{
    if (m_lesson) TutorialMgr::Instance().AbortLesson(*m_lesson);
}

// ---- by name

ActionRegistry::ActionRegistry()
{
    for (const BuiltInAction* action = BuiltInAction::first; action; action = action->next) m_builtIns[action->name] = action;
    for (const ActionSheet* kind = ActionSheet::first; kind; kind = kind->next) {
        ActionRow row{std::make_shared<Spreadsheet>(kind->sheet), kind->tab};
        const auto categories = row.sheet->Categories();
        const bool hasRows = Contains(categories, row.tab);
        const int rows = hasRows ? row.sheet->GetNumRows(row.tab) : 0;
        for (; row.row < rows; ++row.row) {
            const std::string name = row.Text("Name");
            if (name.empty()) continue;
            if (Has(name)) LogWarning("There are two tutorial actions called {}", name);
            m_rows[name] = {kind, row};
        }
    }
}

std::string ActionRegistry::PortraitOf(std::string_view name) const
{
    const auto action = m_rows.find(name);
    constexpr const char* kPortrait = "Text Portrait"; // only sheets of actions with texts have it
    if (action == m_rows.end() || !action->second.second.sheet->ContainsHeading(kPortrait)) return "";
    return action->second.second.Text(kPortrait);
}

TutorialAction* ActionRegistry::Create(std::string_view name, Object& on) const
{
    const auto make = [&](ActionSheet::Kind type) { return static_cast<TutorialAction*>(&on.Add(type())); };
    const auto act = [&](std::function<void()> deed, BuiltInAction::Deed undo = nullptr) {
        auto& made = on.Add<TActionDeed>();
        made.deed = std::move(deed);
        made.undo = undo;
        return &made;
    };
    const auto wait = [&](std::function<bool()> isSo) {
        auto& made = on.Add<TActionWait>();
        made.isSo = std::move(isSo);
        return &made;
    };
    if (const auto found = m_rows.find(name); found != m_rows.end()) {
        const auto& [kind, row] = found->second;
        if (kind->deed) return act([deed = kind->deed, row] { deed(row); });
        if (kind->isSo) return wait([test = kind->isSo, row] { return test(row); });
        TutorialAction* action = make(kind->type);
        action->LoadFrom(row);
        return action;
    }
    const auto found = m_builtIns.find(name);
    if (found == m_builtIns.end()) return nullptr;
    if (found->second->type) return make(found->second->type);
    if (found->second->isSo) return wait(found->second->isSo);
    return act(found->second->deed, found->second->undo);
}

} // namespace kelmor
