#pragma once

#include "engine/Color.h"

#include <algorithm>
#include <array>

namespace kelmor
{

// Returns null if a rank has no colour of its own. Set by the items' sheet.
inline const Color* (*s_frameColor)(int rank) = nullptr;

// The frame colour of items, heroes and spells. The lowest rank is 0.
inline Color RankColor(int rank)
{
    if (const Color* own = s_frameColor ? s_frameColor(rank) : nullptr) return *own;
    constexpr std::array<std::uint32_t, 7> kRanks{0x7E8CAB, 0xB9C4D8, 0x66B85C, 0x4C8FE0, 0xD4B0F5, 0xEDB23C, 0xE0583F};
    return Color::Hex(kRanks[static_cast<std::size_t>(std::clamp(rank, 0, 6))]);
}

} // namespace kelmor
