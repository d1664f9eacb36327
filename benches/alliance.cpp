#include "support/Bench.h"
#include "support/PlayerAtHome.h"

#include "alliance/AllianceMgr.h"
#include "alliance/raids/AllianceCampaignMgr.h"
#include "alliance/war/AllianceWarMgr.h"
#include "config/ServerTime.h"
#include "player/Player.h"

using namespace kelmor;
using namespace kelmor::proto;

// A hall with a hundred members, a war for fifty places, and a boss whom everybody has fought.
namespace
{
constexpr int kMembers = 100, kPlaces = 50;

AllianceDetail Hall(const Player& player)
{
    AllianceDetail hall{.allianceId = 1, .name = "The Long Table"};
    for (int i = 0; i < kMembers; ++i)
        hall.members.push_back({.userId = i == 0 ? player.UserId() : std::to_string(1000 + i),
                                .name = "Member " + std::to_string(i),
                                .level = i % 50,
                                .activeTime = KUtility::NowMilliSec() - i * 3'600'000LL});
    return hall;
}

AllianceWarDetail War()
{
    AllianceWarDetail war{.template_ = "Valley", .startTime = KUtility::NowMilliSec(), .state = AllianceWarInProcess};
    war.alliances = {{.allianceId = 1}, {.allianceId = 2}};
    const std::array names{"Post", "Mill", "Bridge", "Tower", "Keep"};
    for (int i = 0; i < kPlaces; ++i) { // the map has fifteen
        AllianceWarNode place{.node = std::string(names[static_cast<std::size_t>(i) % 5]) + std::to_string(i / 5 % 3 + 1),
                              .state = AllianceWarNodeOwned,
                              .ownerId = 1 + i % 2};
        place.defenderDetail = AllianceWarDefenderDetail{.name = "Ottoline", .power = 2000 + i};
        for (const char* hero : {"HC001", "HC002"}) place.defenderDetail.Make().heroes.push_back({.id = hero, .level = 12});
        war.nodes.push_back(std::move(place));
    }
    return war;
}
} // namespace

int main()
{
    const Player& player = PlayerAtHome();
    AllianceMgr& alliances = AllianceMgr::Instance();
    alliances.UpdateAllianceDetails(Hall(player));

    AllianceWarMgr& wars = AllianceWarMgr::Instance();
    MsgAllianceWarDetailRsp told{.war = War()};
    wars.HandleDetail(&told, NONE);
    int changes = 0;

    AllianceCampaignMgr& raids = AllianceCampaignMgr::Instance();
    MsgAllianceRaidsChapterDetailRsp chapter;
    chapter.chapter = AllianceRaidsChapter{.chapter = 11, .state = AllianceRaidsInProcess};
    AllianceRaidsRecord boss{.campaign = "Hunt_Rask"};
    for (int i = 0; i < kMembers; ++i)
        boss.tries.push_back(
            {.userId = std::to_string(1000 + i), .tryCount = 3, .totalDamage = 1000 + i, .maxDamage = 500 + i});
    chapter.chapter.Make().records.push_back(std::move(boss));

    const auto [hall, map, place, raid] = Fastest([&] { Use(alliances.GetAllMembers(AllianceMgr::Order::Hall).size()); },
                                                  [&] {
                                                      wars.HandleDetail(&told, NONE);
                                                      Use(wars.GetAllNodeInfo().size());
                                                  },
                                                  [&] {
                                                      MsgAllianceWarNodeDetailRsp one{.node = told.war->nodes[7]};
                                                      one.node.Make().defendedCount = ++changes;
                                                      wars.HandleNode(one);
                                                      Use(wars.GetNodeDetail("Bridge2", false).has_value());
                                                  },
                                                  [&] {
                                                      raids.HandleDetail(chapter);
                                                      Use(raids.GetDamageDealt("Hunt_Rask", false).size());
                                                      Use(raids.GetLootList().size());
                                                  });
    Show("a hall with 100 members", hall * 1e3, "ms", AtMost(10));
    Show("a war's map with 50 places", map * 1e3, "ms", AtMost(50));
    Show("one of them changes", place * 1e3, "ms", AtMost(0.1));
    Show("a raid's chapter with 100 members' tries", raid * 1e3, "ms", AtMost(10));
    return Verdict();
}
