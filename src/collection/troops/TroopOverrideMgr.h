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
    void UpdateTroops(const std::vector<proto::TroopInfo>& troops);     // only these
    const proto::TroopInfo* GetTroopInfo(std::string_view index) const; // null: he hasn't this one
    const proto::TroopInfo* FindType(std::string_view type) const;      // the first of that kind
    const proto::TroopInfo* Of(const proto::MemHero& hero) const;       // who follows him; null: his usual soldiers
    static int PowerOf(const proto::TroopInfo& troop);

    // Into a battle. What that has given the hero already stays; without a troop of his own he leads his usual soldiers.
    void FollowHero(proto::BattleHero& hero) const;

private:
    std::vector<proto::TroopInfo> m_troops;
};

} // namespace kelmor
