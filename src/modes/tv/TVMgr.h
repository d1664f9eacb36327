#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "modes/tv/TvMatch.h"

#include <optional>

namespace kelmor
{

namespace proto
{
struct MsgTVStreamerPerspectiveRsp;
}
struct UIStreamerPerspectiveInfo;

// The arena's TV: all viewers of a channel see the same fight at the same time. The server sends the match and its current
// time. The client loads it, catches up, plays it to the end, and continues with the next one. All of this is one process,
// which restores the game's speed and sound however it ends.
//     TVMgr::Instance().StartTV(player->tvChannel);
//     On(TVMgr::Instance().onPhase, &Self::ShowPhase);
class TVMgr : public Singleton<TVMgr>
{
    PLAIN_COMPONENT(TVMgr)
public:
    enum class Phase
    {
        Closed,
        Opening,    // waits for the server's first answer
        NoMatch,    // no match, or the current one is almost over
        MatchIntro, // shows the players while the battle is loading
        Syncing,    // catches up with the other viewers
        Playing,
        Results
    };

    void StartTV(int channel, bool hasIntro = true);
    void CloseTV();
    static void HandleChannel(const proto::MsgTVChangeChannelRsp& news); // also unasked
    void ChangeTVChannel();                                              // the server chooses the new channel
    const TVChannelRes& CurrentChannel() const { return GetTVChannel(m_channel); }

    Phase Now() const { return m_phase; }
    double SecondsLeft() const; // until the phase's countdown ends; 0: no countdown
    const TVUIData* Match() const { return m_match.get(); }
    bool IsLoading() const { return m_isLoading; } // the screen can't be left meanwhile
    Event<> onPhase;
    bool (*isCovered)() = nullptr; // whether the screen's card hides the field: only then one battle takes another's place

    // ---- what viewers do. One heart for each fight.
    void GiveHeart();
    bool HasGivenHeart() const { return m_heartFor == (m_match ? m_match->BattleId() : 0); }
    Event<int> onHearts; // the number of new hearts for this fight
    Event<> onGem;       // a viewer has taken a gem
    void HearHearts(std::int64_t battle, int count);
    bool OffersGem() const; // after the player has watched for a while
    void TakeGem();

    // ---- the player's own fights. The server has said that one will be shown.
    void HandleStreamerPerspective(const proto::MsgTVStreamerPerspectiveRsp& offer);

protected:
    void Created() override;

private:
    Process Watch(bool hasIntro);
    Process SendHeart();
    void SendHeartNow();
    void Show(Phase phase, double seconds = 0);
    Task<void> Stand();
    Task<void> Preload();
    bool Load(const proto::MsgCombatCommandSet& log);
    void Finished() { m_isOver = true; }
    void ScreenSwitched(const std::string& from, const std::string& to);
    Process OpenDialogStreamerPerspective();
    std::optional<UIStreamerPerspectiveInfo> TakeOffer(); // the announcement that is still to be shown; empty: none
    static bool MayBegin();
    static void SetCatchingUp(bool on);

    Phase m_phase = Phase::Closed;
    double m_phaseEnds = 0; // real time
    int m_channel = 1;
    std::shared_ptr<const TVUIData> m_match;
    Process m_watching;
    std::int64_t m_loaded = 0; // the battle on the field, or on its way there
    bool m_isLoading = false, m_isStanding = false, m_isOnAir = false, m_isOver = false;

    std::int64_t m_heartFor = -1; // the battle
    std::string m_gemCode;        // of the last gem that was taken; a fight that is shown again may bring another one
    std::string m_heartWaits;     // the player that a like will be sent to
    double m_lastHeart = -1e9;

    struct Offer
    {
        int channel = 0;
        double until = 0; // real time
    } m_offer;
    Process m_offering;
};

} // namespace kelmor
