#include "player/PlayerData.h"

#include "engine/Log.h"
#include "engine/Numbers.h"

namespace kelmor
{

void PlayerDataSteps::Run(Player& player, Data& data) const
{
    for (std::size_t place = 0; place < m_places.size(); ++place) Run(LoadStep(place), player, data);
}

void PlayerDataSteps::Run(LoadStep place, Player& player, Data& data) const
{
    for (const Work& work : m_places[std::size_t(place)]) {
        try {
            work(player, data);
        } catch (...) {
            LogFailure("player data, " + EnumName(place));
        }
    }
}

} // namespace kelmor
