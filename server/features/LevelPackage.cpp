#include "engine/Find.h"
#include "modes/events/EventRows.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Mail.h"
#include "server/Sheet.h"
#include "server/features/ReachedBy.h"

// On this server all players own the level package as soon as events are unlocked. Its rewards come by mail.
namespace kelmor::practice
{

namespace
{
const ServerSheet<ResLevelPackage> steps{"LevelPackage", &DescribeLevelPackage, {.repeated = Repeated::First}};
const ServerSetting<std::string> kPackage{"LevelPackageItemName", "LevelPackage"}, kFrom{"ShowEventButton", ""};

void SendSteps(Player& player)
{
    const ReachedBy reached(player);
    if (steps.Rows().empty() || reached.Nodes(1, kFrom.Get()) == 0) return;
    const std::vector<GameThingInfo> package{{.thing = GameItem, .count = 1, .key = kPackage.Get()}};
    if (!player.Has(package)) player.Give(package);
    for (const ResLevelPackage& step : steps.Rows()) {
        auto& sent = player.Change<MSG_PLAYER_DATA_RSP>().levelPackge;
        if (reached.Level() < step.level || Contains(sent, step.id)) continue;
        sent.push_back(step.id);
        Post(player, {.title = "MAIL/PARCEL", .text = "MAIL/PARCEL_TEXT", .attachments = InfosOf(step.rewards)});
    }
}
const BeforeEntry entry{&SendSteps};
const Counter growing{[](Player& player, const Happening& deed) {
    if (deed.kind == GAME_EVENT_TYPE_PLAYERLEVEL || deed.kind == GAME_EVENT_TYPE_CAMPAIGN) SendSteps(player);
}};
} // namespace

} // namespace kelmor::practice
