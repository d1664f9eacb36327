#include "SourceFolder.h"
#include "support/Bench.h"

#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "modes/bosses/TimedBoss.h"

#include <algorithm>

using namespace kelmor;
using namespace kelmor::proto;

// A boss with two hundred attackers, who has also fought against two hundred of the player's units.
int main()
{
    constexpr int kMany = 200;
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Configuration().LoadGameConfig();
    TimedBoss& boss = WorldBossMgr::Instance();
    const MsgAllianceMiniBossUpdateRsp state{.campaignId = "Ice", .usedTime = 60, .tryCount = 1, .startTime = 1};
    boss.HandleUpdate(&state);
    MsgWorldBossRecordRsp record{.tryCount = 40};
    record.enemyHeroes = {{.heroId = "GlassGiant", .defeated = false, .casualty = 1, .hp = 1000}};
    std::vector<std::string> units;
    for (int i = 0; i < kMany; ++i) {
        units.push_back("HC" + std::to_string(1000 + i));
        record.usedHeroes.push_back({.heroId = units.back(), .defeated = false, .casualty = 0});
    }
    boss.HandleRecord(&record);
    double barring = 1, ranking = 1;
    for (int round = 0; round < 20; ++round) {
        double before = Spent();
        const auto barred = std::ranges::count_if(units, [&](const auto& id) { return !boss.MayFight(UnitKind::Hero, id); });
        barring = std::min(barring, Spent() - before);
        if (barred != kMany) return 1;

        MsgWorldBossHistoryRsp answer;
        for (int place = 1; place <= kMany; ++place)
            answer.totalDamageHistory.push_back({.userId = std::to_string(place),
                                                 .name = "Somebody " + std::to_string(place),
                                                 .level = 20,
                                                 .rank = place,
                                                 .damage = 1'000'000 / place,
                                                 .icon = "portrait_torge",
                                                 .battleId = place});
        answer.maxDamageHistory = answer.totalDamageHistory;
        before = Spent();
        boss.HandleRanking(&answer);
        const std::size_t lines = boss.Ranking(false).size();
        ranking = std::min(ranking, Spent() - before);
        if (lines != kMany) return 1;
    }
    Show("barring 200 used heroes", barring * 1e3, "ms", AtMost(0.1));
    Show("a ranking of 200, from the answer to its lines", ranking * 1e3, "ms", AtMost(10));
    return Verdict();
}
