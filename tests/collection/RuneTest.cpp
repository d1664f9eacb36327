#include "collection/Deeds.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/runes/DialogRuneStatsRoll.h"
#include "collection/runes/RuneChanges.h"
#include "collection/runes/RunePresets.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/runes/UIRunePopInfoPanel.h"
#include "collection/units/Favourites.h"
#include "engine/Random.h"
#include "net/Send.h"
#include "proto/collection.pb.h"
#include "server/Sheet.h"
#include "server/features/Runes.h"
#include "support/PlayerTest.h"
#include "tests/collection/Practised.h"

#include <filesystem>
#include <fmt/format.h>
#include <fstream>

namespace kelmor
{
namespace
{

RuneSnapshot& Runes() { return RuneSnapshot::Mine(); }
int AnyRune() { return Random::Whole(1, 30); }
std::string AnyWearer() { return "HC00" + std::to_string(Random::Whole(1, 4)); }

const Deed wear{"a rune put on", [] {
                    if (const auto rune = Runes().GetRuneItem(AnyRune()))
                        Runes().EquipRune(rune->slotIndex, rune->id, AnyWearer());
                }};
const Deed takeOff{"a rune taken off", [] { Runes().RemoveRune(AnyRune(), AnyWearer()); }};
const Deed wearSet{"a saved set worn", [] { Runes().WearExactly({AnyRune(), AnyRune()}, AnyWearer()); }};
const Deed sellWorn{"a worn rune sold", [] { Runes().SellRunes({Random::Whole(18, 24)}, AnyWearer()); }};
const Deed sell{"runes sold", [] { Runes().SellRunes({Random::Whole(20, 24), Random::Whole(24, 31)}); }};

struct RuneTest : PractisedTest
{
    static Rune Make(int id, int set, RuneSlot slot, int star = 3, int rank = 1)
    {
        return {.id = id,
                .setSerial = set,
                .slot = slot,
                .colorRank = rank,
                .star = star,
                .attrs = {{.index = 0, .attrSerial = 4, .qty = 4, .isPercent = false}},
                .attach = 0};
    }
    static std::vector<Rune> Worn(std::string_view hero) { return Me().Get<HeroMgr>().Find(hero)->info.runes; }
};

TEST_F(RuneTest, OneIsPutOnOverAnotherEvenWithAFullBag)
{
    Me().AddRune(Make(101, 1, RUNE_SLOT_LEFT), true);
    Me().AddRune(Make(102, 1, RUNE_SLOT_LEFT), true);
    EXPECT_FALSE(Runes().EquipRune(RUNE_SLOT_RIGHT, 101, "HC002")) << "it fits elsewhere";
    ASSERT_TRUE(Runes().EquipRune(RUNE_SLOT_LEFT, 101, "HC002"));
    while (Me().GetRuneSpace() > 0) Me().AddRune(Make(200 + Me().GetRuneSpace(), 2, RUNE_SLOT_MIDDLE), false);
    const std::size_t before = Me().RuneBag().size();

    ASSERT_TRUE(Runes().EquipRune(RUNE_SLOT_LEFT, 102, "HC002"));
    EXPECT_EQ(Me().RuneBag().size(), before);
    ASSERT_EQ(Worn("HC002").size(), 1u);
    EXPECT_EQ(Worn("HC002")[0].id, 102);
    EXPECT_FALSE(Runes().RemoveRune(102, "HC002")) << "there is no room";
    EXPECT_TRUE(RuneGetHelper::IsRuneNewOne(102)) << "who wears one unseen hasn't looked at it";
    ASSERT_TRUE(Runes().SellRunes({101}));
    EXPECT_FALSE(RuneGetHelper::IsRuneNewOne(101)) << "nothing can clear the mark of what is gone";
}

TEST_F(RuneTest, ASavedSetIsWornWithAFullBag)
{
    constexpr RuneSlot kSlots[] = {RUNE_SLOT_LEFT, RUNE_SLOT_MIDDLE, RUNE_SLOT_RIGHT, RUNE_SLOT_LEFT_LOWER};
    std::vector<GameThingInfo> things;
    for (int i = 0; i < 4; ++i)
        for (const int id : {101, 201}) things.push_back({.thing = GameRune, .count = 1, .rune = Make(id + i, 1, kSlots[i])});
    server.With("practice", [&](practice::Player& player) {
        const int room = 200 - static_cast<int>(player.Get<MSG_PLAYER_DATA_RSP>().runes.size());
        for (int i = 0; i < room - 4; ++i) // once four are worn
            things.push_back({.thing = GameRune, .count = 1, .rune = Make(300 + i, 2, RUNE_SLOT_MIDDLE)});
        player.Give(things);
    });
    Enter();
    for (const int place : {0, 1}) {
        ASSERT_TRUE(Runes().EquipRune(kSlots[place], 101 + place, "HC003"));
        ASSERT_TRUE(Runes().EquipRune(kSlots[place], 201 + place, "HC002"));
    }
    ASSERT_EQ(Me().GetRuneSpace(), 0);
    Run(1);
    const int loads = server.Count(MSG_PLAYER_DATA_REQ);
    ASSERT_TRUE(Runes().WearExactly({101, 102, 103, 104}, "HC002")); // two of them off another hero
    Run(2);
    EXPECT_EQ(server.Count(MSG_PLAYER_DATA_REQ), loads) << "the server refused";
    EXPECT_EQ(Me().GetRuneSpace(), 0);
}

TEST_F(RuneTest, WhatIsDroppedCanBeWorn)
{
    const auto chance = [](int below) { return Random::Whole(0, below); };
    for (int i = 0; i < 200; ++i) {
        const auto rune = practice::MakeRune("Rune_Gold", chance);
        ASSERT_TRUE(rune);
        const auto info = SnapshotUtility::GetRuneItemInfo(*rune);
        ASSERT_TRUE(info);
        EXPECT_GE(info->rating, 3);
        EXPECT_EQ(info->stats.front().value.front(), '+') << info->stats.front().statsName;
        EXPECT_EQ(std::ranges::count(info->stats, "RUNE/ADD_NEW_ATTR", &UIRuneStatsInfo::statsName) + rune->attach + 1,
                  std::ssize(info->stats));
    }
    const Rune rune = *practice::MakeRune("Rune_Bronze", chance);
    server.With("practice", [&](practice::Player& player) { player.Give({{.thing = GameRune, .count = 1, .rune = rune}}); });
    ASSERT_TRUE(Runes().UpgradeRune(1)); // the news come with the next answer
    Run(2);
    EXPECT_TRUE(RuneGetHelper::IsRuneNewOne(rune.id));
    ASSERT_TRUE(Runes().EquipRune(rune.slot, rune.id, "HC002"));
    Run(2);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->Get<HeroMgr>().Find("HC002")->info.runes.size(), 1u);
}

TEST_F(RuneTest, WhatARuneWouldDoIsToldBefore)
{
    const auto text = [](const MemHero& before, const MemHero& after) {
        std::string lines;
        for (const UIHeroStatChangedEntry& change : RuneChanges(before, after))
            lines += change.name + fmt::format(" {:+} {}|", change.changedValue(), change.formatStr);
        return lines;
    };
    MemHero maren = Me().Get<HeroMgr>().Find("HC002")->info;
    const MemHero with = WithRune(maren, Make(1, 1, RUNE_SLOT_LEFT, 5));
    EXPECT_EQ(text(maren, with), "Health +120 |");
    const MemHero both = WithRune(with, Make(2, 1, RUNE_SLOT_RIGHT, 5));
    EXPECT_THAT(text(with, both), testing::EndsWith("Oak +1 complete|"));
    EXPECT_THAT(text(both, WithRune(both, Make(3, 2, RUNE_SLOT_LEFT, 5))), testing::EndsWith("Oak -1 broken|"))
        << "the same health, but no longer two of a kind";
}

TEST_F(RuneTest, ARuneIsWorthMostToAHeroWhoNeedsItsAttribute)
{
    const auto power = [](std::string_view hero, const char* stat) {
        Rune rune = Make(1, 1, RUNE_SLOT_LEFT, 5);
        int serial = 0;
        while (!GetFlagSerial(serial) || StatName(*GetFlagSerial(serial)) != stat) ++serial;
        rune.attrs.front().attrSerial = serial;
        return EvaluateHeroPower(WithRune(Me().Get<HeroMgr>().Find(hero)->info, rune));
    };
    EXPECT_GT(power("HC004", "PhysicalPower"), power("HC004", "MagicalPower"));
    EXPECT_LT(power("HC002", "PhysicalPower"), power("HC002", "MagicalPower"));
}

// The server takes the tickets when it agrees to the set, and may have told the new number already.
TEST_F(RuneTest, ASavedSetNeedsNoSecondTicket)
{
    Rune bound = Make(101, 1, RUNE_SLOT_LEFT, 5, 13);
    bound.soulBind = "HC003";
    Me().AddRune(bound, true);
    Me().ModItem("BindRuneLoadTicket", -Me().ItemCount("BindRuneLoadTicket"));
    EXPECT_FALSE(Runes().EquipRune(RUNE_SLOT_LEFT, 101, "HC002"));
    EXPECT_TRUE(Runes().WearExactly({101}, "HC002"));
    EXPECT_EQ(Worn("HC002").size(), 1u);
}

TEST_F(RuneTest, ASetCountsAsOftenAsItIsComplete)
{
    std::vector<Rune> runes;
    for (int i = 1; i <= 5; ++i) runes.push_back(Make(i, 1, static_cast<RuneSlot>(i)));
    EXPECT_EQ(SnapshotUtility::GetSets(runes).size(), 2u);
    EXPECT_THAT(SetLines(runes), testing::EndsWith(" ×2")) << "in a single line";
    runes.resize(1);
    EXPECT_THAT(SnapshotUtility::GetSets(runes), IsEmpty());
}

TEST_F(RuneTest, ARuneTellsWhatItsNextRankBrings)
{
    const auto rows = [](int rank, int attach) {
        Rune rune = Make(1, 1, RUNE_SLOT_LEFT, 5, rank);
        for (int i = 1; i <= 3; ++i) rune.attrs.push_back({.index = i, .attrSerial = 5, .qty = 2, .isPercent = false});
        rune.attach = attach;
        std::string text;
        const auto info = SnapshotUtility::GetRuneItemInfo(rune);
        for (const UIRuneStatsInfo& row : info->stats)
            text += row.statsName.substr(row.statsName.rfind('_') + 1) + " " + row.upgradeValue + row.bindUpgradeValue + "|";
        return text;
    };
    EXPECT_EQ(rows(1, 0), "HEALTH +60|");
    EXPECT_EQ(rows(6, 1), "HEALTH +60|PHYSICALDEF |ATTR |") << "another one comes";
    EXPECT_EQ(rows(6, 2), "HEALTH +60|PHYSICALDEF ?|PHYSICALDEF ?|") << "one of them grows";
    EXPECT_EQ(rows(12, 0), "HEALTH +120|") << "the last rank counts double";
    EXPECT_EQ(rows(13, 0), "HEALTH [FF8800FF]+120|");

    Rune bound = Make(1, 1, RUNE_SLOT_LEFT, 5, 13);
    bound.soulBind = "HC002";
    bound.attrs = {{.index = 0, .attrSerial = 17, .qty = 12, .isPercent = true}};
    for (const int gain : {4, -4}) { // depends on the server
        bound.bindQtys = {{.index = 0, .qty = gain}};
        const auto info = SnapshotUtility::GetRuneItemInfo(bound);
        EXPECT_EQ(info->stats.front().value + info->stats.front().bindUpgradeValue, "+3.73%[FF8800FF]+1.27%")
            << "faster attacks";
    }
}

TEST_F(RuneTest, AHeartThatIsTakenBackStaysSo)
{
    FavoriteRuneMgr::Mark(7, true);
    FavoriteRuneMgr::Mark(7, false);
    Run(1);
    EXPECT_FALSE(FavoriteRuneMgr::HasFavoriteRune(7));
}

TEST_F(RuneTest, ABoundRuneGrowsAndAnAttributeOfItIsRolledAnew)
{
    namespace fs = std::filesystem;
    const std::string sheets = folder.path + "/sheets";
    fs::copy(SourceFolder("data/sheets"), sheets, fs::copy_options::recursive);
    std::ofstream(sheets + "/GameConfig.roll.csv") << "Category,Key,Value\nrunes,EnableRuneRoll,true\n";
    practice::ServerSheets::Use(sheets, {});

    server.With("practice", [](practice::Player& player) {
        for (Rune& rune : player.Change<MSG_PLAYER_DATA_RSP>().runes)
            for (RuneAttr& born : rune.initialAttribute) born.qty = 2;
    });
    ASSERT_TRUE(Runes().EquipRune(RUNE_SLOT_LEFT, 19, "HC002"));
    const auto attributes = [] { return Runes().FindRune(19, "HC002")->attrs; };
    const int before = attributes()[0].qty, gold = Me().GetResource(ResGoldCurrency);
    Runes().BindRune("HC002", 19);
    Run(1);
    EXPECT_EQ(attributes()[0].qty, before + 4);
    EXPECT_TRUE(FavoriteRuneMgr::HasFavoriteRune(19)) << "nobody sells it by mistake";

    const int grown = Runes().FindRune(19, "HC002")->bindQtys.back().index, other = grown == 1 ? 2 : 1;
    const auto rolled = [&] { return attributes()[static_cast<std::size_t>(other)]; };
    const int serial = rolled().attrSerial;
    Send<MSG_RUNE_STAT_ROLL_REQ>({.useGem = false, .runeId = 19, .stateIndex = grown, .heroId = "HC002"});
    Run(1);
    EXPECT_EQ(Me().GetResource(ResGoldCurrency), gold) << "what the binding gave is taken back with it";
    DialogRuneStatsRoll& dialog = Object::Make("dialog").Add<DialogRuneStatsRoll>();
    dialog.OnOpen(std::make_shared<DialogPassby<UIRuneStatRollInfo>>(UIRuneStatRollInfo{19, other, "HC002"}));
    for (int tap = 0; tap < 2; ++tap) dialog.btnGoldRoll->Tell(OnClick_); // is paid once
    Run(1);
    EXPECT_EQ(rolled().attrSerial, serial) << "the player hasn't taken it yet";
    EXPECT_EQ(gold - Me().GetResource(ResGoldCurrency), 500000);
    ASSERT_TRUE(voice.Press("RUNE/ROLL_CONFIRM_TEXT"));
    Run(1);
    EXPECT_NE(rolled().attrSerial, serial);
    EXPECT_EQ(rolled().qty, 2) << "for gold no better than it was born";

    const int tickets = Me().ItemCount("RuneUnbindTicket");
    ASSERT_TRUE(Runes().UnbindRune("HC002", 19));
    EXPECT_EQ(Me().ItemCount("RuneUnbindTicket"), tickets - 1) << "at once";
    Run(1);
    EXPECT_EQ(attributes()[0].qty, before);
    PlayerMgr::Instance().UpdateLocalPlayer();
    Run(1);
    EXPECT_EQ(Me().ItemCount("RuneUnbindTicket"), tickets - 1) << "and for the server";
}

TEST_F(RuneTest, WhatTheServerImprovesIsReplacedWhereverItIs)
{
    const auto rune = Runes().GetRuneItem(1);
    ASSERT_TRUE(rune);
    ASSERT_TRUE(Runes().UpgradeRune(1));
    Run(2);
    EXPECT_EQ(Runes().GetRuneItem(1)->level, rune->level + 1);
    ASSERT_TRUE(Runes().EquipRune(rune->slotIndex, 1, "HC002"));
    ASSERT_TRUE(Runes().UpgradeRune(1));
    Run(2);
    EXPECT_EQ(Runes().GetOwnRuneItem(1, "HC002")->level, rune->level + 2);
}

TEST_F(RuneTest, ARuneOfASavedSetIsntSoldWithoutAWord)
{
    PlayerMgr::Instance().presetRune = {{2, {.runeId = {1, 900}, .index = 2, .soltName = "Siege"}}};
    EXPECT_EQ(RunePresets::LostWith({2}, {}), Text());
    EXPECT_EQ(RunePresets::LostWith({2}, "RUNE/SELL"), Text("RUNE/SELL"));
    EXPECT_EQ(RunePresets::LostWith({2, 1}, {}), Text("RUNE/IN_PRESET", {"Siege"}));
    PlayerMgr::Instance().presetRune = {{1, {.runeId = {900}, .index = 1}}}; // all of its runes are gone
    ASSERT_TRUE(Runes().EquipRune(Runes().GetRuneItem(1)->slotIndex, 1, "HC002"));
    EXPECT_FALSE(RunePresets::WouldReplace(1, "HC002"));
}

TEST_F(RuneTest, EachPlaceForASetIsDearerThanTheOneBefore)
{
    const auto price = [](int places) {
        PlayerMgr::Instance().runePresetTotalIndex = places;
        return RunePresets::UnlockPrice().amount;
    };
    EXPECT_EQ(price(3), 100) << "never less";
    EXPECT_EQ(price(5), 100);
    EXPECT_EQ(price(7), 300);
}

} // namespace
} // namespace kelmor
