#include "AssetTest.h"

#include "assets/AssetLoader.h"
#include "assets/AssetPlaceholder.h"
#include "core/Restart.h"

using namespace kelmor;
using namespace testing;

namespace
{

class BundleLoadingTest : public AssetTest
{
protected:
    // The game has begun, and the texts aren't loaded.
    void SetUp() override
    {
        Write("texts/English/game.txt", "GAME = Kelmor");
        Write("bundles/icons/sword.txt", "sword");
        Write("bundles/icons/unknown.txt", "?");
        Write("sheets/AssetIcon.csv", "Category,AssetName,AssetBundle,PlaceholderAssetName,PlaceholderAssetBundle,AssetType\r\n"
                                      "all,crown,locals,unknown,icons,\r\n"
                                      "all,left,locals,right,locals,\r\n"
                                      "all,right,locals,left,locals,\r\n"
                                      "all,half,locals,unknown,,\r\n"
                                      "all,badge,icons,,,Texture\r\n");
        Write("sheets/Asset.csv", "Category,AssetName,AssetBundle,PlaceholderAssetName,PlaceholderAssetBundle,AssetType\r\n"
                                  "all,badge,maps,,,Texture2D\r\n");
        Pack();
        ASSERT_TRUE(Start());
        ResourceMgr::LoadInfo();
        Asked();
    }
};

TEST_F(BundleLoadingTest, ABundleStaysAsLongAsSomebodyHoldsIt)
{
    std::optional<bool> first, second;
    Make().Load("locals", first);
    Make().Load("locals", second);
    ASSERT_TRUE(Wait("both", [&] { return first && second; }));
    EXPECT_TRUE(*first && *second);
    const AssetPtr texts = ResourceMgr::Load("locals", "English/game");
    ResourceMgr::UnloadAssetBundle("locals", "test");
    EXPECT_TRUE(ResourceMgr::GetLoadedAssetBundle("locals"));
    ResourceMgr::UnloadAssetBundle("locals", "test");
    EXPECT_FALSE(ResourceMgr::GetLoadedAssetBundle("locals"));
    EXPECT_EQ(texts->bytes, "GAME = Kelmor");

    const int warnings = Count(LogKind::Warning);
    ResourceMgr::UnloadAssetBundle("locals", "test");
    EXPECT_EQ(Count(LogKind::Warning), warnings + 1);
    EXPECT_FALSE(LoadBundle("nothing"));
    SetRestarting(true); // all would go at once
    EXPECT_FALSE(LoadBundle("locals"));
    SetRestarting(false);
    EXPECT_TRUE(LoadBundle("locals"));
}

TEST_F(BundleLoadingTest, WhoEndsWhileLoadingHindersNobody)
{
    std::optional<bool> never, waiting;
    Somebody& impatient = Make();
    impatient.Load("locals", never);
    Make().Load("locals", waiting);
    EXPECT_TRUE(ResourceMgr::IsLoadingAssetBundle("locals"));
    impatient.GetObject().DestroyNow();
    ASSERT_TRUE(Wait("the other one", [&] { return waiting.has_value(); }));
    EXPECT_TRUE(*waiting);
    EXPECT_FALSE(never);
    EXPECT_FALSE(ResourceMgr::IsLoadingAssetBundle("locals"));

    // The same for the loader that has a process of its own.
    ResourceMgr::UnloadAssetBundle("locals", "test");
    const auto loader = AssetLoader::BeginLoad("locals", "English/game", "TextAsset", [](const AssetPtr&) { FAIL(); });
    Frame();
    loader->DestroyNow();
    AssetPtr texts;
    AssetLoader::BeginLoad("locals", "English/game", "TextAsset", [&](const AssetPtr& asset) { texts = asset; });
    ASSERT_TRUE(Wait("the texts", [&] { return texts != nullptr; }));
    EXPECT_FALSE(ResourceMgr::GetLoadedAssetBundle("locals")) << "it doesn't keep the bundle";
}

TEST_F(BundleLoadingTest, APlaceholderStandsInForAMissingBundle)
{
    struct Case
    {
        const char *name, *bytes;
        bool isPlaceholder;
    };
    for (const auto& [name, bytes, isPlaceholder] :
         {Case{"crown", "?", true}, {"half", "none", false}, {"stranger", "none", false}, {"left", "none", true}}) {
        bool flag = false;
        const AssetPtr asset = ResourceMgr::Load("locals", name, kAnyKind, true, &flag);
        EXPECT_EQ(asset ? asset->bytes : "none", bytes) << name;
        EXPECT_EQ(flag, isPlaceholder) << name;
    }
    ASSERT_TRUE(LoadBundle("locals"));
    EXPECT_FALSE(ResourceMgr::Load("locals", "crown")) << "what a loaded bundle lacks has no placeholder";
}

TEST_F(BundleLoadingTest, TheSheetsTellWhereAnAssetIs)
{
    EXPECT_EQ(ResourceMgr::GetAssetInfo("badge", "Texture2D")->bundle, "maps") << "the later sheet wins";
    EXPECT_TRUE(ResourceMgr::GetAssetInfo("icons", "badge", "Texture2D"));
    EXPECT_FALSE(ResourceMgr::GetAssetInfo("badge", kAnyKind));
    EXPECT_FALSE(ResourceMgr::IsAutoLoad("icons"));
}

struct Picture : AssetPlaceholder
{
    PLAIN_COMPONENT(Picture)
    void OnAssetReady() override
    {
        ++ready;
        throw std::runtime_error("the picture is damaged");
    }
    static inline int ready = 0;
};

TEST_F(BundleLoadingTest, APlaceholderGoesWhenItsBundleHasCome)
{
    Picture::ready = 0;
    Object& object = Object::Make("picture");
    auto& picture = object.Add<Picture>();
    picture.bundleName = "maps";
    ResourceMgr::OnProgressChanged("icons");
    ResourceMgr::OnProgressChanged("");
    EXPECT_EQ(Picture::ready, 0);
    ResourceMgr::OnProgressChanged("maps");
    ResourceMgr::OnProgressChanged("maps");
    EXPECT_EQ(Picture::ready, 1);
    Frame();
    EXPECT_FALSE(object.Get<Picture>());
}

TEST(AssetManifestTest, ALineIsABundleAndOneBadLineSpoilsThemAll)
{
    const auto read = [](std::string_view text) {
        const auto entries = AssetManifestEntry::LoadString(text);
        return entries ? AssetManifestEntry::SaveString(*entries) : "malformed";
    };
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"a,1,2,3\n\r\n b, 4 ,5,6,more", "a,1,2,3\r\n b,4,5,6\r\n"},
        {"char/wolf,4294967295,9,1", "char/wolf,4294967295,9,1\r\n"},
        {"a,1,2,3\nb,1,2", "malformed"},
        {"a,x,2,3", "malformed"},
        {"a,4294967296,2,3", "malformed"},
        {"../a,1,2,3", "malformed"},
        {"a/../b,1,2,3", "malformed"},
        {"a\\b,1,2,3", "malformed"},
        {"a?b,1,2,3", "malformed"},
        {"a#b,1,2,3", "malformed"},
        {"/a,1,2,3", "malformed"},
    };
    for (const auto& [text, result] : cases) EXPECT_EQ(read(text), result) << text;
}

} // namespace
