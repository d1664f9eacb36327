#include "engine/TextFormat.h"
#include "engine/Json.h"

#include <gtest/gtest.h>

namespace kelmor
{
namespace
{
enum class Rank
{
    Bronze,
    Gold
};

TEST(Format, FillsPatterns)
{
    const struct
    {
        const char* wanted;
        std::string given;
    } cases[] = {
        {"b a b", Format("{1} {0} {1}", "a", std::string("b"))},
        {"{x} 1", Format("{{x}} {0}", 1)},
        {"1,234,567 -1,234 999", Format("{0:N0} {1:N0} {2:N0}", 1234567, -1234, 999)},
        {"1,234.50", Format("{0:N}", 1234.5)},
        {"0.1 2.500000 3.0", Format("{0:f1} {1:F6} {2:f1}", 0.12f, 2.5, 3)},
        {"2 4 0", Format("{0:f0} {1:f0} {2:f0}", 2.5, 3.5, -0.4)},
        {"05 -05 123", Format("{0:d2} {1:d2} {2:d2}", 5, -5, 123)},
        {"50% 12.5%", Format("{0:p0} {1:p1}", 0.5f, 0.125)},
        {"07.5 123.0", Format("{0:00.0} {1:00.0}", 7.5, 123)},
        {"46%", Format("{0:0}%", 45.678f)},
        {"True Gold 7", Format("{0} {1} {2}", true, Rank::Gold, static_cast<Rank>(7))},
        {"0.1 1E", Format("{0} {1}", 0.1f, "1E")},
        {"[  ab][é  ]", Format("[{0,4}][{1,-3}]", "ab", "é")},
        {"9223372036854775807", Format("{0}", std::numeric_limits<std::int64_t>::max())},
        {"abc", Format("{0:N0}", "abc")},
        {"50% {off}", Format("50% {off}")},
    };
    for (const auto& c : cases) EXPECT_EQ(c.given, c.wanted);
}

TEST(Format, LeavesBrokenPatternsUnfilled)
{
    for (const char* pattern : {"{0} {1}", "{0", "0}", "{0} }", "{}", "{-1}", "{x}", "{0:q}", "{0:f100}", "{0,999999999}",
                                "{0:d999999999}", "{0:00x}", "{99999999999}", "{{0}"})
        EXPECT_EQ(Format(pattern, 5), pattern);
}

struct Note
{
    std::int64_t battleId = 0;
    int alive = 3;
    std::string text;
    std::vector<Note> more;
    using Members = MemberList<&Note::battleId, &Note::alive, &Note::text, &Note::more>;
};

TEST(Json, TellsWhatIsWrong)
{
    EXPECT_TRUE(Json::Read("{\"a\":").IsBroken());
    EXPECT_FALSE(Json::Read("{\"a\":").Problem().empty());
    EXPECT_TRUE(Json::Read("").IsBroken());
    EXPECT_TRUE(Json::Read("{} x").IsBroken());
    EXPECT_TRUE(Json::Read("null").IsNull());
    EXPECT_TRUE(Json::Read("[1]").IsList());

    const Json json = Json::Read(
        R"({"text": "é", "none": null, "big": 9007199254740993, "real": 2.5, "on": true, "text": "b", "l": [{"x": 1}]})");
    ASSERT_TRUE(json.IsObject());
    EXPECT_EQ(json["text"].Text(), "b");
    EXPECT_EQ(json["big"].Whole(), 9007199254740993);
    EXPECT_EQ(json["big"].Text(), std::nullopt);
    EXPECT_EQ(json["real"].Whole(), std::nullopt);
    EXPECT_EQ(json["real"].Number(), 2.5);
    EXPECT_EQ(json["on"].Flag(), true);
    EXPECT_TRUE(json["none"].IsNull());
    EXPECT_FALSE(json["none"].IsMissing());
    EXPECT_TRUE(json["other"].IsMissing());
    EXPECT_TRUE(json["other"]["deeper"].IsMissing());
    EXPECT_EQ(json["l"].Items().at(0)["x"].Whole(), 1);
}

TEST(Json, IsBounded)
{
    EXPECT_TRUE(Json::Read(std::string(100'000, '[')).IsBroken());
    EXPECT_FALSE(Json::Read(std::string(60, '[') + std::string(60, ']')).IsBroken());
    EXPECT_TRUE(Json::Read("\"" + std::string(5 << 20, 'a') + "\"").IsBroken());
}

TEST(Json, IsWrittenOnOneLine)
{
    Json json = Json::Object({{"msg", "a \"b\"\n\\\x01 é"}, {"id", std::int64_t{9007199254740993}}});
    json.Set("list", Json::List({1, 2.5, true, Json()}));
    json.Set("msg", "a \"b\"\n\\\x01\xFF");
    const std::string text = json.Write();
    EXPECT_EQ(text, "{\"msg\":\"a \\\"b\\\"\\n\\\\\\u0001\uFFFD\",\"id\":9007199254740993,\"list\":[1,2.5,true,null]}");
    EXPECT_EQ(Json::Read(text).Write(), text);
}

TEST(Json, CarriesRecords)
{
    const Note note{.battleId = 1LL << 60, .alive = 2, .text = "x", .more = {{.text = "inner"}}};
    const std::string text = ToJson(note).Write();
    EXPECT_EQ(
        text,
        R"({"battleId":1152921504606846976,"alive":2,"text":"x","more":[{"battleId":0,"alive":3,"text":"inner","more":[]}]})");
    const auto back = FromJson<Note>(Json::Read(text));
    ASSERT_TRUE(back);
    EXPECT_EQ(ToJson(*back).Write(), text);

    const auto partly = FromJson<Note>(Json::Read(R"({"alive": 5000000000, "text": 7, "battleId": 4, "unknown": {}})"));
    ASSERT_TRUE(partly);
    EXPECT_EQ(partly->alive, 3);
    EXPECT_EQ(partly->text, "");
    EXPECT_EQ(partly->battleId, 4);
    EXPECT_FALSE(FromJson<Note>(Json::Read("[]")));
    EXPECT_FALSE(FromJson<Note>(Json::Read("{")));
}
} // namespace
} // namespace kelmor
