#include "SourceFolder.h"
#include "config/SheetTable.h"
#include "proto/Record.h"
#include "tests/config/ConfigTest.h"

namespace kelmor
{
namespace
{
using testing::ElementsAre;

// Every cell in order: "tab: a,b|c,d; ".
std::string Show(const std::string& name)
{
    const Spreadsheet sheet(name);
    std::string text;
    for (const Spreadsheet::Tab& tab : sheet.Tabs()) {
        std::vector<std::string> rows;
        for (const Spreadsheet::Row& row : tab.rows) rows.push_back(Join(row, ","));
        text += fmt::format("{}: {}; ", tab.name, Join(rows, "|"));
    }
    return text;
}

class SpreadsheetTest : public ConfigTest
{};

TEST_F(SpreadsheetTest, LaysOverrideAndAppendFilesOverTheBase)
{
    Spreadsheet::SetOverrideSuffix("_X");
    struct Case
    {
        const char* rows;
        const char* expected;
    };
    const Case cases[] = {
        {"a,7,new,\n", "a: 1,one,x|7,first,|7,new,y|9,nine,z; "},      // of two rows with one id the last
        {"a,<remove>7,,\na,9,,Z\n", "a: 1,one,x|7,first,|9,nine,Z; "}, // the following cells move up
        {"a,1,<empty>,\n", "a: 1,,x|7,first,|7,last,y|9,nine,z; "},
        {"a,5,five,\na,5,,v\n", "a: 1,one,x|7,first,|7,last,y|9,nine,z|5,five,v; "},
        {"a,<remove>5,,\n", "a: 1,one,x|7,first,|7,last,y|9,nine,z; "},
        {"b,1,p,\nb,1,,q\nb,2,r,\nb,<remove>2,,\n", "a: 1,one,x|7,first,|7,last,y|9,nine,z; b: 1,p,q; "},
    };
    for (const Case& c : cases) {
        UseSheets({{"S", ",Id,Name,Mark\na,1,one,x\na,7,first,\na,7,last,y\na,9,nine,z\n"},
                   {"S_X", std::string(",Id,Name,Mark\n") + c.rows}});
        EXPECT_EQ(Show("S"), c.expected) << c.rows;
    }

    UseSheets({{"S", ",Id,Name\na,1,one\n"}, {"S_X", ",Id,Name,More\na,1,two,\n"}, {"S_X_ADD", ",Id,Name\na,1,three\n"}});
    log.clear();
    EXPECT_EQ(Show("S"), "a: 1,one|1,three; ");
    EXPECT_THAT(TakeLog(), ElementsAre("Spreadsheet has inconsistent heading. File: S_Xb"));
}

TEST_F(SpreadsheetTest, ReadsTheTextFormOnlyWithoutTheBinaryOne)
{
    const std::string lines = ",Id,Name,Mark\na,1,eins,\n\nb,2\na,3,drei,x,more\n";
    Use({{"S", lines}}, {{"S", ",Other\n"}});
    const std::string binary = Show("S");
    UseTextSheets({{"S", lines}});
    log.clear();
    EXPECT_EQ(Show("S"), binary);
    EXPECT_EQ(binary, "a: 1,eins,|3,drei,x,more; b: 2,,; ");
    EXPECT_THAT(TakeLog(), ElementsAre("Spreadsheet: S Is missing some data"));

    Spreadsheet::SetOverrideSuffix("_X");
    Use({{"S_X", ",Id\na,1\n"}, {"S_X_ADD", ",Id,Name,Mark\na,4,,\n"}}, {{"S", ",Id,Name,Mark\na,1,eins,\n"}});
    EXPECT_EQ(Show("S"), "a: 1,eins,|4,,; ");
    Use({{"T_X_ADD", ",Id\na,4\n"}}, {});
    log.clear();
    EXPECT_EQ(Show("T"), "");
    EXPECT_THAT(TakeLog(), ElementsAre("SpreadSheet: Could not open file \"T\""));
}

TEST_F(SpreadsheetTest, ReadsWhatSpreadsheetProgramsSave)
{
    UseSheets({{"S", "\xEF\xBB\xBF,Id,Name,,\r\na,1,one,,\r\n,,,,\r\nb,2,,,\r\n"}, {"S_X", ",Id,Name\nb,2,two\n"}});
    Spreadsheet::SetOverrideSuffix("_X");
    EXPECT_EQ(Show("S"), "a: 1,one; b: 2,two; ");
    EXPECT_THAT(TakeLog(), ElementsAre());
}

TEST_F(SpreadsheetTest, GivesTheDefaultAndALineInTheLogForWhatIsMissing)
{
    enum class Money
    {
        None,
        Gold
    };
    UseSheets({{"S", ",N,F,B,E\na,12abc,1.5x,True,gold\na,,,,\na, 7 ,2.5e1,yes,Gold\n"}});
    const Spreadsheet sheet("S");
    log.clear();
    EXPECT_EQ(sheet.GetInt("a", "N", 0, 3), 3);
    EXPECT_EQ(sheet.GetFloat("a", "F", 0, 3), 3);
    EXPECT_EQ(sheet.GetEnum("a", "E", 0, Money::Gold), Money::None); // a wrong name isn't the default
    EXPECT_EQ(sheet.GetInt("a", "N", 3, 3), 3);
    EXPECT_EQ(sheet.GetInt("a", "X", 0, 3), 3);
    EXPECT_EQ(sheet.GetInt("b", "N", 0, 3), 3);
    EXPECT_EQ(sheet.GetNumRows("b"), 0);
    const auto complaints = TakeLog();
    ASSERT_EQ(complaints.size(), 7u);
    EXPECT_EQ(complaints[0], "Spreadsheet: S(a + N + 0) is not an Intger");
    EXPECT_EQ(complaints[3], "Spreadsheet: S(a + N) does not contain row 3");

    EXPECT_TRUE(sheet.GetBool("a", "B", 0, false));
    EXPECT_TRUE(sheet.GetBool("a", "B", 1, true));
    EXPECT_FALSE(sheet.GetBool("a", "B", 2, true));
    EXPECT_EQ(sheet.GetInt("a", "N", 1, 3), 3);
    EXPECT_EQ(sheet.GetInt("a", "N", 2, 3), 7);
    EXPECT_EQ(sheet.GetFloat("a", "F", 2, 3), 25);
    EXPECT_EQ(sheet.GetEnum("a", "E", 2, Money::None), Money::Gold);
    EXPECT_THAT(TakeLog(), ElementsAre());
}

TEST_F(SpreadsheetTest, RaisesOnlyForASheetThatIsBrokenAsAWhole)
{
    UseSheets({{"Twice", ",A,B,A\n"}});
    EXPECT_THROW(Spreadsheet("Twice"), SheetError);
    struct Row
    {
        int a = 0;
    };
    const SheetTable<Row> table{"Twice", [](Columns<Row>& column) { column("A", &Row::a).Key(); }};
    log.clear();
    EXPECT_EQ(table.Find(1), nullptr);
    EXPECT_EQ(table.Find(1), nullptr);
    EXPECT_EQ(TakeLog().size(), 1u);

    EXPECT_THROW(ReadBinarySheet("", "S"), SheetError); // no headings
    EXPECT_THROW(ReadBinarySheet("\x0a\x7f", "S"), SheetError);
}

TEST_F(SpreadsheetTest, ReadsThePracticeGamesSheets)
{
    struct Chapter
    {
        int number = 0, minLevel = 0;
        std::string music, tab;
    };
    const SheetTable<Chapter> chapters{"CampaignChapterInfo",
                                       [](Columns<Chapter>& column) {
                                           column("Chapter", &Chapter::number).Key();
                                           column("Min Player Lv", &Chapter::minLevel);
                                           column("Map Music", &Chapter::music);
                                           column.Category(&Chapter::tab);
                                       },
                                       {.variants = true}};
    const auto show = [&] {
        std::string text;
        for (const Chapter& chapter : chapters)
            text += fmt::format("{}:{} {},{}; ", chapter.tab, chapter.number, chapter.minLevel, chapter.music);
        return text;
    };
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("tests/config/sheets")));
    AbTestMgr::Init();
    EXPECT_EQ(show(), "chapters:1 1,music_meadows; chapters:2 8,music_forest; chapters:3 15,music_mines; "
                      "chapters:4 24,music_peaks; ");
    AbTestMgr::SetLocalPlayer("", {"chapters~early"});
    EXPECT_EQ(show(), "chapters:1 1,music_meadows; chapters:2 5,music_forest; chapters:3 9,music_mines; ");

    SessionBase::DropAll();
    AbTestMgr::Init();
    Spreadsheet::SetOverrideSuffix("_EASY");
    EXPECT_EQ(show(), "chapters:1 1,music_meadows; chapters:2 3,music_forest; chapters:3 6,; "
                      "chapters:5 10,music_harbour; raids:101 10,music_raid; ");
}

// Each feature has its own file of settings, and no setting may be in two of them.
TEST_F(SpreadsheetTest, NoSettingAndNoItemOfTheGameStandsTwice)
{
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    struct Row
    {
        std::string key;
    };
    const SheetTable<Row> settings{
        "GameConfig", [](Columns<Row>& column) { column("Key", &Row::key).Key(); }, {.repeated = Repeated::Refuse}};
    const SheetTable<Row> items{
        "ItemDef", [](Columns<Row>& column) { column("Identifier", &Row::key).Key(); }, {.repeated = Repeated::Refuse}};
    EXPECT_GT(settings.Rows().size(), 20u);
    EXPECT_GT(items.Rows().size(), 20u);
    for (const std::string& line : TakeLog()) ADD_FAILURE() << line;
}

} // namespace
} // namespace kelmor
