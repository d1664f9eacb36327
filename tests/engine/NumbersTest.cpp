/*
 * Checks how text becomes numbers and enumerators, how enumerators get their names back, how
 * doubles become integers, and how strings are split, trimmed and measured. The functions under
 * test are called directly with literal values, without an engine or shared state. The
 * enumerations at the top differ in range, underlying type and gaps so that the name lookup meets
 * its edge cases.
 */
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "engine/Unseen.h"

#include <gtest/gtest.h>

namespace kelmor
{
namespace
{
enum class Weather : int
{
    // Sun, Rain and HeavyRain follow from -1 as 0, 1 and 2. Snow and Storm stand far apart, so
    // names must be found across large gaps.
    Unknown = -1,
    Sun,
    Rain,
    HeavyRain,
    Snow = 40,
    Storm = 1 << 20
};
enum Plain
{
    PlainNone,
    PlainFirst = 3
};
// The narrow type sets the limit for parsing: "255" still fits and "256" is refused.
enum class Small : std::uint8_t
{
    Low = 1,
    High = 255
};
enum class Far
{
    Near = 1,
    Away = 5107
};
constexpr EnumEntry kFarNames[] = {{1, "Near"}, {5107, "Away"}};
// Chosen by the type of its argument, whose value isn't used. The table has static storage, so the
// span stays valid.
std::span<const EnumEntry> DeclaredNames(Far) { return kFarNames; }

TEST(Numbers, AreReadWholeOrNotAtAll)
{
    EXPECT_EQ(Parse<int>(" +12\t"), 12);
    EXPECT_EQ(Parse<int>("-2147483648"), -2147483648);
    // Blanks and one sign are allowed around a number, but anything left over makes the whole text
    // invalid. 2147483648 is one more than an int can hold.
    for (const char* bad : {"", " ", "+", "+-1", "2147483648", "1,000", "12x", "1.0", "0x10", "1 2"})
        EXPECT_FALSE(Parse<int>(bad)) << bad;
    EXPECT_EQ(Parse<std::uint32_t>("4294967295"), 4294967295u);
    EXPECT_FALSE(Parse<std::uint32_t>("-1"));

    EXPECT_EQ(Parse<float>("2.5e1"), 25.0f);
    EXPECT_EQ(Parse<float>(" -.5 "), -0.5f);
    EXPECT_EQ(Parse<double>("+3"), 3.0);
    // A comma is no decimal point, and a value too large for float is refused rather than turned
    // into infinity.
    for (const char* bad : {"1,5", "", ".", "nan", "inf", "1e99", "1e", "0x1p3"}) EXPECT_FALSE(Parse<float>(bad)) << bad;

    EXPECT_EQ(Parse<bool>(" TRUE "), true);
    EXPECT_EQ(Parse<bool>("False"), false);
    EXPECT_FALSE(Parse<bool>("1"));

    EXPECT_EQ(ParseHex("FF000080"), 0xFF000080);
    // Eight digits fill the 32 bits; a ninth is refused instead of pushing out the first.
    EXPECT_FALSE(ParseHex("1FF000080"));
    EXPECT_FALSE(ParseHex(""));
}

TEST(Numbers, EnumerationsAreKnownByName)
{
    EXPECT_EQ(EnumName(Weather::Unknown), "Unknown");
    EXPECT_EQ(EnumName(Weather::Storm), "Storm");
    // A value without a name is written as its number, and Parse below takes such a number back.
    EXPECT_EQ(EnumName(static_cast<Weather>(7)), "7");
    EXPECT_EQ(EnumName(PlainFirst), "PlainFirst");
    EXPECT_EQ(EnumName(Small::High), "High");
    EXPECT_EQ(EnumEntries<Small>().size(), 2u);
    EXPECT_EQ(EnumName(Far::Away), "Away");

    EXPECT_EQ(Parse<Weather>(" Rain "), Weather::Rain);
    EXPECT_EQ(Parse<Weather>("7"), static_cast<Weather>(7));
    // Names joined by commas are combined: Rain is 1 and HeavyRain is 2, which gives 3 although no
    // enumerator has that value.
    EXPECT_EQ(Parse<Weather>("Rain, HeavyRain"), static_cast<Weather>(3));
    EXPECT_EQ(Parse<Far>("Away"), Far::Away);
    EXPECT_EQ(Parse<Small>("255"), Small::High);
    for (const char* bad : {"", "rain", "Rain,", "Weather::Rain", "99999999999"}) EXPECT_FALSE(Parse<Weather>(bad)) << bad;
    EXPECT_FALSE(Parse<Small>("256"));

    // Case doesn't matter here, unlike in Parse. HeavyRain contains the word too, yet Rain is the
    // answer. Empty text is part of every name and still finds none.
    EXPECT_EQ(ParseContaining<Weather>("RAIN"), Weather::Rain);
    EXPECT_EQ(ParseContaining<Weather>("heavy"), Weather::HeavyRain);
    EXPECT_FALSE(ParseContaining<Weather>("fog"));
    EXPECT_FALSE(ParseContaining<Weather>(""));
}

TEST(Numbers, RoundAsTheGameDoes)
{
    const struct
    {
        double value;
        // Halves tell the columns apart: 2.5 goes to the even 2 but half up to 3, and -2.5 goes
        // half up to -2 but down to -3.
        int even, up, ceiling, floor, truncated;
    } cases[] = {{2.5, 2, 3, 3, 2, 2},
                 {3.5, 4, 4, 4, 3, 3},
                 {-2.5, -2, -2, -2, -3, -2},
                 {-12.5, -12, -12, -12, -13, -12},
                 {0.49, 0, 0, 1, 0, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(Round(c.value), c.even) << c.value;
        EXPECT_EQ(RoundHalfUp(c.value), c.up) << c.value;
        EXPECT_EQ(RoundUp(c.value), c.ceiling) << c.value;
        EXPECT_EQ(RoundDown(c.value), c.floor) << c.value;
        EXPECT_EQ(Truncate(c.value), c.truncated) << c.value;
    }
    // Values out of range stop at the nearest limit of the target type and NaN becomes 0, where a
    // plain cast would be undefined.
    EXPECT_EQ(Round(1e20), 2147483647);
    EXPECT_EQ(Round(-1e20), -2147483647 - 1);
    EXPECT_EQ(Round(std::nan("")), 0);
    EXPECT_EQ(Round<std::int64_t>(1e30), std::numeric_limits<std::int64_t>::max());
    EXPECT_EQ(Round<std::int64_t>(4294967296.0), 4294967296);
    EXPECT_EQ(Truncate<std::uint32_t>(-3.0), 0u);
}

TEST(Text, IsCutAndJoined)
{
    EXPECT_EQ(Split("a,,b", ','), (std::vector<std::string>{"a", "", "b"}));
    // Empty pieces are kept, so even empty text gives one piece.
    EXPECT_EQ(Split("", ','), (std::vector<std::string>{""}));
    EXPECT_EQ(SplitAny("1.2_3-4", "._-"), (std::vector<std::string>{"1", "2", "3", "4"}));
    // "\r\n" is one break, a lone "\r" is one as well, and the break at the very end adds no empty
    // line.
    EXPECT_EQ(SplitLines("a\r\nb\n\nc\rd\n"), (std::vector<std::string>{"a", "b", "", "c", "d"}));
    EXPECT_EQ(Join(Split("a;b", ';'), "--"), "a--b");
    // The inserted text contains the mark itself; it isn't searched again, or this would never
    // end.
    EXPECT_EQ(ReplaceAll("a|b|", "|", "||"), "a||b||");
    EXPECT_EQ(Trim(" \t a b\r\n"), "a b");
    // Unseen characters go only from the ends. The joiner between a and b stays, as it may hold an
    // emoji together.
    EXPECT_EQ(TrimUnseen(" \u3164\u200D a\u200Db é\u00A0\uFE0F\U000E0067 "), "a\u200Db é");
    EXPECT_EQ(TrimUnseen("\u2800 \u2060"), "");
    EXPECT_EQ(TrimUnseen("\x80\xFE"), "\x80\xFE") << "broken";
    EXPECT_EQ(ToUpper("istanbul é"), "ISTANBUL é");
}

TEST(Text, CountsAndCutsAsTheServerDoes)
{
    // Counted in UTF-16 units: 1 + 1 + 1 + 2 for the emoji. A limit of 4 would cut its pair in
    // half, so First16 stops after 3.
    EXPECT_EQ(Length16("aé€😀"), 5u);
    EXPECT_EQ(First16("aé€😀b", 4), "aé€") << "half an emoji is none";
    EXPECT_EQ(First16("aé€😀b", 5), "aé€😀");
    EXPECT_EQ(First16("ab", 9), "ab");
    const std::string broken = "a\xC3(\xED\xA0\x80\xF0\x9F";
    // Each bad byte gets its own replacement: one for \xC3, three for the encoded surrogate and
    // two for the emoji that breaks off.
    EXPECT_EQ(CleanUtf8(broken), "a\uFFFD(\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD");
    EXPECT_EQ(Length16(broken), Length16(CleanUtf8(broken)));
    EXPECT_EQ(CleanUtf8("Größe 😀"), "Größe 😀");
}
} // namespace
} // namespace kelmor
