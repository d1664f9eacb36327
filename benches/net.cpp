#include "config/Configurations.h"
#include "engine/Engine.h"
#include "net/KNetworkClient.h"
#include "proto/Record.h"
#include "proto/player.pb.h"
#include "support/Bench.h"

namespace kelmor
{

using namespace proto;

// The way of twenty small requests from the feature to the bytes of a batch.
struct QueueBench
{
    KNetworkClient& client = KNetworkClient::Instance();
    const MessageHeader session{.userid = "10010000001",
                                .sessionid = "0c2f7d36-5ad4-4b0e-9b0a-0a9d8f1f5a11",
                                .sessionkey = "5b1e7f5c-93a5-4a3e-8f57-0d6f1a0c2b77"};

    QueueBench() { client.m_session = session; }

    static MsgFavoriteRuneReq Request() { return {.runeId = "rune_17", .favorite = true}; }

    void Queue() const
    {
        for (int i = 0; i < 20; ++i) Send<MSG_FAVORITE_RUNE_REQ>(Request());
    }
    std::string Take() const
    {
        std::string bytes = client.WriteQueue();
        client.m_queue.messages.clear();
        client.m_open.Leave(1);
        client.m_open.Lose(1);
        return bytes;
    }
    // The same records without a connection around them.
    MsgSet Make() const
    {
        MsgSet set;
        for (int i = 0; i < 20; ++i) {
            MsgProto& message = set.messages.emplace_back();
            message.header = session;
            message.header.Make().id = MSG_FAVORITE_RUNE_REQ;
            message.header.Make().messageIndex = i;
            message.body = MessageBody(MessageBody::favoriteRuneReq, Request());
        }
        return set;
    }
};

} // namespace kelmor

int main()
{
    using namespace kelmor;
    Engine::Begin();
    const QueueBench bench;
    const auto [ours, codec] = Fastest([&] { bench.Queue(), Use(bench.Take()); }, [&] { Use(proto::Write(bench.Make())); });
    Show("20 requests from the features to the bytes", ours * 1e6, "us");
    Show("against the codec alone", ours / codec, "times as long", AtMost(1.5));
    return Verdict();
}
