#include "config/SheetTable.h"
#include "tests/config/ConfigTest.h"

namespace kelmor
{
namespace
{
using testing::ElementsAre;

enum class Money
{
    None,
    Gold,
    Gem
};

class SheetTableTest : public ConfigTest
{};

template <class Row, class Field>
std::vector<Field> All(const SheetTable<Row>& table, Field Row::* field)
{
    std::vector<Field> values;
    for (const Row& row : table) values.push_back(row.*field);
    return values;
}

struct Store
{
    std::string name, group;
    std::vector<int> refreshCost;
    Money money = Money::Gold;
    int slots = 8;
};

TEST_F(SheetTableTest, FindsRowsByKeyAndThePlayersOwnTestGroupFirst)
{
    const SheetTable<Store> stores{"StoreInfo", [](Columns<Store>& column) {
                                       column("Name", &Store::name).Key();
                                       column("ab group id", &Store::group).TestGroup();
                                       column("Refresh Cost", &Store::refreshCost, ';');
                                       column("Currency", &Store::money, Match::Contains);
                                       column("Slots", &Store::slots);
                                   }};
    UseSheets({{"StoreInfo", ",Name,ab group id,Refresh Cost,Currency,Slots\n"
                             "all,Items,,10;20;50,gem,\n"
                             "all,Items,B,1,gem,12x\n"
                             "all,OnlyB,B,2,,\n"
                             "all,Items,,30;40,,6\n"}});

    EXPECT_THAT(stores.Find("Items")->refreshCost, ElementsAre(30, 40)); // the later row replaced the earlier one
    EXPECT_EQ(stores.Find("Items")->money, Money::Gold);                 // empty: the record's own default
    EXPECT_EQ(stores.Find("OnlyB")->group, "B");                         // no other row has the plain name
    EXPECT_EQ(stores.Find("Nothing"), nullptr);
    EXPECT_EQ(stores.Get("Nothing").slots, 8);

    AbTestMgr::SetLocalPlayer("B", {});
    EXPECT_THAT(stores.Find("Items")->refreshCost, ElementsAre(1));
    EXPECT_EQ(stores.Find("Items")->slots, 8); // malformed: the default
    EXPECT_THAT(All(stores, &Store::group), ElementsAre("", "B", "B"));
}

struct Growth
{
    std::string tab;
    int star = 0;
    float factor = 1;
};

TEST_F(SheetTableTest, HasKeysOfSeveralColumnsAndRulesForRepeatedOnes)
{
    const auto describe = [](Columns<Growth>& column) {
        column.Category(&Growth::tab).Key();
        column("Star", &Growth::star).Key();
        column("Factor", &Growth::factor);
    };
    const SheetTable<Growth> last{"Growth", describe};
    const SheetTable<Growth> first{"Growth", describe, {.repeated = Repeated::First}};
    const SheetTable<Growth> refuse{"Growth", describe, {.repeated = Repeated::Refuse}};
    const SheetTable<Growth> collect{"Growth", describe, {.repeated = Repeated::Collect}};
    const SheetTable<Growth> orcs{"Growth", describe, {.tab = "orc"}};
    UseSheets({{"Growth", ",Star,Factor\norc,1,1.5\norc,2,2\nelf,1,3\norc,1,9\n"}});

    EXPECT_EQ(last.Find("orc", 1)->factor, 9);
    EXPECT_THAT(All(last, &Growth::factor), ElementsAre(9, 2, 3));
    EXPECT_EQ(first.Find("orc", 1)->factor, 1.5f);
    EXPECT_EQ(refuse.Find("orc", 1)->factor, 1.5f);
    EXPECT_EQ(collect.FindAll("orc", 1).size(), 2u);
    EXPECT_EQ(collect.FindAll("orc", 1)[1]->factor, 9);
    EXPECT_THAT(All(orcs, &Growth::factor), ElementsAre(9, 2));
    EXPECT_THROW(last.Find(1, "orc"), std::logic_error);
}

struct Reward
{
    Money thing = Money::None;
    int count = 0;
};
struct Tier
{
    int rank = 0;
    std::vector<Reward> rewards;
    std::vector<std::string> abilities;
    std::vector<int> stars;
    std::vector<Reward> costs, gifts;
};

TEST_F(SheetTableTest, ReadsNumberedColumns)
{
    const SheetTable<Tier> tiers{
        "Tiers",
        [](Columns<Tier>& column) {
            column("Rank", &Tier::rank).Key();
            column.Numbered(1, 3, &Tier::rewards, [](Columns<Reward>& part) {
                part("Reward{}", &Reward::thing).Needed();
                part("Reward Count{}", &Reward::count);
            });
            column.Numbered(1, ToGap, "Ability {}", &Tier::abilities);
            column.Numbered(1, 2, "{} Star", &Tier::stars);
            column.Numbered(1, ToGap, &Tier::costs, [](Columns<Reward>& part) { part("Reward Count{}", &Reward::count); });
            column.Numbered(1, ToGap, &Tier::gifts, [](Columns<Reward>& part) { part("Reward{}", &Reward::thing).Needed(); });
            if (column->rank > 50) column.LeaveOut();
        },
        {.from = 0}};
    UseSheets(
        {{"Tiers", ",Rank,Reward1,Reward Count1,Reward2,Reward Count2,Reward3,Reward Count3,Ability 1,Ability 2,1 Star,2 Star\n"
                   "t,1,Gold,5,,,Gem,7,Roar,Bite,,4\n"
                   "t,2,,,,,,,,Bite,1,2\n"
                   "t,51,Gold,1,,,,,,,,\n"
                   "t,-1,Gold,1,,,,,,,,\n"}});

    ASSERT_EQ(tiers.Rows().size(), 2u);
    const Tier& tier = *tiers.Find(1);
    ASSERT_EQ(tier.rewards.size(), 2u);
    EXPECT_EQ(tier.rewards[1].thing, Money::Gem);
    EXPECT_EQ(tier.rewards[1].count, 7);
    EXPECT_THAT(tier.abilities, ElementsAre("Roar", "Bite"));
    EXPECT_THAT(tier.stars, ElementsAre(0, 4));
    EXPECT_EQ(tier.costs.size(), 3u) << "ends with the headings, too";
    ASSERT_EQ(tier.gifts.size(), 2u) << "an empty part is left out and doesn't end the list";
    EXPECT_EQ(tier.gifts[1].thing, Money::Gem);
    EXPECT_THAT(tiers.Find(2)->abilities, ElementsAre());
}

struct Formation
{
    std::string name;
    std::vector<int> units;
};

TEST_F(SheetTableTest, ReadsGridsColoursAndColumnsNamedByOthers)
{
    const SheetTable<Formation> formations{"AttackFormation",
                                           [](Columns<Formation>& column) {
                                               column.Category(&Formation::name).Key();
                                               for (int x = -1; x <= 1; ++x)
                                                   column->units.push_back(column.Get<int>(std::to_string(x)));
                                           },
                                           {.repeated = Repeated::Collect}};
    struct Frame
    {
        int rank = 0;
        Color color = kWhite;
        std::map<std::string, float> bonus;
    };
    const SheetTable<Frame> frames{"ItemFrameRank",
                                   [](Columns<Frame>& column) {
                                       column("Rank", &Frame::rank).Key();
                                       column("Color", &Frame::color);
                                       for (const char* stat : {"Health", "Speed"})
                                           if (const auto value = column.Get<float>(stat)) column->bonus[stat] = value;
                                   },
                                   {.from = 0, .to = 7}};
    UseSheets({{"AttackFormation", ",-1,0,1\nwedge,,2,\nwedge,1,,1\nline,1,1,1\n"},
               {"ItemFrameRank", ",Rank,Color,Health,Speed\na,0,,,\na,1,#FF0000,2.5,\na,2,reddish,,1\na,3,Red,,\na,8,,,\n"}});

    const auto wedge = formations.FindAll("wedge");
    ASSERT_EQ(wedge.size(), 2u);
    EXPECT_THAT(wedge[1]->units, ElementsAre(1, 0, 1));
    EXPECT_EQ(frames.Rows().size(), 4u);
    EXPECT_EQ(frames.Get(1).color, (Color{1, 0, 0}));
    EXPECT_EQ(frames.Get(2).color, kWhite);
    EXPECT_EQ(frames.Get(3).color, (Color{1, 0, 0}));
    EXPECT_EQ(frames.Get(1).bonus.at("Health"), 2.5f);
    EXPECT_FALSE(frames.Get(2).bonus.contains("Health"));
}

TEST_F(SheetTableTest, GivesAFallbackRow)
{
    const SheetTable<Store> stores{"StoreInfo",
                                   [](Columns<Store>& column) {
                                       column("Name", &Store::name).Key();
                                       column("Slots", &Store::slots);
                                   },
                                   {.fallback = "Default"}};
    UseSheets({{"StoreInfo", ",Name,Slots\na,Default,3\na,Big,12\n"}});
    EXPECT_EQ(stores.Get("Big").slots, 12);
    EXPECT_EQ(stores.Get("Unknown").slots, 3);
    EXPECT_EQ(stores.Find("Unknown"), nullptr);
}

TEST_F(SheetTableTest, ChoosesTheVariantOfThePlayersTestGroup)
{
    UseSheets({{"Shop", ",A\n"},
               {"Shop~map~new", ",A\n"},
               {"Shop~map~old", ",A\n"},
               {"Shop~price~high", ",A\n"},
               {"Plain", ",A\n"},
               {"AbTestId", ",TestId\nMap,map~New\nMap,map~old\n"}});
    struct Case
    {
        const char* testId;
        const char* sheet;
    };
    for (const Case& c : {Case{"map~new", "Shop~map~new"}, Case{"MAP~OLD", "Shop~map~old"}, Case{"map~lost", "Shop"},
                          Case{"price~high", "Shop"}, // only the first one's group counts
                          Case{"map", "Shop"}, Case{"map~new~x", "Shop"}}) {
        AbTestMgr::SetLocalPlayer("", {"other~x", c.testId});
        EXPECT_EQ(AbTestMgr::GetActiveVariant("Shop"), c.sheet) << c.testId;
    }
    EXPECT_FALSE(AbTestMgr::HasVariants("Plain"));
    EXPECT_THAT(AbTestData::GetAbTestIds().at("map"), ElementsAre("map~new", "map~old"));
}

} // namespace
} // namespace kelmor
