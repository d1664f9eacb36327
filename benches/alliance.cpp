#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"
#include "support/Worlds.h"

#include "alliance/GameScreenAlliance.h"
#include "alliance/war/WarMap.h"
#include "config/ServerTime.h"
#include "config/SheetFile.h"
#include "config/SheetSource.h"
#include "engine/ui/UIFollow.h"
#include "player/Player.h"
#include "ui/GameUI.h"

#include <fmt/format.h>

using namespace kelmor;
using namespace kelmor::proto;

// A hall with a hundred members, a war for fifty places, and a boss that all members have fought.
namespace
{
constexpr int kMembers = 100, kTiers = 5, kInTier = 10;

// A map that is larger than the game's own.
class LargeMap final : public SheetSource
{
public:
    std::shared_ptr<const std::string> Read(std::string_view asset) override
    {
        if (asset != "AllianceWarb") return m_others.Read(asset);
        std::string rows = "Category,Template,Node,Pre Nodes,Tier\n";
        for (int i = 0; i < kTiers * kInTier; ++i) rows += fmt::format("large,Large,Place{},,{}\n", i, i / kInTier + 1);
        return std::make_shared<const std::string>(PackSheet(rows, "AllianceWar"));
    }
    std::vector<std::string> Names() override { return m_others.Names(); }

private:
    FolderSheets m_others{SourceFolder("data/sheets")};
};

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
    AllianceWarDetail war{.template_ = "Large", .startTime = KUtility::NowMilliSec(), .state = AllianceWarInProcess};
    war.alliances = {{.allianceId = 1}, {.allianceId = 2}};
    for (int i = 0; i < kTiers * kInTier; ++i) {
        AllianceWarNode place{
            .node = "Place" + std::to_string(i), .state = AllianceWarNodeOwned, .ownerId = 1 + i % 2, .pointSlot = i % kInTier};
        place.defenderDetail = AllianceWarDefenderDetail{.name = "Ottoline", .power = 2000 + i};
        for (const char* hero : {"HC001", "HC002"}) place.defenderDetail.Make().heroes.push_back({.id = hero, .level = 12});
        war.nodes.push_back(std::move(place));
    }
    return war;
}

// The positions of all places, which the map's scene defines in the game.
AllianceWarConfig& Map()
{
    Object& map = Object::Make("map");
    for (int i = 0; i < kTiers * kInTier; ++i) Object::Make(fmt::format("{}-{}", i / kInTier + 1, i % kInTier), &map);
    auto& config = map.Add<AllianceWarConfig>();
    config.place = "maps/WarPlace";
    return config;
}

// Milliseconds of processor time until the change by `act` is visible, without the usual cost of these frames.
template <class Act>
double Opening(const Act& act)
{
    constexpr int kFrames = 20;
    Frames(3 * kFrames);
    const double begun = Spent();
    act();
    const double acted = Spent() - begun, opening = Frames(kFrames);
    Frames(3 * kFrames);
    return (acted + opening - Frames(kFrames)) * 1e3;
}
} // namespace

int main()
{
    Player& player = PlayerAtHome();
    player.SetLevel(50);
    SetSheetSource(std::make_shared<LargeMap>());
    ScreenAtHome();

    AllianceMgr& alliances = AllianceMgr::Instance();
    alliances.UpdateAllianceDetails(Hall(player));
    Show("a hall with 100 members opens", Opening([&] { GameUI::SwitchScreen("Alliance", false, alliances); }), "ms",
         AtMost(10));
    const auto& hall = *Object::Find("screen_alliance")->Get<GameScreenAlliance>();
    Show("members in its list", hall.memberRoot->Records().size(), "", AtLeast(kMembers));

    AllianceCampaignMgr& raids = AllianceCampaignMgr::Instance();
    MsgAllianceRaidsChapterDetailRsp chapter;
    chapter.chapter = AllianceRaidsChapter{.chapter = 11, .state = AllianceRaidsInProcess};
    AllianceRaidsRecord boss{.campaign = "Hunt_Rask"};
    for (int damage = 1000; const AllianceMember& member : alliances.Own()->members)
        boss.tries.push_back({.userId = member.userId, .tryCount = 3, .totalDamage = ++damage, .maxDamage = damage / 2});
    chapter.chapter.Make().records.push_back(std::move(boss));
    hall.GetObject().Get<TabManager>()->SwitchToTab("raids");
    Show("a raid's chapter with 100 members' tries opens", Opening([&] { raids.HandleDetail(chapter); }), "ms", AtMost(10));
    Show("members in the list of its boss", hall.raidView->damageDetailView->Records().size(), "", AtLeast(kMembers));

    AllianceWarMgr& wars = AllianceWarMgr::Instance();
    const AllianceWarConfig& map = Map();
    MsgAllianceWarDetailRsp told{.war = War()};
    Show("a war's map gets 50 places", Opening([&] { wars.HandleDetail(&told, NONE); }), "ms", AtMost(10));
    Show("the last one stands", map.Find("Place49") != nullptr, "", AtLeast(1));
    MsgAllianceWarNodeDetailRsp one{.node = told.war->nodes[7]};
    int changes = 1;
    const auto change = [&] {
        AllianceWarNode& node = one.node.Make();
        node.ownerId = 1 + ++changes % 2; // changes its flags, and the number above it
        node.defenderDetail.Make().power = 2000 + changes % 1000;
        wars.HandleNode(one);
    };
    const auto colour = [&] { return map.Find("Place7")->flags.front()->GetLook().color; };
    const Color before = colour();
    change();
    Show("a changed one looks different", colour() != before, "", AtLeast(1));
    const auto [place, refresh] = Fastest(change, [&] { wars.HandleDetail(&told, NONE); });
    Show("changing one", place * 1e3, "ms", AtMost(0.1));
    Show("a refresh without news", refresh * 1e3, "ms");
    // The game's own map has room for fifteen of them.
    Show("the war's world opens", Entering(GAMEMODE_ALLIANCE_WAR, "AllianceWarMap", wars), "ms", AtMost(40));
    SetSheetSource(nullptr);
    return Verdict();
}
