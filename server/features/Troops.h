#pragma once

#include "collection/troops/TroopRows.h"
#include "proto/battle.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// Who was waited for comes at once; else there is one more, as his kind begins.
const TroopInfo& Enlist(Player& player, const TroopOverrideData& kind);
// Stars that cost no stones; null: it isn't there.
const TroopInfo* RaiseStar(Player& player, std::string_view index, int stars);
// They have won together: soldiers trust their hero a little more. Tells how far they did before.
void GrowCloser(Player& player, std::vector<ResultHero>& winners);
// Stones, its own or those that count as any troop's, for its next star or to summon it.
void GiveStones(Player& player, const MsgUseWildcardStoneReq& request);

} // namespace kelmor::practice
