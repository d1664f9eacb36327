#pragma once

#include <cstdint>
#include <map>

// The ids of payloads and buffs. They contain the army, its team, a kind, and an index that is counted for each army. The same
// casts in the same order give the same ids, so that replays can resolve the ids in a log.
//     bits  0 to 15: index    16 to 27: army    28 and 29: team    30 and 31: kind
// Kinds 2 and 3 set the sign.
namespace kelmor
{

class AbilityIdSet
{
public:
    AbilityIdSet(int armyId, int team); // uses as many bits of both as there is room for

    int GetId(int kind); // 0 for a kind that doesn't exist
    int GetIdOfSameType(int id) { return GetId(GetTypeFromId(id)); }

    static int GetTypeFromId(int id) { return static_cast<int>(static_cast<std::uint32_t>(id) >> 30); }
    static bool IsTypeValid(int kind);

private:
    std::uint32_t m_owner;
    std::uint32_t m_nextId = 0;
};

// The sets of all armies of a battle. Payloads have one, buffs another: their ids may be the same.
class AbilityIdMgr
{
public:
    // The source. Payloads of soldiers and dummies are only shown and have no effect.
    enum Kind
    {
        Commander = 1,
        Soldier,
        Dummy
    };
    int GetId(int armyId, int team, Kind kind = Commander) { return GetIdSet(armyId, team).GetId(kind); }
    AbilityIdSet& GetIdSet(int armyId, int team) { return m_ids.try_emplace(armyId, armyId, team).first->second; }
    void Reset() { m_ids.clear(); } // for the next battle

private:
    std::map<int, AbilityIdSet> m_ids;
};

} // namespace kelmor
