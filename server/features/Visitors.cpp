#include "server/Visitors.h"

#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "modes/campaign/CampaignNodes.h"
#include "modes/city/BuildingRows.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Calendar.h"
#include "server/Sheet.h"
#include "server/World.h"

namespace kelmor::practice
{

static const ServerSetting<int> kEvery{"VisitorsEvery", 0};
static const ServerSetting<std::string> kFrom{"VisitorsFrom", ""}, kDungeons{"ROL unlock PVE node", ""};
static const ServerSheet<ResBuildingInfo> buildings{"BuildingInfo", &DescribeBuilding};

static std::array<bool (*)(Player&, const ResCampaignInfo&), Visitor::kTurns>& Visitors()
{
    static std::array<bool (*)(Player&, const ResCampaignInfo&), Visitor::kTurns> visitors{};
    return visitors;
}

Visitor::Visitor(Turn turn, bool (*comes)(Player&, const ResCampaignInfo&)) { Visitors()[turn] = comes; }

static bool OpensSomething(const std::string& node)
{
    const auto opens = [&](const ResBuildingInfo& building) { return building.pveReq == node; };
    return node == kDungeons.Get() || std::ranges::any_of(buildings.Rows(), opens);
}

bool VisitRoad(Player& player, const ResCampaignInfo& node, std::string_view who)
{
    for (std::size_t turn = 0; turn < Visitor::kTurns; ++turn)
        if (EqualsIgnoringCase(EnumName(static_cast<Visitor::Turn>(turn)), who))
            return Visitors()[turn] && Visitors()[turn](player, node);
    return false;
}

void VisitRoad(Player& player, const ResCampaignInfo& node, bool isFirstVictory)
{
    const auto& history = player.Get<MSG_PLAYER_DATA_RSP>().campaignHistory;
    const auto* start = FindIn(history, kFrom.Get(), &CampaignRecord::name);
    if (kEvery < 1 || !start || start->score < 1) return;
    RoadVisits& visits = player.World().Change<RoadVisits>(player.Id());
    visits.victories += 1;
    if (visits.victories < kEvery || (isFirstVictory && OpensSomething(node.uniqueName))) return;
    // During the small event its boss comes first, until it has to rest.
    if (Running("MiniEvent") && VisitRoad(player, node, EnumName(Visitor::MiniBoss))) {
        visits.victories = 0;
        return;
    }
    for (int i = 0; i < Visitor::kTurns; ++i) {
        const int turn = (visits.next + i) % Visitor::kTurns;
        const auto comes = Visitors()[static_cast<std::size_t>(turn)];
        if (!comes || !comes(player, node)) continue;
        visits = {.victories = 0, .next = (turn + 1) % Visitor::kTurns};
        return;
    }
}

} // namespace kelmor::practice
