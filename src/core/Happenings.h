#pragma once

#include "engine/Event.h"
#include "proto/player.pb.h"

#include <string>

// Player actions that quests, seasons, the city and the tutorial count.
//     Happened({.kind = GAME_EVENT_TYPE_GETITEM, .id = "Potion", .count = 5});
//     On(OnHappened(GAME_EVENT_TYPE_PLAYERLEVEL), &Self::CheckUnlocks);        in a component that listens
// Report each change once: either in the setter or in its caller, not in both.
namespace kelmor
{

// Fields used by each kind:
//     UPGRADEBUILDING         id: its BuildingType         FORTUNETELLER    won: it was the free draw
//     GATHER                  id: its ResourceType, count  PVPMATCH         id: "attack" or "siege", won
//     GETITEM, USEITEM        id, count                    EVOLVEHEROES     level: stars
//     UPGRADERUNE             level: colour rank           PROMOTEHEROES    level: colour rank
//     GETRUNE                 id: set, level: stars        EQUIPRUNE        the same, won: the set is complete
//     PLAYERLEVEL             level                        ACQUIREHEROES    id
//     CAMPAIGN                id: name, count: score       AWAKENINGHEROS   id: hero, detail: kind of awakening
//     CAMPAIGN_RAID           id: name, count: 1           TOC              level: tier, count: level, won
//     QUESTCOMPLETE, QUESTIONNAIRE, SEASONEVENTCOMPLETE, DAILYCHALLENGE, BUYPACKAGE      id
//     DUNGEON_END_BATTLE      id, level                    BUYRESOURCE      id, count
//     TRAIN                   count                        EVOLVETROOPS     level
struct Happening
{
    proto::GameEventType kind = proto::GAME_EVENT_TYPE_INVALID;
    std::string id{}, detail{};
    int count = 0;
    int level = 0;
    bool won = false;
};

// Handlers for all kinds are called first. If a handler throws, the error is logged and the others still run.
void Happened(const Happening& happening);

using HappeningEvent = Event<const Happening&>;
HappeningEvent& OnHappened(proto::GameEventType kind = proto::GAME_EVENT_TYPE_ALL);

} // namespace kelmor
