#pragma once

#include "collection/runes/RuneRows.h"

#include <vector>

namespace kelmor
{

// What runes can be and what they bring: lookups in the rune sheets. Who asks for something unknown gets an empty row, and the
// log says so.
class RuneMgr
{
public:
    static const RuneStatsDef& GetStatsDef(int star, std::string_view id);
    static const RuneStatsDef& GetStatsDef(int star, int serial, bool isPercent); // by the hero stat's serial
    static const RuneSetDef& GetSetDef(std::string_view set);
    static const RuneSetDef& GetSetDef(int serial);
    static const std::vector<RuneSetDef>& AllRuneSets();
    // How many of these are of each set, by its serial, in the order in which they come.
    static std::vector<std::pair<int, int>> CountSets(std::span<const proto::Rune> runes);
    static const RuneGenTemplate* GetRuneGenTemplate(std::string_view id);
    static std::vector<const ResRuneStatRoll*> GetStatRolls(std::string_view stat); // none: it can't be rolled anew

    // ---- ranks, from 1 to 13; what lies outside is 0
    static int GetRuneMaxColorRank(int star);
    static int GetRuneUpgradeCostTo(int colorRank, int star);
    static int GetSellPrice(int star, int colorRank);
    static int GetRemoveCost(int star);
    static int GetColorRankFromAttach(int attach); // with which rank that one comes
    static int GetRuneColor(int colorRank) { return (colorRank - 1) / 3 + 1; }
    static const RuneLoc* GetLoc(int colorRank);
    static const RuneLoc& GetBindLoc(); // of those that belong to one hero for good

    static float GetHeroWeight(std::string_view statId, std::string_view specialization);
};

} // namespace kelmor
