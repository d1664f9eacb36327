#include "modes/tv/TVMgr.h"

#include "battle/Battle.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/ReplayTimes.h"
#include "config/ServerTime.h"
#include "core/ChatLinks.h"
#include "core/Lessons.h"
#include "core/LevelMgr.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "modes/events/PromoCodeMgr.h"
#include "modes/tv/GameDialogStreamerPerspective.h"
#include "net/Send.h"
#include "platform/sound/SoundMgr.h"
#include "player/Player.h"
#include "proto/battle.pb.h"
#include "proto/player.pb.h"
#include "social/chat/ChatMgr.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr double kAskAgain = 5, kNoMatch = 1, kHeartInterval = 1, kSettles = 0.5; // s
constexpr int kMostHearts = 20, kChatIsFresh = 30;                                // s

// Whether the message is a heart or gem of another player for the current match. Old messages and wrong numbers are ignored.
bool IsForUs(const ChatLine& line)
{
    return TVMgr::Exists() && line.sender != Me().UserId() && line.Number(0) == TVMgr::Instance().CurrentChannel().Id &&
           KUtility::NowSecond() - line.time < kChatIsFresh;
}
const ChatLink hearts{"tv_like", {.least = 3, .arrived = [](const ChatLine& line) {
                                      const auto battle = Parse<std::int64_t>(line.values[2]);
                                      if (battle && IsForUs(line)) TVMgr::Instance().HearHearts(*battle, line.Number(1));
                                  }}};
const ChatLink gems{"tv_gem", {.least = 1, .arrived = [](const ChatLine& line) {
                                   if (IsForUs(line)) TVMgr::Instance().onGem();
                               }}};
} // namespace

void TVMgr::Created() { On(GameUI::OnScreenSwitchEnd, &Self::ScreenSwitched); }

// ---- on and off

void TVMgr::StartTV(int channel, bool hasIntro)
{
    CloseTV();
    m_channel = channel;
    On(CombatMgr::Instance().onCombatFinish, &Self::Finished);
    m_watching = Watch(hasIntro);
}

void TVMgr::CloseTV()
{
    if (m_phase == Phase::Closed) return;
    SendHeartNow();
    m_watching.Stop();
    Off(CombatMgr::Instance().onCombatFinish, &Self::Finished);
    if (!CombatMgr::Instance().IsIdle()) CombatMgr::Instance().AbortCombat();
    m_match = nullptr;
    m_loaded = 0;
    m_isLoading = false;
    Show(Phase::Closed);
}

void TVMgr::ChangeTVChannel() { Send<MSG_TV_CHANGE_CHANNEL_REQ>({.channel = m_channel}); }

void TVMgr::HandleChannel(const MsgTVChangeChannelRsp& news)
{
    Me().tvChannel = news.channel;
    if (Exists() && Instance().m_phase != Phase::Closed) Instance().StartTV(news.channel, false);
}

void TVMgr::Show(Phase phase, double seconds)
{
    m_phase = phase;
    m_phaseEnds = Clock::Real() + seconds;
    onPhase();
}

double TVMgr::SecondsLeft() const { return std::max(m_phaseEnds - Clock::Real(), 0.0); }

// ---- one evening

Process TVMgr::Watch(bool hasIntro)
{
    const Guard asBefore = [] { SetCatchingUp(false); };
    const ReplayTimes times = ReplayTimes::Get();
    bool isFirst = true;
    int sequence = 0;
    Show(Phase::Opening);
    if (hasIntro) co_await RealSeconds(times.intro);
    for (;;) {
        const Answer answer =
            co_await Send<MSG_TV_CHANNEL_MATCH_REQ>({.channelId = m_channel, .isFirstReq = isFirst, .currentSeqNum = sequence});
        const double asked = Clock::Real();
        if (!answer) {
            Show(Phase::NoMatch);
            co_await RealSeconds(kAskAgain);
            continue;
        }
        const MsgTVMatchRsp& told = answer.Get<MSG_TV_CHANNEL_MATCH_RSP>();
        m_match = ReadMatch(answer);
        if (!m_match) {
            const double wait = told.channelStatus == TVS_WaitForNextMatch ? told.timeToNextMatchMs / 1000.0 : kNoMatch;
            Show(Phase::NoMatch, told.channelStatus == TVS_WaitForNextMatch ? wait : 0);
            co_await RealSeconds(std::clamp(wait, 1.0, 600.0));
            continue;
        }
        const double end = asked + (told.totalMatchTime - told.currentMatchTime) / 1000.0;
        if (end - asked < times.end + times.after) { // it would be over at once
            Show(Phase::NoMatch, end - asked);
            co_await RealSeconds(end - asked + 0.5);
            continue;
        }

        // The battle loads behind a card that hides the field, unless it did so while the last result was read, and waits there
        // for its moment.
        const double begins = Clock::Real() + times.before;
        Show(Phase::MatchIntro, m_loaded == m_match->BattleId() ? 0 : times.before);
        co_await Until([this] { return !isCovered || isCovered(); });
        isFirst = false;
        sequence = m_match->sequence;
        co_await Stand();
        // Starts the fight so that it ends at the same time for all viewers.
        const double seen = m_match->combatTime - (end - Clock::Real() - times.after);
        if (seen <= 0)
            co_await Until([begins] { return Clock::Real() >= begins; });
        else
            Show(Phase::Syncing);
        m_isOnAir = true;
        if (seen > 0) {
            SetCatchingUp(true);
            co_await Until(
                [this, seen] { return m_isOver || (CommandRunner::IsReplaying() && CommandRunner::GetTime() >= seen); });
            SetCatchingUp(false);
            co_await RealSeconds(kSettles);
        }
        if (!m_isOver) Show(Phase::Playing);
        // A fight may end some seconds later than planned. Catching up takes a tenth of what was missed.
        constexpr double kLate = 10;
        const double latest = end + kLate + std::max(seen, 0.0) / 10;
        co_await Until([this, latest] { return m_isOver || Clock::Real() >= latest; });
        const bool isMissed = !m_isOver; // the app was in the background
        if (isMissed) CombatMgr::Instance().AbortCombat();
        Show(Phase::Results, std::max(end - Clock::Real(), times.after));
        if (!isMissed) co_await Preload();
        co_await Until([this] { return SecondsLeft() <= 0; });
    }
}

// The match's armies on the field, and what they will do.
Task<void> TVMgr::Stand()
{
    if (m_loaded == m_match->BattleId()) co_await Until([this] { return m_isStanding; });
    if (m_loaded != m_match->BattleId() || !CombatMgr::Instance().LoadReplayCommands(*m_match->log)) {
        if (!CombatMgr::Instance().IsIdle()) CombatMgr::Instance().AbortCombat(); // another match than the announced one
        while (!Load(*m_match->log)) co_await RealSeconds(1);
        co_await Until([this] { return m_isStanding; });
    }
    m_loaded = 0;
    m_isLoading = false;
    onPhase();
}

// Loads the next match while the result covers the field.
Task<void> TVMgr::Preload()
{
    const std::shared_ptr<const TVUIData> match = m_match;
    if (match->next.header->battleId < 1) co_return;
    // The player may be answering the question whether to leave.
    co_await Until([this] { return SecondsLeft() <= 0 || (!GameUI::IsPrompting() && (!isCovered || isCovered())); });
    if (SecondsLeft() <= 0 || !Load(match->next)) co_return;
    m_loaded = match->next.header->battleId;
    co_await Until([] { return !CombatMgr::Instance().TaskHasProgress(); }); // loaded: the player can leave again
    m_isLoading = false;
    onPhase();
}

bool TVMgr::Load(const MsgCombatCommandSet& log)
{
    if (!CombatMgr::Instance().IsIdle() || LevelMgr::Instance().IsLoading()) return false;
    m_isLoading = true;
    m_isStanding = m_isOnAir = m_isOver = false;
    if (GameUI::IsPrompting()) GameUI::CloseDialog(GameUI::GetCurDialogName()); // the question whether to leave is closed
    CombatMgr::Instance().LoadReplay(log, {.screen = "ScreenTV", .mayBegin = &TVMgr::MayBegin});
    onPhase();
    return true;
}

// Called in each frame after all armies have been created.
bool TVMgr::MayBegin()
{
    TVMgr& tv = Instance();
    tv.m_isStanding = true;
    return tv.m_isOnAir;
}

void TVMgr::SetCatchingUp(bool on)
{
    if (Battle::Current().catchingUp == on) return;
    Battle::Current().catchingUp = on;
    SoundMgr::SetStopPlay(on);
    on ? CombatTimebase::TvSyncOn() : CombatTimebase::TvSyncOff();
}

// ---- hearts

void TVMgr::GiveHeart()
{
    if (HasGivenHeart()) return;
    m_heartFor = m_match ? m_match->BattleId() : 0;
    onHearts(1);
    if (!m_match || m_match->WinnerId.empty()) return;
    m_heartWaits = m_match->WinnerId;
    SendHeart();
}

Process TVMgr::SendHeart()
{
    co_await Until([this] { return Clock::Real() - m_lastHeart >= kHeartInterval; });
    SendHeartNow();
}

void TVMgr::SendHeartNow()
{
    if (m_heartWaits.empty()) return;
    Send<MSG_LIKE_PLAYER_REQ>({.likeUserId = std::exchange(m_heartWaits, {})});
    m_lastHeart = Clock::Real();
    if (!ChatMgr::Exists()) return;
    ChatMgr::Instance().SendTVMsg(ContructData("tv_like", {std::to_string(m_channel), "1", std::to_string(m_heartFor)}), true,
                                  false, false);
}

void TVMgr::HearHearts(std::int64_t battle, int count)
{
    if (count > 0 && m_match && m_match->BattleId() == battle) onHearts(std::min(count, kMostHearts));
}

bool TVMgr::OffersGem() const
{
    return (m_phase == Phase::Playing || m_phase == Phase::Results) && !m_match->rewardCode.empty() &&
           m_gemCode != m_match->rewardCode && Clock::Real() >= m_match->rewardAt;
}

void TVMgr::TakeGem()
{
    if (!OffersGem()) return;
    m_gemCode = m_match->rewardCode;
    const bool hasWon = m_match->WinnerId == m_match->PlayerInfo.userId;
    PromoCodeMgr::TvWinner() = hasWon ? m_match->PlayerInfo.name : m_match->EnemyName();
    PromoCodeMgr::HandleUsePromoCodeReq(m_match->rewardCode, m_channel);
    onGem();
    if (ChatMgr::Exists())
        ChatMgr::Instance().SendTVMsg(ContructData("tv_gem", {std::to_string(m_channel)}), true, false, false);
}

// ---- the player on TV

void TVMgr::HandleStreamerPerspective(const MsgTVStreamerPerspectiveRsp& offer)
{
    if (offer.state) m_offer = {offer.channel, Clock::Real() + static_cast<double>(offer.time.Get())};
}

// The announcement opens in the report, or once the player has left it.
void TVMgr::ScreenSwitched(const std::string& from, const std::string& to)
{
    m_offering.Stop();
    if (to.find("Report") != to.npos) m_offering = OpenDialogStreamerPerspective();
    if (to.find("Report") != to.npos || from.find("Report") == from.npos) return;
    if (auto offer = TakeOffer())
        GameUI::Objects()->OpenInPlay("StreamerPerspective", std::make_shared<DialogPassby<UIStreamerPerspectiveInfo>>(*offer),
                                      [until = offer->until] { return Clock::Real() < until; });
}

std::optional<UIStreamerPerspectiveInfo> TVMgr::TakeOffer()
{
    if (m_offer.until <= Clock::Real() || !Lessons::IsDone("TutorialComplete")) return {};
    const Offer offer = std::exchange(m_offer, {});
    return UIStreamerPerspectiveInfo{.channelId = offer.channel, .until = offer.until, .willLived = true};
}

// Opens after the report's other messages.
Process TVMgr::OpenDialogStreamerPerspective()
{
    constexpr double kFirst = 5, kNext = 4; // at most, in seconds: until the report's first message, and between two of them
    double opens = Clock::Real() + kFirst;
    co_await Until([&opens] {
        if (!GameUI::IsIdle() || GameUI::IsAnyDialogOpened() || TutorialOverlay::IsSpeaking())
            opens = std::max(opens, Clock::Real() + kNext);
        return Clock::Real() >= opens;
    });
    if (auto offer = TakeOffer()) kelmor::Show(*offer);
}

} // namespace kelmor
