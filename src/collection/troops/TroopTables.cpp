/*
 * Answers lookups by star, level or type from five troop and unit sheets and computes a troop's
 * power from settings. The sheet tables and settings are shared by the functions below and are
 * only read here. Lookups through Find test for a missing row themselves, while those through Get
 * read a field of whatever row comes back.
 */
#include "collection/troops/TroopTables.h"

#include "config/Configurations.h"
#include "config/SheetTable.h"

#include <cmath>

namespace kelmor
{

namespace
{
const Setting<int> kPowerFactor{"TROOP_POWER_PARAM_1", 0}, kPowerLevels{"TROOP_POWER_PARAM_2", 0},
    kTacitFactor{"TroopTacitPowerParam", 1}, kDefaultTacit{"DefaultTroopTacitValue", 50};
SheetTable<TroopOverrideData> s_troops{"TroopUpgradeDef", &DescribeTroop};
SheetTable<TroopStarInfo> s_stars{"TroopStarInfo", &DescribeTroopStar};
SheetTable<TroopSellValue> s_sales{"TroopSellValue", &DescribeTroopSale, {.repeated = Repeated::First}};
SheetTable<UnitExpRow> s_levels{"TroopExp", &DescribeUnitExp};
SheetTable<ResUnitStarExp> s_unitStars{"UnitStarExp", &DescribeUnitStar, {.repeated = Repeated::First}};
} // namespace

const TroopOverrideData& GetTroopOverrideData(std::string_view type) { return s_troops.Get(type); }
const std::vector<TroopOverrideData>& AllTroopDef() { return s_troops.Rows(); }
int GetStarNeed(int star) { return s_stars.Get(star).cost; }
int GetTroopStarToWildcard(int star)
{
    const TroopStarInfo* row = s_stars.Find(star);
    return row ? row->tokenConvert : 0;
}
int GetStarUnlockNeed(int star) { return s_stars.Get(star).unlockCost; }
int GetSellValue(int star) { return s_sales.Get(star).count; }

const Ladder& TroopLevels()
{
    // The lambda captures nothing and reads the sheet at each call, so building the ladder needs
    // no rows. A level without a row costs 0.
    static constexpr Ladder levels{[](int level) {
        const UnitExpRow* row = s_levels.Find(level);
        return row ? row->exp : 0;
    }};
    return levels;
}

const ResUnitStarExp* GetUnitStar(int star) { return s_unitStars.Find(star); }

float GetUnitGrowthRate(int star)
{
    const ResUnitStarExp* row = s_unitStars.Find(star);
    return row ? row->growthRate : 1;
}

int TroopPowerCalc(int level, int star, int ability, int tacit)
{
    // Any ability other than 2 or 3 counts as 1.0. A plain power of 200 becomes 210 with ability 2
    // and 220 with 3.
    const float factor = ability == 3 ? 1.1f : ability == 2 ? 1.05f : 1.0f;
    const int plain = kPowerFactor * star * (kPowerLevels + level);
    // Only the first part is scaled and rounded. Tacit at or below the default adds nothing: with
    // a factor of 1 and a default of 50, level 20 and tacit 60 add 1 * 20 * 10 = 200.
    return static_cast<int>(std::nearbyint(static_cast<float>(plain) * factor)) +
           kTacitFactor * level * std::max(0, tacit - kDefaultTacit);
}

} // namespace kelmor
