#include "modes/challenges/Samples.h"

#include "config/ServerTime.h"

namespace kelmor
{

using namespace proto;

namespace
{
std::vector<DailyChallengeHeroDifference> Opponents() { return {5, {.level = 20, .color = 3, .star = 1}}; }
} // namespace

DailyChallenge SampleDailyChallenge()
{
    return {.startTime = 1, .challengeId = "Silence", .heros = Opponents(), .endLeftSecond = 30'000, .power = 8200};
}

MsgSpecialChallengeRsp SampleSpecialChallenge()
{
    SpecialChallengeNetwork challenge{.id = "SC1", .leftTime = 20'000, .normalFightCount = 1, .foodCostNormal = 8};
    challenge.heros = Opponents();
    challenge.normalReward = {{.thing = GameGoldCurrency, .count = 5200}};
    return {.challenge = challenge};
}

MiniBossData SampleMiniBoss()
{
    MiniBossData data{.normalHeroes = Opponents(), .eliteHeroes = Opponents(), .hellHeroes = Opponents()};
    data.currentMiniBoss = MiniBoss{.miniBossId = "Plate",
                                    .endTime = KUtility::NowMilliSec() + 900'000,
                                    .normalPower = 6200,
                                    .elitePower = 7400,
                                    .hellPower = 8800,
                                    .chapter = 2,
                                    .secondMiniBossId = "Hymn",
                                    .thirdMiniBossId = "Ember"};
    data.miniBossState = {true, false, false};
    data.currentPhase = 2;
    data.enableMiniEvent = true;
    data.contribution = 240;
    data.currentPhaseEndTime = 5'000'000;
    return data;
}

} // namespace kelmor
