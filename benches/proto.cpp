#include "official/envelope.pb.h"
#include "proto/Record.h"
#include "proto/battle_log.pb.h"
#include "proto/envelope.pb.h"
#include "proto/player.pb.h"
#include "proto/shop.pb.h"
#include "support/Bench.h"
#include "support/BigPlayer.h"

#include <fmt/format.h>
#include <malloc.h>

// Compares the records with the C++ classes that protoc generates from the same schema.
using namespace kelmor;
using namespace kelmor::proto;

namespace
{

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
    const MsgSet answer{
        .messages = {MakeMessage(MSG_PLAYER_DATA_RSP, MessageBody(MessageBody::playerDataRsp, MakeBigPlayer()))}};
    Compare<official::MsgSet>("player", answer, {1.7, 1.0});
    Compare<official::MsgSet>("20 requests", MakeRequests(), {3.2, 2.3});
    Compare<official::MsgCombatCommandSet>("battle log", MakeLog(), {1.4, 1.0});
    return Verdict();
}
