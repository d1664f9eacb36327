#include "server/Sheet.h"
#include "PracticeClient.h"

#include <thread>

namespace kelmor::practice
{
namespace
{

struct Price
{
    std::string name;
    int gold = 0;
};
const ServerSheet<Price> prices{"Price", [](Columns<Price>& column) {
                                    column("Name", &Price::name).Key();
                                    column("Gold", &Price::gold);
                                }};
const ServerSetting<int> kLimit{"Limit", 3};

TEST(ServerSheetTest, SeveralThreadsReadWhatTheServersFolderHolds)
{
    const TestFolder folder;
    const auto write = [&](const char* file, const char* text) {
        std::filesystem::create_directories(folder.path + "/sheets/runes");
        ASSERT_TRUE(ReplaceFile(folder.path + "/sheets/" + file, text));
    };
    write("Price.csv", "Category,Name,Gold\nall,Sword,10\n");
    write("runes/Price.runes.csv", "Category,Gold,Name\nall,700,Rune\n"); // a feature's own part
    write("Price_CHEAP.csv", "Category,Name,Gold\nall,Rune,1\n");
    write("GameConfig.csv", "Category,Key,Value\nall,Limit,8\nall,Other,x\n");

    const PracticeServer server({.data = folder.path + "/server", .sheets = folder.path + "/sheets"});
    std::vector<std::jthread> readers;
    std::atomic<int> sum = 0;
    for (int i = 0; i < 8; ++i)
        readers.emplace_back([&] { sum += prices.Get("Rune").gold + prices.Get("Sword").gold + kLimit; });
    readers.clear();
    EXPECT_EQ(sum, 8 * 718);

    const Price* rune = prices.Find("Rune");
    const PracticeServer other({.data = folder.path + "/server", .sheets = folder.path + "/sheets", .sheetOverride = "_CHEAP"});
    EXPECT_EQ(prices.Get("Rune").gold, 1);
    EXPECT_EQ(rune->gold, 700) << "whoever holds a row keeps it";
}

} // namespace
} // namespace kelmor::practice
