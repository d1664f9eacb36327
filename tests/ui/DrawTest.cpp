#include "engine/Files.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Words.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/Markup.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "support/TestFolder.h"

#include <cmath>
#include <fstream>
#include <gtest/gtest.h>

using namespace kelmor;

TEST(Markup, ReadsTagsAndLeavesOtherBrackets)
{
    const struct
    {
        const char *text, *plain;
        std::size_t runs;
    } cases[] = {{"no tags", "no tags", 0},
                 {"[FF0000]red[-] plain", "red plain", 1},
                 {"[ff0000]a[00FF0080]b[-]c[-]d", "abcd", 3},
                 {"a[b]b[/b]c", "abc", 1},
                 {"[x] [] [12345] [GGGGGG] [", "[x] [] [12345] [GGGGGG] [", 0},
                 {"[[b]x[/b]]", "[x]", 1},
                 {"[[]b]x[[]", "[b]x[", 0},
                 {"[-]nothing to go back to", "nothing to go back to", 0},
                 {"[FF0000][-][b][/b]", "", 0}};
    for (const auto& each : cases) {
        const MarkedText marked = ReadMarkup(each.text);
        EXPECT_EQ(marked.plain, each.plain) << each.text;
        EXPECT_EQ(marked.runs.size(), each.runs) << each.text;
    }
    const MarkedText nested = ReadMarkup("[FF0000]a[00FF0080]b[-]c");
    EXPECT_EQ(nested.runs[1].color, Color::Hex(0x00FF00, 128 / 255.0f));
    EXPECT_EQ(nested.runs[2].color, Color::Hex(0xFF0000));
}

TEST(TextBlock, OverflowKeepsToItsRoom)
{
    const std::string text = "Heroes lead troops into battles that the armies fight on their own";
    const auto block = [&](Overflow overflow, Vec2 size, int lines = 0) {
        return TextBlock(text, {.size = 30}, {.size = size, .overflow = overflow, .maxLines = lines});
    };
    const TextBlock grown = block(Overflow::Grow, {100, 10});
    EXPECT_EQ(grown.Lines(), 1);
    EXPECT_GT(grown.Size().x, 700);

    const TextBlock high = block(Overflow::GrowHeight, {300, 10});
    EXPECT_LE(high.Size().x, 300);
    EXPECT_GE(high.Lines(), 3);
    for (int lines : {1, 2, 3}) {
        EXPECT_EQ(block(Overflow::GrowHeight, {300, 10}, lines).Lines(), lines);
        const TextBlock list("one\ntwo\n漢字\nfour\nfive", {},
                             {.size = {300, 10}, .overflow = Overflow::GrowHeight, .maxLines = lines});
        EXPECT_EQ(list.Lines(), lines);
    }

    const TextBlock shrunk = block(Overflow::Shrink, {300, 60});
    EXPECT_LT(shrunk.FontSize(), 30);
    EXPECT_GT(shrunk.FontSize(), 12);
    EXPECT_LE(shrunk.Size().x, 300.5f);
    EXPECT_LE(shrunk.Size().y, 60.5f);
    EXPECT_EQ(block(Overflow::Shrink, {300, 60}, 1).Lines(), 1);
    EXPECT_FLOAT_EQ(block(Overflow::Shrink, {2000, 60}).FontSize(), 30);

    const TextBlock cut = block(Overflow::Clip, {300, 60}, 1);
    EXPECT_FLOAT_EQ(cut.FontSize(), 30);
    EXPECT_EQ(cut.Lines(), 1);
    EXPECT_LE(cut.Size().x, 300.5f);
}

TEST(TextBlock, BlankLinesAreAsHighAsMeasuredOnEveryScreen)
{
    const TextBlock letter("Dear Kara,\n\nthe road is open.\n\n\nBring your heroes.\n\nYours, Maren", {.size = 28},
                           {.size = {500, 0}, .overflow = Overflow::GrowHeight});
    const auto lowest = [&](int screenHeight) { // row with letters, in units
        const float scale = static_cast<float>(screenHeight) / 1080;
        Picture picture(screenHeight, screenHeight);
        letter.Draw(*std::make_unique<Canvas>(picture, scale), {0, 0});
        int row = picture.Height() - 1;
        while (row > 0 && std::all_of(picture.Row(row), picture.Row(row) + picture.Width(), std::logical_not())) --row;
        return static_cast<float>(row + 1) / scale;
    };
    const float usual = lowest(1080);
    EXPECT_LE(usual, letter.Size().y);
    for (const int height : {480, 720, 768, 900, 1440, 2160}) EXPECT_NEAR(lowest(height), usual, 4) << height;
}

TEST(TextBlock, PlainTextKeepsWhatLooksLikeMarkup)
{
    const TextBlock marked("[FF0000]Bob", {}, {});
    const TextBlock plain("[FF0000]Bob", {}, {.plain = true});
    EXPECT_GT(plain.Size().x, marked.Size().x * 2);
}

// Names chosen by players, in a row with room for one line.
TEST(TextBlock, AnyNameStaysReadableInItsRow)
{
    const TextRoom row{.size = {300, 40}, .overflow = Overflow::Shrink, .plain = true};
    const struct
    {
        std::string name;
        bool isCut;
    } cases[] = {{"Bob", false},
                 {"Bob\nof the\tHill", false},
                 {std::string(300, 'W'), true},
                 {"a name of very many words that never seems to come to an end", true},
                 {"\u2028two\u2029three", false},
                 {"🐺🐉👩‍🚀", false},
                 {"שלום עולם", false}};
    for (const auto& each : cases) {
        const TextBlock block(each.name, {.size = 28}, row);
        EXPECT_EQ(block.Lines(), 1) << each.name;
        EXPECT_GE(block.FontSize(), theme::kSmallSize) << each.name;
        EXPECT_LE(block.Size().x, 300.5f) << each.name;
        EXPECT_EQ(block.IsCut(), each.isCut) << each.name;
    }
    const TextBlock hebrew("שלום", {.size = 28}, row);
    EXPECT_LT(hebrew.CaretAt(0).x, 150) << "it begins where other names stand, though it is read from the right";
    EXPECT_GT(TextBlock("two\nlines", {.size = 28}, {{300, 200}, Overflow::Shrink, 0, true}).Lines(), 1)
        << "a letter keeps them";
}

TEST(TextBlock, CaretFollowsTheText)
{
    const TextBlock text("ab漢", {}, {.plain = true});
    EXPECT_LT(text.CaretAt(1).x, text.CaretAt(2).x);
    EXPECT_EQ(text.PlaceAt({text.CaretAt(2).x + 1, 5}), 2u);
    EXPECT_EQ(text.PlaceAt({1000, 5}), 5u);
    const TextBlock arabic("مرحبا", {}, {.plain = true});
    EXPECT_GT(arabic.CaretAt(0).x, arabic.CaretAt(4).x); // starts on the right
}

TEST(Picture, RefusesWhatIsNoSoundPicture)
{
    Picture picture(3, 2);
    Canvas(picture).Fill(Rect{0, 0, 3, 2}, Color{1, 0.5f, 0, 1});
    const TestFolder folder;
    const std::string file = folder.path + "/picture.png";
    ASSERT_TRUE(picture.Save(file));
    const auto read = Picture::Load(file);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Width(), 3);
    EXPECT_NEAR(read->At(2, 1).g, 0.5f, 0.01f);
    EXPECT_NEAR(read->Tinted(kWhite, 1)->At(0, 0).r, read->Tinted(kWhite, 1)->At(0, 0).b, 0.01f);

    std::ifstream stream(file, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(stream), {}};
    EXPECT_FALSE(Picture::Read(""));
    EXPECT_FALSE(Picture::Read("GIF89a and a lot of other bytes that follow"));
    EXPECT_FALSE(Picture::Read(std::string_view(bytes).substr(0, bytes.size() / 2)));
    bytes[16] = 0x40; // a thousand million pixels wide
    EXPECT_FALSE(Picture::Read(bytes));
}

// Copies aren't drawn by cairo, and only with what is drawn after them. The result must be the same, also where a glow adds
// light to a bright place, and in the faded edge of a list.
TEST(Canvas, CopiesLikeItDraws)
{
    const auto shown = [](bool isCopied, bool isFaded) {
        const auto glow = std::make_shared<Picture>(600, 200);
        for (int y = 0; y < 200; ++y) std::fill_n(glow->Row(y), 600, 0x40'E0'C0'80);
        Picture target(600, 400);
        {
            Canvas canvas(target);
            canvas.Clear(isFaded ? kBlack : kWhite);
            canvas.Clip(Rect{50, 320, 500, 60});
            const auto draw = [&](float y) { isCopied ? canvas.Copy(glow, {0, y}) : canvas.Draw(*glow, {0, y, 600, 200}); };
            const auto both = [&] { draw(200), draw(350); };
            isFaded ? canvas.Faded({0, 380}, {0, 320}, both) : both();
            canvas.Fill(Rect{100, 340, 100, 100}, Color::Hex(0x102030));
            draw(300);
        }
        std::vector<std::uint32_t> pixels;
        for (int y = 0; y < 400; ++y) pixels.insert(pixels.end(), target.Row(y), target.Row(y) + 600);
        return pixels;
    };
    for (const bool isFaded : {false, true}) EXPECT_EQ(shown(true, isFaded), shown(false, isFaded)) << isFaded;
}

// Large pictures that are turned aren't drawn by cairo. They must look the same; only their edges are a little softer.
TEST(Canvas, TurnsLargePicturesLikeParts)
{
    const auto waves = std::make_shared<Picture>(600, 400);
    for (int y = 0; y < 400; ++y)
        for (int x = 0; x < 600; ++x) {
            const auto wave = [](int at) { return static_cast<std::uint32_t>(100 + 100 * std::sin(at / 8.0)); };
            waves->Row(y)[x] = 0xC8'00'00'00 | wave(x) << 16 | wave(y) << 8 | wave(x + y);
        }
    const auto difference = [&](float degrees, const Rect& clip) {
        Picture whole(700, 700), part(700, 700);
        for (Picture* target : {&whole, &part}) {
            Canvas canvas(*target);
            canvas.Clear(kWhite);
            canvas.Clip(clip);
            canvas.Move({350, 300});
            canvas.Turn(degrees);
            const Rect to{-390, -260, 780, 520};
            target == &whole ? canvas.Draw(waves, to, 0.7f) : canvas.Draw(*waves, to, 0.7f);
        }
        int most = 0;
        for (int y = 0; y < 700; ++y)
            for (int x = 0; x < 700; ++x)
                for (int shift = 0; shift < 32; shift += 8)
                    most = std::max(most, std::abs(static_cast<int>(whole.Row(y)[x] >> shift & 0xFF) -
                                                   static_cast<int>(part.Row(y)[x] >> shift & 0xFF)));
        return most;
    };
    for (const float degrees : {20.0f, 90.0f, -130.0f}) {
        EXPECT_LE(difference(degrees, {250, 200, 200, 200}), 2) << degrees;
        EXPECT_LE(difference(degrees, {50, 20, 600, 600}), 24) << degrees;
    }
}

TEST(Atlas, TellsWhetherANameExists)
{
    Atlas atlas("Icons");
    atlas.Add(std::make_shared<Texture>("sword"));
    EXPECT_TRUE(atlas.Has("sword"));
    EXPECT_FALSE(atlas.Has("shield"));
    EXPECT_FALSE(atlas.Find("shield"));
    EXPECT_TRUE(Atlas::Default()->Has("anything"));
    EXPECT_FALSE(Atlas::Default()->Has(""));
}

class LocalisationTest : public testing::Test
{
protected:
    LocalisationTest() { Localisation::Clear(); }
    ~LocalisationTest() override { Localisation::Clear(); }
};

TEST_F(LocalisationTest, FindsTextsInTheCurrentLanguage)
{
    Localisation::Add(
        "English", "\xEF\xBB\xBF# texts\r\nA/B = Hello = you\\nthere \r\n\r\nno key\nEMPTY =\nONLY = here\nCROWDIN_CODE = en");
    Localisation::Add("German", "A/B = Hallo\nCROWDIN_CODE = de");
    Localisation::SelectStartLanguage("Klingon");
    ASSERT_EQ(Localisation::Language(), "English");
    EXPECT_EQ(*Localisation::Find("A/B"), "Hello = you\nthere");
    EXPECT_FALSE(Localisation::Find("EMPTY"));
    EXPECT_FALSE(Localisation::Find("NONE"));
    EXPECT_EQ(Localisation::Get("NONE"), "NONE");

    Localisation::SelectStartLanguage("German");
    EXPECT_EQ(*Localisation::Find("A/B"), "Hallo");
    EXPECT_EQ(*Localisation::Find("ONLY"), "here"); // better than a bare key
    EXPECT_FALSE(Localisation::SetLanguage("Klingon"));
    Localisation::Add("German", "A/B = Servus");
    EXPECT_EQ(*Localisation::Find("A/B"), "Servus");
}

TEST_F(LocalisationTest, EnglishStepsInWhateverTheOthersAreCalled)
{
    const TestFolder folder;
    ASSERT_TRUE(ReplaceFile(folder.path + "/Danish/a.txt", "A/B = Hej\nCROWDIN_CODE = da"));
    ASSERT_TRUE(ReplaceFile(folder.path + "/English/a.txt", "A/B = Hello\nONLY = here\nCROWDIN_CODE = en"));
    Localisation::AddFolder(folder.path);
    Localisation::SelectStartLanguage("Klingon");
    EXPECT_EQ(Localisation::Get("A/B"), "Hello");
    Localisation::SelectStartLanguage("Danish");
    EXPECT_EQ(Localisation::Get("ONLY"), "here");
}

TEST_F(LocalisationTest, ANameFromTheRightLeavesTheSentenceAsItIs)
{
    Localisation::Add("English", "JOINED = {0} has joined {1}.");
    EXPECT_EQ(Text("JOINED", {"Änne", "漢"}).Shown(), "Änne has joined 漢.");
    const std::string arabic = Text("JOINED", {"محمد", "us"}).Shown();
    EXPECT_EQ(arabic, "\u200E\u2068محمد\u2069 has joined us.");
    const TextBlock drawn(arabic, {}, {{900, 40}, Overflow::Shrink, 1});
    EXPECT_LT(drawn.CaretAt(arabic.find("has")).x, drawn.CaretAt(arabic.find("us.")).x);
    EXPECT_LT(drawn.CaretAt(arabic.find("has")).x, 300) << "it begins on the left";
}
