#include "engine/Find.h"
#include "proto/battle.pb.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Handler.h"
#include "server/PracticeServer.h"
#include "server/Time.h"
#include "server/World.h"
#include "support/EngineTest.h"

namespace kelmor
{
using namespace proto;
using practice::RecordOf;

namespace
{

// Visitors on the campaign map, tested on the practice server without a client.
class OfferTest : public EngineTest
{
protected:
    template <MessageId id>
    void Ask(RecordOf<id> record)
    {
        server.With("ansa", [&](practice::Player& me) {
            MessageBody body(BodyOf<id>::kField, std::move(record));
            (*practice::FindHandler(id))(me, body);
        });
    }
    template <MessageId id>
    RecordOf<id> Known()
    {
        RecordOf<id> record;
        server.With("ansa", [&](practice::Player& me) { record = me.Get<id>(); });
        return record;
    }
    OfferTest()
    {
        server.With("ansa", [](practice::Player& me) {
            auto& known = me.Change<MSG_PLAYER_DATA_RSP>();
            known.level = 30;
            known.resources.resize(std::max<std::size_t>(known.resources.size(), ResEnd));
            known.resources[ResFoodCurrency] = 500;
            for (const BattleTeamType type : {BattleTeam_Campaign, BattleTeam_RandomChallenge})
                known.battleTeam.push_back({.heroes = {{.heroId = "HC001"}}, .type = type});
            for (int node = 1; node <= 7; ++node)
                known.campaignHistory.push_back({.name = "C1_E" + std::to_string(node) + "_Normal", .score = 60});
        });
    }
    ~OfferTest() override { practice::s_saidTime = 0; }

    void Win(const std::string& node, int times)
    {
        for (int i = 0; i < times; ++i)
            Win({.mode = BATTLE_MODE_CAMPAIGN,
                 .campaignName = node + "_Normal",
                 .encounterName = node,
                 .encounterDifficulty = CampaignDifficultyNormal});
    }
    // Wins without losses.
    void Win(MsgCombatInitReq request)
    {
        Ask<MSG_COMBAT_INIT_REQ>(std::move(request));
        const MsgCombatInitRsp battle = Known<MSG_COMBAT_INIT_RSP>();
        Ask<MSG_COMBAT_START_REQ>({.battleId = battle.battleId});
        MsgCombatEndReq end{.battleId = battle.battleId, .result = CombatResult_Victory};
        for (const MemHero& hero : battle.playerHeroes)
            end.heroStatus.push_back({.heroId = hero.id, .hp = 1, .ownedBy = TEAM_FRIEND});
        Ask<MSG_COMBAT_END_REQ>(std::move(end));
    }

    practice::PracticeServer server{{.data = folder.path + "/server"}};
};

TEST_F(OfferTest, EachThirdVictoryOnTheOpenRoadBringsSomebody)
{
    Win("C1_E1", 4);
    Win("C2_E1", 2);
    EXPECT_FALSE(Known<MSG_RANDOM_CHALLENGE_RSP>().info.Has()) << "nobody before chapter II";
    Win("C1_E1", 1);
    const auto offered = Known<MSG_RANDOM_CHALLENGE_RSP>().info;
    ASSERT_TRUE(offered.Has());
    EXPECT_EQ(offered->challengeId, "Ambush");
    EXPECT_EQ(offered->chapter, 1);

    Win("C1_E2", 3);
    EXPECT_EQ(Known<MSG_MAP_TREASURE_RSP>().items.size(), 5u) << "the next one's turn";
    Win("C1_E2", 6); // meanwhile a trader appears
    EXPECT_EQ(std::string_view(Known<MSG_RANDOM_DUNGEON_UPDATE_RSP>().id), "sacks");

    Win({.mode = BATTLE_MODE_RANDOM_CHALLENGE, .campaignName = "Ambush"});
    EXPECT_EQ(Known<MSG_COMBAT_INIT_RSP>().configuredHeros.size(), 3u);
    const auto drops = Known<MSG_COMBAT_END_RSP>().randomChallengeCampaignResult->lootDrops;
    ASSERT_FALSE(drops.empty());
    const auto count = [&] {
        int all = 0;
        for (const PropertyItem& item : Known<MSG_PLAYER_DATA_RSP>().items)
            all += item.name == drops.front().key ? item.number : 0;
        return all;
    };
    const int before = count();
    Ask<MSG_RANDOM_CHALLENGE_LOOT_REQUEST_REQ>({.loot = drops.front()});
    EXPECT_EQ(count(), before + drops.front().count);
    Ask<MSG_RANDOM_CHALLENGE_LOOT_REQUEST_REQ>({.loot = drops.front()}); // one is to be chosen
    EXPECT_EQ(count(), before + drops.front().count);
    const std::int64_t last = Known<MSG_COMBAT_INIT_RSP>().battleId;
    Ask<MSG_COMBAT_INIT_REQ>({.mode = BATTLE_MODE_RANDOM_CHALLENGE, .campaignName = "Ambush"});
    EXPECT_EQ(Known<MSG_COMBAT_INIT_RSP>().battleId, last) << "it is over";
}

TEST_F(OfferTest, EachOfManySweepsCountsForTheNextVisitor)
{
    server.With("ansa", [](practice::Player& me) {
        auto& known = me.Change<MSG_PLAYER_DATA_RSP>();
        known.campaignHistory.front().score = 100;
        known.campaignHistory.push_back({.name = "C2_E1_Normal", .score = 60});
        me.Give({{.thing = GameItem, .count = 15, .key = "Raid_Ticket"}});
    });
    Ask<MSG_CAMPAIGN_RAID_REQ>({.raidCount = 15, .raidCampaign = "C1_E1_Normal"});
    EXPECT_TRUE(Known<MSG_RANDOM_CHALLENGE_RSP>().info.Has());
    EXPECT_EQ(Known<MSG_MAP_TREASURE_RSP>().items.size(), 5u);
    EXPECT_EQ(std::string_view(Known<MSG_RANDOM_DUNGEON_UPDATE_RSP>().id), "sacks");
    server.With("ansa", [](practice::Player& me) {
        EXPECT_TRUE(Contains(me.World().Get<PlayerStores>(me.Id()).stores, "CampaignTriggerMerchant", &Store::name));
        EXPECT_TRUE(me.World().Get<Dares>(me.Id()).miniBoss.Has());
    });
}

TEST_F(OfferTest, ItsBossComesFirstDuringTheSmallEvent)
{
    practice::s_saidTime = 1'766'736'000; // in the morning of a day A
    Win("C2_E1", 3);
    server.With("ansa", [](practice::Player& me) { EXPECT_TRUE(me.World().Get<Dares>(me.Id()).miniBoss.Has()); });
    EXPECT_FALSE(Known<MSG_RANDOM_CHALLENGE_RSP>().info.Has());
    Win("C1_E1", 3);
    EXPECT_TRUE(Known<MSG_RANDOM_CHALLENGE_RSP>().info.Has()) << "while it is there, the others take their turns";
}

} // namespace
} // namespace kelmor
