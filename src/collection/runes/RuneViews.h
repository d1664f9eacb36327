#pragma once

#include "collection/runes/RuneMgr.h"
#include "engine/Color.h"
#include "proto/shared.pb.h"

#include <optional>
#include <string>
#include <vector>

// Runes as screens show them. Names are keys, values are ready to be read.
namespace kelmor
{

struct UIRuneStatsInfo
{
    int setSerial = 0; // of the stat, or of the set that brings it
    int index = 0;     // which attribute: the first is the main one
    std::string statsName, value;
    std::string upgradeValue, bindUpgradeValue; // what the next rank and a soul binding add; "?": only then it will be seen
};

struct UIRuneSetInfo
{
    std::string set, iconStr;
    UIRuneStatsInfo setStat; // what so many of them bring
    int setRequireCount = 0;
    int runeCount = 0; // in the bag
    bool redDot = false;
    const std::string& Key() const { return set; }
};

struct UIRuneSlotMenuInfo
{
    int slot = 0, count = 0;
    bool redDot = false;
};

// A rune in a list: everything else is worked out for those that are seen.
struct UIRuneRow
{
    proto::Rune rune;
    bool isTicked = false; // one of several that are being chosen
    std::string Key() const { return std::to_string(rune.id); }
};

struct UIRuneItemInfo
{
    int id = 0;
    std::string name;
    UIRuneSetInfo setInfo;
    int slotIndex = 0;
    int rating = 0, level = 0; // stars; rank
    int frameRank = 0;
    Color frameColor;
    int upgradeCost = 0;
    std::vector<UIRuneStatsInfo> stats;
    bool capped = false; // its stars let it rise no further
    bool inSet = false;  // on its hero its set is complete
    std::string soulHero;

    bool IsBound() const { return !soulHero.empty(); }
};

namespace SnapshotUtility
{
std::optional<UIRuneItemInfo> GetRuneItemInfo(const proto::Rune& rune); // none for a set that nobody knows
std::optional<UIRuneSetInfo> GetRuneSetInfo(std::string_view set);
std::string GetLocalizationAttr(std::string_view stat); // the key of its name
// "+12%". What is shorter shows as the gain that it is: an attack cycle 20% shorter is 25% more attacks.
std::string FormatedRuneAttrStat(const RuneStatsDef& stat, float value, bool isPercent, bool isUnbind = false);
std::string FormatedRuneAttackSpeedStat(const RuneStatsDef& stat, int qty, int currentQty, bool bind);
int ReadAddRuneNewBonus(int colorRankTo); // which further attribute comes with that rank; -1: none
// What complete sets bring, one line for each time.
std::vector<UIRuneStatsInfo> GetSets(const std::vector<proto::Rune>& runes);
} // namespace SnapshotUtility

// Bound ones first, then favourites, stars, ranks.
std::vector<UIRuneRow> InRuneOrder(std::vector<UIRuneRow> runes);

// What has come into the bag and hasn't been looked at.
class RuneGetHelper
{
public:
    static void NotifyGetRune(const proto::Rune& rune);
    static void AddToOld(int id, bool isWorn); // it has left the bag: never new again, and forgotten unless a hero wears it
    static void NotifyRuneFocus(int id);
    static bool IsRuneNewOne(int id);
    static bool IsRuneNewOneInSet(int serial);
    static bool IsRuneNewOneInSlot(int slot);
    static bool IsNewRuneIn();
    static int NewestRune(); // 0: none
};

} // namespace kelmor
