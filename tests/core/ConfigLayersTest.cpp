#include "core/ConfigLayers.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetFile.h"
#include "config/SheetSource.h"
#include "config/Spreadsheet.h"
#include "engine/Preferences.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

class ConfigLayersTest : public EngineTest, public SheetSource
{
protected:
    ConfigLayersTest()
    {
        SetResourceFolder(folder.path);
        ReplaceFile(folder.path + "/resources/builtin_config.txt", "Own=own\nWho=game\n");
        SetSheetSource(std::shared_ptr<SheetSource>(this, [](SheetSource*) {}));
        ConfigLayers::SetUpdateText([this] { return update ? std::make_shared<const std::string>(*update) : nullptr; });
    }
    ~ConfigLayersTest() override
    {
        ConfigLayers::SetUpdateText({});
        ConfigLayers::SetGiven({});
        SetSheetSource(nullptr);
        SessionBase::DropAll();
    }
    std::shared_ptr<const std::string> Read(std::string_view asset) override
    {
        if (!sheet || asset != Spreadsheet::Txt2Bin("GameConfig")) return nullptr;
        return std::make_shared<const std::string>(PackSheet("Category,Key,Value\n" + *sheet, "GameConfig"));
    }
    std::vector<std::string> Names() override { return {}; }

    // Answers what counts in the first frame, and then.
    std::string Start(const char* key)
    {
        SessionBase::DropAll();
        ConfigLayers::InitConfig();
        const std::string first = Configuration().Get(key);
        ConfigLayers::LoadUpdated();
        return first + ", " + Configuration().Get(key);
    }

    std::optional<std::string> update = "", sheet = ""; // none: can't be read
};

TEST_F(ConfigLayersTest, ALaterLayerWinsAndCountsFromTheNextStart)
{
    update = "Who=bundle\n";
    EXPECT_EQ(Start("Who"), "game, bundle");
    sheet = "a,Who,sheet\n";
    EXPECT_EQ(Start("Who"), "bundle, sheet");
    EXPECT_EQ(Start("Who"), "sheet, sheet");
    EXPECT_EQ(Start("Own"), "own, own");

    ConfigLayers::SetGiven("Own=given first\nWho=given\nOwn=given\n");
    EXPECT_EQ(Start("Own"), "given, given");
    EXPECT_EQ(Start("Who"), "sheet, sheet") << "the servers' word is above it";

    update = sheet = "";
    EXPECT_EQ(Start("Who"), "sheet, sheet");
    EXPECT_FALSE(Preferences::Has("Config")) << "nothing is delivered any more";
    EXPECT_EQ(Start("Who"), "given, given");
}

TEST_F(ConfigLayersTest, WhatCannotBeReadLeavesTheSavedSettings)
{
    update = "Who=bundle\n";
    sheet = "a,Own,sheet\n";
    Start("Who");
    const std::string saved = Preferences::GetText("Config");
    for (const auto& [newUpdate, newSheet] : std::vector<std::pair<std::optional<std::string>, std::optional<std::string>>>{
             {{}, "a,Own,other\n"}, {"Who=other\n", {}}, {"Who=a\nWho=b\n", "a,Own,other\n"}, {{}, {}}}) {
        update = newUpdate;
        sheet = newSheet;
        Start("Who");
        EXPECT_EQ(Preferences::GetText("Config"), saved);
    }
}

TEST_F(ConfigLayersTest, TheGamesOwnTextsCanBeReadAndChanged)
{
    ConfigLayers::SaveBuiltinConfig("Who", "developer");
    ConfigLayers::SaveBuiltinConfig("New", "new");
    SetResourceFolder(folder.path); // read anew
    EXPECT_EQ(ConfigLayers::GetConfig("builtin_config", ""), "Own=own\r\nWho=developer\r\nNew=new\r\n");
    EXPECT_EQ(Count(LogKind::Warning), 0);
    EXPECT_EQ(ConfigLayers::GetConfig("nowhere", "default"), "default");
    EXPECT_EQ(Count(LogKind::Warning), 1);
}

TEST_F(ConfigLayersTest, DamagedSavedSettingsAreReplaced)
{
    for (const char* damaged : {"?", "AAAA", "AQAAAP////8AAAAA", "AQAAAAMAAAAwYT0x"}) {
        Preferences::SetText("Config", damaged);
        update = "Who=bundle\n";
        EXPECT_EQ(Start("Who"), "game, bundle") << damaged;
        EXPECT_EQ(Start("Who"), "bundle, bundle") << damaged;
    }
}

} // namespace
} // namespace kelmor
