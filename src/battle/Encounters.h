#pragma once

#include "battle/EncounterRows.h"

#include <string_view>
#include <vector>

namespace kelmor
{

// The enemies in battles against the computer.
//     for (const EncounterInfo& enemy : Encounters::GetEncounterData("C1_E3", CampaignDifficultyElite)) ...
class Encounters
{
public:
    // In the sheet's order. With `allowUnknow`, an unknown difficulty returns the rows of all difficulties.
    static std::vector<EncounterInfo> GetEncounterData(std::string_view name, proto::CampaignDifficulty difficulty,
                                                       bool allowUnknow = false);
};

} // namespace kelmor
