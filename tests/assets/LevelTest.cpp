#include "AssetTest.h"

#include "core/LevelMgr.h"

using namespace kelmor;

namespace
{

TEST_F(AssetTest, ALevelComesFromTheBundleThatTheSheetsName)
{
    Write("bundles/city/Town.template", "Town\n");
    Write("sheets/AssetScene.csv", "Category,AssetName,AssetBundle,PlaceholderAssetName,PlaceholderAssetBundle,AssetType\r\n"
                                   "all,scene_Town,city,,,GameObject\r\n"
                                   "all,scene_Ruin,city,,,GameObject\r\n");
    Pack();
    ASSERT_TRUE(Start());
    ResourceMgr::LoadInfo();

    LevelMgr& levels = LevelMgr::Instance();
    levels.LoadLevelAsync("Town");
    ASSERT_TRUE(Wait("the town", [&] { return levels.IsFinished(); }));
    ASSERT_TRUE(levels.Current());
    EXPECT_EQ(levels.Current()->Name(), "Town");
    EXPECT_FALSE(ResourceMgr::GetLoadedAssetBundle("city")); // the copy is all that stays
    levels.LoadLevelAsync("Ruin");
    ASSERT_TRUE(Wait("its end", [&] { return levels.IsFinished(); }));
    EXPECT_FALSE(levels.Current());
}

} // namespace
