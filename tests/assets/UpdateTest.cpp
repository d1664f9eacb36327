#include "AssetTest.h"

#include "assets/HotUpdates.h"
#include "engine/Archive.h"
#include "engine/DiskCache.h"
#include "ui/StartScreens.h"

using namespace kelmor;
using namespace testing;

namespace
{

using UpdateTest = AssetTest;

std::string TextOf(std::string_view bundle, std::string_view name)
{
    const AssetPtr asset = ResourceMgr::Load(bundle, name);
    return asset ? asset->bytes : "none";
}

TEST_F(UpdateTest, FetchesWhatHasChangedAndNothingElse)
{
    Write("bundles/icons/sword.txt", "sword");
    Write("bundles/maps/west.txt", "west");
    Pack();
    ASSERT_TRUE(Start());
    EXPECT_EQ(Asked().size(), 20u) << "the manifest, 18 bundles that a start needs, and the texts";
    EXPECT_EQ(TextOf("icons", "sword"), "sword");
    EXPECT_EQ(ResourceMgr::Instance().Progress(), 1);

    ASSERT_TRUE(Start());
    EXPECT_THAT(Asked(), IsEmpty());

    Write("bundles/icons/sword.txt", "long sword");
    Pack();
    ASSERT_TRUE(Start());
    EXPECT_THAT(Asked(), ElementsAre("manifest.ab", "icons.ab"));
    EXPECT_EQ(ResourceMgr::Instance().Downloads().total, 1);
    EXPECT_EQ(TextOf("icons", "sword"), "long sword");
    EXPECT_EQ(TextOf("maps", "west"), "west") << "from the cache, though its folder is another one now";
    EXPECT_EQ(Count(LogKind::Error), 0);
}

TEST_F(UpdateTest, AsksThePlayerWhileTheServerIsAway)
{
    Write("bundles/icons/sword.txt", "sword");
    Pack();
    server.Next({.on = "/", .times = -1, .status = 503});
    Begin();
    const auto isAsked = [&] { return voice.Find("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG") != nullptr; };
    ASSERT_TRUE(Wait("the question", isAsked, 20));
    ASSERT_TRUE(voice.Press("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG"));
    ASSERT_TRUE(Wait("the question again", isAsked, 20));

    server.Calm();
    ASSERT_TRUE(voice.Press("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG"));
    ASSERT_TRUE(Wait("the update ends", [&] { return result.has_value(); }, 20));
    EXPECT_TRUE(*result);
    EXPECT_EQ(TextOf("icons", "sword"), "sword");
}

TEST_F(UpdateTest, ASpoiltDownloadIsTriedAgainAndNeverKept)
{
    std::string noise;
    for (unsigned i = 0; i < 50'000; ++i) noise += static_cast<char>((i * i * 31) >> 7);
    ASSERT_TRUE(Start());
    const std::pair<const char*, practice::Fault> faults[] = {
        {"cut", {.cut = 5000}}, {"wrong", {.garble = true}}, {"stalled", {.lose = true}}, {"refused", {.status = 500}}};
    for (auto [what, fault] : faults) {
        SCOPED_TRACE(what);
        Write("bundles/maps/west.txt", what + noise);
        Pack();
        fault.on = "/maps.ab";
        server.Next(fault);
        Asked();
        ASSERT_TRUE(Start());
        EXPECT_THAT(Asked(), ElementsAre("manifest.ab", "maps.ab", "maps.ab"));
        EXPECT_EQ(TextOf("maps", "west"), what + noise);
    }
    // Only the needed files are stored: 18 bundles, the texts and the manifest.
    int kept = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(DiskCache::Folder())) {
        kept += file.is_regular_file();
        EXPECT_THAT(file.path().filename(), MatchesRegex("[0-9a-f]+(\\.[0-9]+)?")) << "no server's words";
    }
    EXPECT_EQ(kept, 20);
}

TEST_F(UpdateTest, UsesTheServerThatAnswersAndWhatIsWantedMostComesFirst)
{
    Write("bundles/icons/sword.txt", std::string(3000, 's'));
    Pack();
    const std::string address = Configuration().Get("AssetServer");
    Configuration().Load("AssetServer= http://127.0.0.1:1/ ;" + address + ",\nAssetVersionServer=", "test");
    EXPECT_THAT(GetAssetAddresses().assets, ElementsAre("http://127.0.0.1:1/android/", address + "android/"));

    server.Next({.on = "/chaos.ab", .delay = 1});
    Begin();
    ASSERT_TRUE(Wait("the first bundle", [] { return ResourceMgr::Instance().Downloads().total > 0; }));
    EXPECT_EQ(ResourceMgr::GetAssetBundleStatus("sounds_9"), ResourceMgr::AssetStatus::Updating);
    EXPECT_FALSE(LoadBundle("sounds_9")) << "not before it has come";
    EXPECT_TRUE(ResourceMgr::Prioritize("sounds_9"));
    EXPECT_FALSE(ResourceMgr::Prioritize("sounds_9")) << "it is the next one already";
    EXPECT_FALSE(ResourceMgr::Prioritize("chaos")) << "under way";

    float progress = 0;
    ASSERT_TRUE(Wait("the update ends", [&] {
        const float now = ResourceMgr::Instance().Progress();
        if (ResourceMgr::Instance().IsUpdating()) EXPECT_GE(now, std::exchange(progress, now));
        return result.has_value();
    }));
    const auto asked = Asked();
    ASSERT_GT(asked.size(), 3u);
    EXPECT_EQ(asked[2], "sounds_9.ab");
    EXPECT_EQ(SelectedAssetServer(), address);
    const std::string design = ReadFile(folder.path + "/packed/bundles/design.ab").value();
    EXPECT_EQ(ResourceMgr::Instance().GetEssentialAssetsVersion(), std::to_string(Checksum(design)));
}

TEST_F(UpdateTest, WithoutAUsableManifestTheLastOneGoesOn)
{
    const practice::Fault nonsense{.on = "manifest_crc.txt", .times = -1, .answer = "<html>"};
    server.Next(nonsense);
    const auto& view = Object::Make("view").Add<ScreenUpdating>();
    Begin();
    // There is no previous manifest, and the game contains no bundles.
    ASSERT_TRUE(Wait("the error", [&] { return voice.Find("AUTO_UPDATE_ERROR_DLG_MSG") != nullptr; }, 20));
    EXPECT_EQ(ResourceMgr::Instance().CurrentState(), ResourceMgr::State::Error);
    Frame();
    EXPECT_THAT(view.labelMessage->GetText(), HasSubstr("UPDATE_ERROR")) << "though its progress stands still";
    ASSERT_TRUE(voice.Press("AUTO_UPDATE_ERROR_DLG_MSG"));
    ASSERT_TRUE(Wait("the end", [&] { return result.has_value(); }));
    EXPECT_FALSE(*result);

    server.Calm();
    Write("bundles/icons/sword.txt", "sword");
    Pack();
    ASSERT_TRUE(Start());
    server.Next(nonsense);
    Asked();
    ASSERT_TRUE(Start());
    EXPECT_THAT(Asked(), IsEmpty());
    EXPECT_EQ(TextOf("icons", "sword"), "sword");

    // A name that leads astray spoils a manifest as a whole.
    server.Calm();
    Write("bundles/a..b/secret.txt", "secret");
    Write("bundles/icons/sword.txt", "long sword");
    Pack();
    ASSERT_TRUE(Start());
    EXPECT_THAT(Asked(), ElementsAre("manifest.ab"));
    EXPECT_EQ(TextOf("icons", "sword"), "sword");
}

TEST_F(UpdateTest, NeverFallsBackFromHttpsToHttp)
{
    std::string address = Configuration().Get("AssetServer");
    address.insert(4, "s");
    Configuration().Load("AssetServer=" + address + "\nAssetVersionServer=" + address, "test");
    Begin();
    ASSERT_TRUE(Wait("the question", [&] { return voice.Find("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG") != nullptr; }, 20));
    EXPECT_THAT(Asked(), IsEmpty());
}

TEST_F(UpdateTest, AdditionalBundlesComeWhileTheGameRuns)
{
    Write("bundles/add_char_wolf/wolf.txt", "wolf");
    Write("sheets/Bundle.csv", "Category,BundleName,AutoLoad\r\nall,add_char_wolf,true\r\n");
    Pack();
    ASSERT_TRUE(Start());
    ResourceMgr::LoadInfo();
    Asked();

    // The bundle is requested during the update. The update's own request replaces the other one, which ends with an error.
    server.Next({.on = "/add_char_wolf.ab", .delay = 2});
    std::optional<bool> loaded;
    Make().Load("add_char_wolf", loaded);
    Frame();
    EXPECT_TRUE(ResourceMgr::IsLoadingAssetBundle("add_char_wolf"));
    ASSERT_TRUE(ResourceMgr::Instance().BeginAddUpdate());
    EXPECT_TRUE(ResourceMgr::Instance().IsAddUpdating());
    ASSERT_TRUE(Wait("the other bundles", [] { return ResourceMgr::Instance().IsAddUpdateDone(); }, 20));
    EXPECT_EQ(loaded, false);
    EXPECT_THAT(ResourceMgr::Instance().Error(), HasSubstr("Error: \"cancelled\""));
    EXPECT_EQ(TextOf("add_char_wolf", "wolf"), "wolf") << "the sheet says that it is loaded as soon as it is there";
}

TEST_F(UpdateTest, AHotUpdateStaysInForceUntilTheManifestHasIt)
{
    Write("bundles/icons/sword.txt", "sword");
    Pack();
    ASSERT_TRUE(Start());
    Asked();

    const std::string hot = kelmor::Pack({{"sword.txt", "hot sword"}});
    ReplaceFile(folder.path + "/packed/android/777/icons.ab", hot);
    const std::string lines = fmt::format("icons,{},{},9\r\n", Checksum(hot), hot.size());
    EXPECT_TRUE(ResourceMgr::CanUpdateTo("777", lines));
    SetHotUpdates("777", lines);
    for (const char* moment : {"when it comes", "at the next start"}) {
        ASSERT_TRUE(Start()) << moment;
        EXPECT_EQ(TextOf("icons", "sword"), "hot sword") << moment;
        EXPECT_FALSE(ResourceMgr::CanUpdateTo("777", lines)) << moment << ": told again, it asks for no restart";
    }
    EXPECT_THAT(Asked(), ElementsAre("icons.ab"));

    // Nor does what no restart can bring.
    const std::string unversioned = fmt::format("icons,{},{},0\r\n", Checksum(hot), hot.size());
    EXPECT_TRUE(ResourceMgr::CanUpdateTo("777", unversioned));
    SetHotUpdates("777", unversioned);
    ASSERT_TRUE(Start());
    EXPECT_FALSE(ResourceMgr::CanUpdateTo("777", unversioned));
    for (const auto& [folder, unreadable] : {std::pair{"777", "nonsense"}, {"..", "icons,1,2,3"}, {"777", "../icons,1,2,3"}})
        EXPECT_FALSE(ResourceMgr::CanUpdateTo(folder, unreadable)) << folder << " " << unreadable;
}

TEST_F(UpdateTest, ANewerManifestEndsAHotUpdate)
{
    Write("bundles/icons/sword.txt", "sword");
    Pack();
    const std::string hot = kelmor::Pack({{"sword.txt", "hot sword"}});
    ReplaceFile(folder.path + "/packed/android/777/icons.ab", hot);
    SetHotUpdates("777", fmt::format("icons,{},{},2\r\n", Checksum(hot), hot.size()));
    ASSERT_TRUE(Start());
    for (const char* sword : {"long sword", "new sword"}) {
        Write("bundles/icons/sword.txt", sword);
        Pack();
    }
    ASSERT_TRUE(Start());
    EXPECT_EQ(TextOf("icons", "sword"), "new sword");
}

TEST_F(UpdateTest, TheGameStartsWhenARetriedHotUpdateSucceeds)
{
    Write("bundles/icons/sword.txt", "sword");
    Pack();
    ASSERT_TRUE(Start());
    const std::string hot = kelmor::Pack({{"sword.txt", "hot sword"}});
    ReplaceFile(folder.path + "/packed/android/777/icons.ab", hot);
    SetHotUpdates("777", fmt::format("icons,{},{},9\r\n", Checksum(hot), hot.size()));
    server.Next({.on = "/icons.ab", .times = -1, .status = 503});
    Begin();
    ASSERT_TRUE(Wait("the question", [&] { return voice.Find("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG") != nullptr; }, 20));
    server.Calm();
    ASSERT_TRUE(voice.Press("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG"));
    ASSERT_TRUE(Wait("the update ends", [&] { return result.has_value(); }, 20));
    EXPECT_TRUE(*result);
    EXPECT_EQ(TextOf("icons", "sword"), "hot sword");
}

TEST_F(UpdateTest, ADamagedChecksumIsAskedForAnew)
{
    Write("bundles/icons/sword.txt", "sword");
    Pack();
    server.Next({.on = "manifest_crc.txt", .answer = "123456"}); // a number, but no folder
    Begin();
    ASSERT_TRUE(Wait("the question", [&] { return voice.Press("AUTO_UPDATE_PROMPT_RETRY_DLG_MSG"); }, 20));
    ASSERT_TRUE(Wait("the update ends", [&] { return result.has_value(); }, 20));
    EXPECT_TRUE(*result);
    EXPECT_EQ(TextOf("icons", "sword"), "sword");
}

TEST_F(UpdateTest, AHotUpdateIsDroppedWhenItLeadsAstrayOrFailsTooOften)
{
    ASSERT_TRUE(Start());
    for (const auto& [folder, lines] : {std::pair{"777", "../../secret,1,2,3"}, {"..", "icons,1,2,3"}, {"777", "nonsense"}}) {
        SetHotUpdates(folder, lines);
        ASSERT_TRUE(Start());
        EXPECT_FALSE(Preferences::Has("HotUpdates")) << folder << " " << lines;
    }
    SetHotUpdates("777", "extra,1,2,3");
    Preferences::SetInt("HotUpdatesRetry", 3);
    ASSERT_TRUE(Start());
    EXPECT_FALSE(Preferences::Has("HotUpdates"));
}

TEST_F(UpdateTest, TheGamesOwnBundlesAreUsedAsLongAsTheyAreCurrent)
{
    Write("bundles/icons/sword.txt", "sword");
    Pack();
    // The game now contains the server's files.
    const std::string packed = folder.path + "/packed/android/";
    const std::string crc = ReadFile(packed + "manifest_crc.txt").value();
    std::filesystem::copy(packed + crc, data + "/streaming", std::filesystem::copy_options::recursive);
    Write("streaming/manifest_crc.txt", crc);
    Write("resources/buildin_manifest.txt", Bundle::Open(packed + crc + "/manifest.ab")->Load("android_manifest")->bytes);
    SetResourceFolder(data);

    ASSERT_TRUE(Start());
    EXPECT_THAT(Asked(), IsEmpty());
    EXPECT_TRUE(ResourceMgr::Instance().IsBuiltinResUpToDate());

    Write("bundles/icons/sword.txt", "long sword");
    Pack();
    ASSERT_TRUE(Start());
    EXPECT_THAT(Asked(), ElementsAre("manifest.ab", "icons.ab"));
    EXPECT_TRUE(ResourceMgr::IsBuildin("maps"));
    EXPECT_FALSE(ResourceMgr::IsBuildin("icons"));

    // A start without the server's manifest still knows both versions and sends them to the server.
    const std::string version = ResourceMgr::Instance().GetEssentialAssetsVersion();
    EXPECT_NE(version, "0");
    server.Next({.on = "manifest_crc.txt", .times = -1, .answer = "<html>"});
    ASSERT_TRUE(Start());
    EXPECT_EQ(ResourceMgr::Instance().GetEssentialAssetsVersion(), version);
    EXPECT_EQ(TextOf("icons", "sword"), "long sword");
    server.Calm();

    // Without a server, only the game's own bundles exist.
    Configuration().Load("UseBuiltinResources=true", "test");
    ASSERT_TRUE(Start());
    EXPECT_EQ(TextOf("icons", "sword"), "sword");
}

TEST_F(UpdateTest, PackingNamesWhatTheGameWouldNeverFind)
{
    Write("sheets/sounds/SoundInfo.csv", "Tab,Name,Volume\nui,tap,70\n");
    Write("sheets/AbilityFXPacks.csv", "Tab,Name,Cast FX\nall,Good,fx_fire\nall,Bad,fx_fier\n");
    Write("bundles/fxs/fx_fire.template", "fx_fire\n");
    Write("sounds/tap.wav", "recorded");
    Write("sounds/tap.aup3", "an editor's project");
    Write("sounds/tpa.ogg", "recorded");
    Write("generated/tap.ogg", "generated");
    Write("bundles/char_hc101/RIG_HC101_Harl.template", "RIG_HC101_Harl\n");
    Write("bundles/char_hc101/RIG_HC201_Ylva.template", "RIG_HC201_Ylva\n");
    Write("resources/pictures/icon_tap.png", "");
    Write("resources/pictures/Icon_Tap.png", "");
    log.clear();
    PackAssets(data, folder.path + "/packed", data + "/generated");
    std::vector<std::string> told;
    for (const LogEntry& entry : log) told.push_back(entry.text);
    EXPECT_THAT(told,
                UnorderedElementsAre(HasSubstr("AbilityFXPacks.csv:3: there is no effect 'fx_fier'"),
                                     HasSubstr("tpa.ogg isn't played"), HasSubstr("tap.aup3 isn't played"),
                                     HasSubstr("RIG_HC201_Ylva.template isn't found: it belongs in the folder add_char_hc201"),
                                     HasSubstr("Icon_Tap.png isn't shown")));
    const auto sounds = Bundle::Open(folder.path + "/packed/bundles/sounds_5.ab");
    ASSERT_TRUE(sounds);
    EXPECT_EQ(sounds->Load("tap", "AudioClip")->bytes, "recorded") << "instead of the generated one";
}

} // namespace
