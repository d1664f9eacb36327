#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "platform/KAccount.h"
#include "player/People.h"
#include "player/Player.h"
#include "player/PlayerTables.h"
#include "player/Price.h"
#include "proto/account.pb.h"
#include "proto/alliance.pb.h"
#include "proto/system.pb.h"

#include <map>

namespace kelmor
{

// The local player, information about other players, and the sheets about players.
//     if (!PlayerMgr::GetLocalPlayer()) return; // not loaded yet; otherwise use Me()
class PlayerMgr : public Singleton<PlayerMgr>, public PlayerTables, public People
{
    PLAIN_COMPONENT(PlayerMgr)
public:
    static constexpr int DATA_ALL = -1;

    // ---- the local player
    static Player* GetLocalPlayer(); // null until the player's data has been loaded
    static Player* GetPlayer(std::string_view userId);
    static std::string LocalPlayerName();
    static int LocalPlayerLevel();
    void UpdatePlayer(std::string_view userId); // replaces the player by a new, empty one
    std::unique_ptr<Player> PutPlayer(std::unique_ptr<Player> player) { return std::exchange(m_player, std::move(player)); }
    // Replaces the player by an empty one for the current account and requests the data from the server.
    Outcome<Answer> UpdateLocalPlayer(int mask = DATA_ALL);
    static int GetResourceLimit(proto::ResourceType type);
    static void SetResourceLimit(proto::ResourceType type, int (*limit)()); // set by the feature that defines the limit

    // ---- saved teams and runes, by slot; event banners, by name
    std::map<int, proto::PresetTeam> presetTeam;
    int teamPresetUnlockTwice = 0; // slots bought
    std::map<int, proto::RunePreset> presetRune;
    int runePresetTotalIndex = 0; // number of slots
    int runePresetLoadIndex = 0;  // sent back whenever a preset is used
    std::map<std::string, proto::SyntheticEventData, std::less<>> syntheticEvents;
    void InitPresetTeam(std::vector<proto::PresetTeam> presets);
    void UpdatePresetTeam(proto::PresetTeam preset);
    void InitRunePreset(std::vector<proto::RunePreset> presets);
    void InitSyntheticData(std::vector<proto::SyntheticEventData> events);
    void UpdateTeamPresetUnlcokTwice(int count);
    static Event<const proto::PresetTeam&> OnPresetTeamChanged;
    static Event<int> OnTeamPresetUnlocked; // slots bought

    // ---- name, portrait and statistics
    void UpdatePlayerName(std::string_view name);
    int UpdateNameCost() const; // gems; the first new name is free
    static int LaterNameCost(); // gems for each further one
    void UpdatePlayerIcon(std::string_view portrait, std::string_view frame = {});
    Process SaveSettings(struct UIGameSettings settings);
    Process UpdateTimeZone(int timeZone); // only changes it if the server agrees
    const proto::MsgPlayerBehaviourInfoRsp& GetPlayerBehaviour() const { return m_behaviour; }
    static void LogUserInfoUpdate(const Player& player); // for analytics
    static Event<> OnPlayerInfoChanged;
    static Event<> OnPlayerBehaviourDataReady;

    // ---- accounts
    Process BindAccountToGooglePlus(KAccount::BindAccountResultHandler ended);
    Process HandleLogout(); // asks for confirmation, then restarts the client

    // ---- the server can ask the player to rate the game; the dialog opens when the city has loaded
    bool RateAppRequired() const { return !m_rateAppGameId.empty(); }
    std::string TakeRateApp() { return std::exchange(m_rateAppGameId, {}); }

    static int CalcScoreStar(int score);                            // from a battle's score in per cent; 0 to 3
    static int GetGemCurrencyCost(int seconds, int gold, int food); // for skipping a wait and for missing resources

    Process OfferMore(Price price, std::string from); // offers to buy what the player lacks

    // Handlers for server messages.
    Process HandleSystemMessageRsp(proto::MsgSystemMessageRsp message);
    void HandleRateAppRsp(const proto::MsgRateAppRsp* answer);
    void HandlePlayerSetNameRsp(const proto::MsgPlayerSetNameRsp& answer);
    void HandlePlayerUpdateIconRsp(const proto::MsgPlayerUpdateIconRsp& answer);
    void HandlePlayerBehaviourInfoRsp(const proto::MsgPlayerBehaviourInfoRsp& answer);

private:
    void Created() override;
    void Update() override;
    void BelongingsChanged();
    void ShowBelongings();

    std::unique_ptr<Player> m_player;
    double m_productTime = 0; // real time of the next check

    proto::MsgPlayerBehaviourInfoRsp m_behaviour;
    std::string m_rateAppGameId;
};

} // namespace kelmor
