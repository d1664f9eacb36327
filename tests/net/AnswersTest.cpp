#include "net/Answers.h"

#include "engine/Singleton.h"
#include "proto/envelope.pb.h"
#include "proto/player.pb.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{
using namespace proto;
using testing::ElementsAre;

struct AnswersTest : EngineTest
{
    Answers answers;
    std::vector<std::string> heard;
};

class SampleMgr : public Singleton<SampleMgr>
{
    PLAIN_COMPONENT(SampleMgr)
public:
    void HandleName(const MsgPlayerSetNameRsp& answer) { name = answer.name; }
    std::string name;
};

TEST_F(AnswersTest, EachHandlerGetsWhatItNames)
{
    answers.On(MSG_PLAYER_SET_NAME_RSP, &SampleMgr::HandleName);
    answers.On(
        MSG_PLAYER_SET_NAME_RSP,
        [&](ErrorCode code, const MsgPlayerSetNameRsp* record) {
            heard.push_back(std::string(record ? record->name : "none") + " " + EnumName(code));
        },
        Errors::Mine);
    answers.On(MSG_PLAYER_SET_NAME_RSP, [&](MessageId id, const MessageBody* body) { heard.push_back(EnumName(id)); });

    MessageBody body(MessageBody::playerSetNameRsp, {.name = "Ansa"});
    EXPECT_TRUE(answers.Tell({MSG_PLAYER_SET_NAME_RSP, &body}));
    EXPECT_EQ(SampleMgr::Instance().name, "Ansa");
    EXPECT_THAT(heard, ElementsAre("Ansa NONE", "MSG_PLAYER_SET_NAME_RSP"));

    heard.clear(); // a refusal only reaches handlers for errors
    EXPECT_TRUE(answers.Tell({MSG_PLAYER_SET_NAME_RSP, nullptr, SYSTEM}));
    EXPECT_THAT(heard, ElementsAre("none SYSTEM"));
    EXPECT_FALSE(answers.Tell({MSG_MAIL_LIST_RSP}));
}

TEST_F(AnswersTest, OneThatFailsOrLacksItsRecordHindersNobody)
{
    answers.On(MSG_PLAYER_SET_NAME_RSP, [] { throw std::runtime_error("broken"); });
    answers.On(MSG_PLAYER_SET_NAME_RSP, [&](const MsgPlayerSetNameRsp&) { heard.push_back("record"); });
    answers.On(MSG_PLAYER_SET_NAME_RSP, [&] { heard.push_back("last"); });
    answers.Tell({MSG_PLAYER_SET_NAME_RSP});
    EXPECT_THAT(heard, ElementsAre("last"));
    EXPECT_EQ(Count(LogKind::Exception), 1);
    EXPECT_EQ(Count(LogKind::Error), 1);
}

TEST_F(AnswersTest, AHandlerOfAnotherRecordIsRefusedAtRegistration)
{
    EXPECT_THROW(answers.On(MSG_MAIL_LIST_RSP, [](const MsgPlayerSetNameRsp&) {}), std::logic_error);
    EXPECT_THROW(answers.On(MSG_PLAYER_SET_NAME_RSP, [](const MsgPlayerSetNameRsp&) {}, Errors::Mine), std::logic_error);
    // Records that travel in the field of another number.
    EXPECT_NO_THROW(answers.On(MSG_SPELL_UNIT_UPDATE_RSP, [](const MsgSpellUnitRsp&) {}));
}

} // namespace
} // namespace kelmor
