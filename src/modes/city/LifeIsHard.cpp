#include "modes/city/LifeIsHard.h"

#include "config/Session.h"
#include "core/Ask.h"

#include <algorithm>
#include <array>

namespace kelmor
{
using namespace proto;

namespace
{
// Visiting the buildings in this order shows a hidden message.
constexpr std::array kOrder{BUILDING_COURTYARD, BUILDING_TOC, BUILDING_DUNGEON, BUILDING_TOC, BUILDING_COURTYARD};
Session<std::array<BuildingType, kOrder.size()>> s_latest;
} // namespace

void LifeIsHard::Check(BuildingType visited)
{
    std::ranges::rotate(*s_latest, s_latest->begin() + 1);
    s_latest->back() = visited;
    if (*s_latest != kOrder) return;
    *s_latest = {};
    Notice("CITY/HIDDEN_TITLE", "CITY/HIDDEN_TEXT");
    Toast("CITY/HIDDEN_TITLE", MessageType::Error);
}

} // namespace kelmor
