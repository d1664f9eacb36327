#pragma once

#include "player/PlayerMgr.h"

namespace kelmor
{

// Access to the local player's data that also works while there is no player.
//     if (line.sender == OwnId()) return;
//     if (TowerMgr* towers = Own<TowerMgr>()) towers->UpdateBlueprints(news.updates);
//     const auto hero = FindOwn<HeroMgr>("HC001");                  null if the player doesn't own this hero
inline std::string OwnId() // empty while there is no player
{
    const Player* player = PlayerMgr::GetLocalPlayer();
    return player ? player->UserId() : std::string();
}

template <class Part>
Part* Own()
{
    Player* player = PlayerMgr::GetLocalPlayer();
    return player ? &player->Get<Part>() : nullptr;
}

template <class Part>
typename Part::Entry FindOwn(std::string_view id)
{
    const Part* mine = Own<Part>();
    return mine ? mine->Find(id) : nullptr;
}

} // namespace kelmor
