#include "official/envelope.pb.h"
#include "proto/Record.h"
#include "proto/battle_log.pb.h"
#include "proto/collection.pb.h"
#include "proto/envelope.pb.h"
#include "proto/player.pb.h"
#include "proto/shop.pb.h"
#include "support/Bench.h"

#include <fmt/format.h>
#include <malloc.h>
#include <random>

// The records against the classes that protoc makes for C++ of the same schema.
using namespace kelmor;
using namespace kelmor::proto;

namespace
{

std::mt19937 random(7);
int Below(int end) { return int(random() % unsigned(end)); }
std::string Serial(int i) { return fmt::format("HC{:03}", i); }

Rune MakeRune(int id)
{
    Rune rune{.id = id, .setSerial = Below(20), .slot = RuneSlot(1 + Below(6)), .colorRank = Below(6), .star = 1 + Below(6)};
    for (int i = 0; i < 2 + rune.colorRank; ++i)
        rune.attrs.push_back({.index = i, .attrSerial = Below(14), .qty = Below(900), .isPercent = Below(2) == 1});
    rune.attach = Below(16);
    return rune;
}

MsgPlayerDataRsp MakePlayer()
{
    constexpr int kNow = 1'700'000'000;
    MsgPlayerDataRsp player{.userId = "1000000042", .name = "Ann", .exp = 71'000, .level = 64, .portrait = "Icon_HC001"};
    player.resources = {100'000, 250'000, 800, 12};
    int rune = 100'000;
    for (int i = 0; i < 120; ++i) {
        MemHero hero{
            .id = Serial(i), .level = 1 + Below(80), .colorRank = Below(12), .star = 1 + Below(7), .exp = Below(100'000)};
        for (int slot = 1; slot <= 6; ++slot) hero.ingredients.push_back({slot, fmt::format("Item_{}_{}", Serial(i), slot)});
        hero.abilityLevels = {Below(80), Below(80), Below(80), -1};
        for (int slot = 0; slot < 6; ++slot) hero.runes.push_back(MakeRune(++rune));
        hero.state = HERO_STATE_READY;
        hero.power = Below(90'000);
        player.heroInfo.push_back({hero});
    }
    for (int i = 0; i < 4800; ++i) player.runes.push_back(MakeRune(++rune));
    for (int i = 0; i < 1200; ++i) player.items.push_back({fmt::format("Item_{}", i), Below(2000)});
    for (int i = 0; i < 1500; ++i)
        player.questHistory.push_back({fmt::format("Quest_{}_{}", i / 40, i % 40), kNow - Below(9'000'000)});
    for (int i = 0; i < 900; ++i)
        player.campaignHistory.push_back(
            {.name = fmt::format("C{}E{}", i / 12, i % 12), .score = 3, .playCount = Below(30), .time = kNow * 1000LL});
    for (int i = 0; i < 300; ++i)
        player.troops.push_back({.type = fmt::format("Troop_Infantry_{}", i % 40),
                                 .star = 3,
                                 .level = Below(60),
                                 .exp = Below(90'000),
                                 .index = std::to_string(7'000'000 + i),
                                 .abilityId = Below(5),
                                 .unlock = true});
    // The official code insists on these.
    player.defenders = DefenderInfo{};
    player.fortuneTellerLootStr = "";
    return player;
}

MsgVector3 MakePlace() { return {float(Below(20'000) - 10'000), 0, float(Below(20'000) - 10'000)}; }

MsgCombatCommandSet MakeLog()
{
    using Body = CombatCommandBody;
    MsgCombatCommandSet log;
    for (int i = 0; i < 4500; ++i) {
        const auto ability = fmt::format("{}_{}", Serial(Below(20)), Below(2) ? "ShieldBash" : "ArrowRain");
        CombatCommandHeader header{.armyId = Below(40), .timestamp = float(i) * 0.02f, .sequenceNum = i + 1};
        Body body;
        switch (Below(8)) {
        case 0:
        case 1:
        case 2:
            header.commandId = COMBAT_COMMAND_ARMY_TAKE_DAMAGE;
            body = Body(Body::cmdArmyTakeDamage, {.attackerId = Below(40),
                                                  .abilityName = ability,
                                                  .payloadName = ability + "_Payload",
                                                  .behaviorName = ability + "_Damage",
                                                  .attackDirection = MakePlace(),
                                                  .attackLocation = MakePlace(),
                                                  .critIfAllowed = Below(4) == 0,
                                                  .flankBonus = FLANK_BONUS_NONE,
                                                  .isProc = false,
                                                  .abilityLevel = Below(80),
                                                  .initiatorId = Below(40),
                                                  .firstTargetId = Below(40) - 1,
                                                  .firstHit = false});
            break;
        case 3:
        case 4:
            header.commandId = COMBAT_COMMAND_ARMY_VALUE_CHECKER;
            body = Body(Body::cmdArmyValueChecker,
                        {.commandType = COMBAT_COMMAND_ARMY_TAKE_DAMAGE, .checkSeqNum = i, .checkValueI = Below(90'000)});
            break;
        case 5:
            header.commandId = COMBAT_COMMAND_ARMY_MOVE_PATH;
            for (int k = 1 + Below(6); k > 0; --k) body.Make(Body::cmdArmyMovePath).path.push_back(MakePlace());
            break;
        case 6:
            header.commandId = COMBAT_COMMAND_ARMY_SET_TARGET;
            body = Body(Body::cmdArmySetTarget, {.targetId = Below(40)});
            break;
        default:
            header.commandId = COMBAT_COMMAND_ARMY_TAKE_BUFF;
            body = Body(Body::cmdArmyTakeBuff, {.buffId = Below(500),
                                                .attackerId = Below(40),
                                                .abilityName = ability,
                                                .behaviorName = ability + "_Buff",
                                                .abilityLevel = Below(80)});
        }
        log.commands.push_back({header, body});
    }
    return log;
}

MsgProto MakeMessage(MessageId id, MessageBody body)
{
    return {.header = MessageHeader{.id = id,
                                    .userid = "1000000042",
                                    .sessionid = "5f3759df5f3759df",
                                    .messageIndex = Below(900),
                                    .sessionkey = "c0ffee00c0ffee00c0ffee00c0ffee00"},
            .body = std::move(body)};
}

MsgSet MakeRequests()
{
    MsgSet batch;
    for (int i = 0; i < 10; ++i) {
        batch.messages.push_back(MakeMessage(MSG_STORE_BUY_REQ, MessageBody(MessageBody::storeBuyReq, {"ItemStore", i})));
        batch.messages.push_back(
            MakeMessage(MSG_COMBAT_START_REQ, MessageBody(MessageBody::combatStartReq, {.battleId = 1 + i})));
    }
    return batch;
}

struct Bounds
{
    double decode, encode;
};

template <class Official, class Ours>
void Compare(std::string_view name, const Ours& record, Bounds bounds)
{
    const std::string bytes = Write(record);
    Official official;
    if (!official.ParseFromString(bytes) || official.SerializeAsString() != bytes) Show("The two disagree", 0, "", AtLeast(1));
    const Ours ours = Read<Ours>(bytes);

    const auto [decode, officialDecode, arenaDecode, encode, officialEncode] =
        Fastest([&] { Use(Read<Ours>(bytes)); },
                [&] {
                    Official message;
                    message.ParseFromString(bytes);
                    Use(message);
                },
                [&] {
                    google::protobuf::Arena arena;
                    auto* message = google::protobuf::Arena::CreateMessage<Official>(&arena);
                    message->ParseFromString(bytes);
                    Use(*message);
                },
                [&] { Use(Write(ours)); }, [&] { Use(official.SerializeAsString()); });

    const auto memory = [&](auto read) {
        const auto used = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd); };
        const double before = used();
        const auto kept = read();
        return used() - before;
    };
    const double taken = memory([&] { return std::make_unique<Ours>(Read<Ours>(bytes)); });
    const double officialTaken = memory([&] {
        auto message = std::make_unique<Official>();
        message->ParseFromString(bytes);
        return message;
    });

    const auto show = [&](std::string_view what, double value, std::string_view unit, Bound bound = {}) {
        Show(fmt::format("{}, {}", name, what), value, unit, bound);
    };
    show("size", double(bytes.size()) / 1000, "KB");
    show("read", decode * 1e6, "us");
    show("read, official / ours", officialDecode / decode, "times", AtLeast(bounds.decode));
    show("read, official with arena / ours", arenaDecode / decode, "times", AtLeast(1));
    show("write", encode * 1e6, "us");
    show("write, official / ours", officialEncode / encode, "times", AtLeast(bounds.encode));
    show("memory, ours / official", taken / officialTaken, "times", AtMost(0.67));
}

} // namespace

int main()
{
    const MsgSet answer{.messages = {MakeMessage(MSG_PLAYER_DATA_RSP, MessageBody(MessageBody::playerDataRsp, MakePlayer()))}};
    Compare<official::MsgSet>("player", answer, {1.7, 1.0});
    Compare<official::MsgSet>("20 requests", MakeRequests(), {3.2, 2.3});
    Compare<official::MsgCombatCommandSet>("battle log", MakeLog(), {1.4, 1.0});
    return Verdict();
}
