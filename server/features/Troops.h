#pragma once

#include "collection/troops/TroopRows.h"
#include "proto/battle.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// Summons a troop of this kind for which the player is collecting stones; otherwise adds a new one with its initial values.
const TroopInfo& Enlist(Player& player, const TroopOverrideData& kind);
// The basic ability: the rolled one, otherwise its kind's.
std::string LevelAbilityOf(const TroopInfo& troop);
// Adds stars without stones; null: unknown troop.
const TroopInfo* RaiseStar(Player& player, std::string_view index, int stars);
// Increases the tacit level between winning heroes and their troops. Writes the previous values into `winners`.
void GrowCloser(Player& player, std::vector<ResultHero>& winners);
// Uses stones, the troop's own or wildcards, for its next star or for summoning it.
void GiveStones(Player& player, const MsgUseWildcardStoneReq& request);

} // namespace kelmor::practice
