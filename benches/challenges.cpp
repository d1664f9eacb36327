#include "SourceFolder.h"
#include "support/Bench.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "modes/challenges/DailyChallenge.h"
#include "modes/challenges/MiniBoss.h"
#include "modes/challenges/SpecialChallenge.h"

#include <algorithm>

using namespace kelmor;
using namespace kelmor::proto;

template <class Make>
static void Measure(const char* what, Make make)
{
    double least = 1;
    for (int round = 0; round < 20; ++round) {
        const double before = Spent();
        const auto info = make().GetCampaignInfo();
        least = std::min(least, Spent() - before);
        if (!info || info->armyHeros.empty()) least = 1;
    }
    Show(what, least * 1e3, "ms", AtMost(2));
}

// What a challenge's set-up screen shows: who stands there, how strong they are, what they leave.
int main()
{
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Configuration().LoadGameConfig();
    const std::vector<DailyChallengeHeroDifference> heroes(5, {.level = 20, .color = 3, .star = 1});

    const DailyChallenge daily{
        .startTime = 1, .challengeId = "Silence", .heros = heroes, .endLeftSecond = 30'000, .power = 8200};
    Measure("the daily challenge", [&] { return DailyChallengeProvider(daily); });

    SpecialChallengeNetwork special{.id = "SC1", .leftTime = 20'000, .normalFightCount = 1, .foodCostNormal = 8};
    special.heros = heroes;
    const MsgSpecialChallengeRsp answer{.challenge = special};
    SpecialChallengeMgr::OnSpecialChallengeRsp(&answer);
    Measure("the special challenge", [] { return SpecialChallengeProvider(); });

    MiniBossData data{.normalHeroes = heroes, .eliteHeroes = heroes, .hellHeroes = heroes};
    data.currentMiniBoss = MiniBoss{.miniBossId = "Plate",
                                    .endTime = KUtility::NowMilliSec() + 900'000,
                                    .normalPower = 6200,
                                    .elitePower = 7400,
                                    .hellPower = 8800,
                                    .chapter = 2,
                                    .secondMiniBossId = "Hymn",
                                    .thirdMiniBossId = "Ember"};
    data.miniBossState = {false, false, false};
    MiniBossMgr::HandleMiniBossRsp({.data = data});
    Measure("a mini boss's face", [] { return MiniBossProvider(); });
    return Verdict();
}
