#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

TEST_F(OnlinePlayerTest, TheServersDataMakeThePlayer)
{
    server.With("ansa", [](practice::Player& player) {
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.foodProductTime = static_cast<int>(KUtility::NowTimestamp()) - 130;
        data.resources[ResFoodCurrency] = 10;
        data.level = 4;
        data.exp = 620;
    });
    LogIn();
    EXPECT_EQ(Me().Name(), "Ansa");
    EXPECT_EQ(Me().GetResource(ResFoodCurrency), 20); // 10, and two minutes' 5
    EXPECT_EQ(Me().defInfo.heros.size(), 0u);

    const UIPlayerInfo info = PlayerSnapshot::Instance().PlayerInfo();
    EXPECT_EQ(info.level, 4);
    EXPECT_EQ(info.expCurrent, 20);
    EXPECT_EQ(info.expTotal, 400);
    EXPECT_EQ(info.allianceName, "No alliance");
}

TEST_F(OnlinePlayerTest, NewsOfGemsChangeOnlyGems)
{
    LogIn();
    const int gold = Me().GetResource(ResGoldCurrency), time = Me().foodProductTime, exp = Me().Exp(), level = Me().Level();
    server.With("ansa", [](practice::Player& player) {
        player.Send<MSG_GAME_DATA_UPDATE_NTY>({.data = GameDataSync{.gemCurrency = 7}});
    });
    FetchPushes();
    EXPECT_EQ(Me().GemCurrency(), 7);
    EXPECT_EQ(Me().GetResource(ResGoldCurrency), gold);
    EXPECT_EQ(Me().foodProductTime, time);
    EXPECT_EQ(Me().Exp(), exp);
    EXPECT_EQ(Me().Level(), level);
}

TEST_F(OnlinePlayerTest, TheServerGivesAndTakes)
{
    LogIn();
    const int gold = Me().GetResource(ResGoldCurrency), gems = Me().GemCurrency(), potions = Me().ItemCount("Potion");
    server.With("ansa", [&](practice::Player& player) {
        player.Give({{.thing = GameGoldCurrency, .count = 70},
                     {.thing = GameItem, .count = 2, .key = "Sword"},
                     {.thing = GameItem, .count = 1, .key = "Potion"}});
        EXPECT_FALSE(
            player.Take({{.thing = GameItem, .count = 1, .key = "Potion"}, {.thing = GameGemCurrency, .count = gems + 1}}));
        EXPECT_TRUE(player.Take({{.thing = GameItem, .count = 1, .key = "Sword"}, {.thing = GameGemCurrency, .count = gems}}));
        EXPECT_THROW(player.Give({{.thing = GameHero, .count = 1}}), std::logic_error);
    });
    FetchPushes();
    EXPECT_EQ(Me().GemCurrency(), 0);
    EXPECT_EQ(Me().GetResource(ResGoldCurrency), gold + 70);
    EXPECT_EQ(Me().ItemCount("Sword"), 1);
    EXPECT_EQ(Me().ItemCount("Potion"), potions + 1);
}

TEST_F(OnlinePlayerTest, TheFirstNewNameIsFreeTheNextCostsWhatTheSheetSays)
{
    const Setting<int> cost{"ChangePlayerNameCost", 0};
    server.With("ansa", [](practice::Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().gemCurrency = 150; });
    LogIn();
    ASSERT_TRUE(Configuration().LoadGameConfig());
    ASSERT_GT(cost, 75);
    for (const auto& [name, gems] : {std::pair{"Berit", 150}, {"Calle", 150 - cost}, {"Dora", 150 - cost}}) {
        const std::size_t told = voice.toasts.size();
        PlayerMgr::Instance().UpdatePlayerName(name);
        ASSERT_TRUE(Wait("the answer", [&] { return voice.toasts.size() > told; }));
        EXPECT_EQ(Me().GemCurrency(), gems) << name;
    }
    EXPECT_EQ(Me().Name(), "Calle");
}

TEST_F(OnlinePlayerTest, ANameNeedsVisibleLettersAndNoControlsAndIsOnesOwn)
{
    server.With("berit", [](practice::Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().name = "Berit"; });
    LogIn();
    for (const auto& [name, error] : {std::pair{"    ", "ERROR/PLAYER_NAME_VALUE_INVAILD"},
                                      {"\u3000\u3000\u3000\u3000", "ERROR/PLAYER_NAME_VALUE_INVAILD"},
                                      {"a\u3164\u200D\u3164\u200D", "ERROR/PLAYER_NAME_VALUE_INVAILD"},
                                      {"Be\nrit", "ERROR/PLAYER_NAME_VALUE_INVAILD"},
                                      {"Berit", "ERROR/PLAYER_NAME_EXIST"}}) {
        const std::size_t told = voice.toasts.size();
        PlayerMgr::Instance().UpdatePlayerName(name);
        ASSERT_TRUE(Wait("the answer", [&] { return voice.toasts.size() > told; }));
        EXPECT_EQ(voice.toasts.back(), error);
    }
    EXPECT_EQ(Me().Name(), "Ansa");
}

TEST_F(OnlinePlayerTest, OthersDontSeeHiddenStats)
{
    std::string berit;
    for (const char* isHidden : {"False", "True"}) {
        server.With("berit", [&](practice::Player& player) {
            berit = player.Id();
            player.Change<MSG_PLAYER_DATA_RSP>().settings =
                UserSettings{.settings = {{.key = "HideHeroStatsFromPublic", .value = isHidden}}};
        });
        LogIn();
        const Outcome<Answer> answer = Send<MSG_PEEK_PLAYER_REQ>({.peekUserId = berit});
        ASSERT_TRUE(Wait("the answer", [&] { return answer.IsDone(); }));
        EXPECT_EQ(answer.Get().Get<MSG_PEEK_PLAYER_RSP>().showHeroStat == "True", std::string(isHidden) == "True");
    }
}

TEST_F(OnlinePlayerTest, NamesAreAskedForTogether)
{
    std::vector<std::string> ids;
    for (const char* name : {"berit", "calle", "dora"})
        server.With(name, [&](practice::Player& player) {
            ids.push_back(player.Id());
            player.Change<MSG_PLAYER_DATA_RSP>().name = name;
        });
    LogIn();
    PlayerMgr& people = PlayerMgr::Instance();
    Run(2.5);
    const int before = server.Count(MSG_ID_NAME_MAPPING_REQ);
    for (const std::string& id : {ids[0], ids[1], ids[0]}) people.GetNameById(id);
    Run(0.5);
    people.GetNameById(ids[2]);
    ASSERT_TRUE(Wait("the names", [&] { return people.GetNameById(ids[2]) == "dora"; }));
    EXPECT_EQ(people.GetNameById(ids[0]), "berit");
    EXPECT_EQ(server.Count(MSG_ID_NAME_MAPPING_REQ), before + 1);
    Run(5);
    EXPECT_EQ(server.Count(MSG_ID_NAME_MAPPING_REQ), before + 1);
}

TEST_F(OnlinePlayerTest, OptionsAreThereOnAnotherDevice)
{
    LogIn();
    UserMgr::MusicVolume = 0.25f;
    UserMgr::BuildingName = false;
    UserMgr::SaveUserSettings();
    ASSERT_TRUE(Wait("the options", [&] { return server.Count(MSG_USER_OPTION_SETTINGS_CHANGE_REQ) == 1; }));

    LogIn("berit");
    EXPECT_TRUE(UserMgr::BuildingName);
    LogIn();
    EXPECT_FALSE(UserMgr::BuildingName);
    EXPECT_EQ(UserMgr::MusicVolume, 0.25f);
}

// A refused time zone leaves the other options as they were chosen.
TEST_F(OnlinePlayerTest, OptionsAreKeptWhateverBecomesOfTheTimeZone)
{
    LogIn();
    const int device = UserMgr::TimeZone();
    for (const bool refused : {true, false}) {
        UIGameSettings settings = UIGameSettings::Current();
        settings.music = false; // the volume says it
        settings.musicVolume = refused ? 0.5f : 0.75f;
        settings.timeZone = device + 3600;
        if (refused) server.Next({.on = "MSG_PLAYER_UPDATE_TIME_ZONE_REQ", .refuse = PLAYER_TIMEZONE_CHANGED_FREQUENTLY});
        settings.Save();
        ASSERT_TRUE(Wait("the answer", [&] { return !voice.toasts.empty(); }));
        EXPECT_EQ(voice.toasts.back(), refused ? "ERROR/PLAYER_TIMEZONE_CHANGED_FREQUENTLY" : "TIMEZONE/SET_TIMEZONE_SUCCESS");
        voice.toasts.clear();
        Run(1);
        LogIn();
        EXPECT_EQ(UserMgr::MusicVolume, settings.musicVolume);
        EXPECT_TRUE(UserMgr::MusicEnabled);
        EXPECT_EQ(UserMgr::TimeZone(), refused ? device : device + 3600);
    }
}

} // namespace
} // namespace kelmor
