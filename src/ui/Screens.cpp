#include "ui/Screens.h"

#include "engine/Find.h"
#include "engine/Log.h"

#include <algorithm>

namespace kelmor
{
namespace
{
template <class Entry>
Entry& Put(std::vector<std::unique_ptr<Entry>>& all, Entry entry)
{
    for (const auto& other : all)
        if (other->name == entry.name) {
            LogWarning("two entries are named \"{}\": the later one counts", entry.name);
            return *other = std::move(entry);
        }
    return *all.emplace_back(std::make_unique<Entry>(std::move(entry)));
}
template <class Entry>
const Entry* Among(const std::vector<std::unique_ptr<Entry>>& all, std::string_view name)
{
    const auto* found = FindIn(all, [name](const auto& entry) { return entry->name == name; });
    return found ? found->get() : nullptr;
}
std::vector<std::unique_ptr<Screens::Entry>> s_screens;
std::vector<std::unique_ptr<Dialogs::Entry>> s_dialogs;
} // namespace

Screens::Entry& Screens::Add(Entry entry) { return Put(s_screens, std::move(entry)); }
const Screens::Entry* Screens::Find(std::string_view name) { return Among(s_screens, name); }
const std::vector<std::unique_ptr<Screens::Entry>>& Screens::All() { return s_screens; }
Dialogs::Entry& Dialogs::Add(Entry entry) { return Put(s_dialogs, std::move(entry)); }
bool Dialogs::Has(std::string_view name) { return Among(s_dialogs, name) != nullptr; }
const std::vector<std::unique_ptr<Dialogs::Entry>>& Dialogs::All() { return s_dialogs; }

std::string Dialogs::For(const std::type_info& record)
{
    std::string name;
    for (const auto& dialog : s_dialogs) {
        if (!dialog->record || *dialog->record != record) continue;
        if (!name.empty()) {
            LogError("{} and {} show the same record: open one by name", name, dialog->name);
            return {};
        }
        name = dialog->name;
    }
    if (name.empty()) LogError("no dialog shows a {}", record.name());
    return name;
}

} // namespace kelmor
