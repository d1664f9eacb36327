#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "modes/tv/TvMatch.h"

namespace kelmor
{

namespace proto
{
struct MsgTVStreamerPerspectiveRsp;
}

// The arena's TV: everybody on a channel sees the same fight at the same moment. The server says what is on and how far it has
// come; here it is loaded, caught up with, played to its end, and followed by the next. All of one evening is one process:
// however it ends, the game's speed and its sounds are as before.
//     TVMgr::Instance().StartTV(player->tvChannel);
//     On(TVMgr::Instance().onPhase, &Self::ShowPhase);
class TVMgr : public Singleton<TVMgr>
{
    PLAIN_COMPONENT(TVMgr)
public:
    enum class Phase
    {
        Closed,
        Opening,    // nothing is known yet
        NoMatch,    // or too late for this one
        MatchIntro, // who fights; the battle loads behind it
        Syncing,    // others are further
        Playing,
        Results
    };

    void StartTV(int channel);
    void CloseTV();
    Process ChangeTVChannel(); // the server says to which
    const TVChannelRes& CurrentChannel() const { return GetTVChannel(m_channel); }

    Phase Now() const { return m_phase; }
    double SecondsLeft() const; // of what is counted down; 0: nothing is
    const TVUIData* Match() const { return m_match.get(); }
    bool IsLoading() const { return m_isLoading; } // nobody leaves meanwhile
    Event<> onPhase;
    bool (*isCovered)() = nullptr; // whether the screen's card hides the field: only then one battle takes another's place

    // ---- what viewers do. One heart for each fight.
    void GiveHeart();
    bool HasGivenHeart() const { return m_heartFor == (m_match ? m_match->BattleId() : 0); }
    Event<int> onHearts; // others' for this fight
    Event<> onGem;       // somebody has taken his
    void HearHearts(std::int64_t battle, int count);
    bool OffersGem() const; // once he has watched for a while
    void TakeGem();

    // ---- the player's own fights. The server has said that one will be shown.
    void HandleStreamerPerspective(const proto::MsgTVStreamerPerspectiveRsp& offer);

protected:
    void Created() override;

private:
    Process Watch();
    Process SendHeart();
    void SendHeartNow();
    void Show(Phase phase, double seconds = 0);
    Task<void> Stand();
    Task<void> Preload();
    bool Load(const proto::MsgCombatCommandSet& log);
    void Finished() { m_isOver = true; }
    void ScreenSwitched(const std::string& from, const std::string& to);
    Process OpenDialogStreamerPerspective();
    static bool MayBegin();
    static void SetCatchingUp(bool on);

    Phase m_phase = Phase::Closed;
    double m_phaseEnds = 0; // real time
    int m_channel = 1;
    std::shared_ptr<const TVUIData> m_match;
    Process m_watching;
    std::int64_t m_loaded = 0; // the battle on the field, or on its way there
    bool m_isLoading = false, m_isStanding = false, m_isOnAir = false, m_isOver = false;

    std::int64_t m_heartFor = -1, m_gemFor = -1; // battles
    std::string m_heartWaits;                    // for whom
    double m_lastHeart = -1e9;

    struct Offer
    {
        int channel = 0;
        double until = 0; // real time
    } m_offer;
    Process m_offering;
};

} // namespace kelmor
