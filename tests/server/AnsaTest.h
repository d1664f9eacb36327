#pragma once

#include "PracticeClient.h"
#include "server/Time.h"

namespace kelmor::practice
{

// The player Ansa starts at noon with the initial heroes and some more. The test controls the time.
class AnsaTest : public ServerTest
{
protected:
    static constexpr int kHour = 3600, kDay = 24 * kHour;
    static constexpr std::time_t kNoon = 1'766'577'600;

    explicit AnsaTest(std::initializer_list<const char*> heroes)
    {
        s_saidTime = kNoon;
        server.With("ansa", [&](Player& player) {
            player.Change<MSG_PLAYER_DATA_RSP>().name = "Ansa";
            for (const char* hero : heroes) player.Give({{.thing = GameHero, .count = 1, .key = hero}});
        });
    }
    ~AnsaTest() override { s_saidTime = 0; }

    using ServerTest::Ask;
    template <MessageId request, MessageId answer>
    static RecordOf<answer> Ask(Client& client, RecordOf<request> record = {})
    {
        return Find<answer>(client.Send(client.Request<request>(std::move(record)))).value_or(RecordOf<answer>());
    }
};

} // namespace kelmor::practice
