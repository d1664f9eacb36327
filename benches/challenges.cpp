#include "SourceFolder.h"
#include "support/Bench.h"

#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "modes/challenges/DailyChallenge.h"
#include "modes/challenges/MiniBoss.h"
#include "modes/challenges/Samples.h"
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

// The data for a challenge's set-up screen: enemies, their power and possible loot.
int main()
{
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Configuration().LoadGameConfig();
    const DailyChallenge daily = SampleDailyChallenge();
    Measure("the daily challenge", [&] { return DailyChallengeProvider(daily); });
    const MsgSpecialChallengeRsp special = SampleSpecialChallenge();
    SpecialChallengeMgr::OnSpecialChallengeRsp(&special);
    Measure("the special challenge", [] { return SpecialChallengeProvider(); });
    MiniBossMgr::HandleMiniBossRsp({.data = SampleMiniBoss()});
    Measure("a mini boss's face", [] { return MiniBossProvider(); });
    return Verdict();
}
