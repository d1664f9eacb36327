#include "server/Sheet.h"

#include "config/SheetSource.h"

namespace kelmor::practice
{

namespace
{

std::mutex s_mutex;
std::string s_folder, s_suffix;
std::shared_ptr<SheetSource> s_source;

struct SettingRow
{
    std::string key, value;
};
const ServerSheet<SettingRow> settings{"GameConfig", [](Columns<SettingRow>& column) {
                                           column("Key", &SettingRow::key).Key();
                                           column("Value", &SettingRow::value);
                                       }};

} // namespace

std::atomic<std::uint32_t> ServerSheets::s_changes = 0;

void ServerSheets::Use(const std::string& folder, const std::string& overrideSuffix)
{
    const std::lock_guard lock(s_mutex);
    if (s_source && folder == s_folder && overrideSuffix == s_suffix) return;
    s_folder = folder;
    s_suffix = overrideSuffix;
    s_source = std::make_shared<FolderSheets>(folder);
    ++s_changes;
}

Spreadsheet ServerSheets::Open(const std::string& name)
{
    const std::lock_guard lock(s_mutex);
    return Spreadsheet(name, s_source.get(), s_suffix);
}

std::string_view FindSetting(std::string_view key)
{
    const SettingRow* row = settings.Find(key);
    return row ? std::string_view(row->value) : std::string_view();
}

} // namespace kelmor::practice
