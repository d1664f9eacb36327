#include "proto/Record.h"
#include "proto/envelope.pb.h"
#include "proto/player.pb.h"
#include "proto/collection.pb.h"
#include "support/Bench.h"

using namespace kelmor;
using namespace kelmor::proto;

int main()
{
    MsgSet set;
    const Opt<std::string> user = "u12345678", session = "0c2f7d36-5ad4-4b0e-9b0a-0a9d8f1f5a11", key = "1c2f7d36-5ad4-4b0e-9b0a-0a9d8f1f5a12";
    const auto make = [&] {
        set.messages.clear();
        for (int i = 0; i < 20; ++i) {
            MsgProto& m = set.messages.emplace_back();
            m.header = MessageHeader{.id = MSG_ITEM_SELL_REQ, .userid = user, .sessionid = session, .messageIndex = i, .sessionkey = key};
            m.body = MessageBody(BodyOf<MSG_ITEM_SELL_REQ>::kField, {.id = "Potion", .count = 3});
        }
    };
    make();
    const auto [write, both] = Fastest([&] { Use(Write(set)); }, [&] { make(); Use(Write(set)); });
    Show("writing", write * 1e6, "us");
    Show("making and writing", both * 1e6, "us");
    return Verdict();
}
