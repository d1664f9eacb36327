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
    static float GetHeroWeight(std::string_view statId, std::string_view specialization);
};

} // namespace kelmor
