#pragma once

#include "proto/collection.pb.h"

#include <string_view>
#include <vector>

namespace kelmor
{

// The troops that a player owns. A hero takes one along by its index.
class TroopOverrideMgr
{
public:
    void Load(std::vector<proto::TroopInfo> troops) { m_troops = std::move(troops); }
    const proto::TroopInfo* GetTroopInfo(std::string_view index) const; // null: he hasn't this one

    // Into a battle. What that has given the hero already stays; without a troop of his own he leads his usual soldiers.
    void FollowHero(proto::BattleHero& hero) const;

private:
    std::vector<proto::TroopInfo> m_troops;
};

} // namespace kelmor
