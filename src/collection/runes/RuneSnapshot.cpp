#include "collection/runes/RuneSnapshot.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/units/Favourites.h"
#include "collection/units/Ordered.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Happenings.h"
#include "engine/Find.h"
#include "net/Pending.h"
#include "platform/Trace.h"
#include "player/Player.h"
#include "proto/collection.pb.h"
#include "ui/Waiting.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kHighLevel{"HighLevelRune", 0};
constexpr int kUsualHighLevel = 7;
const Setting<std::string> kUnbindTicket{"RuneUnbindTicketName", "RuneUnbindTicket"},
    kRebindTicket{"RuneLoadItemTicket", "BindRuneLoadTicket"};
const Setting<int> kUnbindCost{"RuneUnbindCost", 450000}, kRebindCost{"NewRunePresetLoadCostBase", 1};

Session<Pending> s_upgrade; // one at a time, because the next rank costs more
Session<Pending> s_bond;

// Another state of the hero, with other runes.
void Wear(HeroMgr& heroes, const HeroMgr::Entry& hero, std::vector<Rune> runes)
{
    Hero changed = *hero;
    changed.info.runes = std::move(runes);
    heroes.UpdateHero(std::move(changed));
}
} // namespace

RuneSnapshot& RuneSnapshot::Mine() { return Me().Get<RuneSnapshot>(); }

// ---- in the bag

std::vector<UIRuneRow> RuneSnapshot::GetRuneItems(std::string_view set, int slot, std::string_view heroId) const
{
    const int serial = set.empty() ? 0 : RuneMgr::GetSetDef(set).setSerialNo;
    std::vector<UIRuneRow> rows;
    for (const auto& [id, rune] : m_player->RuneBag())
        if ((set.empty() || rune.setSerial == serial) && (slot < 1 || rune.slot == slot) &&
            (heroId.empty() || rune.soulBind.Get().empty() || rune.soulBind == heroId))
            rows.push_back({rune});
    return InRuneOrder(std::move(rows));
}

std::vector<UIRuneRow> RuneSnapshot::GetRuneItemsByMainAttribute(const std::vector<std::string>& stats, std::string_view set,
                                                                 int slot, std::string_view heroId) const
{
    std::vector<UIRuneRow> rows = GetRuneItems(set, slot, heroId);
    if (!stats.empty())
        std::erase_if(rows, [&](const UIRuneRow& row) {
            const auto main = row.rune.attrs.empty() ? std::nullopt : GetFlagSerial(row.rune.attrs.front().attrSerial);
            return !main || !Contains(stats, StatName(*main));
        });
    return rows;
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

Text RuneSnapshot::RoomText() const
{
    const std::size_t count = m_player->RuneBag().size();
    const char* color = HasRoom(1) ? "" : "[ff0000]";
    return Text::Ready(color + std::to_string(count) + "/" + std::to_string(m_player->GetRuneCountLimit()));
}

bool RuneSnapshot::HasRoom(int come, int leave) const
{
    return RunesFit(static_cast<int>(m_player->RuneBag().size()), m_player->GetRuneCountLimit(), come, leave);
}

std::optional<UIRuneItemInfo> RuneSnapshot::GetRuneItem(int id) const
{
    const Rune* rune = m_player->GetRune(id);
    return rune ? SnapshotUtility::GetRuneItemInfo(*rune) : std::nullopt;
}

const Rune* RuneSnapshot::FindRune(int id, std::string_view heroId) const
{
    if (const Rune* rune = m_player->GetRune(id)) return rune;
    if (const auto hero = m_player->Get<HeroMgr>().Find(heroId))
        if (const auto* worn = FindIn(hero->info.runes, id, &Rune::id)) return worn;
    return s_chest.find ? s_chest.find(id) : nullptr;
}

// ---- on a hero

std::optional<UIRuneItemInfo> RuneSnapshot::GetOwnRuneItem(int id, std::string_view heroId) const
{
    const auto hero = m_player->Get<HeroMgr>().Find(heroId);
    if (!hero) return {};
    const auto* rune = FindIn(hero->info.runes, id, &Rune::id);
    auto item = rune ? SnapshotUtility::GetRuneItemInfo(*rune) : std::nullopt;
    if (!item) return {};
    item->inSet = Contains(GetCurrentSets(heroId), rune->setSerial, &UIRuneStatsInfo::setSerial);
    return item;
}

std::vector<UIRuneStatsInfo> RuneSnapshot::GetCurrentSets(std::string_view heroId) const
{
    const auto hero = m_player->Get<HeroMgr>().Find(heroId);
    return hero ? SnapshotUtility::GetSets(hero->info.runes) : std::vector<UIRuneStatsInfo>();
}

// ---- prices

Price RuneSnapshot::RemovePrice(int star) { return {GameGoldCurrency, RuneMgr::GetRemoveCost(star)}; }
Price RuneSnapshot::UnbindPrice()
{
    const Price ticket{GameItem, 1, kUnbindTicket};
    return ticket.IsHeld() ? ticket : Price{GameGoldCurrency, kUnbindCost};
}
Price RuneSnapshot::RebindPrice(int count) { return {GameItem, count * kRebindCost, kRebindTicket}; }

// ---- deeds

bool RuneSnapshot::EquipRune(int slot, int id, std::string_view heroId, bool isPaid)
{
    HeroMgr& heroes = m_player->Get<HeroMgr>();
    auto hero = heroes.Find(heroId);
    const Rune* found = m_player->GetRune(id);
    if (!hero || !found || found->slot != slot) return false;
    const bool isOthers = !found->soulBind.Get().empty() && found->soulBind != heroId;
    if (isOthers && !Spend(RebindPrice(1)) && !isPaid) return false;
    const auto* worn = FindIn(hero->info.runes, found->slot, &Rune::slot);
    if (worn && !TakeOff(worn->id, heroId, true)) return false;

    Rune rune = *m_player->GetRune(id);
    if (isOthers) rune.soulBind = heroId;
    hero = heroes.Find(heroId); // the current state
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

// With `replace`, the bag may be overfull for a moment, because another rune leaves it next.
bool RuneSnapshot::TakeOff(int id, std::string_view heroId, bool replace)
{
    HeroMgr& heroes = m_player->Get<HeroMgr>();
    const auto hero = heroes.Find(heroId);
    if (!hero || m_player->GetRune(id)) return false;
    std::vector<Rune> runes = hero->info.runes;
    const auto worn = std::ranges::find(runes, id, &Rune::id);
    if (worn == runes.end()) return false;
    if (!HasRoom(1, replace)) {
        Toast("ERROR/NOT_ENOUGH_SPACE", MessageType::Warning);
        return false;
    }
    if (!replace && !(Afford(RemovePrice(worn->star)) && Spend(RemovePrice(worn->star)))) return false;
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

// Runes that the hero already wears aren't touched. Runes from the bag are put on first, and other runes are taken off last, so
// that the bag needs as little room as possible.
bool RuneSnapshot::WearExactly(std::vector<int> ids, std::string_view heroId)
{
    HeroMgr& heroes = m_player->Get<HeroMgr>();
    const auto wears = [&](const HeroMgr::Entry& hero, int id) { return Contains(hero->info.runes, id, &Rune::id); };
    if (!heroes.Find(heroId)) return false;
    std::ranges::stable_partition(ids, [this](int id) { return m_player->GetRune(id) != nullptr; });
    bool areAllThere = true;
    for (const int id : ids) {
        if (wears(heroes.Find(heroId), id)) continue;
        for (const auto& other : heroes.ReadyHeroes())
            if (wears(other, id)) TakeOff(id, other->info.id, true);
        const Rune* rune = m_player->GetRune(id);
        areAllThere = rune && EquipRune(rune->slot, id, heroId, true) && areAllThere;
    }
    const auto hero = heroes.Find(heroId);
    for (const Rune& rune : hero->info.runes)
        if (!Contains(ids, rune.id)) TakeOff(rune.id, heroId, true);
    return areAllThere;
}

bool RuneSnapshot::SellRunes(const std::vector<int>& ids, std::string_view heroId)
{
    HeroMgr& heroes = m_player->Get<HeroMgr>();
    std::vector<std::string> sold;
    bool isFromChest = false; // there they are sold one by one
    int gold = 0;
    for (const int id : ids) {
        if (FavoriteRuneMgr::HasFavoriteRune(id)) continue;
        const auto sell = [&](const Rune& rune) {
            gold += RuneMgr::GetSellPrice(rune.star, rune.colorRank);
            sold.push_back(std::to_string(id));
        };
        if (const Rune* rune = m_player->GetRune(id)) {
            sell(*rune);
            m_player->RemoveRune(id);
        } else if (const auto hero = heroes.Find(heroId)) {
            std::vector<Rune> runes = hero->info.runes;
            const auto worn = std::ranges::find(runes, id, &Rune::id);
            if (worn == runes.end()) continue;
            sell(*worn);
            runes.erase(worn);
            Wear(heroes, hero, std::move(runes));
            RuneGetHelper::NotifyRuneFocus(id); // nothing can be seen of it any more
        } else if (const Rune* lying = FindRune(id, {})) {
            sell(*lying);
            s_chest.take(id);
            isFromChest = true;
        }
    }
    if (sold.empty()) return false;
    m_player->AddResource(ResGoldCurrency, gold);
    MsgSellItemReq request{.id = sold.front(), .count = 1};
    if (sold.size() == 1)
        request.fromTocChest = isFromChest;
    else
        request.mutiSellList = sold;
    Send<MSG_ITEM_SELL_REQ>(std::move(request), Ahead);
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
    if (s_upgrade->IsBusy() || !Afford({GameGoldCurrency, RuneMgr::GetRuneUpgradeCostTo(rune->colorRank + 1, rune->star)}))
        return false;
    Covered(s_upgrade->Call<MSG_RUNE_POWER_UP_REQ>({.id = id})); // the next one costs more
    return true;
}

Pending& RuneSnapshot::Bond() { return *s_bond; }
void RuneSnapshot::BindRune(std::string_view heroId, int id)
{
    if (!FavoriteRuneMgr::HasFavoriteRune(id)) FavoriteRuneMgr::Mark(id, true);
    Bond().Call<MSG_RUNE_SOUL_BIND_REQ>({.runeId = id, .heroId = std::string(heroId)}, Ahead);
}
bool RuneSnapshot::UnbindRune(std::string_view heroId, int id)
{
    const Price price = UnbindPrice();
    if (!Afford(price) || !Spend(price)) return false;
    const Rune* rune = FindRune(id, heroId); // the bag has no current hero
    Bond().Call<MSG_RUNE_SOUL_UNBIND_REQ>(
        {.runeId = id, .heroId = heroId.empty() && rune ? std::string(rune->soulBind.Get()) : std::string(heroId)}, Ahead);
    return true;
}

bool RuneSnapshot::IsHighLevelRune(const Rune& rune)
{
    return rune.colorRank >= (kHighLevel == 0 ? kUsualHighLevel : kHighLevel);
}
Outcome<bool> RuneSnapshot::HighLevelRuneSellPrompt(const Text& content)
{
    return Ask("RUNE/SELL_HIGH_LEVEL_TITLE", content,
               {.yes = "RUNE/SELL", .no = "RUNE/SELL_HIGH_LEVEL_CANCEL", .redYes = true});
}

// ---- what the server has done

void RuneSnapshot::ReplaceRune(std::string_view heroId, int id, Rune rune)
{
    if (m_player->GetRune(id)) {
        m_player->UpdateRune(id, rune);
    } else {
        HeroMgr& heroes = m_player->Get<HeroMgr>();
        const auto hero = heroes.Find(heroId);
        if (!hero || !Contains(hero->info.runes, id, &Rune::id)) return;
        std::vector<Rune> runes = hero->info.runes;
        std::erase_if(runes, [=](const Rune& worn) { return worn.id == id; });
        runes.push_back(rune);
        Wear(heroes, hero, std::move(runes));
    }
    Player::OnRunePowerUp(rune);
    onUpdateRuneItems(id);
}

// The hero that wears the rune; empty if it is in the bag or doesn't belong to the player.
static std::string WearerOf(Player& player, int id)
{
    for (const auto& hero : player.Get<HeroMgr>().ReadyHeroes())
        if (Contains(hero->info.runes, id, &Rune::id)) return hero->info.id;
    return {};
}

void RuneSnapshot::Hear(int id, Rune rune)
{
    const std::string wearer = WearerOf(*m_player, id);
    if (m_player->GetRune(id) || !wearer.empty()) return ReplaceRune(wearer, id, std::move(rune));
    m_player->AddRune(std::move(rune), true);
}

void RuneSnapshot::PowerUp(int id, Rune rune)
{
    Happened({.kind = GAME_EVENT_TYPE_UPGRADERUNE, .level = rune.colorRank});
    ReplaceRune(WearerOf(*m_player, id), id, std::move(rune));
}

} // namespace kelmor
