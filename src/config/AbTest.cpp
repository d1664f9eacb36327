#include "config/AbTest.h"

#include "config/Session.h"
#include "config/SheetSource.h"
#include "config/Spreadsheet.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Text.h"

#include <algorithm>
#include <optional>

namespace kelmor
{
namespace
{
struct State
{
    std::map<std::string, std::vector<std::string>> designFiles; // variants by base name
    bool initialized = false;
    std::string localAbId;
    std::vector<std::string> localTestIds;
    std::optional<std::map<std::string, std::vector<std::string>>> testIds;
};
Session<State> s;

// The part `wanted` of a name that has exactly `count` parts; otherwise empty.
std::string Part(std::string_view name, std::size_t count, std::size_t wanted)
{
    const auto parts = Split(name, AbTestMgr::ABTESTID_DELIMITER);
    return parts.size() == count ? parts[wanted] : std::string();
}

bool EndsIgnoringCase(std::string_view text, std::string_view end)
{
    return text.size() >= end.size() && EqualsIgnoringCase(text.substr(text.size() - end.size()), end);
}

void NeedInit()
{
    if (s->initialized) return;
    LogWarning(
        "Attempt to access AbTestMgr data before initialization.  Init should be called in GameCore.StartGameManagers()");
    AbTestMgr::Init();
}
} // namespace

void AbTestMgr::Init()
{
    if (s->initialized) return;
    s->initialized = true;
    if (!GetSheetSource()) return;
    for (const std::string& asset : GetSheetSource()->Names()) {
        const std::string name = Spreadsheet::Bin2Txt(asset);
        const std::string base = name.substr(0, name.find(ABTESTID_DELIMITER));
        if (!base.empty() && base.size() != name.size()) s->designFiles[base].push_back(name);
    }
}

bool AbTestMgr::HasVariants(const std::string& baseName)
{
    NeedInit();
    return s->designFiles.contains(baseName);
}

std::vector<std::string> AbTestMgr::GetFileVariants(const std::string& baseName)
{
    return HasVariants(baseName) ? s->designFiles[baseName] : std::vector<std::string>();
}

std::string AbTestMgr::GetActiveVariant(const std::string& baseName)
{
    if (!HasVariants(baseName)) return baseName;
    const std::vector<std::string>& variants = s->designFiles[baseName];
    const std::string id = GetIdForGroup(GetGroupFromString(variants.front()));
    if (id.empty()) return baseName;
    const auto* own = FindIn(variants, [&](const std::string& variant) { return EndsIgnoringCase(variant, id); });
    return own ? *own : baseName;
}

std::string AbTestMgr::GetGroupFromString(std::string_view sheetName) { return Part(sheetName, 3, 1); }
std::string AbTestMgr::GetGroupFromId(std::string_view testId) { return Part(testId, 2, 0); }

std::string AbTestMgr::GetIdForGroup(std::string_view group)
{
    for (const std::string& id : s->localTestIds)
        if (EqualsIgnoringCase(GetGroupFromId(id), group)) return id;
    return {};
}

void AbTestMgr::SetLocalPlayer(std::string abId, std::vector<std::string> testIds)
{
    s->localAbId = std::move(abId);
    s->localTestIds = std::move(testIds);
}

const std::string& AbTestMgr::LocalAbId() { return s->localAbId; }

const std::map<std::string, std::vector<std::string>>& AbTestData::GetAbTestIds()
{
    if (!s->testIds) {
        const Spreadsheet sheet("AbTestId");
        auto& ids = s->testIds.emplace();
        for (const Spreadsheet::Tab& tab : sheet.Tabs())
            for (int row = 0; row < static_cast<int>(tab.rows.size()); ++row)
                ids[ToLower(tab.name)].push_back(ToLower(sheet.GetValue(tab.name, "TestId", row, {})));
    }
    return *s->testIds;
}

} // namespace kelmor
