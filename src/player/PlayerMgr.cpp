#include "player/PlayerMgr.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "core/GameCore.h"
#include "core/Refuse.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "net/KNetworkClient.h"
#include "net/Pending.h"
#include "net/PlayerMessage.h"
#include "net/Send.h"
#include "platform/KBi.h"
#include "player/GemCost.h"
#include "player/Stars.h"
#include "player/UserMgr.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"

namespace kelmor
{

using namespace proto;

static const Setting<int> kChangeNameCost{"ChangePlayerNameCost", 0};
constexpr double kProductInterval = 1; // seconds of real time

kelmor::Event<const PresetTeam&> PlayerMgr::OnPresetTeamChanged;
kelmor::Event<int> PlayerMgr::OnTeamPresetUnlocked;
kelmor::Event<> PlayerMgr::OnPlayerInfoChanged;
kelmor::Event<> PlayerMgr::OnPlayerBehaviourDataReady;

void PlayerMgr::Created()
{
    On(Player::OnPlayerDataChanged, &PlayerMgr::BelongingsChanged);
    On(Player::OnResourceUpdated, &PlayerMgr::BelongingsChanged);
    On(Player::OnPlayerItemChanged, &PlayerMgr::BelongingsChanged); // keys and tickets are items
}

// Called many times in one frame while data is loading, so the display is updated only once.
void PlayerMgr::BelongingsChanged()
{
    if (!IsPending(&PlayerMgr::ShowBelongings)) Later(0, &PlayerMgr::ShowBelongings);
}
void PlayerMgr::ShowBelongings() { GameUI::HandleResourceUpdate(); }

void PlayerMgr::Update()
{
    AskForNames();
    if (Clock::Real() < m_productTime) return;
    m_productTime = Clock::Real() + kProductInterval;
    if (m_player) m_player->UpdateResProduct();
}

// ---- the local player

Player* PlayerMgr::GetLocalPlayer() { return Exists() ? Instance().m_player.get() : nullptr; }

Player* PlayerMgr::GetPlayer(std::string_view userId)
{
    Player* player = GetLocalPlayer();
    return player && player->UserId() == userId ? player : nullptr;
}

std::string PlayerMgr::LocalPlayerName() { return Me().Name(); }
int PlayerMgr::LocalPlayerLevel() { return Me().Level(); }

void PlayerMgr::UpdatePlayer(std::string_view userId)
{
    if (userId.empty()) return LogError("User id can not be null or empty!");
    m_player = std::make_unique<Player>(std::string(userId));
}

Outcome<Answer> PlayerMgr::UpdateLocalPlayer(int mask)
{
    UpdatePlayer(KNetworkClient::Instance().UserId());
    return PlayerMessage::SendPlayerDataReq(mask);
}

// ---- saved teams and runes. If the server sends several for one slot, the first is used.

void PlayerMgr::InitPresetTeam(std::vector<PresetTeam> presets)
{
    presetTeam.clear();
    for (PresetTeam& preset : presets) presetTeam.try_emplace(preset.index, std::move(preset));
}

void PlayerMgr::UpdatePresetTeam(PresetTeam preset)
{
    const int index = preset.index;
    OnPresetTeamChanged(presetTeam[index] = std::move(preset));
}

void PlayerMgr::UpdateTeamPresetUnlcokTwice(int count) { OnTeamPresetUnlocked(teamPresetUnlockTwice = count); }

void PlayerMgr::InitRunePreset(std::vector<RunePreset> presets)
{
    presetRune.clear();
    for (RunePreset& preset : presets) presetRune.try_emplace(preset.index, std::move(preset));
}

void PlayerMgr::InitSyntheticData(std::vector<SyntheticEventData> events)
{
    syntheticEvents.clear();
    for (SyntheticEventData& event : events) syntheticEvents.try_emplace(event.eventName, std::move(event));
}

// ---- name, portrait and statistics

static Session<Pending> s_naming; // one at a time, because only the first new name is free

void PlayerMgr::UpdatePlayerName(std::string_view name) { s_naming->Call<MSG_PLAYER_SET_NAME_REQ>({.name = name}); }

int PlayerMgr::UpdateNameCost() const { return m_player && m_player->shouldResetNameCost ? LaterNameCost() : 0; }
int PlayerMgr::LaterNameCost() { return kChangeNameCost; }

void PlayerMgr::HandlePlayerSetNameRsp(const MsgPlayerSetNameRsp& answer)
{
    if (!m_player) return;
    m_player->SetName(answer.name);
    m_player->hasSetName = true;
    m_player->shouldResetNameCost = true;
    LogUserInfoUpdate(*m_player);
    OnPlayerInfoChanged();
    Toast(Text("SET_PLAYER_NAME_SUCCESS", {answer.name}), MessageType::Success);
}

void PlayerMgr::UpdatePlayerIcon(std::string_view portrait, std::string_view frame)
{
    MsgPlayerUpdateIconReq request{.iconStr = portrait};
    if (!frame.empty()) request.frameIconStr = frame;
    Send<MSG_PLAYER_UPDATE_ICON_REQ>(std::move(request));
}

void PlayerMgr::HandlePlayerUpdateIconRsp(const MsgPlayerUpdateIconRsp& answer)
{
    if (!m_player) return;
    m_player->SetPortrait(answer.iconStr);
    if (!answer.frameIconStr.empty()) m_player->SetPortraitFrame(answer.frameIconStr);
    OnPlayerInfoChanged();
}

Process PlayerMgr::UpdateTimeZone(int timeZone)
{
    const Answer answer = co_await Send<MSG_PLAYER_UPDATE_TIME_ZONE_REQ>({.timeZone = timeZone});
    if (!answer) co_return;
    const int agreed = answer.Get<MSG_PLAYER_UPDATE_TIME_ZONE_RSP>().timeZone;
    const bool isNew = agreed != UserMgr::TimeZone();
    if (isNew) UserMgr::SetTimeZone(agreed);
    UserMgr::SaveUserSettings();
    Toast(isNew ? "TIMEZONE/SET_TIMEZONE_SUCCESS" : ErrorText(PLAYER_TIMEZONE_CHANGED_FREQUENTLY), MessageType::Warning);
    if (isNew) GameCore::PromptToQuit(true);
}

void PlayerMgr::HandlePlayerBehaviourInfoRsp(const MsgPlayerBehaviourInfoRsp& answer)
{
    m_behaviour = answer;
    // Before the arena is unlocked, these values mean nothing.
    if (m_player && !m_player->pvpInfo.CanPvP()) m_behaviour.bestPvPRankAttained = m_behaviour.bestPvPRatingAttained = 0;
    OnPlayerBehaviourDataReady();
}

void PlayerMgr::LogUserInfoUpdate(const Player& player)
{
    if (!KBi::Enabled()) return;
    Trace("UpdateUserInfo");
    KBi::LogUserInfoUpdate({.userId = player.UserId(),
                            .userName = player.Name(),
                            .userLevel = std::to_string(player.Level()),
                            .userVipLevel = player.vipLevel,
                            .isPaidUser = player.IsPaidUser()});
}

// ---- messages from the server

Process PlayerMgr::HandleSystemMessageRsp(MsgSystemMessageRsp message)
{
    const std::string key = message.main;
    if (key.empty()) co_return;
    if (!Localisation::Find(key)) {
        LogWarning("System message received, but failed to find local key=\"{}\", ignored", key);
        co_return;
    }
    const std::string title = key + "_TITLE";
    std::vector<std::string> parts;
    for (const auto& part : message.parts) {
        const std::string* text = Localisation::Find(part);
        parts.push_back(text ? *text : std::string(part));
    }
    if (!parts.empty()) parts.resize(5);
    const Text heading = Localisation::Find(title) ? title : "SYSTEM_MESSAGE_DEFAULT_TITLE";
    if (co_await MessageBoxLarge({.title = heading, .content = Text(key, parts)})) Send<MSG_SYSTEM_MSG_CONFIRM_REQ>();
}

void PlayerMgr::HandleRateAppRsp(const MsgRateAppRsp* answer)
{
    m_rateAppGameId = answer && !answer->id.empty() ? answer->id : "RateGame1";
}

// ---- calculations

int PlayerMgr::CalcScoreStar(int score) { return StarsOf(score); }

int PlayerMgr::GetGemCurrencyCost(int seconds, int gold, int food) { return GemCostOf(seconds, gold, food); }

} // namespace kelmor
