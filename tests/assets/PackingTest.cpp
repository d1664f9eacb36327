#include "AssetTest.h"

#include "SheetChecks.h"

using namespace kelmor;
using namespace testing;

namespace
{

using PackingTest = AssetTest;

TEST_F(PackingTest, NamesFileAndLineOfMistakesInSheets)
{
    Write("sheets/Good.csv", "\xEF\xBB\xBFTab,Id,Name,\r\n\r\na,1,one,\r\n,,,\r\n");
    Write("sheets/Shifted.csv", "Tab,Id,Name\na,1,one\n\na,,2,two\na,3\n");
    Write("sheets/Quoted.csv", "Tab,Id\na,\"1\"\na,\"2\"\n");
    Write("sheets/Semicolons.csv", "Tab;Id;Factor\na;1;0,5\n");
    Write("sheets/ItemDef.csv", "Tab,Identifier\na,Cake\n");
    Write("sheets/LootInfo.csv", "Tab,Table,Drop\na,Box,Cake\na,Box,Gold\na,Boxes,Box\na,Box,Caek\n");
    Write("sheets/HeroDef.csv", "Tab,Identifier,GameAbility\na,HC001,Strike\n");
    Write("sheets/Abilities.csv", "Tab,Name\na,\"Strike\"\n");
    Write("sheets/PremiumShop.csv", "Tab,Thing,Thing Id\na,GameItem,Cake\na,GameItem,Caek\na,GameGemCurrency,\n");
    Pack();
    std::vector<std::string> told;
    for (const LogEntry& entry : log)
        if (entry.text.starts_with(data)) told.push_back(entry.text.substr(data.size() + 1));
    EXPECT_THAT(told,
                ElementsAre("sheets/Abilities.csv:2: save it with commas between the cells, and without quotes",
                            "sheets/Quoted.csv:2: save it with commas between the cells, and without quotes",
                            "sheets/Semicolons.csv:1: save it with commas between the cells, and without quotes",
                            "sheets/Shifted.csv:4: 4 cells for 3 headings", "sheets/Shifted.csv:5: 2 cells for 3 headings",
                            "sheets/LootInfo.csv:5: Drop: the sheet ItemDef has no 'Caek'",
                            "sheets/PremiumShop.csv:3: Thing Id: the sheet ItemDef has no 'Caek'"));
}

TEST_F(PackingTest, TheGamesOwnSheetsHaveNone)
{
    std::vector<std::filesystem::path> sheets;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SourceFolder("data/sheets")))
        if (file.path().extension() == ".csv") sheets.push_back(file.path());
    log.clear();
    CheckSheets(sheets, SourceFolder("data/bundles/fxs"));
    for (const LogEntry& entry : log) ADD_FAILURE() << entry.text;
}

} // namespace
