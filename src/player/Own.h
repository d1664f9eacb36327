#pragma once

#include "player/PlayerMgr.h"

namespace kelmor
{

// What belongs to the local player, for whoever may be asked when there is none.
//     if (line.sender == OwnId()) return;
//     if (TowerMgr* towers = Own<TowerMgr>()) towers->UpdateBlueprints(news.updates);
//     const auto hero = FindOwn<HeroMgr>("HC001");                  null also for somebody whom he hasn't
inline std::string OwnId() // empty: nobody's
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
