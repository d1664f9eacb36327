#pragma once

#include "collection/runes/RuneRows.h"

#include <vector>

namespace kelmor
{

// Lookups in the rune sheets. For something unknown, an empty row is returned and a message logged.
class RuneMgr
{
public:
    static const RuneStatsDef& GetStatsDef(int star, std::string_view id);
    static const RuneStatsDef& GetStatsDef(int star, int serial, bool isPercent); // by the serial of the hero's stat
    static const RuneSetDef& GetSetDef(std::string_view set);
    static const RuneSetDef& GetSetDef(int serial);
    static const std::vector<RuneSetDef>& AllRuneSets();
    // The serial of each set among these runes, in order of appearance, with the number of its runes.
    static std::vector<std::pair<int, int>> CountSets(std::span<const proto::Rune> runes);
    static const RuneGenTemplate* GetRuneGenTemplate(std::string_view id);
    static std::vector<const ResRuneStatRoll*> GetStatRolls(std::string_view stat); // empty if it can't be rolled again

    // ---- ranks, from 1 to 13; results for other ranks are 0
    static int GetRuneMaxColorRank(int star);
    static int GetRuneUpgradeCostTo(int colorRank, int star);
    static int GetSellPrice(int star, int colorRank);
    static int GetRemoveCost(int star);
    static int GetColorRankFromAttach(int attach); // the rank at which this additional attribute is added
    static int GetRuneColor(int colorRank) { return (colorRank - 1) / 3 + 1; }
    static const RuneLoc* GetLoc(int colorRank);
    static const RuneLoc& GetBindLoc(); // for bound runes

    static float GetHeroWeight(std::string_view statId, std::string_view specialization);
};

} // namespace kelmor
