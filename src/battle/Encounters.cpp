#include "battle/Encounters.h"

#include "config/AbTest.h"
#include "config/Session.h"
#include "config/SheetTable.h"

#include <map>
#include <string>

namespace kelmor
{

namespace
{
constexpr const char* kSheet = "Encounters";
const SheetTable<EncounterInfo> kRows{kSheet, &DescribeEncounter, {.variants = true}},
    kTrials{"CDEncounterTest", &DescribeEncounter};
Session<std::map<std::string, EncounterTable>> s_encounters; // of each variant of the sheet
} // namespace

std::vector<EncounterInfo> Encounters::GetEncounterData(std::string_view name, proto::CampaignDifficulty difficulty,
                                                        bool allowUnknow)
{
    const auto [known, isNew] = s_encounters->try_emplace(AbTestMgr::GetActiveVariant(kSheet));
    EncounterTable& table = known->second;
    if (isNew) {
        table.Add(kRows.Rows());
        table.Add(kTrials.Rows());
    }
    return table.Find(name, difficulty, allowUnknow);
}

} // namespace kelmor
