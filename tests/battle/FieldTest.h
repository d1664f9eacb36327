#pragma once

#include "battle/flow/CombatMgr.h"
#include "net/NetworkMonitor.h"
#include "platform/Sound.h"
#include "support/GameTest.h"

namespace kelmor
{

// The music that was asked for last.
class HeardMusic final : public SoundPlayer
{
public:
    HeardMusic() : m_before(std::exchange(s_current, this)) {}
    ~HeardMusic() override { s_current = m_before; }
    void PlayMusic(std::string_view name) override { playing = name; }
    std::string playing;

private:
    SoundPlayer* const m_before;
};

// Whether the dialog "Connecting" has covered the screen since this was made.
struct ConnectingWatch : Living
{
    ConnectingWatch() { OnConnecting().Add(*this, &ConnectingWatch::Hear); }
    void Hear(const bool& wanted, const Text&) { wasShown |= wanted; }
    bool wasShown = false;
};

// Goes from the log-in to the next fight of the campaign by taps.
struct FieldTest : GameTest
{
    testing::AssertionResult OpenTeam()
    {
        if (const auto done = EnterCity(); !done) return done;
        return TakeSteps({{"buttonBattle", "Campaign"}, {"CampaignFight", "BattlePveEditTeam"}});
    }
    testing::AssertionResult EnterField()
    {
        if (const auto done = EnterCity(); !done) return done;
        return TakeSteps({{"buttonBattle", "Campaign"}, {"Fight", "CombatDeploy"}});
    }
    testing::AssertionResult BeginFight()
    {
        if (const auto done = EnterField(); !done) return done;
        if (const auto done = Press("Begin"); !done) return done;
        return Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); });
    }
};

} // namespace kelmor
