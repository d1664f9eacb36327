#pragma once

#include "config/TextMap.h"
#include "engine/Event.h"
#include "player/CurrencyStatistics.h"
#include "proto/player.pb.h"

#include <array>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>
#include <vector>

namespace kelmor
{

class Player;

// The local player. Always exists: until the player's data has been loaded, it is an empty player of level 0 who owns nothing.
//     labelGems->SetText(Me().GemCurrency());
//     if (const auto hero = Me().Get<HeroMgr>().Find("HC001")) power->SetText(hero->info.power);
// Each time the data is loaded, a new object replaces the old one. Call Me() again after each co_await instead of keeping a
// reference. To find out whether the data has been loaded, use PlayerMgr::GetLocalPlayer().
Player& Me();

// The local player's data, as the server has sent it. Setters raise events; the plain fields at the end belong to single
// features.
class Player : public Living
{
public:
    explicit Player(std::string userId = {});
    ~Player() override;

    // A feature's own data for this player. Created at first use, with the player as argument if the constructor takes one, and
    // destroyed with the player.
    //     HeroMgr& heroes = player.Get<HeroMgr>();
    template <class T>
    T& Get();

    // ---- identity. Other players see the same card.
    const std::string& UserId() const { return m_userId; }
    const proto::IdNameMapping& Card() const { return m_card; }
    std::string Name() const { return m_card.userName; }
    std::string Portrait() const { return m_card.portrait; }
    std::string PortraitFrame() const { return m_card.portraitFrame; }
    std::string AllianceName() const { return m_card.allianceName; }
    int Level() const { return m_card.level; }
    int Exp() const { return m_exp; } // total
    int Title() const { return m_title; }

    void SetName(std::string_view name);
    void SetPortrait(std::string_view icon);
    void SetPortraitFrame(std::string_view icon);
    void SetAllianceName(std::string_view name) { m_card.allianceName = name; }
    void SetLevel(int level);
    void SetExp(int exp);
    void SetTitle(int title);
    void AddExp(int exp); // also raises the level if needed

    // ---- currencies, tickets and tokens. Gems are separate.
    static constexpr int INVALID_RESOURCE_VALUE = -1;
    int GetResource(proto::ResourceType type) const;
    // Adds or spends an amount and returns the actual change. Additions stop at the limit, except for food and with
    // `overLimit`.
    int AddResource(proto::ResourceType type, int value, bool overLimit = false);
    int GetModResource(proto::ResourceType type, int value) const; // the part of the change that is possible
    void UpdateResource(proto::ResourceType type, int count);      // sets the server's value; the caller updates the display
    bool UpdateResProduct();                                       // adds what has been produced; false if nothing
    struct Production
    {
        int interval = 0, amount = 0; // `amount` is produced every `interval` seconds; 0 if nothing is
        int secondsLeft = 0;          // until the next production
    };
    Production GetProduction(proto::ResourceType type) const;
    int GemCurrency() const { return m_gemCurrency; }
    void SetGemCurrency(int gems);

    // ---- items and runes in the bag
    const TextMap<proto::PropertyItem>& Items() const { return m_items; }
    const proto::PropertyItem* GetItem(std::string_view name) const;
    int ItemCount(std::string_view name) const;
    void SetItems(std::vector<proto::PropertyItem> items);
    void ModItem(std::string_view name, int change);
    void UpdateItem(std::string_view name, int count); // sets the server's value; quests count the difference
    void RemoveItem(std::string_view name);

    using Runes = std::unordered_map<int, proto::Rune>;
    const Runes& RuneBag() const { return m_runes; }
    const proto::Rune* GetRune(int id) const;
    void SetRunes(std::vector<proto::Rune> runes);
    void AddRune(proto::Rune rune, bool notifyGetNew);
    void UpdateRune(int id, proto::Rune rune); // only if the rune exists
    void RemoveRune(int id);
    int GetRuneNumWithStar(int star) const;
    int GetRuneCountLimit() const;
    int GetRuneSpace() const { return GetRuneCountLimit() - static_cast<int>(m_runes.size()); }
    int RuneSlotAdded() const { return m_runeSlotAdded; }
    void SetRuneSlotAdded(int slots);
    // Runes worn by heroes. The heroes' owner collects them; they are cached until WornRunesChanged is called.
    using WornRunes = std::unordered_map<int, const proto::Rune*>;
    const WornRunes& GetRuneInHero();
    void WornRunesChanged() { m_wornRunesKnown = false; }

    // ---- progress
    const proto::PlayerBuffs& Buffs() const { return m_buffs; }
    void UpdateBuffs(proto::PlayerBuffs buffs);
    void AddBroadcast(const proto::Broadcast& broadcast); // shown at its scheduled time
    bool IsBroadcastExists(std::string_view time) const { return m_broadcasts.contains(time); }
    void TriggerCampaignFinish(const proto::CampaignTriggerRecord& record);
    void UpdateFriendList(std::vector<std::string> friends) { friendList = std::move(friends); }
    // Announces newly unlocked frames, but not those of the first call.
    void SetUnlockedFrames(const std::vector<std::int32_t>& ids);
    void SetUnlocked(const std::vector<std::int32_t>& ids); // portraits
    bool HasFrame(int id) const { return m_unlockedFrames.ids.contains(id); }
    bool HasPortrait(int id) const { return m_unlocked.ids.contains(id); }
    std::string GetMysteryMerchant(); // chosen at the first call, by the points at that moment
    bool IsPaidUser() const { return cashSpent > 0; }

    std::vector<std::string> GetDefendIdTeam() const;

    // ---- events. Subscriptions remain when the player's data is reloaded. They end with the subscriber.
    //     On(Player::OnPlayerLevelChanged, &Self::CheckUnlocks);
    enum ItemEvent
    {
        DataUpdated,
        CountChanged // also raised when an item is added or removed
    };
    static Event<Player&> OnPlayerDataChanged;                     // any change; also raised after each load
    static Event<std::string_view, ItemEvent> OnPlayerItemChanged; // the item's name, or the rune's id
    static Event<int, int> OnPlayerLevelChanged;                   // old level, new level
    static Event<std::string_view, std::string_view> OnPlayerNameChanged;
    static Event<int, std::int64_t> OnCampaignTrigger;
    static Event<const proto::Rune&, bool> OnRuneAdded; // the rune, and whether to mark it as new
    static Event<int> OnRuneRemoved;
    static Event<const proto::Rune&> OnRunePowerUp;
    static Event<proto::ResourceType> OnResourceUpdated; // the server has sent a new amount
    static Event<> OnBuffNotify;
    static Event<WornRunes&> OnWornRunesAsked;

    // ---- data of single features
    struct PvpInfo
    {
        proto::PvpType mPvpType;
        int pvpLevel = 0;
        int rating = 0;
        int rank = 0; // in the player's league; 0: unknown
        int autoChessCasualty = 0;
        bool CanPvP() const;
    };
    PvpInfo pvpInfo{proto::Pvp};
    PvpInfo autoChessInfo{proto::AutoChess};

    bool hasSetName = false;
    bool shouldResetNameCost = false; // whether the next change of name costs gems
    int initialTimeZone = 999;        // hours from UTC; 999: unknown
    std::string groupId;              // server group
    std::string vipLevel;
    int cashSpent = 0;
    CurrencyStatistics statistics;
    std::vector<std::string> abTestIds;
    std::int64_t passTime = 0;

    // Since when each resource is being produced, in seconds of the server's clock. 0: not being produced.
    int foodProductTime = 0, pvpTicketProductTime = 0, warTokenProductTime = 0, tournamentTokenProductTime = 0;

    std::int64_t allianceId = 0; // below 1: no alliance
    int allianceReputation = 0;
    bool allianceWarStart = false;
    int lastRecruitTime = 0;
    int tvChannel = 1, worldChannel = 0, worldChannelMax = 0;
    std::vector<std::string> friendList;
    int beLikedTwice = 0;

    proto::DefenderInfo defInfo;
    std::vector<std::string> opponents;
    int rank = 0, siegeRank = 0, siegeRating = 0, totalSiegeCurrencySnap = 0;
    std::int64_t rankLastTime = 0; // seconds until the ranking is reset, as of the last load

    proto::Opt<proto::KDate> lastClaimDailyDate;
    int monthClaimDailyRewardCount = 0;
    std::string dailyRewardTableId;
    proto::Opt<proto::FreeChestSnapshot> freeChest;
    std::unordered_map<int, std::int64_t> campaignFinishTriggers;
    proto::Opt<proto::CityData> cityData;
    bool isNotice = false;

    bool firstPurchase = false;
    std::set<int> levelPackages;
    std::int64_t mysteryPoint = 0;
    std::vector<proto::DoubleDropEventTime> doubleDrop;

    std::vector<proto::AutoChessHeroInfo> autoChessHeroes;
    bool autoChessDragTutorial = false;
    bool dayAutoChessFirstBattle = true;
    std::int64_t autoChessHeroRemainingTime = 0;

private:
    struct Unlocks
    {
        std::set<int> ids;
        bool known = false;
    };
    struct AnyKept
    {
        virtual ~AnyKept() = default;
    };
    template <class T>
    struct Kept : AnyKept
    {
        explicit Kept(Player& player) : value(Make(player)) {}
        static T Make(Player& player)
        {
            if constexpr (std::is_constructible_v<T, Player&>)
                return T(player);
            else
                return T();
        }
        T value;
        inline static char s_kind; // its address identifies the type
    };

    static bool IsValid(proto::ResourceType type);
    int* ProductTime(proto::ResourceType type);

    std::string m_userId;
    proto::IdNameMapping m_card;
    int m_exp = 0, m_title = 0;
    std::array<int, proto::ResEnd> m_resources{};
    int m_gemCurrency = 0;
    TextMap<proto::PropertyItem> m_items;
    Runes m_runes;
    int m_runeSlotAdded = 0;
    WornRunes m_wornRunes;
    bool m_wornRunesKnown = false;
    proto::PlayerBuffs m_buffs;
    std::set<std::string, std::less<>> m_broadcasts; // times of those received
    Unlocks m_unlockedFrames, m_unlocked;
    std::string m_mysteryMerchantId;
    std::vector<std::pair<const char*, std::unique_ptr<AnyKept>>> m_kept;
};

template <class T>
T& Player::Get()
{
    for (const auto& [kind, kept] : m_kept)
        if (kind == &Kept<T>::s_kind) return static_cast<Kept<T>&>(*kept).value;
    auto made = std::make_unique<Kept<T>>(*this); // the constructor may call Get for other types
    T& value = made->value;
    m_kept.emplace_back(&Kept<T>::s_kind, std::move(made));
    return value;
}

} // namespace kelmor
