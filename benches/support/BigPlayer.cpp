#include "support/BigPlayer.h"

#include "proto/collection.pb.h"

#include <fmt/format.h>
#include <random>

namespace kelmor
{

using namespace proto;

static std::mt19937 random(7);
int Below(int end) { return int(random() % unsigned(end)); }
std::string Serial(int i) { return fmt::format("HC{:03}", i); }

namespace
{
Rune MakeRune(int id)
{
    Rune rune{.id = id, .setSerial = Below(20), .slot = RuneSlot(1 + Below(6)), .colorRank = Below(6), .star = 1 + Below(6)};
    for (int i = 0; i < 2 + rune.colorRank; ++i)
        rune.attrs.push_back({.index = i, .attrSerial = Below(14), .qty = Below(900), .isPercent = Below(2) == 1});
    rune.attach = Below(16);
    return rune;
}
} // namespace

MsgPlayerDataRsp MakeBigPlayer()
{
    constexpr int kNow = 1'700'000'000;
    MsgPlayerDataRsp player{.userId = "1000000042", .name = "Ann", .exp = 71'000, .level = 64, .portrait = "Icon_HC001"};
    player.resources = {100'000, 250'000, 800, 12};
    int rune = 100'000;
    for (int i = 0; i < 120; ++i) {
        MemHero hero{
            .id = Serial(i), .level = 1 + Below(80), .colorRank = Below(12), .star = 1 + Below(7), .exp = Below(100'000)};
        for (int slot = 1; slot <= 6; ++slot) hero.ingredients.push_back({slot, fmt::format("Item_{}_{}", Serial(i), slot)});
        hero.abilityLevels = {Below(80), Below(80), Below(80), -1};
        for (int slot = 0; slot < 6; ++slot) hero.runes.push_back(MakeRune(++rune));
        hero.state = HERO_STATE_READY;
        hero.power = Below(90'000);
        player.heroInfo.push_back({hero});
    }
    for (int i = 0; i < 4800; ++i) player.runes.push_back(MakeRune(++rune));
    for (int i = 0; i < 1200; ++i) player.items.push_back({fmt::format("Item_{}", i), Below(2000)});
    for (int i = 0; i < 1500; ++i)
        player.questHistory.push_back({fmt::format("Quest_{}_{}", i / 40, i % 40), kNow - Below(9'000'000)});
    for (int i = 0; i < 900; ++i)
        player.campaignHistory.push_back(
            {.name = fmt::format("C{}E{}", i / 12, i % 12), .score = 3, .playCount = Below(30), .time = kNow * 1000LL});
    for (int i = 0; i < 300; ++i)
        player.troops.push_back({.type = fmt::format("Troop_Infantry_{}", i % 40),
                                 .star = 3,
                                 .level = Below(60),
                                 .exp = Below(90'000),
                                 .index = std::to_string(7'000'000 + i),
                                 .abilityId = Below(5),
                                 .unlock = true});
    // The official code insists on these.
    player.defenders = DefenderInfo{};
    player.fortuneTellerLootStr = "";
    return player;
}

} // namespace kelmor
