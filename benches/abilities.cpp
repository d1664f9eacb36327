#include "SourceFolder.h"
#include "support/Bench.h"

#include "battle/abilities/data/AbilityData.h"
#include "battle/abilities/data/AbilityLocalizationParser.h"
#include "config/SheetSource.h"
#include "engine/Localisation.h"
#include "engine/Log.h"

using namespace kelmor;

namespace
{
struct Stats final : IAbilityStats
{
    float GetStatValue(proto::AbilityBaseStat) const override { return 590; }
    float GetStatValueNoBuffs(proto::AbilityBaseStat) const override { return 590; }
    float BasicAttackCycleTime() const override { return 2; }
    float StarFactor() const override { return 1; }
};

// As the hero screens show it.
void Describe(const AbilityData& ability, const Stats& stats)
{
    for (const std::string* key : {&ability.DisplayName, &ability.Stats1, &ability.Stats2, &ability.Stats3, &ability.Stats2})
        Use(AbilityLocalizationParser::LocalizeAbilityData(*key, 50, &stats));
}
} // namespace

int main()
{
    SetLogLevel(4);
    Localisation::AddFolder(SourceFolder("data/texts"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    const Stats stats;

    const auto& abilities = AbilityData::All();
    const auto [described] = Fastest([&] {
        for (std::size_t i = 0; i < 100; ++i) Describe(abilities[i % abilities.size()], stats);
    });
    Show("100 abilities with all their texts", described * 1e3, "ms", AtMost(1));
    return Verdict();
}
