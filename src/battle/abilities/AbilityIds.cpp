#include "battle/abilities/AbilityIds.h"

#include "engine/Log.h"

namespace kelmor
{

namespace
{
constexpr std::uint32_t kIndexes = 0xFFFF, kArmies = 0xFFF, kTeams = 3;
} // namespace

AbilityIdSet::AbilityIdSet(int armyId, int team)
    : m_owner((static_cast<std::uint32_t>(team) & kTeams) << 28 | (static_cast<std::uint32_t>(armyId) & kArmies) << 16)
{}

bool AbilityIdSet::IsTypeValid(int kind)
{
    if (kind >= 0 && kind <= 3) return true;
    LogError("Id type {} is too large to fit in type field.", kind);
    return false;
}

int AbilityIdSet::GetId(int kind)
{
    if (!IsTypeValid(kind)) return 0;
    const std::uint32_t id = static_cast<std::uint32_t>(kind) << 30 | m_owner | m_nextId;
    if (++m_nextId == kIndexes) {
        LogError("AbilityPayloadId has wrapped.");
        m_nextId = 0;
    }
    return static_cast<int>(id);
}

} // namespace kelmor
