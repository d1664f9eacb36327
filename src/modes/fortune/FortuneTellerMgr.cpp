#include "modes/fortune/FortuneTellerMgr.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/items/LootMgr.h"
#include "collection/items/Received.h"
#include "collection/runes/RuneMgr.h"
#include "config/Configurations.h"
#include "config/Days.h"
#include "config/ServerTime.h"
#include "config/SheetTable.h"
#include "core/Happenings.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "engine/RealLater.h"
#include "engine/Text.h"
#include "modes/city/ManorMgr.h"
#include "modes/fortune/FortuneCost.h"
#include "player/Player.h"
#include "proto/event.pb.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kSpinChangeMax{"FortuneTellerSpinChangeMax", 0}, kResetCost{"FortuneTellerResetGemCost", 0};
const Setting<std::string> kRefreshTime{"FortuneTellerRefreshTime", ""};
constexpr int kDay = 86'400;

// Stones of a hero that the player already has can be replaced by those of a troop.
struct ResReplaceStone
{
    std::string heroStone, troopStone, icon;
};
SheetTable<ResReplaceStone> s_replaceStones{"ReplaceHeroStone", [](Columns<ResReplaceStone>& column) {
                                                column("HeroStone", &ResReplaceStone::heroStone).Key();
                                                column("TroopStone", &ResReplaceStone::troopStone);
                                                column("Icon", &ResReplaceStone::icon);
                                            }};

// The setting is "5/30" or the seconds since midnight.
int RefreshSecond()
{
    const std::vector<std::string> parts = Split(*kRefreshTime, '/');
    const int last = Parse<int>(parts.back()).value_or(0);
    return parts.size() < 2 ? last : Parse<int>(parts[parts.size() - 2]).value_or(0) * 3600 + last * 60;
}

// A nested loot table is shown as "any item of this kind".
std::optional<UIFortuneTellerLootItemInfo> CreateLootItemInfo(const LootRow& drop)
{
    if (const auto inner = LootMgr::GetPossibleLootItems(drop.name); !inner.empty()) {
        const std::string& first = inner.front()->name;
        const GameThing kind = RuneMgr::GetRuneGenTemplate(first) ? GameRune : HeroMgr::GetDef(first) ? GameHero : GameItem;
        UIFortuneTellerLootItemInfo card{.thing = ThingOf(kind, 1), .countMin = 1, .countMax = 1};
        card.thing.name = kind == GameRune   ? "FORTUNETELLER/A_RUNE"
                          : kind == GameHero ? "FORTUNETELLER/A_HERO"
                                             : "FORTUNETELLER/A_THING";
        card.thing.icon = kind == GameRune ? "icon_rune" : kind == GameHero ? "icon_hero" : "icon_inventory";
        return card;
    }
    UIFortuneTellerLootItemInfo card{.itemName = drop.name, .countMin = drop.countMin, .countMax = drop.countMax};
    if (const ItemDef* item = ItemMgr::GetInfo(drop.name)) {
        card.isStone = item->IsStone();
        const ResReplaceStone* other = card.isStone ? s_replaceStones.Find(drop.name) : nullptr;
        if (other && Me().Get<HeroMgr>().Find(item->HeroId())) card.itemName = other->troopStone;
        card.thing = ThingOf(GameItem, drop.countMin, card.itemName);
        if (other && !other->icon.empty() && card.itemName == other->troopStone) card.thing.icon = other->icon;
        return card;
    }
    const GameThing kind = GlobalConfig::ParseContainEnum<GameThing>(drop.name);
    if (kind == GameNone || drop.name.starts_with("Stone")) return {};
    card.thing = ThingOf(kind, drop.countMin);
    return card;
}
} // namespace

// ---- the board

void FortuneTellerMgr::InitFortuneTeller(int count, int refreshedTime, const std::string& lootStr)
{
    m_count = count;
    const int lastFree = KUtility::NowSecond() + WaitForFree() - kDay;
    if (refreshedTime < lastFree) SendRefreshDataReq();
    m_table = lootStr;
    m_isDealt = false;
    if (!m_isDrawing) Deal(); // during a draw, the light still runs over the old cards
    ManorMgr::Instance().NotifyBuildingStatusChanged(BUILDING_FORTUNETELLER);
    OnFreeReady();
}

void FortuneTellerMgr::Deal()
{
    if (std::exchange(m_isDealt, true)) return;
    std::vector<UIFortuneTellerLootItemInfo> cards;
    int place = 0;
    for (const LootRow* drop : LootMgr::RowsOf(m_table)) {
        if (auto card = CreateLootItemInfo(*drop)) {
            card->originIndex = place;
            cards.push_back(std::move(*card));
        }
        ++place;
    }
    if (cards.empty()) return;
    for (std::size_t swaps = cards.size() / 2; swaps > 0; --swaps)
        std::swap(cards[static_cast<std::size_t>(Random::Whole(0, static_cast<int>(cards.size())))], cards.front());
    for (std::size_t i = 0; i < cards.size(); ++i) cards[i].index = static_cast<int>(i);
    m_lootList = std::move(cards);
    ShowMarks();
}

void FortuneTellerMgr::UpdateSpinData(int spinTime, std::vector<bool> sign)
{
    m_spinTime = spinTime;
    m_sign = std::move(sign);
    if (m_isDrawing) return; // the mark would reveal the prize
    ShowMarks();
    OnFreeReady();
}

void FortuneTellerMgr::ShowMarks()
{
    for (UIFortuneTellerLootItemInfo& card : m_lootList) {
        const auto place = static_cast<std::size_t>(card.originIndex);
        card.isChecked = place < m_sign.size() && m_sign[place];
    }
}

bool FortuneTellerMgr::IsLootRunOut() const { return !m_sign.empty() && !Contains(m_sign, false); }

int FortuneTellerMgr::GetRewardIndex(const GameThingInfo& reward) const
{
    using Card = UIFortuneTellerLootItemInfo;
    const std::string key(reward.key);
    const auto isNamed = [&](const Card& card) {
        if (card.itemName.empty() || card.thing.thing != reward.thing) return false;
        const ResReplaceStone* other = card.isStone ? s_replaceStones.Find(card.itemName) : nullptr;
        if (other && !key.empty() && key == other->troopStone) return true; // the number of stones may have changed, too
        return (key.empty() || key == card.itemName) && reward.count >= card.countMin && reward.count <= card.countMax;
    };
    const auto isOfKind = [&](const Card& card) { return card.itemName.empty() && card.thing.thing == reward.thing; };
    const ItemDef* item = reward.thing == GameItem ? ItemMgr::GetInfo(key) : nullptr;
    const auto isWildcard = [&](const Card& card) {
        return item && item->IsWildcard() && card.thing.thing == (ItemMgr::IsHeroWildcard(*item) ? GameHero : GameTroop);
    };
    const auto find = [this](const auto& isMeant) -> const Card* {
        for (const Card& card : m_lootList)
            if (!card.isChecked && isMeant(card)) return &card;
        return nullptr;
    };
    const Card* card = find(isNamed);
    if (!card) card = find(isWildcard);
    if (!card) card = find(isOfKind);
    if (card) return card->index;
    LogError("FortuneTeller Error{} {}", key, EnumName(reward.thing));
    const auto* open = FindIn(m_lootList, false, &UIFortuneTellerLootItemInfo::isChecked);
    return open ? open->index : 0;
}

// ---- what it costs

Price FortuneTellerMgr::cost() const
{
    return {GameGemCurrency, Configuration().GetInt(FortuneCostSetting(m_spinTime, kSpinChangeMax), 0)};
}
Price FortuneTellerMgr::resetCost() { return {GameGemCurrency, kResetCost}; }

int FortuneTellerMgr::WaitForFree()
{
    const int sinceMidnight = kDay - UserDays().Left(), then = RefreshSecond();
    const int left = then > sinceMidnight ? then - sinceMidnight : then - sinceMidnight + kDay;
    m_nextFree = Deadline::After(left);
    Cancel(&FortuneTellerMgr::SendRefreshDataReq);
    RealLater(*this, left + 1.0, &FortuneTellerMgr::SendRefreshDataReq);
    return left;
}

// ---- what is asked

Outcome<Answer> FortuneTellerMgr::SendRefreshDataReq() { return m_refresh.Join<MSG_FORTUNE_TELLER_INFO_REQ>(); }
Outcome<Answer> FortuneTellerMgr::DoReset() { return m_board.Call<MSG_FORTUNE_TELLER_SPIN_REQ>({.reset = true}); }

Outcome<Answer> FortuneTellerMgr::DoReward(bool free)
{
    m_isDrawing = true;
    m_isFreeDraw = free;
    m_countBefore = m_count;
    m_isPrizeShown = false;
    return m_draw.Call<MSG_FORTUNE_TELLER_DOREWARD_REQ>({.costGem = !free});
}

void FortuneTellerMgr::HandleDraw()
{
    if (m_isFreeDraw && m_count > 0 && m_count == m_countBefore) --m_count; // the new count may have come before the prize
}

Process FortuneTellerMgr::ShowPrize()
{
    const Answer answer = co_await m_draw.Latest();
    if (std::exchange(m_isPrizeShown, true) || !answer) co_return;
    const GameThingInfo prize = *answer.Get<MSG_FORTUNE_TELLER_DOREWARD_RSP>().reward;
    ReceivedThings::LogSummonItemReceived({prize});
    if (prize.thing == GameHero)
        co_await ReceivedThings::NotifyNewHeroGet(prize.key, false, 1, false);
    else
        co_await ShowGains({.things = ThingsOf({prize}), .title = "FORTUNETELLER/PRIZE"});
}

Process FortuneTellerMgr::FinishDraw()
{
    if (!m_isDrawing) co_return;
    co_await ShowPrize();
    EndDraw(static_cast<bool>(m_draw.Latest().Get()));
}

void FortuneTellerMgr::EndDraw(bool hasWon)
{
    if (!std::exchange(m_isDrawing, false)) return;
    if (hasWon) Happened({.kind = GAME_EVENT_TYPE_FORTUNETELLER, .won = m_isFreeDraw});
    Deal();
    ShowMarks();
    OnFreeReady();
}

} // namespace kelmor
