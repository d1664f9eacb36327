#include "SourceFolder.h"
#include "engine/Localisation.h"
#include "modes/city/BuildingDialogs.h"

#include <gtest/gtest.h>

namespace kelmor
{
namespace
{

TEST(BuildingFactsTest, AnUpgradeTellsWhatItAdds)
{
    Localisation::AddFolder(SourceFolder("data/texts"));
    const UIBuildingFacts facts{.capacityCurrent = 2000,
                                .capacityNext = 2600,
                                .productionCurrent = 120,
                                .productionNext = 150,
                                .troop = {.trainingCount = 3, .trainTimePerUnit = 60, .trainTimeRemainingCurrent = 40}};
    const auto told = [&](const char* dialog, const char* what) {
        return std::ranges::any_of(LinesOf(dialog, facts),
                                   [&](const std::string& line) { return line.find(what) != line.npos; });
    };
    EXPECT_TRUE(told("FarmUpgrade", "120/hr +30/hr"));
    EXPECT_TRUE(told("FarmInfo", "120/hr["));
    EXPECT_TRUE(told("MarketUpgrade", "2000 +600"));
    EXPECT_TRUE(LinesOf("CastleUpgrade", facts).empty());
    EXPECT_EQ(facts.troop.trainTimeRemainingTotal(), 160);
}

} // namespace
} // namespace kelmor
