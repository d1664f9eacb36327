#include "SourceFolder.h"
#include "config/Compression.h"
#include "config/Friendly.h"
#include "config/GlobalConfig.h"
#include "config/Lines.h"
#include "config/ServerTime.h"
#include "config/Values.h"
#include "config/Version.h"
#include "engine/Geometry.h"
#include "engine/Localisation.h"
#include "proto/player.pb.h"
#include "proto/shared.pb.h"
#include "tests/config/ConfigTest.h"

namespace kelmor
{
namespace
{
using namespace KUtility;

class HelpersTest : public ConfigTest
{
protected:
    HelpersTest()
    {
        Localisation::Clear();
        Localisation::AddFolder(SourceFolder("data/texts"));
        Localisation::SetLanguage("English");
        WallClock::Follow(DateTime::Of(2021, 1, 1, 12, 0, 0, TimeKind::Local));
    }
    ~HelpersTest() override { WallClock::FollowDevice(); }
};

TEST_F(HelpersTest, WritesDurations)
{
    struct Case
    {
        double seconds;
        const char* both;
        const char* single;
    };
    for (const Case& c : std::initializer_list<Case>{{-5, "0s", "0s"},
                                                     {0.05, "0s", "0s"},
                                                     {2.5, "2s", "2s"},
                                                     {3.5, "4s", "4s"},
                                                     {59.6, "1m", "1m"},
                                                     {75, "1m 15s", "1m"},
                                                     {90, "1m 30s", "2m"},
                                                     {3599, "59m 59s", "60m"},
                                                     {7200, "2h", "2h"},
                                                     {7200 + 1800, "2h 30m", "3h"},
                                                     {36 * 3600 + 13 * 60, "1d 12h", "2d"},
                                                     {35 * 3600, "1d 11h", "1d"}}) {
        EXPECT_EQ(GetFriendlyTimeString(c.seconds), c.both) << c.seconds;
        EXPECT_EQ(GetFriendlyTimeString(c.seconds, true), c.single) << c.seconds;
    }
    EXPECT_EQ(GetFriendlyTimeString(TimeSpan::Seconds(59.6)), "60s"); // only plain seconds are rounded before
    EXPECT_EQ(GetFriendlyTimeString(1e300), "3652059d");
    EXPECT_EQ(DayTimeToString(3725.7), "01:02:05");
    EXPECT_EQ(DayTimeToString(3599), "59:59");
    EXPECT_EQ(DayTimeToString(59.9, true), "00:00:59");
}

TEST_F(HelpersTest, WritesDaysAndSizes)
{
    UpdateTime();
    EXPECT_EQ(DateTimeToString(DateTime::Of(2021, 1, 1, 7, 5)), "Today 07:05:00");
    EXPECT_EQ(DateTimeToString(DateTime::Of(2021, 1, 2, 23, 10)), "Tomorrow 23:10:00");
    EXPECT_EQ(DateTimeToString(DateTime::Of(2020, 12, 31, 23, 10)), "2020-12-31 23:10:00");
    EXPECT_EQ(DateTimeToMinute(DateTime::Of(2021, 1, 1, 7, 5)), "Today 07:05");
    const int device = static_cast<int>(WallClock::Offset().TotalSeconds());
    SetUserTimeZone(device + 13 * 3600); // tomorrow has begun there
    EXPECT_EQ(DateTimeToMinute(DateTime::Of(2021, 1, 2, 0, 59)), "Today 00:59");
    EXPECT_EQ(DateTimeToMinute(DateTime::Of(2021, 1, 1, 23, 59)), "Yesterday 23:59");
    SetUserTimeZone(device);
    EXPECT_EQ(GetFriendlyBytes(1023), "1023B");
    EXPECT_EQ(GetFriendlyBytes(1536), "1.5KB");
    EXPECT_EQ(GetFriendlyBytes(1048576, 2), "1.00MB");
    EXPECT_EQ(GetStarString(2), "★★");
    EXPECT_EQ(GetStarString(-1), "");
}

TEST_F(HelpersTest, MultipliesPrices)
{
    struct Case
    {
        const char* price;
        double factor;
        const char* expected;
    };
    for (const Case& c : std::initializer_list<Case>{{"$9.99", 1, "$9.99"},
                                                     {"$9.99", 2, "$19.98"},
                                                     {"9,99 €", 2, "19,98 €"},
                                                     {"1.234,56 €", 2, "2.469,12 €"},
                                                     {"1,234.56", 2, "2,469.12"},
                                                     {"1,234", 2, "2,468"}, // three digits and no other mark: a group
                                                     {"1.234 kr", 2, "2.468 kr"},
                                                     {"1,234.567", 2, "2,469.13"},
                                                     {"1.234.567", 2, "2.469.134"},
                                                     {"1\u00A0234,50 €", 2, "2.469 €"},
                                                     {"Rs. 500", 3, "Rs. 1,500"},
                                                     {"¥12000", 1.5, "¥18,000"},
                                                     {"1.2.3", 2, "1.2.3"},
                                                     {"4 for 5", 2, "4 for 5"},
                                                     {"free", 2, "free"},
                                                     {"", 2, ""}})
        EXPECT_EQ(GetFakeDiscount(c.price, c.factor), c.expected) << c.price;
}

TEST_F(HelpersTest, ComparesVersions)
{
    EXPECT_EQ(CompareVersion("1.2", "1.2.0"), 0);
    EXPECT_EQ(CompareVersion("1.10", "1.9"), 1);
    EXPECT_EQ(CompareVersion("2-0_1.9", "2.0.2"), -1);
    EXPECT_FALSE(ParseVersion(""));
    EXPECT_THROW(CompareVersion("1", "1.x"), std::invalid_argument);
    EXPECT_EQ(GetCharacterAssetBundleName("RIG_hc001_a"), "char_hc001");
    EXPECT_EQ(GetCharacterAssetBundleName("PFB_Orc_Boss"), "add_char_orc");
    EXPECT_FALSE(GetCharacterAssetBundleName("rig_hc001"));
}

TEST_F(HelpersTest, ConvertsValues)
{
    EXPECT_EQ(ColorToString(Color{1, 0.5f, 0, 0.2f}), "FF8000");
    EXPECT_THROW(ToColor("red"), std::invalid_argument);
    EXPECT_EQ(GetEntityId("hero,12"), 12);
    EXPECT_THROW(GetEntityId("hero"), std::invalid_argument);
    EXPECT_EQ(ToUnsignedLong("-1"), 4294967295);
    EXPECT_EQ(UnescapeCSVString("a|b"), "a,b");
    EXPECT_EQ(Remap(5, 0, 10, 100, 200), 150);
}

TEST_F(HelpersTest, ReadsThingsFromWords)
{
    using namespace proto;
    const auto parse = [](const char* text) { return GlobalConfig::ParseContainEnum<GameThing>(text); };
    EXPECT_EQ(parse("gold"), GameGoldCurrency);
    EXPECT_EQ(parse("hero"), GameHeroExp);
    EXPECT_EQ(parse("GameHero"), GameHero); // an exact name has priority
    EXPECT_EQ(parse("GamePortrait"), GamePortrait);
    EXPECT_EQ(parse("xyz"), GameNone);
    EXPECT_EQ(GlobalConfig::ParseEnum("xyz", GameHero), GameHero);

    const auto things = GlobalConfig::ParseGameThing("Gold:100;;Item:potion:2;Gold");
    ASSERT_EQ(things.size(), 3u);
    EXPECT_EQ(things[0].thing, GameGoldCurrency);
    EXPECT_EQ(things[0].count, 100);
    EXPECT_EQ(things[1].key, "potion");
    EXPECT_EQ(things[1].count, 2);
    EXPECT_EQ(things[2].thing, GameNone);
    EXPECT_THROW(GlobalConfig::ParseGameThing("Gold:ten"), std::invalid_argument);
    EXPECT_EQ(GlobalConfig::TransResourceType(GameWarToken), ResWarToken);
    EXPECT_EQ(GlobalConfig::TransResourceType(GameGemCurrency), ResNone);
}

TEST_F(HelpersTest, CompressesTexts)
{
    using namespace std::string_literals;
    EXPECT_EQ(KCompress::CompressString(1, "abc"), "\x01\0\0\0\x03\0\0\0\x30"s + "abc");
    const std::string text = "😀 is four bytes, and this goes on and on and on and on and on and on";
    const std::string record = *KCompress::CompressString(KCompress::COMPRESSION_LZ4, text);
    EXPECT_LT(record.size(), text.size());
    EXPECT_EQ(KCompress::DecompressString(record), text);
    const std::string block = record.substr(8);
    EXPECT_EQ(KCompress::Decompress(1, block + record.substr(4, 4)), text); // the length behind it
    EXPECT_FALSE(KCompress::Decompress(1, block, static_cast<int>(text.size()) + 1));
    EXPECT_FALSE(KCompress::Decompress(1, block, static_cast<int>(text.size()) - 1));
    EXPECT_FALSE(KCompress::CompressString(1, ""));
    EXPECT_FALSE(KCompress::DecompressString(record.substr(0, 8)));
    EXPECT_FALSE(KCompress::DecompressString("abc"));
}

TEST_F(HelpersTest, RefusesLengthsThatABlockCannotReach)
{
    const std::string block = *KCompress::Compress(1, std::string(100'000, 'a'));
    EXPECT_TRUE(KCompress::Decompress(1, block, 100'000));
    log.clear();
    EXPECT_FALSE(KCompress::Decompress(1, block, -1));
    EXPECT_FALSE(KCompress::Decompress(1, block, static_cast<int>(block.size()) * 255 + 1));
    EXPECT_FALSE(KCompress::Decompress(1, block + "\xff\xff\xff\x7f"));
    EXPECT_EQ(Count(LogKind::Error), 3);
}

TEST_F(HelpersTest, MeasuresPointsAndLines)
{
    EXPECT_TRUE(IsForwardOf({0, 0, 0}, kForward, {5, 0, 0}));
    EXPECT_TRUE(IsRightOf({1, 0, 0}, kForward, {0, 0, 9}));
    EXPECT_FALSE(IsRightOf({1, 0, 0}, kForward, {2, 0, 9}));
    EXPECT_FLOAT_EQ(DistanceToLine({0, 0, 0}, kForward, {3, 4, 7}), 5);
    EXPECT_EQ(ClosestPointOnRay({0, 0, 0}, kForward, {1, 1, -2}), Vec3(0, 0, -2));
    EXPECT_EQ(ClosestPointOnLine({0, 0, 0}, {0, 0, 10}, {3, 0, 4}), Vec3(0, 0, 4)); // z counts like the others
    EXPECT_EQ(ClosestPointOnLine({0, 0, 0}, {0, 0, 10}, {3, 0, 40}), Vec3(0, 0, 10));
    using Math3d::AreLineSegmentsCrossing;
    EXPECT_TRUE(AreLineSegmentsCrossing({-1, 0, -1}, {1, 0, 1}, {-1, 0, 1}, {1, 0, -1}));
    EXPECT_FALSE(AreLineSegmentsCrossing({-1, 0, -1}, {1, 0, 1}, {5, 0, 1}, {7, 0, -1}));
    EXPECT_FALSE(AreLineSegmentsCrossing({0, 0, 0}, {2, 0, 0}, {1, 0, 0}, {3, 0, 0}));
}

} // namespace
} // namespace kelmor
