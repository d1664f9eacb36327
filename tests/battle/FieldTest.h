#pragma once

#include "battle/flow/CombatMgr.h"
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

// Goes from the log-in to the next fight of the campaign by taps.
struct FieldTest : GameTest
{
    testing::AssertionResult OpenTeam()
    {
        for (const auto& step :
             {EnterCity(), Press("buttonBattle"), Reach("Campaign"), Press("CampaignFight"), Reach("BattlePveEditTeam")})
            if (!step) return step;
        return testing::AssertionSuccess();
    }
    testing::AssertionResult EnterField()
    {
        for (const auto& step : {EnterCity(), Press("buttonBattle"), Reach("Campaign"), Press("Fight"), Reach("CombatDeploy")})
            if (!step) return step;
        return testing::AssertionSuccess();
    }
    testing::AssertionResult BeginFight()
    {
        for (const auto& step :
             {EnterField(), Press("Begin"), Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); })})
            if (!step) return step;
        return testing::AssertionSuccess();
    }
};

} // namespace kelmor
