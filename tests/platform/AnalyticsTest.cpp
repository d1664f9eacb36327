#include "config/AbTest.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "net/Answers.h"
#include "platform/KBi.h"
#include "platform/Services.h"
#include "proto/account.pb.h"
#include "proto/envelope.pb.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{

using namespace proto;
using testing::ElementsAre;

std::vector<std::string> s_heard;

class Listener final : public KBi::ServiceProvider
{
    void SetInfo(const std::string& puid) override { s_heard.push_back("info " + puid); }
    void TrackEvent(std::string_view name, const TraceValues& values) override
    {
        std::string text(name);
        for (const auto& [key, value] : values) text += " " + key + "=" + value;
        s_heard.push_back(text);
    }
    void TutorialComplete() override { s_heard.emplace_back("tutorial"); }
};

class AnalyticsTest : public EngineTest
{
protected:
    AnalyticsTest()
    {
        OnReport().Add([](Service, std::string_view what, const TraceValues&) { s_heard.emplace_back(what); });
        KBi::Register(std::make_unique<Listener>());
        s_heard.clear();
    }
    ~AnalyticsTest() override
    {
        OnReport().Clear();
        SessionBase::DropAll();
    }
    static std::vector<std::string> Heard() { return std::exchange(s_heard, {}); }
};

TEST_F(AnalyticsTest, WhatFeaturesTellReachesTheProviders)
{
    Trace("play_starts", {{"mode", "campaign"}});
    KBi::TraceEventPlayerInfo("17", "");
    EXPECT_THAT(Heard(), ElementsAre("play_starts mode=campaign"));

    KBi::SetEnabled(true);
    KBi::SetLevel([] { return 7; });
    AbTestMgr::SetLocalPlayer("B", {});
    Trace("play_starts", {{"mode", "campaign"}});
    Trace("player_level", {{"level", "8"}});
    EXPECT_THAT(Heard(), ElementsAre("play_starts mode=campaign level=7 abgroup=B", "player_level level=8 abgroup=B"));
    KBi::SetLevel(nullptr);
}

TEST_F(AnalyticsTest, AFailingProviderIsTheLastToHear)
{
    SessionBase::DropAll();
    KBi::Register(std::make_unique<FacebookBiServiceProvider>());
    KBi::Register(std::make_unique<Listener>());
    s_heard.clear();
    Trace("player_level");
    EXPECT_THAT(Heard(), ElementsAre());
    EXPECT_EQ(log.back().text, "KBI Failed to TrackEvent: player_level without a level");
    Trace("player_level", {{"level", "5"}});
    EXPECT_THAT(Heard(), ElementsAre("fb_mobile_level_achieved", "player_level level=5"));
}

TEST_F(AnalyticsTest, TheCrashReporterHearsOfNewsOnly)
{
    const KBi::UserInfo info{.userId = "1", .userName = "Ansa", .userLevel = "4"};
    KBi::LogUserInfoUpdate(info);
    EXPECT_THAT(Heard(), ElementsAre());
    KBi::SetEnabled(true);
    KBi::LogUserInfoUpdate(info);
    KBi::LogUserInfoUpdate(info);
    EXPECT_THAT(Heard(), ElementsAre("user name", "set", "set", "set"));
}

TEST_F(AnalyticsTest, WhatTheServerTells)
{
    Answers answers;
    RegisterAnalytics(answers);
    MessageBody logs(MessageBody::biLog,
                     {.logs = {{.event = "none", .properties = "text"},
                               {.event = "gift", .properties = "", .parameters = {{.name = "a", .val = "1"}}}}});
    answers.Tell({MSG_BI_LOG, &logs});
    EXPECT_THAT(Heard(), ElementsAre("gift a=1"));

    KBi::Add([](const std::string& id, int count) -> std::vector<KBi::BoughtThing> {
        if (id != "Potion") return {};
        return {{"GameItem", id, count}};
    });
    struct Case
    {
        const char *item, *summary, *changes;
    };
    for (const Case& bought :
         {Case{"Potion", "Potion+2",
               R"([{"resource_type":"GameItem","resource_subtype":"Potion","resource_quantity":"2","source_type":"shop"}])"},
          Case{"FireRune", "FireRune+2",
               R"([{"resource_type":"GameRune","resource_subtype":"FireRune","resource_quantity":"2","source_type":"shop"}])"},
          Case{"Luck", "Luck+2", "[]"}, Case{"", "+2", ""}})
        for (const int count : {50, -50}) {
            KBi::HandleBiPurchaseItemPayload({.action = "buy",
                                              .itemId = bought.item,
                                              .quantity = 2,
                                              .location = "shop",
                                              .currency = GameThingInfo{.thing = GameGemCurrency, .count = count}});
            EXPECT_THAT(Heard(),
                        ElementsAre(fmt::format("economy_transactions type=buy resources_summary={} hard_currency_change=-50 "
                                                "soft_currency_change=0 soft_currency_2_change=0 context_of_offer=shop "
                                                "resources_change={}",
                                                bought.summary, bought.changes)));
        }
}

} // namespace
} // namespace kelmor
