#include "proto/Record.h"
#include "engine/Numbers.h"
#include "proto/Types.h"
#include "proto/battle.pb.h"
#include "proto/battle_log.pb.h"
#include "proto/envelope.pb.h"
#include "proto/event.pb.h"
#include "proto/system.pb.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

namespace kelmor::proto
{
namespace
{

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

std::string Hex(std::string_view digits)
{
    std::string bytes;
    for (std::size_t i = 0; i + 1 < digits.size(); i += 2) {
        while (digits[i] == ' ') ++i;
        bytes += char(*ParseHex(digits.substr(i, 2)));
    }
    return bytes;
}

std::string ToHex(std::string_view bytes)
{
    std::string digits;
    for (const unsigned char byte : bytes) digits += fmt::format("{:02x} ", byte);
    return digits.substr(0, digits.empty() ? 0 : digits.size() - 1);
}

// The expected bytes were worked out by hand from the encoding's rules.
TEST(Record, WritesWhatIsPresentInOrderOfNumbers)
{
    const CombatCommandHeader header{
        .commandId = COMBAT_COMMAND_ARMY_TAKE_DAMAGE, .armyId = 300, .timestamp = 1.5f, .sequenceNum = 3};
    EXPECT_EQ(ToHex(Write(header)), "08 08 10 ac 02 1d 00 00 c0 3f 20 03");
    EXPECT_EQ(ToHex(Write(CombatCommandHeader{.sequenceNum = -1})), "20 ff ff ff ff ff ff ff ff ff 01");
    EXPECT_EQ(ToHex(Write(CombatCommandArmyTakeDamage{.firstTargetId = -1})), "60 01");

    // err is declared before messageIndex and has the highest number; a present 0 is written, an absent one is not.
    EXPECT_EQ(ToHex(Write(MessageHeader{.id = TEST_MSG_SIMPLE_REQ, .err = NONE, .messageIndex = 0})),
              "08 bc 85 06 20 00 a8 06 00");
    EXPECT_EQ(ToHex(Write(MsgVector3{})), "0d 00 00 00 00 15 00 00 00 00 1d 00 00 00 00");
    EXPECT_EQ(Write(MsgProto{}), "");
}

TEST(Record, ReadsAnAbsentFieldAsItsDefault)
{
    MsgCombatInitReq request;
    EXPECT_EQ(request.challengeDifficult, CHALLENGE_NORMAL);
    EXPECT_FALSE(request.challengeDifficult.Has());
    EXPECT_EQ(request.campaignName, "");
    EXPECT_FALSE(request.campaignName.Has());
    request.campaignName = "";
    EXPECT_TRUE(request.campaignName.Has());
    request.campaignName.Clear();
    EXPECT_FALSE(request.campaignName.Has());

    const auto message = Read<MsgProto>("");
    EXPECT_FALSE(message.header.Has());
    EXPECT_EQ(message.header->userid, "");
}

TEST(Record, AcceptsEveryFormInWhichAFieldMayArrive)
{
    // Packed numbers, then single ones.
    EXPECT_THAT(Read<MsgCombatEndRsp>(Hex("c2 02 03 01 02 03 c0 02 04 c0 02 05")).playerXp, ElementsAre(1, 2, 3, 4, 5));
    // A fixed32 and a fixed64 for a varint.
    const auto header = Read<CombatCommandHeader>(Hex("15 ff ff ff ff 21 07 00 00 00 00 00 00 00"));
    EXPECT_EQ(header.armyId, -1);
    EXPECT_EQ(header.sequenceNum, 7);
    // A record as a group, with a group of unknown fields in it.
    const auto damage = Read<CombatCommandArmyTakeDamage>(Hex("2b 0d 00 00 80 3f 4b 08 01 4c 2c"));
    EXPECT_EQ(damage.attackDirection->x, 1);
    EXPECT_EQ(ToHex(damage.attackDirection->unknown.Bytes()), "4b 08 01 4c");
    // The later value wins, records are merged, pieces of bytes joined.
    const auto message = Read<MsgProto>(Hex("0a 05 08 03 12 01 61 0a 05 12 01 62 20 09"));
    EXPECT_EQ(message.header->id, MSG_COMBAT_INIT_REQ);
    EXPECT_EQ(message.header->userid, "b");
    EXPECT_EQ(message.header->messageIndex, 9);
    EXPECT_EQ(Read<MsgSetPackage>(Hex("12 01 61 08 01 12 02 62 63")).data, "abc");
    // Ending and ended arrive as 3 and 4, and go back as 3.
    const auto season = Read<SeasonEventData>(Hex("28 04"));
    EXPECT_EQ(season.state, SES_ENDED);
    EXPECT_THAT(Write(season), HasSubstr(Hex("28 03")));
}

TEST(Record, KeepsUnknownFieldsAndWritesThemLast)
{
    // Number 9999 as a varint, 77 as a group that holds text, 50 as a fixed64; between them the fields 4 and 1.
    const std::string unknown = Hex("f8 f0 04 07"), group = Hex("eb 04 0a 01 61 ec 04"),
                      fixed = Hex("91 03 01 02 03 04 05 06 07 08");
    const std::string known = Hex("08 03"), index = Hex("20 05");
    const auto header = Read<MessageHeader>(unknown + index + group + known + fixed);
    EXPECT_EQ(ToHex(Write(header)), ToHex(known + index + unknown + group + fixed));
    const MsgProto copy{.header = header};
    EXPECT_EQ(ToHex(Write(copy.header.Get())), ToHex(known + index + unknown + group + fixed));

    const std::string body = Hex("c0 c4 07 07");
    EXPECT_EQ(ToHex(Write(Read<MessageBody>(body + Hex("42 00")))), "42 00 c0 c4 07 07");
}

TEST(Record, RefusesWhatIsNoRecord)
{
    struct
    {
        std::string_view bytes, reason;
    } const cases[]{
        {"08 06", "No kelmor.proto.MessageId enum is mapped to the wire-value 6"},
        {"08 ff ff ff ff ff ff ff ff ff 01", "No kelmor.proto.MessageId enum is mapped to the wire-value -1"},
        {"10 01", "Field userid can't be read from wire type 0"},
        {"22 01 01", "Field messageIndex can't be read from wire type 2"},
        {"12 05 61", "A length of 5 goes beyond the data"},
        {"12 ff ff ff ff ff ff ff ff ff 01", "goes beyond the data"},
        {"2a 03 0a 02 61", "A length of 2 goes beyond the data"},
        {"20", "ends inside"},
        {"20 80", "ends inside"},
        {"25 01 02 03", "ends inside"},
        {"20 80 80 80 80 80 80 80 80 80 80 01", "longer than ten bytes"},
        {"00 00", "No field has the header 0"},
        {"fc 04", "Group 79 ends without a beginning"},
        {"fb 04 08 01", "ends inside"},
        {"fb 04 e4 04", "Group 79 ends as group 76"},
        {"fe 04 00", "unknown wire type 6"},
    };
    for (const auto& [bytes, reason] : cases) {
        EXPECT_THAT([&] { Read<MessageHeader>(Hex(bytes)); }, ThrowsMessage<WireError>(HasSubstr(std::string(reason))))
            << bytes;
        EXPECT_FALSE(TryRead<MessageHeader>(Hex(bytes)));
    }
    EXPECT_THAT([] { Read<MsgRestartRequiredRsp>(Hex("08 02")); },
                ThrowsMessage<WireError>("Field prompt is neither false nor true, but 2"));
    // A plain answer isn't taken for a compressed one.
    EXPECT_FALSE(TryRead<MsgSetPackage>(Write(MsgSet{.messages = {{.header = MessageHeader{.id = MSG_COMBAT_INIT_REQ}}}})));
}

TEST(Record, BoundsDepthAndMemory)
{
    std::string deep; // a group in a group in a group
    for (int i = 0; i < 100; ++i) deep += Hex("fb 04");
    for (int i = 0; i < 100; ++i) deep += Hex("fc 04");
    EXPECT_THAT([&] { Read<MessageHeader>(deep); }, ThrowsMessage<WireError>("Records are nested too deeply"));

    // Each element takes two bytes here and hundreds in memory.
    std::string many;
    for (int i = 0; i < 50'000; ++i) many.append({0x2a, 0});
    EXPECT_THAT([&] { Read<MsgCombatCommandSetHeader>(many); },
                ThrowsMessage<WireError>("The data would take far more memory than its length"));
}

TEST(Record, CantBeWrittenWithAnUndeclaredValue)
{
    // If there are two such values, the error names the first one in wire order, with its position.
    EXPECT_THAT([] { Write(MessageHeader{.id = MSG_COMBAT_INIT_REQ, .userid = "ann", .err = ErrorCode(11)}); },
                ThrowsMessage<WireError>("No wire-value is mapped to the enum kelmor.proto.ErrorCode.11 at position 9"));
    EXPECT_THAT([] { Write(MessageHeader{.err = ErrorCode(11)}); },
                ThrowsMessage<WireError>("No wire-value is mapped to the enum kelmor.proto.MessageId.0 at position 1"));
}

TEST(Record, SharesLongTextsSafely)
{
    const std::string name = "HC017_ShieldBash_Payload", id = "HC017_ShieldBash_Damage";
    MsgCombatCommandSet log;
    for (int i = 0; i < 200; ++i)
        log.commands.push_back(
            {.body = CombatCommandBody(CombatCommandBody::cmdArmyTakeDamage,
                                       {.abilityName = i % 2 ? name : "Bash", .payloadName = name, .behaviorName = id})});
    const std::string bytes = Write(log);
    log = Read<MsgCombatCommandSet>(bytes);
    EXPECT_EQ(Write(log), bytes);

    CombatCommandArmyTakeDamage kept = log.commands[1].body.Make().Take(CombatCommandBody::cmdArmyTakeDamage);
    CombatCommandArmyTakeDamage copy = kept;
    EXPECT_TRUE(log.commands[1].body->IsEmpty());
    log = {};
    copy.payloadName = copy.abilityName;
    copy.abilityName = "Bash";
    kept.behaviorName = kept.behaviorName;
    EXPECT_EQ(kept.abilityName, name);
    EXPECT_EQ(kept.behaviorName, id);
    EXPECT_EQ(copy.payloadName, name);
    EXPECT_EQ(copy.abilityName, "Bash");
}

TEST(Carrier, HoldsWhatItCarries)
{
    MessageBody body(MessageBody::testSimpleRsp, {.result = "late"});
    body.Make(MessageBody::combatInitReq).campaignName = "C1";
    EXPECT_EQ(ToHex(Write(body)).substr(0, 5), "1a 06"); // number 3 first, whatever the order of setting

    const MessageBody copy = body;
    EXPECT_EQ(body.Take(MessageBody::combatInitReq).campaignName, "C1");
    EXPECT_FALSE(body.Find(MessageBody::combatInitReq));
    ASSERT_TRUE(copy.Find(MessageBody::combatInitReq));
    EXPECT_EQ(copy.Find(MessageBody::testSimpleRsp)->result, "late");

    // A field known at run time only, and another record than expected in it.
    EXPECT_TRUE(copy.Find(CarriedField<MsgCombatInitReq>{BodyFieldOf(MSG_COMBAT_INIT_REQ)}));
    EXPECT_FALSE(copy.Find(CarriedField<MsgCombatInitRsp>{3}));
    body = copy;
    body.Make(CarriedField<MsgCombatInitRsp>{3});
    EXPECT_FALSE(body.Find(MessageBody::combatInitReq));

    // A field that occurs twice is one record.
    const auto twice = Read<MessageBody>(Hex("1a 04 12 02 43 31 1a 04 1a 02 45 31"));
    EXPECT_EQ(twice.Find(MessageBody::combatInitReq)->campaignName, "C1");
    EXPECT_EQ(twice.Find(MessageBody::combatInitReq)->encounterName, "E1");
    EXPECT_THAT([] { Read<MessageBody>(Hex("18 01")); }, testing::Throws<WireError>());
}

TEST(Carrier, KnowsWhereAMessageTravels)
{
    static_assert(std::is_same_v<BodyOf<MSG_COST_RUNE_UPDATE>::Record, MsgRuneUpdate>);
    static_assert(BodyOf<MSG_SPELL_UNIT_UPDATE_RSP>::kField.number == 2420);
    static_assert(BodyOf<MSG_AUTOCHESS_REFILL_REQ>::kField.number == 826);
    static_assert(BodyFieldOf(MSG_ALLIANCE_INFO_RSP) == 983 && BodyFieldOf(MSG_COMBAT_INIT_REQ) == 3);
    static_assert(AnswerTo(MSG_COMBAT_INIT_REQ) == MSG_COMBAT_INIT_RSP && AnswerTo(MSG_COMBAT_INIT_RSP) == MessageId{});
}

TEST(Types, AreReadAndWrittenByKey)
{
    EXPECT_EQ(KeyOf("AbilityAffectedType"), 0);
    EXPECT_LT(KeyOf("AccountTransferData"), KeyOf("ACLeagueType"));
    EXPECT_LT(KeyOf("IdleGenerateNetwork"), KeyOf("IdNameMapping"));
    EXPECT_EQ(KeyOf("MailOp"), KeyOf("Mail") + 2);
    EXPECT_EQ(KeyOf("WorldBossTitle"), int(Types().size()) - 1);
    EXPECT_EQ(KeyOf("string"), -1);

    EXPECT_EQ(ToHex(Serialize(KeyOf("MessageId"), TEST_MSG_SIMPLE_REQ)), "08 bc 85 06");
    EXPECT_EQ(std::get<std::int32_t>(Deserialize(KeyOf("MessageId"), Hex("08 bc 85 06"))), 99004);
    EXPECT_THAT(
        [] { Serialize(KeyOf("AbilityAffectedType"), 3); },
        ThrowsMessage<WireError>("No wire-value is mapped to the enum kelmor.proto.AbilityAffectedType.3 at position 1"));
    EXPECT_EQ(Serialize(-1, 2), "");
    EXPECT_EQ(Serialize(int(Types().size()), 2), "");
    EXPECT_TRUE(std::holds_alternative<std::monostate>(Deserialize(-1, Hex("08 02"))));

    const int key = KeyOf("MessageVersion");
    AnyValue version = Deserialize(key, Hex("0a 01 31"), MakeAny(MessageVersion{.version = "0", .link = "l"}));
    EXPECT_EQ(ToHex(Serialize(key, version)), "0a 01 31 12 01 6c");
    EXPECT_THROW(Serialize(KeyOf("MsgSet"), version), WireError);
    EXPECT_THROW(Serialize(key, 2), WireError);
    EXPECT_THROW(Deserialize(KeyOf("MsgSet"), "", std::move(version)), WireError);
}

} // namespace
} // namespace kelmor::proto
