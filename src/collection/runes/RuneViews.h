#pragma once

#include "collection/runes/RuneMgr.h"
#include "engine/Color.h"
#include "proto/shared.pb.h"

#include <optional>
#include <string>
#include <vector>

// Runes as screens show them. Names are text keys, values are finished texts.
namespace kelmor
{

struct UIRuneStatsInfo
{
    int setSerial = 0; // serial of the stat, or of the set that gives it
    int index = 0;     // index of the attribute; 0: the main attribute
    std::string statsName, value;
    std::string upgradeValue, bindUpgradeValue; // bonuses of the next rank and of a soul binding; "?": not known yet
};

struct UIRuneSetInfo
{
    std::string set, iconStr;
    UIRuneStatsInfo setStat; // bonus of the complete set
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

// A rune in a list. Further details are calculated only for visible runes.
struct UIRuneRow
{
    proto::Rune rune;
    bool isTicked = false; // selected, while the player chooses several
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
    bool capped = false; // has the highest rank for its stars
    bool inSet = false;  // worn by a hero with the complete set
    std::string soulHero;

    bool IsBound() const { return !soulHero.empty(); }
};

namespace SnapshotUtility
{
std::optional<UIRuneItemInfo> GetRuneItemInfo(const proto::Rune& rune); // empty if the set is unknown
std::optional<UIRuneSetInfo> GetRuneSetInfo(std::string_view set);
std::string GetLocalizationAttr(std::string_view stat); // text key of its name
// For example "+12%". Shorter times are converted to gains: an attack cycle that is 20% shorter gives 25% more attacks.
std::string FormatedRuneAttrStat(const RuneStatsDef& stat, float value, bool isPercent, bool isUnbind = false);
std::string FormatedRuneAttackSpeedStat(const RuneStatsDef& stat, int qty, int currentQty, bool bind);
int ReadAddRuneNewBonus(int colorRankTo); // the additional attribute that is added at this rank; -1: none
// The bonuses of complete sets, once for each completion.
std::vector<UIRuneStatsInfo> GetSets(const std::vector<proto::Rune>& runes);
} // namespace SnapshotUtility

// Sorts bound runes first, then by favourites, stars and rank.
std::vector<UIRuneRow> InRuneOrder(std::vector<UIRuneRow> runes);

// New runes that the player hasn't looked at yet.
class RuneGetHelper
{
public:
    static void NotifyGetRune(const proto::Rune& rune);
    static void AddToOld(int id, bool isWorn); // call when it leaves the bag. It won't be new again
    static void NotifyRuneFocus(int id);
    static bool IsRuneNewOne(int id);
    static bool IsRuneNewOneInSet(int serial);
    static bool IsRuneNewOneInSlot(int slot);
    static bool IsNewRuneIn();
    static int NewestRune(); // 0: none
};

} // namespace kelmor
