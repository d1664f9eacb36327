#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Encounters.h"
#include "battle/flow/Arena.h"
#include "config/SheetTable.h"
#include "modes/dungeons/Realms.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

// Each tier is fought without a window.
class RealmTest : public PlayerTest
{
};

TEST_F(RealmTest, AllTiers)
{
    for (const char* realm : {"goblins_1", "defendlord_1", "teleport_1", "armored_1", "sacks_1"}) {
        for (int level : {6, 9, 14}) {
            Arena arena{.friends = {"HC005", "HC001", "HC010", "", "", "HC003", "HC002"}, .seed = 3, .level = level};
            arena.realm = realm;
            const Fight fight = arena.Run();
            std::printf("%s level %d: winner %d after %.0f s, score %d, progress %.2f\n", realm, level, fight.winner, fight.seconds,
                        fight.score, fight.progress);
        }
    }
}

} // namespace
} // namespace kelmor
