#pragma once

#include "collection/heroes/HeroRows.h"
#include "server/Alliances.h"

#include <fmt/format.h>

namespace kelmor
{

constexpr std::time_t kEight = 1'766'563'200; // in the morning

// Makes the player a member of the first alliance, The Long Table.
inline void SitDown(practice::Player& player, proto::AlliancePosition position = proto::AlliancePosMember)
{
    const std::int64_t hall = practice::AlliancesAround(player).front()->detail->allianceId;
    practice::Seat(practice::ChangeAlliance(player.World(), hall), player, position);
}

// Gives the player this level and this number of heroes of the same level.
inline void GrowUp(practice::Player& player, int level, int heroes)
{
    auto& data = player.Change<proto::MSG_PLAYER_DATA_RSP>();
    data.name = "Ansa";
    data.level = level;
    data.heroInfo.clear();
    for (int i = 1; i <= heroes; ++i) {
        proto::MemHero hero = NewHero(fmt::format("HC{:03}", i), 2);
        hero.level = level;
        for (std::int32_t& ability : hero.abilityLevels)
            if (ability > 0) ability = level;
        data.heroInfo.push_back({.heroInfo = std::move(hero)});
    }
}

} // namespace kelmor
