#include "player/Player.h"

#include "config/Configurations.h"
#include "config/Invoker.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "core/Ask.h"
#include "core/Happenings.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "platform/Services.h"
#include "player/Lock.h"
#include "player/PlayerMgr.h"
#include "player/PlayerTables.h"
#include "ui/Prompts.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

static const Setting<int> kRuneBagSize{"RuneBagSize", 0};
static const Setting<int> kMerchants{"MysteryMerchantCount", 0};
constexpr float kBroadcastSeconds = 10;

static Session<Player> s_empty; // until the player's data has been loaded

Player& Me()
{
    Player* player = PlayerMgr::GetLocalPlayer();
    return player ? *player : *s_empty;
}

kelmor::Event<Player&> Player::OnPlayerDataChanged;
kelmor::Event<std::string_view, Player::ItemEvent> Player::OnPlayerItemChanged;
kelmor::Event<int, int> Player::OnPlayerLevelChanged;
kelmor::Event<std::string_view, std::string_view> Player::OnPlayerNameChanged;
kelmor::Event<int, std::int64_t> Player::OnCampaignTrigger;
kelmor::Event<const Rune&, bool> Player::OnRuneAdded;
kelmor::Event<int> Player::OnRuneRemoved;
kelmor::Event<const Rune&> Player::OnRunePowerUp;
kelmor::Event<ResourceType> Player::OnResourceUpdated;
kelmor::Event<> Player::OnBuffNotify;
kelmor::Event<Player::WornRunes&> Player::OnWornRunesAsked;

Player::Player(std::string userId) : m_userId(std::move(userId))
{
    m_card.userId = m_userId;
    m_card.portraitFrame = PlayerTables::DEFAULT_FRAME_ICON;
}

Player::~Player()
{
    while (!m_kept.empty()) m_kept.pop_back(); // newer data may use older data
}

// ---- identity

void Player::SetName(std::string_view name)
{
    const std::string old = Name();
    m_card.userName = name;
    if (name == old) return;
    Happened({.kind = GAME_EVENT_TYPE_SETPLAYERNAME});
    OnPlayerNameChanged(old, Name());
    OnPlayerDataChanged(*this);
}

void Player::SetLevel(int level)
{
    const int old = Level();
    m_card.level = level;
    if (level == old) return;
    OnPlayerLevelChanged(old, level);
    if (old > 0) Report(Service::AppServices, "level", {{"level", std::to_string(level)}});
    OnPlayerDataChanged(*this);
    Happened({.kind = GAME_EVENT_TYPE_PLAYERLEVEL, .level = level});
}

void Player::SetPortrait(std::string_view icon)
{
    m_card.portrait = icon;
    OnPlayerDataChanged(*this);
}

void Player::SetPortraitFrame(std::string_view icon)
{
    m_card.portraitFrame = icon;
    OnPlayerDataChanged(*this);
}

void Player::SetExp(int exp)
{
    m_exp = exp;
    OnPlayerDataChanged(*this);
}

void Player::SetTitle(int title)
{
    m_title = title;
    OnPlayerDataChanged(*this);
}

void Player::SetGemCurrency(int gems)
{
    m_gemCurrency = gems;
    OnPlayerDataChanged(*this);
}

void Player::AddExp(int exp)
{
    constexpr std::int64_t kMost = std::numeric_limits<int>::max();
    m_exp = static_cast<int>(std::clamp<std::int64_t>(std::int64_t(m_exp) + exp, 0, kMost));
    SetLevel(PlayerMgr::FindApproachLevel(m_exp));
}

// ---- items and runes

const PropertyItem* Player::GetItem(std::string_view name) const
{
    const auto found = m_items.find(name);
    return found == m_items.end() ? nullptr : &found->second;
}

int Player::ItemCount(std::string_view name) const
{
    const PropertyItem* item = GetItem(name);
    return item ? item->number : 0;
}

void Player::SetItems(std::vector<PropertyItem> items)
{
    m_items.clear();
    m_items.reserve(items.size());
    for (PropertyItem& item : items) {
        if (item.number < 1) continue; // used up
        std::string name = item.name;
        m_items.insert_or_assign(std::move(name), std::move(item));
    }
}

void Player::ModItem(std::string_view name, int change)
{
    auto found = m_items.find(name);
    if (found == m_items.end()) {
        if (change <= 0) return;
        found = m_items.emplace(name, PropertyItem{.name = name, .number = 0}).first;
    }
    found->second.number += change;
    TextMap<PropertyItem>::node_type gone; // kept until the end, because `name` may refer to the item's own name
    if (found->second.number <= 0) gone = m_items.extract(found);
    OnPlayerItemChanged(name, CountChanged);
}

void Player::UpdateItem(std::string_view name, int count)
{
    const int change = std::max(count, 0) - ItemCount(name);
    if (change == 0) return;
    const Happening happening{.kind = change > 0 ? GAME_EVENT_TYPE_GETITEM : GAME_EVENT_TYPE_USEITEM,
                              .id = std::string(name),
                              .count = std::abs(change)};
    ModItem(name, change);
    Happened(happening);
}

void Player::RemoveItem(std::string_view name)
{
    const auto found = m_items.find(name);
    if (found != m_items.end()) m_items.erase(found);
}

const Rune* Player::GetRune(int id) const
{
    const auto found = m_runes.find(id);
    return found == m_runes.end() ? nullptr : &found->second;
}

void Player::SetRunes(std::vector<Rune> runes)
{
    m_runes.clear();
    m_runes.reserve(runes.size());
    for (Rune& rune : runes) {
        const int id = rune.id;
        m_runes.insert_or_assign(id, std::move(rune));
    }
}

void Player::AddRune(Rune rune, bool notifyGetNew)
{
    const int id = rune.id;
    m_runes.insert_or_assign(id, std::move(rune));
    OnPlayerItemChanged(std::to_string(id), CountChanged);
    if (const Rune* added = GetRune(id)) OnRuneAdded(*added, notifyGetNew);
}

void Player::UpdateRune(int id, Rune rune)
{
    const auto found = m_runes.find(id);
    if (found == m_runes.end()) return;
    found->second = std::move(rune);
    OnPlayerItemChanged(std::to_string(id), DataUpdated);
}

void Player::RemoveRune(int id)
{
    m_runes.erase(id);
    OnPlayerItemChanged(std::to_string(id), CountChanged);
    OnRuneRemoved(id);
}

int Player::GetRuneNumWithStar(int star) const
{
    return static_cast<int>(std::ranges::count_if(m_runes, [&](const auto& entry) { return entry.second.star == star; }));
}

int Player::GetRuneCountLimit() const { return kRuneBagSize + m_runeSlotAdded; }

void Player::SetRuneSlotAdded(int slots)
{
    m_runeSlotAdded = slots;
    OnPlayerDataChanged(*this);
}

const Player::WornRunes& Player::GetRuneInHero()
{
    if (!m_wornRunesKnown) {
        m_wornRunes.clear();
        OnWornRunesAsked(m_wornRunes);
        m_wornRunesKnown = true;
    }
    return m_wornRunes;
}

// ---- progress

void Player::UpdateBuffs(PlayerBuffs buffs)
{
    m_buffs = std::move(buffs);
    OnBuffNotify();
}

namespace
{
// Reads "2026-12-31 23:59:00" or "12/31/2026 23:59" as server time.
DateTime ParseTime(std::string_view text)
{
    std::vector<int> numbers;
    for (std::size_t at = text.find_first_of("0123456789"); at < text.size();) {
        const std::size_t end = std::min(text.find_first_not_of("0123456789", at), text.size());
        numbers.push_back(Parse<int>(text.substr(at, end - at)).value_or(-1));
        at = text.find_first_of("0123456789", end);
    }
    if (numbers.size() < 3) throw std::invalid_argument("no date");
    if (numbers[0] <= 12 && numbers[2] > 31) std::rotate(numbers.begin(), numbers.begin() + 2, numbers.begin() + 3);
    numbers.resize(6);
    return DateTime::Of(numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]);
}
} // namespace

void Player::AddBroadcast(const Broadcast& broadcast)
{
    if (IsBroadcastExists(broadcast.time)) return;
    double wait;
    try {
        wait = (ParseTime(broadcast.time) - KUtility::ServerNow()).TotalSeconds();
    } catch (const std::exception& error) {
        LogWarning("broadcast at \"{}\": {}", broadcast.time.Get(), error.what());
        return;
    }
    if (wait < 0) return;
    m_broadcasts.insert(broadcast.time);
    Invoker::Invoke(wait, [owner = Ref<Player>(*this), message = std::string(broadcast.message)] {
        if (owner) Toast(Text::Plain(message), MessageType::Normal, kBroadcastSeconds);
    });
}

void Player::TriggerCampaignFinish(const CampaignTriggerRecord& record)
{
    campaignFinishTriggers[record.id] = record.time;
    OnCampaignTrigger(record.id, record.time);
}

namespace
{
template <class Find>
void Unlock(std::set<int>& known, bool announce, const std::vector<std::int32_t>& ids, const std::string& area, Find find)
{
    for (const int id : ids) {
        if (!known.insert(id).second || !announce) continue;
        const ResPlayerDefaultFrameIcon* row = find(id);
        if (row && !row->frameIcon.empty())
            CenterMessage({.title = area + "UNLOCKED_TITLE", .content = area + "UNLOCKED_MESSAGE", .icon = row->frameIcon});
    }
}
} // namespace

void Player::SetUnlockedFrames(const std::vector<std::int32_t>& ids)
{
    Unlock(m_unlockedFrames.ids, m_unlockedFrames.known, ids, "FRAME_", &PlayerMgr::GetFrameIconDef);
    m_unlockedFrames.known = true;
}

void Player::SetUnlocked(const std::vector<std::int32_t>& ids)
{
    Unlock(m_unlocked.ids, m_unlocked.known, ids, "", &PlayerMgr::GetIconDef);
    m_unlocked.known = true;
}

std::string Player::GetMysteryMerchant()
{
    if (!m_mysteryMerchantId.empty()) return m_mysteryMerchantId;
    for (int i = 1; i <= kMerchants; ++i) {
        m_mysteryMerchantId = "MysteryMerchant" + std::to_string(i);
        if (Configuration().GetInt(m_mysteryMerchantId, 0) >= mysteryPoint) break;
    }
    return m_mysteryMerchantId;
}

std::vector<std::string> Player::GetDefendIdTeam() const
{
    std::vector<std::string> ids;
    for (const ProxyDefHero& hero : defInfo.heros) ids.push_back(hero.id);
    return ids;
}

bool Player::PvpInfo::CanPvP() const
{
    static const Lock kAutoChess{.on = "NewEnableAutoChess", .nodeSetting = "AutoChessUnlock"};
    if (mPvpType == AutoChess) return kAutoChess.IsOpen();
    return mPvpType == Pvp && pvpLevel >= LeagueBronze && pvpLevel <= LeagueDiamond;
}

} // namespace kelmor
