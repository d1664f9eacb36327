#include "config/ConfigCache.h"
#include "config/KeyValueLoader.h"
#include "config/WaitSetting.h"
#include "tests/config/ConfigTest.h"

#include <filesystem>

namespace kelmor
{
namespace
{
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

class ConfigurationsTest : public ConfigTest
{};

TEST_F(ConfigurationsTest, ReadsValuesWithTheCallersDefault)
{
    Configurations store;
    ASSERT_TRUE(
        store.Load("empty=\r\nint= 12 \nbad=12x\ncomma=1,5\nfloat=2.5e1\nyes=TRUE\none=1\nhash=#\nred=#FF0000\nhalf=FF000080\n"
                   "short=#F00\nlost",
                   "builtin"));
    log.clear();
    EXPECT_EQ(store.Get("empty", "x"), "");
    EXPECT_EQ(store.Get("lost", "x"), "x");
    EXPECT_EQ(store.GetInt("empty", 3), 3);
    EXPECT_EQ(store.GetInt("int", 3), 12);
    EXPECT_EQ(store.GetInt("bad", 3), 3);
    EXPECT_EQ(store.GetFloat("comma", 3), 3);
    EXPECT_EQ(store.GetFloat("float", 3), 25);
    EXPECT_TRUE(store.GetBool("yes", false));
    EXPECT_FALSE(store.GetBool("one", false));
    EXPECT_EQ(store.GetColor("red"), (Color{1, 0, 0, 1}));
    EXPECT_EQ(store.GetColor("half"), (Color{1, 0, 0, 128 / 255.0f}));
    EXPECT_EQ(store.GetColor("short"), (Color{0, 0, 15 / 255.0f, 0}));
    EXPECT_THAT(TakeLog(), ElementsAre());
    EXPECT_EQ(store.GetColor("hash", {0, 1, 0}), (Color{0, 1, 0}));
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Failed to parse color \"#\" for key=\"hash\", exception: ")));
}

TEST_F(ConfigurationsTest, LaterLayersReplaceEarlierOnes)
{
    UseSheets({{"GameConfig", ",Key,Value,Dev Value\nx,speed,2,9\nx,kept,,\nx,new,1,\n"}});
    Configurations& store = Configuration();
    static const Setting<int> speed{"speed", 7};
    EXPECT_EQ(speed, 7);
    store.Load("speed=1\nkept=old\nbase=b", "builtin");
    EXPECT_EQ(speed, 1);
    EXPECT_FALSE(store.Load("base=lost\nspeed=5\nspeed=6", "saved")); // a repeated key: nothing of it counts
    EXPECT_EQ(store.Get("base"), "b");

    log.clear();
    EXPECT_TRUE(store.LoadGameConfig());
    EXPECT_THAT(TakeLog(), ElementsAre("Wrong game config, key:kept value:"));
    EXPECT_EQ(speed, 2);
    EXPECT_EQ(store.Get("kept"), "old");
    EXPECT_THAT(store.GetEntries({"builtin", "saved"}), ElementsAre(Pair("speed", "2"), Pair("new", "1")));
    EXPECT_TRUE(store.LoadDevGameConfig());
    EXPECT_EQ(speed, 9);

    SessionBase::DropAll(); // a soft restart
    EXPECT_EQ(speed, 7);
}

TEST_F(ConfigurationsTest, NobodyWaitsForEverForAWrongCell)
{
    static const WaitSetting pause{"pause", 0.1f, 5};
    for (const auto& [cell, seconds] :
         {std::pair{"2", 2.0f}, {"2147483647", 0.1f}, {"-1", 0.1f}, {"nan", 0.1f}, {"soon", 0.1f}, {"0", 0.0f}}) {
        Configuration().Load(std::string("pause=") + cell, "test");
        EXPECT_EQ(pause, seconds) << cell;
    }
    static const TimeoutSetting timeout{"pause", 10, 60}; // 0 would be for ever here
    EXPECT_EQ(timeout, 10);
}

TEST_F(ConfigurationsTest, PropertiesKeepEveryCharacterButTheLineBreak)
{
    EXPECT_THAT(PropertyFile::ReadString("a=1\r\nb=2=3\n\nc\n k = v \r\n=e\rf"),
                ElementsAre(Pair("a", "1"), Pair("b", "2=3"), Pair(" k ", " v "), Pair("", "e\rf")));
    EXPECT_EQ(PropertyFile::SaveString({{"x", "1"}, {"y", ""}}), "x=1\r\ny=\r\n");
    EXPECT_THAT(PropertyFile::ReadLines("a\r\n\n b\nc\r"), ElementsAre("a", " b", "c\r"));
}

TEST_F(ConfigurationsTest, PropertiesThatWouldNotReadBackAreLeftOut)
{
    const Properties properties{{"a", "1\r\nb=evil"}, {"c=d", "2"}, {"e\nf", "3"}, {"b", "good\r"}, {"b", "again"}};
    log.clear();
    EXPECT_THAT(PropertyFile::ReadString(PropertyFile::SaveString(properties)), ElementsAre(Pair("b", "good\r")));
    EXPECT_EQ(Count(LogKind::Warning), 4);

    const std::string path = folder.path + "/properties.txt";
    PropertyFile::Save(path, {{"ü", "ß"}});
    EXPECT_THAT(PropertyFile::Read(path), ElementsAre(Pair("ü", "ß")));
    std::filesystem::remove(path);
    EXPECT_THROW(PropertyFile::Read(path), std::runtime_error);
}

TEST_F(ConfigurationsTest, ScenesBringSettingsAlong)
{
    ConfigCache cache({{"a", "1", "own"}});
    int updates = 0;
    int* const count = &updates;
    cache.OnUpdated.Add([count] { ++*count; });
    EXPECT_THROW(ConfigCache({{"a", "1", ""}, {"a", "2", ""}}), std::invalid_argument);

    const auto add = [] {
        Object& object = Object::MakeInactive("settings");
        object.Add<ConfigData>().configs = {"a=5", "b=6=7"};
        const Ref<Object> ref = object;
        object.SetActive(true);
        return ref;
    };
    log.clear();
    EXPECT_FALSE(add());
    EXPECT_THAT(TakeLog(), ElementsAre("GameCore not found when trying to apply ConfigData!"));
    ConfigCache::s_current = &cache;
    EXPECT_FALSE(add());
    ConfigCache::s_current = nullptr;
    EXPECT_EQ(cache.GetInt("a", 0), 5);
    EXPECT_EQ(cache.Get("b"), "6=7");
    EXPECT_EQ(updates, 1);
}

TEST_F(ConfigurationsTest, KeyValueSheetsComplainLoudly)
{
    UseSheets({{"Tv", ",Key,Value\nx,Intro,12x\nx,Intro,5\nx,,1\nx,Empty,\nx,Delay,1.5\nx,On,True\n"}});
    KeyValueLoader tv;
    log.clear();
    tv.LoadData("Tv");
    EXPECT_EQ(tv.GetInt("Intro", 3), 3);
    EXPECT_EQ(tv.GetInt("Lost", 3), 3);
    EXPECT_EQ(tv.GetValue("Empty"), "");
    EXPECT_THAT(TakeLog(), ElementsAre("KeyValueLoader (Tv) Contains duplicate key: Intro ==> 5",
                                       "KeyValueLoader (Tv) Intro : 12x is not an int", "KeyValueLoader (Tv) Lost is not found",
                                       "KeyValueLoader (Tv) Empty : value is empty"));
    EXPECT_EQ(tv.GetFloat("Delay", 0), 1.5f);
    EXPECT_TRUE(tv.GetBool("On", false));
}

} // namespace
} // namespace kelmor
