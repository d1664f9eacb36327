#include "collection/runes/RuneSnapshot.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/units/Ordered.h"
#include "config/Configurations.h"
#include "core/Happenings.h"
#include "net/Send.h"
#include "platform/Trace.h"
#include "player/Price.h"
#include "proto/collection.pb.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kHighLevel{"HighLevelRune", 0};
constexpr int kUsualHighLevel = 7;

// Another state of the hero, with other runes.
void Wear(HeroMgr& heroes, const HeroMgr::Entry& hero, std::vector<Rune> runes)
{
    Hero changed = *hero;
    changed.info.runes = std::move(runes);
    heroes.UpdateHero(std::move(changed));
}
} // namespace

// ---- in the bag

std::vector<UIRuneItemInfo> RuneSnapshot::GetRuneItems(std::string_view set, int slot, std::string_view heroId) const
{
    const int serial = set.empty() ? 0 : RuneMgr::GetSetDef(set).setSerialNo;
    std::vector<UIRuneItemInfo> items;
    for (const auto& [id, rune] : m_player->RuneBag()) {
        const bool isWanted = (set.empty() || rune.setSerial == serial) && (slot < 1 || rune.slot == slot) &&
                              (heroId.empty() || rune.soulBind.Get().empty() || rune.soulBind == heroId);
        if (!isWanted) continue;
        if (auto item = SnapshotUtility::GetRuneItemInfo(rune)) items.push_back(std::move(*item));
    }
    std::ranges::sort(items, std::greater(), &UIRuneItemInfo::id); // the bag knows no order
    return InRuneOrder(std::move(items));
}

std::vector<UIRuneItemInfo> RuneSnapshot::GetRuneItemsByMainAttribute(const std::vector<std::string>& stats,
                                                                      std::string_view set, int slot,
                                                                      std::string_view heroId) const
{
    std::vector<UIRuneItemInfo> items = GetRuneItems(set, slot, heroId);
    if (!stats.empty())
        std::erase_if(items, [&](const UIRuneItemInfo& rune) {
            const auto main = rune.stats.empty() ? std::nullopt : GetFlagSerial(rune.stats.front().setSerial);
            return !main || std::ranges::find(stats, StatName(*main)) == stats.end();
        });
    return items;
}

std::vector<UIRuneItemInfo> RuneSnapshot::GetFilteredRuneItems(std::string_view set, int slot) const
{
    std::vector<UIRuneItemInfo> items = GetRuneItems(set, slot);
    std::erase_if(items,
                  [](const UIRuneItemInfo& rune) { return rune.IsBound() || FavoriteRuneMgr::HasFavoriteRune(rune.id); });
    return items;
}

std::vector<UIRuneSetInfo> RuneSnapshot::GetRuneMenu() const
{
    std::vector<UIRuneSetInfo> sets;
    for (const RuneSetDef& set : RuneMgr::AllRuneSets()) {
        sets.push_back(*SnapshotUtility::GetRuneSetInfo(set.set));
        sets.back().runeCount = static_cast<int>(std::ranges::count_if(
            m_player->RuneBag(), [&](const auto& entry) { return entry.second.setSerial == set.setSerialNo; }));
    }
    return Ordered(std::move(sets), [](const UIRuneSetInfo& set) { return -set.runeCount; });
}

UIRuneSlotMenuInfo RuneSnapshot::GetRuneCountBySlot(int slot) const
{
    const auto count =
        std::ranges::count_if(m_player->RuneBag(), [=](const auto& entry) { return slot == 0 || entry.second.slot == slot; });
    return {.slot = slot, .count = static_cast<int>(count), .redDot = RuneGetHelper::IsRuneNewOneInSlot(slot)};
}

std::optional<UIRuneItemInfo> RuneSnapshot::GetRuneItem(int id) const
{
    const Rune* rune = m_player->GetRune(id);
    return rune ? SnapshotUtility::GetRuneItemInfo(*rune) : std::nullopt;
}

// ---- on a hero

std::vector<UIRuneItemInfo> RuneSnapshot::GetOwnRuneItems(std::string_view heroId) const
{
    const auto hero = m_player->Get<HeroMgr>().Find(heroId);
    std::vector<UIRuneItemInfo> items;
    if (!hero) return items;
    const auto sets = GetCurrentSets(heroId);
    for (const Rune& rune : hero->info.runes)
        if (auto item = SnapshotUtility::GetRuneItemInfo(rune)) {
            item->heroId = heroId;
            item->inSet = std::ranges::count(sets, rune.setSerial, &UIRuneStatsInfo::setSerial) > 0;
            items.push_back(std::move(*item));
        }
    return items;
}

std::optional<UIRuneItemInfo> RuneSnapshot::GetOwnRuneItem(int id, std::string_view heroId) const
{
    std::vector<UIRuneItemInfo> items = GetOwnRuneItems(heroId);
    const auto item = std::ranges::find(items, id, &UIRuneItemInfo::id);
    return item == items.end() ? std::nullopt : std::optional(std::move(*item));
}

std::vector<UIRuneStatsInfo> RuneSnapshot::GetCurrentSets(std::string_view heroId) const
{
    const auto hero = m_player->Get<HeroMgr>().Find(heroId);
    return hero ? SnapshotUtility::GetSets(hero->info.runes) : std::vector<UIRuneStatsInfo>();
}

// ---- deeds

bool RuneSnapshot::EquipRune(int slot, int id, std::string_view heroId)
{
    HeroMgr& heroes = m_player->Get<HeroMgr>();
    auto hero = heroes.Find(heroId);
    const Rune* found = m_player->GetRune(id);
    if (!hero || !found || found->slot != slot) return false;
    const auto worn = std::ranges::find(hero->info.runes, found->slot, &Rune::slot);
    if (worn != hero->info.runes.end() && !TakeOff(worn->id, heroId, true)) return false;

    Rune rune = *m_player->GetRune(id);
    if (!rune.soulBind.Get().empty()) rune.soulBind = heroId;
    hero = heroes.Find(heroId); // as he is now
    std::vector<Rune> runes = hero->info.runes;
    runes.push_back(rune);
    const int ofSet = static_cast<int>(std::ranges::count(runes, runes.front().setSerial, &Rune::setSerial));
    const RuneSetDef& first = RuneMgr::GetSetDef(runes.front().setSerial);
    Wear(heroes, hero, std::move(runes));
    m_player->RemoveRune(id);
    const std::string set = RuneMgr::GetSetDef(rune.setSerial).set;
    Trace("hero_rune_equipped", {{"hero_id", std::string(heroId)},
                                 {"rune_type", set},
                                 {"slot_index", EnumName(rune.slot)},
                                 {"rune_color_rank", std::to_string(rune.colorRank)},
                                 {"rune_star_rank", std::to_string(rune.star)}});
    Send<MSG_HERO_CHANGE_RUNE_REQ>({.id = id, .location = rune.slot, .hero = std::string(heroId), .isReplace = true}, Ahead);
    Happened({.kind = GAME_EVENT_TYPE_EQUIPRUNE,
              .id = set,
              .level = rune.star,
              .won = first.bonusRequire > 0 && ofSet >= first.bonusRequire});
    onUpdateRuneItems(id);
    return true;
}

// One that makes room for another may overfill the bag for a moment.
bool RuneSnapshot::TakeOff(int id, std::string_view heroId, bool replace)
{
    HeroMgr& heroes = m_player->Get<HeroMgr>();
    const auto hero = heroes.Find(heroId);
    if (!hero || m_player->GetRune(id)) return false;
    std::vector<Rune> runes = hero->info.runes;
    const auto worn = std::ranges::find(runes, id, &Rune::id);
    if (worn == runes.end()) return false;
    if (!replace && m_player->GetRuneSpace() < 1) {
        Toast("ERROR/NOT_ENOUGH_SPACE", MessageType::Warning);
        return false;
    }
    Rune rune = std::move(*worn);
    runes.erase(worn);
    Wear(heroes, hero, std::move(runes));
    m_player->AddRune(std::move(rune), false);
    Send<MSG_HERO_CHANGE_RUNE_REQ>({.id = id, .location = RUNE_SLOT_NONE, .hero = std::string(heroId), .isReplace = replace},
                                   Ahead);
    onUpdateRuneItems(id);
    return true;
}

bool RuneSnapshot::RemoveRune(int id, std::string_view heroId) { return TakeOff(id, heroId, false); }

bool RuneSnapshot::RemoveAll(std::string_view heroId)
{
    const auto hero = m_player->Get<HeroMgr>().Find(heroId);
    if (!hero || hero->info.runes.empty()) return false;
    if (m_player->GetRuneSpace() < static_cast<int>(hero->info.runes.size())) {
        Toast("ERROR/NOT_ENOUGH_SPACE", MessageType::Warning);
        return false;
    }
    for (const Rune& rune : hero->info.runes) TakeOff(rune.id, heroId, false);
    return true;
}

bool RuneSnapshot::SellRunes(const std::vector<int>& ids)
{
    std::vector<std::string> sold;
    int gold = 0;
    for (const int id : ids) {
        if (FavoriteRuneMgr::HasFavoriteRune(id)) continue;
        const Rune* rune = m_player->GetRune(id);
        if (!rune) continue;
        gold += RuneMgr::GetSellPrice(rune->star, rune->colorRank);
        sold.push_back(std::to_string(id));
        m_player->RemoveRune(id);
    }
    if (sold.empty()) return false;
    m_player->AddResource(ResGoldCurrency, gold);
    const std::string first = sold.front();
    Send<MSG_ITEM_SELL_REQ>({.id = first, .count = 1, .mutiSellList = sold.size() > 1 ? sold : std::vector<std::string>()},
                            Ahead);
    for (const std::string& id : sold) onUpdateRuneItems(std::stoi(id));
    return true;
}

bool RuneSnapshot::UpgradeRune(int id)
{
    const Rune* rune = m_player->GetRune(id);
    if (!rune) {
        const auto worn = m_player->GetRuneInHero().find(id);
        if (worn != m_player->GetRuneInHero().end()) rune = worn->second;
    }
    if (!rune) {
        LogError("RuneSnapshot.UpgradeRune()  can not find runeItem id = {}", id);
        return false;
    }
    if (rune->colorRank >= RuneMgr::GetRuneMaxColorRank(rune->star)) return false;
    if (!Afford({GameGoldCurrency, RuneMgr::GetRuneUpgradeCostTo(rune->colorRank + 1, rune->star)})) return false;
    Send<MSG_RUNE_POWER_UP_REQ>({.id = id});
    return true;
}

void RuneSnapshot::BindRune(std::string_view heroId, int id)
{
    if (!FavoriteRuneMgr::HasFavoriteRune(id)) FavoriteRuneMgr::Mark(id, true);
    Send<MSG_RUNE_SOUL_BIND_REQ>({.runeId = id, .heroId = std::string(heroId)}, Ahead);
}
void RuneSnapshot::UnbindRune(std::string_view heroId, int id)
{
    Send<MSG_RUNE_SOUL_UNBIND_REQ>({.runeId = id, .heroId = std::string(heroId)}, Ahead);
}

bool RuneSnapshot::IsHighLevelRune(const UIRuneItemInfo& rune)
{
    return rune.level >= (kHighLevel == 0 ? kUsualHighLevel : kHighLevel);
}
Outcome<bool> RuneSnapshot::HighLevelRuneSellPrompt(const char* content)
{
    return Ask("RUNE/SELL_HIGH_LEVEL_TITLE", content, {.yes = "RUNE/SELL", .no = "RUNE/SELL_HIGH_LEVEL_CANCEL"});
}

// ---- what the server has done

void RuneSnapshot::ReplaceRune(std::string_view heroId, int id, Rune rune)
{
    if (m_player->GetRune(id)) {
        m_player->UpdateRune(id, rune);
    } else {
        HeroMgr& heroes = m_player->Get<HeroMgr>();
        const auto hero = heroes.Find(heroId);
        if (!hero || std::ranges::count(hero->info.runes, id, &Rune::id) == 0) return;
        std::vector<Rune> runes = hero->info.runes;
        std::erase_if(runes, [=](const Rune& worn) { return worn.id == id; });
        runes.push_back(rune);
        Wear(heroes, hero, std::move(runes));
    }
    Player::OnRunePowerUp(rune);
    onUpdateRuneItems(id);
}

void RuneSnapshot::PowerUp(int id, Rune rune)
{
    Happened({.kind = GAME_EVENT_TYPE_UPGRADERUNE, .level = rune.colorRank});
    std::string wearer;
    for (const auto& hero : m_player->Get<HeroMgr>().ReadyHeroes())
        if (std::ranges::count(hero->info.runes, id, &Rune::id) > 0) wearer = hero->info.id;
    ReplaceRune(wearer, id, std::move(rune));
}

} // namespace kelmor
