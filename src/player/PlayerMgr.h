#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "platform/KAccount.h"
#include "player/Player.h"
#include "player/PlayerTables.h"
#include "player/Price.h"
#include "proto/account.pb.h"
#include "proto/alliance.pb.h"
#include "proto/system.pb.h"

#include <map>

namespace kelmor
{

// The local player, what is known of the people they meet, and the sheets about players.
//     if (const Player* player = PlayerMgr::GetLocalPlayer()) labelGems->SetText(player->GemCurrency());
class PlayerMgr : public Singleton<PlayerMgr>, public PlayerTables
{
    PLAIN_COMPONENT(PlayerMgr)
public:
    static constexpr int DATA_ALL = -1;

    // ---- the local player
    static Player* GetLocalPlayer(); // null before the first load
    static Player* GetPlayer(std::string_view userId);
    static std::string LocalPlayerName();
    static int LocalPlayerLevel();
    void UpdatePlayer(std::string_view userId); // a new, empty record takes the place of the last one
    std::unique_ptr<Player> PutPlayer(std::unique_ptr<Player> player) { return std::exchange(m_player, std::move(player)); }
    // The same for who is logged in, and asks the server for the data.
    Outcome<Answer> UpdateLocalPlayer(int mask = DATA_ALL);
    static int GetResourceLimit(proto::ResourceType type);
    static void SetResourceLimit(proto::ResourceType type, int (*limit)()); // for the feature that knows it

    // ---- other people. What isn't known is asked for, with all others of the same two seconds; onNameCacheUpdated tells
    // when it is there, once for each answer.
    const proto::IdNameMapping* GetInfoById(std::string_view userId, bool queryServer = true);
    std::string GetNameById(std::string_view userId);
    int GetLevelById(std::string_view userId);
    std::string GetAllianceNameById(std::string_view userId);
    std::string GetPortraitById(std::string_view userId);
    std::string GetPortraitFrameById(std::string_view userId);
    std::int64_t GetLastActiveTimeById(std::string_view userId); // ms since 1970; -1: unknown
    int GetLikedTwiceById(std::string_view userId);
    void UpdateIdNameCache(proto::IdNameMapping& record); // which takes what is newer here
    void UpdateIdNameCacheLastActive(std::string_view userId, std::int64_t time);
    void UpdateLocalLikeTwice(std::string_view userId, int count);
    static Event<const std::vector<proto::IdNameMapping>&> onNameCacheUpdated;

    // ---- likes and blocks
    bool UpdateLoaclDailyLikeList(std::string_view userId); // false if they were liked before
    bool HasLiked(std::string_view userId) const { return m_liked.contains(userId); }
    void UpdateServerBlackList(std::vector<proto::BlackMemberInfo> list);
    bool UpdateLoaclBlackList(std::string_view userId);         // false if they were blocked before
    bool RemoveUserFromLoaclBlackList(std::string_view userId); // false if they weren't
    bool HasBlocked(std::string_view userId) const { return m_blocked.contains(userId); }
    const TextMap<proto::BlackMemberInfo>& GetBlackInfo() const { return m_blocked; }

    // ---- saved teams and runes, by their place; banners of events, by name
    std::map<int, proto::PresetTeam> presetTeam;
    int teamPresetUnlockTwice = 0; // places bought
    std::map<int, proto::RunePreset> presetRune;
    int runePresetTotalIndex = 0; // places
    int runePresetLoadIndex = 0;  // sent back with each use of one
    std::map<std::string, proto::SyntheticEventData, std::less<>> syntheticEvents;
    void InitPresetTeam(std::vector<proto::PresetTeam> presets);
    void UpdatePresetTeam(proto::PresetTeam preset);
    void InitRunePreset(std::vector<proto::RunePreset> presets);
    void InitSyntheticData(std::vector<proto::SyntheticEventData> events);
    void UpdateTeamPresetUnlcokTwice(int count);
    static Event<const proto::PresetTeam&> OnPresetTeamChanged;
    static Event<int> OnTeamPresetUnlocked; // places bought

    // ---- name, portrait and statistics
    void UpdatePlayerName(std::string_view name);
    int UpdateNameCost() const; // gems
    void UpdatePlayerIcon(std::string_view portrait, std::string_view frame = {});
    Process UpdateTimeZone(int timeZone); // the server has to agree
    const proto::MsgPlayerBehaviourInfoRsp& GetPlayerBehaviour() const { return m_behaviour; }
    static void LogUserInfoUpdate(const Player& player); // for analytics
    static Event<> OnPlayerInfoChanged;
    static Event<> OnPlayerBehaviourDataReady;

    // ---- accounts
    Process BindAccountToGooglePlus(KAccount::BindAccountResultHandler ended);
    Process HandleLogout(); // asks first, and begins anew

    // ---- the server's wish that the player rates the game, fulfilled when the city has loaded
    bool RateAppRequired() const { return !m_rateAppGameId.empty(); }
    std::string TakeRateApp() { return std::exchange(m_rateAppGameId, {}); }

    static int CalcScoreStar(int score);                            // of a battle's score in per cent: 0 to 3
    static int GetGemCurrencyCost(int seconds, int gold, int food); // of not waiting

    Process OfferMore(Price price); // of what is short

    // What the server says.
    void HandleIdNameMappingRsp(proto::MsgIdNameMappingRsp& answer);
    Process HandleSystemMessageRsp(proto::MsgSystemMessageRsp message);
    void HandleRateAppRsp(const proto::MsgRateAppRsp* answer);
    void HandlePlayerSetNameRsp(const proto::MsgPlayerSetNameRsp& answer);
    void HandlePlayerUpdateIconRsp(const proto::MsgPlayerUpdateIconRsp& answer);
    void HandlePlayerBehaviourInfoRsp(const proto::MsgPlayerBehaviourInfoRsp& answer);

private:
    struct IdNameMappingCache
    {
        proto::IdNameMapping idNameMapping;
        int lastRefreshTime;
        bool DataTimeOut() const;
    };

    void Created() override;
    void Update() override;
    void BelongingsChanged();
    void ShowBelongings();
    void AskForNames();

    std::unique_ptr<Player> m_player;
    double m_productTime = 0; // real time of the next tick

    TextMap<IdNameMappingCache> m_people;
    std::set<std::string, std::less<>> m_unMappingIds;
    double m_nextMappingReq = 0;
    Pending m_asking;

    std::set<std::string, std::less<>> m_liked;
    TextMap<proto::BlackMemberInfo> m_blocked;
    proto::MsgPlayerBehaviourInfoRsp m_behaviour;
    std::string m_rateAppGameId;
};

} // namespace kelmor
