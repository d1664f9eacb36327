#include "battle/Encounters.h"

#include "config/Session.h"
#include "config/SheetTable.h"

#include <optional>

namespace kelmor
{

namespace
{
const SheetTable<EncounterInfo> kRows{"Encounters", &DescribeEncounter}, kTrials{"CDEncounterTest", &DescribeEncounter};
Session<std::optional<EncounterTable>> s_encounters;
} // namespace

std::vector<EncounterInfo> Encounters::GetEncounterData(std::string_view name, proto::CampaignDifficulty difficulty,
                                                        bool allowUnknow)
{
    std::optional<EncounterTable>& table = *s_encounters;
    if (!table) {
        table.emplace();
        table->Add(kRows.Rows());
        table->Add(kTrials.Rows());
    }
    return table->Find(name, difficulty, allowUnknow);
}

} // namespace kelmor
