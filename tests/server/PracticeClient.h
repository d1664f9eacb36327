#pragma once

#include "engine/Web.h"
#include "proto/Record.h"
#include "proto/account.pb.h"
#include "proto/envelope.pb.h"
#include "proto/error_code.pb.h"
#include "proto/player.pb.h"
#include "proto/system.pb.h"
#include "server/PracticeServer.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

namespace kelmor::practice
{

class ServerTest : public EngineTest
{
protected:
    ServerTest()
    {
        server.Set([](Settings& settings) { settings.packed = "no"; }); // the client below is a simple one
    }
    static WebRequest Ask(const std::string& address, FetchOptions options = {})
    {
        WebRequest request = Fetch(address, std::move(options));
        EXPECT_TRUE(Wait("an answer", [&] { return request.IsDone(); }, 60));
        return request;
    }
    std::string Root() const { return server.Address().substr(0, server.Address().size() - 5); }
    nlohmann::json LogIn(const std::string& query) const
    {
        return nlohmann::json::parse(Ask(server.Address() + "login?" + query).Bytes());
    }

    // The record of an answer among what has come; none if there is no such one.
    template <MessageId answer>
    static std::optional<RecordOf<answer>> Find(const MsgSet& news)
    {
        for (const MsgProto& message : news.messages)
            if (message.header->id == answer && message.body.Has())
                if (const auto* body = message.body->Find(BodyOf<answer>::kField)) return *body;
        return {};
    }

    // A client as simple as it can be: no retries, one batch at a time.
    struct Client
    {
        std::string address, user, session, key;
        std::int32_t nextMessage = 0;

        MsgProto Request(MessageId id)
        {
            MsgProto message;
            message.header =
                MessageHeader{.id = id, .userid = user, .sessionid = session, .messageIndex = nextMessage++, .sessionkey = key};
            return message;
        }
        template <MessageId id>
        MsgProto Request(RecordOf<id> record)
        {
            MsgProto message = Request(id);
            message.body = MessageBody(BodyOf<id>::kField, std::move(record));
            return message;
        }
        MsgSet Send(const MsgSet& batch) const
        {
            const WebRequest answer = Ask(address, {.body = Write(batch)});
            EXPECT_EQ(answer.Error(), "");
            return Read<MsgSet>(answer.Bytes());
        }
        template <class... M>
        MsgSet Send(M... messages) const
        {
            return Send(MsgSet{.messages = {std::move(messages)...}});
        }
    };
    Client Enter(const std::string& name) const
    {
        const nlohmann::json answer = LogIn("username=" + name + "&key=");
        EXPECT_EQ(answer["result"], "success");
        return {server.Address(), answer["id"], answer["session"], answer["session_key"]};
    }

    PracticeServer server{{.data = folder.path + "/server", .assets = folder.path + "/assets"}};
};

} // namespace kelmor::practice
