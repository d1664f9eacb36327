#include "server/Deeds.h"

namespace kelmor::practice
{

static std::vector<void (*)(Player&, const Happening&)>& Counters()
{
    static std::vector<void (*)(Player&, const Happening&)> counters;
    return counters;
}

Counter::Counter(void (*count)(Player&, const Happening&)) { Counters().push_back(count); }

void Did(Player& player, const Happening& deed)
{
    for (const auto count : Counters()) count(player, deed);
}

} // namespace kelmor::practice
