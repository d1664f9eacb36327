#include "collection/units/ProgressTables.h"

#include "collection/troops/TroopTables.h"
#include "config/SheetTable.h"

namespace kelmor
{

namespace
{
constexpr SheetRules kFromOne{.from = 1};
SheetTable<UnitExpRow> s_towerLevels{"TowerExps", &DescribeUnitExp, kFromOne};
SheetTable<ResTowerFee> s_fees{"TowerCost", &DescribeTowerFee, kFromOne};
SheetTable<ResTowerGen> s_towerGens{"TowerGens", &DescribeGenerator<ResTowerGen>};
SheetTable<ResTroopGen> s_troopGens{"TroopGen", &DescribeGenerator<ResTroopGen>};
SheetTable<ResTowerRank> s_ranks{"TowerRank", &DescribeTowerRank, kFromOne};
SheetTable<ResTowerRankExp> s_rankExp{"TowerRankExp", &DescribeTowerRankExp, kFromOne};
SheetTable<ResUnitColorInfo> s_colors{"UnitColorInfo", &DescribeUnitColor, {.repeated = Repeated::First}};
SheetTable<ResUnitLevelExp> s_levels{"UnitLevelExp", &DescribeUnitLevel, {.from = 1, .to = 50}};
SheetTable<ResUnitPowerUps> s_powerUps{"UnitPowerUps", &DescribePowerUps, {.repeated = Repeated::First}};
SheetTable<ResUnitLock> s_locks{"UnitLock", &DescribeUnitLock, {.repeated = Repeated::First}};
SheetTable<ResAbilityRoll> s_rolls{"AbilityRoll", &DescribeAbilityRoll, {.tab = "Roll", .repeated = Repeated::Collect}};
} // namespace

const Ladder& TowerLevels()
{
    static constexpr Ladder levels{[](int level) {
        const UnitExpRow* row = s_towerLevels.Find(level);
        return row ? row->exp : 0;
    }};
    return levels;
}
const Ladder& UnitStars()
{
    static constexpr Ladder stars{[](int star) {
        const ResUnitStarExp* row = GetUnitStar(star);
        return row ? row->expToNext : 0;
    }};
    return stars;
}
int GetUnlockStoneCount(int star)
{
    const ResUnitStarExp* row = GetUnitStar(star);
    return row ? row->unlockStoneCount : 0;
}
const ResTowerFee* GetTowerFee(int level) { return s_fees.Find(level); }
const ResTowerGen* GetTowerGen(std::string_view id) { return s_towerGens.Find(id); }
const ResTroopGen* GetTroopGen(std::string_view id) { return s_troopGens.Find(id); }
int GetTowerColorRank(int star) { return s_ranks.Get(star).colorRank; }
int TowerRankExpToNext(int colorRank) { return s_rankExp.Get(colorRank).expToNext; }
const ResUnitColorInfo* GetUnitColor(int colorRank) { return s_colors.Find(colorRank); }
int GetUnitExpToNext(int level) { return s_levels.Get(level).expToNext; }
const ResUnitPowerUps* GetUnitPowerUps(proto::SpellUnitType type) { return s_powerUps.Find(type); }
const ResUnitLock* GetUnitLock(proto::SpellUnitType type) { return s_locks.Find(type); }
std::vector<const ResAbilityRoll*> GetAbilityRolls(std::string_view ability) { return s_rolls.FindAll(ability); }

} // namespace kelmor
