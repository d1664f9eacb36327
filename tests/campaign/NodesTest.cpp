#include "SourceFolder.h"
#include "battle/EncounterRows.h"
#include "collection/items/LootRows.h"
#include "config/SheetSource.h"
#include "config/SheetTable.h"
#include "engine/Files.h"
#include "modes/campaign/CampaignNodes.h"
#include "support/EngineTest.h"

#include <filesystem>
#include <functional>
#include <gmock/gmock.h>

namespace kelmor
{

using namespace proto;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace
{

using Node = ResCampaignInfo;

CampaignNodes Nodes(const std::vector<Node>& sheet)
{
    const auto in = [&](CampaignDifficulty difficulty) {
        std::vector<Node> rows = sheet;
        for (Node& row : rows) {
            row.isEnable = true;
            row.difficulty = difficulty;
            row.uniqueName = UniqueNodeName(row.name, difficulty);
            for (const std::string& before : row.preCampaigns) row.preCampaignsId.push_back(UniqueNodeName(before, difficulty));
        }
        return rows;
    };
    return {in(CampaignDifficultyNormal), in(CampaignDifficultyElite), in(CampaignDifficultyHell)};
}

class NodesTest : public EngineTest
{};

TEST_F(NodesTest, AnActIsPlayedThroughInOneDifficultyBeforeTheNextOpens)
{
    const CampaignNodes nodes = Nodes({{.name = "A", .chapter = 1},
                                       {.name = "B", .preCampaigns = {"A"}, .chapter = 1},
                                       {.name = "C", .preCampaigns = {"A"}, .chapter = 1},
                                       {.name = "D", .preCampaigns = {"B", "C"}, .chapter = 2},
                                       {.name = "E", .preCampaigns = {"D"}, .chapter = 8},
                                       {.name = "F", .preCampaigns = {"E"}, .chapter = 9}});
    const auto before = [&](const char* id) { return nodes.Find(id)->preCampaignsId; };
    EXPECT_THAT(before("C_Elite"), ElementsAre("A_Elite"));
    EXPECT_THAT(before("A_Elite"), ElementsAre("B_Normal", "C_Normal", "D_Normal"));
    EXPECT_THAT(before("D_Hell"), UnorderedElementsAre("B_Elite", "C_Elite", "D_Elite", "B_Hell", "C_Hell"));
    EXPECT_THAT(before("F_Normal"), ElementsAre("E_Normal", "E_Hell"));
    EXPECT_TRUE(nodes.Find("B_Normal")->isNormalChapterEnd);
    EXPECT_FALSE(nodes.Find("A_Normal")->isNormalChapterEnd);

    EXPECT_THAT(nodes.LinesOf(1), ElementsAre(ElementsAre("A", "B"), ElementsAre("A", "C")));
    EXPECT_EQ(nodes.EndOf(1, CampaignDifficultyNormal), nullptr) << "none is marked as the last";

    std::set<std::string> finished{"A_Normal", "C_Normal"};
    const auto isOpen = [&](const char* id) {
        return nodes.IsOpen(id, [&](const std::string& node) { return finished.contains(node); });
    };
    EXPECT_TRUE(isOpen("D_Normal")) << "one of the two is enough";
    finished.insert("D_Normal");
    EXPECT_FALSE(isOpen("A_Elite")) << "here B is missing";
    finished.insert("B_Normal");
    EXPECT_TRUE(isOpen("A_Elite"));
    EXPECT_FALSE(isOpen("Nowhere_Normal"));
}

TEST_F(NodesTest, ABadRowIsLeftOutAndTheOthersStand)
{
    const CampaignNodes nodes =
        Nodes({{.name = "A", .chapter = 1}, {.name = "Lost", .preCampaigns = {"X"}, .chapter = 1}, {.name = "Nowhere"}});
    EXPECT_EQ(nodes.All().size(), 3u);
    EXPECT_NE(nodes.Find("A_Hell"), nullptr);
    EXPECT_EQ(nodes.Find("Lost_Normal"), nullptr);
    log.clear();
}

TEST_F(NodesTest, FoodFollowsTodaysPlays)
{
    const Node node{.foodCost = {10, 20, 30}};
    for (const auto& [plays, cost] : {std::pair{-1, 10}, {0, 10}, {1, 20}, {2, 30}, {9, 30}})
        EXPECT_EQ(node.GetFoodCost(plays), cost);
    EXPECT_EQ(Node{}.GetFoodCost(3), 0);
}

// The practice game's own sheets fit together.
TEST_F(NodesTest, EveryNodeHasItsEnemiesAndItsLoot)
{
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    const SheetTable<Node> normal{"CampaignInfo", &DescribeNode<CampaignDifficultyNormal>},
        elite{"CampaignInfo", &DescribeNode<CampaignDifficultyElite>},
        hell{"CampaignInfo", &DescribeNode<CampaignDifficultyHell>};
    const CampaignNodes nodes(normal.Rows(), elite.Rows(), hell.Rows());
    const SheetTable<EncounterInfo> rows{"Encounters", &DescribeEncounter};
    EncounterTable encounters;
    encounters.Add(rows.Rows());
    const SheetTable<LootRow> loot{"LootInfo", &DescribeLoot, {.repeated = Repeated::Collect}};
    struct Item
    {
        std::string id;
    };
    const SheetTable<Item> items{"ItemDef", [](Columns<Item>& column) { column("Identifier", &Item::id).Key(); }};

    const auto isSpecial = [](const Node& node) { return node.difficulty == CampaignDifficultyUnknown; };
    EXPECT_GE(std::ranges::count_if(nodes.All(), std::not_fn(isSpecial)), 3 * 21);
    std::string maps;
    for (const auto& map : std::filesystem::directory_iterator(SourceFolder("data/resources/maps")))
        maps += ReadFile(map.path()).value_or("");
    for (const Node& node : nodes.All()) {
        if (isSpecial(node)) continue;
        SCOPED_TRACE(node.uniqueName);
        EXPECT_NE(maps.find("keyName: " + node.name + "\n"), maps.npos) << "it can't be reached without a place on the map";
        const auto enemies = encounters.Find(ToLower(node.name), node.difficulty);
        EXPECT_FALSE(enemies.empty());
        std::set<std::pair<int, int>> cells;
        for (const EncounterInfo& enemy : enemies) EXPECT_TRUE(cells.emplace(enemy.Row, enemy.Column).second);
        for (const std::string& table : {node.baseLootTable, node.firstConqueringLoot, node.fullStarLoot})
            EXPECT_FALSE(loot.FindAll(table).empty()) << table;
    }
    const std::function<void(std::string_view)> check = [&](std::string_view table) {
        for (const LootRow* row : loot.FindAll(table)) {
            if (!loot.FindAll(row->name).empty()) {
                check(row->name);
                continue;
            }
            const bool isThing = GlobalConfig::ParseContainEnum<GameThing>(row->name) != GameNone;
            EXPECT_TRUE(isThing || items.Find(row->name)) << row->name;
        }
    };
    for (const Node& node : nodes.All())
        for (const std::string& table : {node.baseLootTable, node.lootTable, node.firstConqueringLoot, node.fullStarLoot})
            check(table);
    SetSheetSource(nullptr);
    EXPECT_TRUE(log.empty()) << log.front().text;
}

} // namespace
} // namespace kelmor
