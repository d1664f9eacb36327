#include "engine/Bundle.h"
#include "engine/Archive.h"
#include "engine/Resources.h"
#include "support/EngineTest.h"

#include <fstream>

using namespace kelmor;

namespace
{
class BundleTest : public EngineTest
{
protected:
    std::string Write(const std::map<std::string, std::string>& files) const
    {
        const std::string path = folder.path + "/test.ab";
        ReplaceFile(path, Pack(files));
        return path;
    }
    // All bytes that this process has read so far.
    static std::size_t BytesRead()
    {
        std::ifstream counts("/proc/self/io");
        std::string name;
        std::size_t bytes = 0;
        counts >> name >> bytes;
        return bytes;
    }
};

TEST_F(BundleTest, AssetsAreFoundByNameAndKind)
{
    const std::string path = Write({{"icons/sword.png", "picture"},
                                    {"icons/sword.wav", std::string(100'000, 'c')},
                                    {"GameConfig.csv", "a,b"},
                                    {"plain", ""},
                                    {"v1.2/notes", "no extension"}});
    const auto bundle = Bundle::Open(path);
    ASSERT_TRUE(bundle);
    EXPECT_EQ(bundle->Names(), (std::vector<std::string>{"GameConfig", "icons/sword", "icons/sword", "plain", "v1.2/notes"}));
    EXPECT_EQ(bundle->Load("icons/sword", "Texture2D")->bytes, "picture");
    EXPECT_EQ(bundle->Load("icons/sword", "AudioClip")->bytes, std::string(100'000, 'c'));
    EXPECT_EQ(bundle->Load("icons/sword")->kind, "Texture2D") << "of any kind: the first";
    EXPECT_EQ(bundle->Load("GameConfig", "TextAsset")->extension, ".csv");
    EXPECT_EQ(bundle->Load("plain")->bytes, "");
    EXPECT_FALSE(bundle->Load("GameConfig", "Texture2D"));
    EXPECT_FALSE(bundle->Load("../GameConfig"));
    EXPECT_EQ(bundle->LoadAll().size(), 5u);
}

TEST_F(BundleTest, AssetsOutliveTheirBundleAndTheBundleItsFile)
{
    const std::string path = Write({{"a.txt", "first"}, {"b.txt", "second"}});
    auto bundle = Bundle::Open(path);
    const AssetPtr first = bundle->Load("a");
    EXPECT_EQ(bundle->Load("a"), first);
    Write({{"c.txt", "another archive"}});
    EXPECT_EQ(bundle->Load("b")->bytes, "second");
    std::filesystem::remove(path);
    EXPECT_EQ(bundle->Load("b")->bytes, "second");
    bundle.reset();
    EXPECT_EQ(first->bytes, "first");
}

TEST_F(BundleTest, OpeningReadsTheIndexOnly)
{
    std::map<std::string, std::string> files;
    for (int i = 0; i < 2000; ++i) {
        std::string noise(3000, '\0');
        for (std::size_t k = 0; k < noise.size(); ++k) noise[k] = static_cast<char>((k * k * 31 + k * i + i) >> 3);
        files[fmt::format("asset{}.bytes", i)] = std::move(noise);
    }
    const std::string path = Write(files);
    const std::size_t size = std::filesystem::file_size(path), before = BytesRead();
    const auto bundle = Bundle::Open(path);
    const std::size_t read = BytesRead() - before;
    EXPECT_EQ(bundle->Names().size(), 2000u);
    EXPECT_LT(read, size / 10);
    EXPECT_EQ(bundle->Load("asset1234")->bytes, files["asset1234.bytes"]);
}

TEST_F(BundleTest, ABrokenArchiveIsRefusedOrReadAsFarAsItGoes)
{
    const std::string good = Pack({{"a.txt", std::string(5000, 'a')}, {"../../up.txt", "out"}});
    const auto open = [](std::string bytes) {
        return Bundle::FromBytes(std::make_shared<const std::string>(std::move(bytes)));
    };
    EXPECT_FALSE(open(""));
    EXPECT_FALSE(open("PK\3\4"));
    EXPECT_TRUE(open(Pack({}))) << "an empty one is whole";
    EXPECT_FALSE(open("<html>not found</html>"));
    EXPECT_FALSE(open(good.substr(0, good.size() / 2)));
    EXPECT_FALSE(Bundle::Open(folder.path + "/none.ab"));

    std::string liar = Pack({{"a.txt", std::string(5000, 'a')}});
    for (const std::size_t length : {std::size_t{22}, liar.find("PK\1\2") + 24}) liar.replace(length, 4, "\xF0\xFF\xFF\xFF");
    const auto bundle = open(liar);
    EXPECT_FALSE(bundle && bundle->Load("a")) << "it says that the file has four gigabytes";

    // Any wrong byte only makes an asset unreadable.
    for (std::size_t i = 0; i < good.size(); ++i) {
        std::string bad = good;
        bad[i] = static_cast<char>(~bad[i]);
        if (const auto bundle = open(bad)) bundle->LoadAll();
    }
}

TEST_F(BundleTest, ResourcesAreAFolderThatLooksLikeABundle)
{
    SetResourceFolder(folder.path);
    EXPECT_FALSE(LoadResource("builtin_config"));
    EXPECT_FALSE(LoadResource("builtin_config"));
    EXPECT_EQ(Count(LogKind::Warning), 1) << "a missing folder is told once";
    ReplaceFile(folder.path + "/resources/Game/hud.template", "hud");
    ReplaceFile(folder.path + "/secret.txt", "x");
    SetResourceFolder(folder.path);
    EXPECT_EQ(LoadResource("Game/hud", "GameObject")->bytes, "hud");
    EXPECT_FALSE(LoadResource("../secret"));
}
} // namespace
