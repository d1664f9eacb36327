#include "AssetTest.h"

#include "engine/Archive.h"
#include "engine/Background.h"
#include "engine/Guard.h"
#include "engine/Random.h"
#include "support/RoughServer.h"

#include <chrono>
#include <set>
#include <unistd.h>

using namespace kelmor;

namespace
{

class LongUpdate : public AssetTest
{
protected:
    // Presses all available buttons until the test succeeds.
    template <class Test>
    testing::AssertionResult GoOn(Test done)
    {
        return Wait(
            "it goes on",
            [&] {
                for (const std::string& box : voice.Boxes()) voice.Press(box);
                return done();
            },
            600);
    }
    testing::AssertionResult Finish()
    {
        auto updated = GoOn([&] { return result.has_value(); });
        if (!updated || !*result || !ResourceMgr::Instance().BeginAddUpdate()) return updated;
        return GoOn([] { return ResourceMgr::Instance().IsAddUpdateDone(); });
    }
    std::string TextOf(const std::string& bundle)
    {
        if (!LoadBundle(bundle)) return "none";
        const AssetPtr asset = ResourceMgr::Load(bundle, "what");
        return asset ? asset->bytes : "none";
    }
};

// Assets change, answers are spoilt, the app starts anew in the middle of it: a bundle is always a whole one of some day,
// and today's as soon as the servers answer well.
TEST_F(LongUpdate, WhateverHappensTheAssetsAreRightInTheEnd)
{
    Random::Seed(7);
    const std::vector<std::string> bundles{"icons", "maps", "fxs", "add_char_wolf"};
    std::map<std::string, std::string> today;
    std::set<std::string> known{"none"};
    for (int round = 0; round < 200; ++round) {
        SCOPED_TRACE(round);
        const std::string& bundle = bundles[std::size_t(Random::Whole(0, 4))];
        std::string text(std::size_t(Random::Whole(1, 40'000)), static_cast<char>('a' + round % 26));
        Write("bundles/" + bundle + "/what.txt", text);
        Pack();
        known.insert(text);
        today[bundle] = std::move(text);

        const practice::Fault faults[] = {{.cut = 50}, {.garble = true}, {.lose = true}, {.status = 404}, {.delay = 3}};
        for (int i = Random::Whole(0, 4); i > 0; --i) {
            practice::Fault fault = faults[Random::Whole(0, 5)];
            fault.on = Random::Whole(0, 2) ? ".ab" : "manifest";
            fault.skip = Random::Whole(0, 3);
            server.Next(fault);
        }
        Begin();
        if (Random::Whole(0, 2)) {
            for (int frames = Random::Whole(0, 60); frames > 0; --frames) Frame();
            Begin();
        }
        ASSERT_TRUE(Finish());
        for (const std::string& name : bundles) ASSERT_TRUE(known.contains(TextOf(name))) << name;

        server.Calm();
        Begin();
        ASSERT_TRUE(Finish());
        for (const auto& [name, expected] : today) ASSERT_TRUE(TextOf(name) == expected) << name;
    }
}

// Frames don't wait for the server here, so more than five seconds of game time pass while data is still arriving.
TEST_F(LongUpdate, ABundleMayComeSlowlyAndWithoutALength)
{
    const std::string bundle = kelmor::Pack({{"sword.txt", "sword"}});
    RoughServer slow({{"/icons.ab", [&](auto& client, auto&) {
                           client.Send("HTTP/1.1 200 OK\r\n\r\n");
                           for (const char byte : bundle) client.Send({byte}), client.Pause(15);
                       }}});
    ResourceMgr::Instance().BeginUpdate({slow.Address("/")}, {slow.Address("/")});
    const Guard patient = [before = Patience()] { SetPatience(before); };
    SetPatience(0);
    std::optional<bool> loaded;
    Make().Load("icons", loaded);
    const auto begun = std::chrono::steady_clock::now();
    const double start = Clock::Real();
    while (!loaded) {
        usleep(5000);
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - begun;
        Frame(std::min(start + 4 * passed.count() - Clock::Real(), 0.5)); // it takes two seconds
    }
    EXPECT_TRUE(*loaded) << ResourceMgr::Instance().Error();
    EXPECT_GT(Clock::Real() - start, 5);
}

} // namespace
