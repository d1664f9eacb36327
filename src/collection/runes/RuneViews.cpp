#include "collection/runes/RuneViews.h"

#include "collection/heroes/HeroStats.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/units/Favourites.h"
#include "collection/units/Ordered.h"
#include "collection/units/Roster.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Localisation.h"
#include "net/Send.h"
#include "player/PlayerMgr.h"
#include "proto/collection.pb.h"
#include "ui/UIUtility.h"

#include <cmath>
#include <map>
#include <tuple>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kBindQty{"RuneBindMainQty", 4};
constexpr std::string_view kBindColor = "[FF8800FF]";
constexpr int kUltimateRank = 12; // its next one counts for more

// A tenth off the time is more than a tenth more of what happens in it.
double ShownValue(double value)
{
    return value > -100 && value < 0 ? std::nearbyint(value / (value + 100) * -10000) / 100 : value;
}

struct News
{
    struct Place
    {
        int serial = 0, slot = 0;
    };
    std::map<int, Place> unseen;
    int newest = 0;
    std::set<int> old;
};
Session<News> s_news;
} // namespace

// ---- values

std::string SnapshotUtility::GetLocalizationAttr(std::string_view stat)
{
    return stat.empty() ? "RUNE/NONE" : "RUNE/ATTR_" + ToUpper(ReplaceAll(std::string(stat), "_%", ""));
}

std::string SnapshotUtility::FormatedRuneAttrStat(const RuneStatsDef& stat, float value, bool isPercent, bool isUnbind)
{
    const auto flag = GetFlag(stat.keyName);
    const HeroStatInfo* info = flag ? &StatInfo(*flag) : nullptr;
    const bool isForced = info && info->uiForcePercentage;
    double shown = value * (isForced ? info->uiForceScale : 1);
    if (flag == HeroStatsEnum::EnergyRate && !isPercent) shown = shown * 60 / 10;
    shown = ShownValue(shown);
    return (isUnbind || shown > 0 ? "+" : "") + UIUtility::StatsFormat(shown) + (isPercent || isForced ? "%" : "");
}

std::string SnapshotUtility::FormatedRuneAttackSpeedStat(const RuneStatsDef& stat, int qty, int currentQty, bool bind)
{
    const auto of = [&](int steps) { return ShownValue(stat.step * static_cast<float>(steps)); };
    const double more = bind ? of(currentQty + qty) - of(currentQty) : of(currentQty) - of(currentQty - qty);
    return (!bind || more > 0 ? "+" : "") + UIUtility::StatsFormat(more) + "%";
}

int SnapshotUtility::ReadAddRuneNewBonus(int colorRankTo)
{
    for (int attach = 1; attach <= RUNE_MAX_ATTACH; ++attach)
        if (RuneMgr::GetColorRankFromAttach(attach) == colorRankTo) return attach;
    return -1;
}

// ---- records

std::optional<UIRuneSetInfo> SnapshotUtility::GetRuneSetInfo(std::string_view id)
{
    const RuneSetDef& set = RuneMgr::GetSetDef(id);
    if (set.set.empty()) return std::nullopt;
    UIRuneSetInfo info{.set = set.set, .iconStr = set.iconStr, .setRequireCount = set.bonusRequire};
    info.setStat = {.setSerial = set.setSerialNo,
                    .statsName = GetLocalizationAttr(set.isAbility ? "" : set.setBonus),
                    .value = set.isAbility ? Localisation::Get(set.shortDesc)
                                           : FormatedRuneAttrStat(RuneMgr::GetStatsDef(1, set.setBonus), set.bonus,
                                                                  set.setBonus.find('%') != std::string::npos)};
    if (set.isAbility) info.setStat.statsName = set.name;
    info.redDot = RuneGetHelper::IsRuneNewOneInSet(set.setSerialNo);
    return info;
}

std::optional<UIRuneItemInfo> SnapshotUtility::GetRuneItemInfo(const Rune& rune)
{
    const RuneSetDef& set = RuneMgr::GetSetDef(rune.setSerial);
    if (set.set.empty()) return std::nullopt;
    const int rank = rune.colorRank, star = rune.star, most = RuneMgr::GetRuneMaxColorRank(star);
    const bool isBound = !rune.soulBind.Get().empty();
    const RuneLoc* look = isBound ? &RuneMgr::GetBindLoc() : RuneMgr::GetLoc(rank);
    UIRuneItemInfo info{.id = rune.id,
                        .name = set.name,
                        .setInfo = *GetRuneSetInfo(set.set),
                        .slotIndex = rune.slot,
                        .rating = star,
                        .level = rank,
                        .frameRank = look ? look->frameRank : 0,
                        .frameColor = look ? ParseColor(look->textColor).value_or(kWhite) : Color{0.5f, 0.5f, 0.5f, 1},
                        .upgradeCost = RuneMgr::GetRuneUpgradeCostTo(rank + 1, star),
                        .capped = rank >= most,
                        .soulHero = rune.soulBind};

    // At some ranks an attribute is added or a random one grows. Which one is only known afterwards.
    const int next = ReadAddRuneNewBonus(rank + 1);
    const bool isNewOne = next > 0 && !info.capped && rune.attach < next;
    const std::string growth = next > 0 && !isNewOne ? "?" : "";
    for (const RuneAttr& attribute : rune.attrs) {
        if (attribute.index > rune.attach || attribute.attrSerial < 1) continue;
        const RuneStatsDef& stat = RuneMgr::GetStatsDef(star, attribute.attrSerial, attribute.isPercent);
        if (stat.id.empty()) continue;
        const bool isMain = attribute.index == 0;
        const auto worth = [&](int steps, bool isUnbind = false) {
            return FormatedRuneAttrStat(stat, stat.step * static_cast<float>(steps), attribute.isPercent, isUnbind);
        };
        UIRuneStatsInfo& row = info.stats.emplace_back(UIRuneStatsInfo{.setSerial = attribute.attrSerial,
                                                                       .index = attribute.index,
                                                                       .statsName = GetLocalizationAttr(stat.id),
                                                                       .value = worth(attribute.qty)});
        if (!info.capped)
            row.upgradeValue = isMain ? worth(rank == kUltimateRank ? stat.ultimateGrowth : stat.growth) : growth;
        else if (!isBound && star == RUNE_MAX_STAR)
            row.bindUpgradeValue =
                !isMain
                    ? "?" + std::string(kBindColor)
                    : std::string(kBindColor) +
                          (stat.step > 0 ? worth(kBindQty) : FormatedRuneAttackSpeedStat(stat, kBindQty, attribute.qty, true));
        for (const BindQty& bound : rune.bindQtys)
            if (bound.index == attribute.index) {
                const int gain = std::abs(bound.qty); // a server may send it as a negative number
                row.bindUpgradeValue =
                    std::string(kBindColor) +
                    (stat.step > 0 ? worth(gain, true) : FormatedRuneAttackSpeedStat(stat, gain, attribute.qty, false));
            }
    }
    if (isNewOne) info.stats.push_back({.statsName = "RUNE/ADD_NEW_ATTR", .value = "[66CD00]?"});
    return info;
}

std::vector<UIRuneStatsInfo> SnapshotUtility::GetSets(const std::vector<Rune>& runes)
{
    std::vector<UIRuneStatsInfo> lines;
    for (const auto& [serial, count] : RuneMgr::CountSets(runes)) {
        const RuneSetDef& set = RuneMgr::GetSetDef(serial);
        const auto info = set.bonusRequire > 0 && count >= set.bonusRequire ? GetRuneSetInfo(set.set) : std::nullopt;
        if (info) lines.insert(lines.end(), static_cast<std::size_t>(count / set.bonusRequire), info->setStat);
    }
    return lines;
}

std::vector<UIRuneRow> InRuneOrder(std::vector<UIRuneRow> rows)
{
    return Ordered(std::move(rows), [](const UIRuneRow& row) {
        const Rune& rune = row.rune;
        return std::tuple(rune.soulBind.Get().empty(), !FavoriteRuneMgr::HasFavoriteRune(rune.id), -rune.star, -rune.colorRank,
                          -rune.id); // the bag knows no order: the newest first
    });
}

// ---- what is new

void RuneGetHelper::NotifyGetRune(const Rune& rune)
{
    if (s_news->old.contains(rune.id)) return;
    s_news->unseen[rune.id] = {rune.setSerial, rune.slot};
    s_news->newest = rune.id;
}
void RuneGetHelper::AddToOld(int id, bool isWorn)
{
    s_news->old.insert(id);
    if (!isWorn) s_news->unseen.erase(id);
}
void RuneGetHelper::NotifyRuneFocus(int id) { s_news->unseen.erase(id); }
bool RuneGetHelper::IsRuneNewOne(int id) { return s_news->unseen.contains(id); }
bool RuneGetHelper::IsRuneNewOneInSet(int serial)
{
    return std::ranges::any_of(s_news->unseen, [=](const auto& rune) { return rune.second.serial == serial; });
}
bool RuneGetHelper::IsRuneNewOneInSlot(int slot)
{
    return std::ranges::any_of(s_news->unseen, [=](const auto& rune) { return rune.second.slot == slot; });
}
bool RuneGetHelper::IsNewRuneIn() { return !s_news->unseen.empty(); }
int RuneGetHelper::NewestRune() { return IsRuneNewOne(s_news->newest) ? s_news->newest : 0; }

} // namespace kelmor
