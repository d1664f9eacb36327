#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/ServerProcess.h"

#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/Post.h"
#include "battle/army/Army.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "net/CombatMessage.h"
#include "net/Feature.h"
#include "net/KNetworkClient.h"

#include <algorithm>
#include <ctime>

using namespace kelmor;
using namespace kelmor::proto;

namespace
{
double Spent()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

template <class Test>
bool Wait(Test test)
{
    for (const double end = Clock::Real() + 20; !test() && Clock::Real() < end;) Engine::Step(1.0 / 60);
    return test();
}

// A battle that the server knows, so that it takes the log.
std::int64_t AskForBattle()
{
    KNetworkClient::Instance().RequestLogin({.id = "bench", .key = ""});
    Wait([] { return KNetworkClient::Instance().IsLogin(); });
    KNetworkClient::Instance().SetCanProcessResponse(true);
    const Outcome<Answer> asked = CombatMessage::SendCampaignCombatInitReq("C1_E1", CampaignDifficultyNormal, "");
    Wait([&] { return asked.IsDone(); });
    return asked.Get().Get<MSG_COMBAT_INIT_RSP>().battleId;
}

std::vector<int> PlaceArmies()
{
    Hero hero;
    hero.stats.Set(HeroStatsEnum::Health, 1'000'000'000);
    hero.stats.Set(HeroStatsEnum::BasicAttackDamage, 100.0f);
    std::vector<int> ids;
    for (int i = 0; i < 12; ++i) {
        const Team team = i < 6 ? TEAM_FRIEND : TEAM_ENEMY;
        Army& army = Object::Make("army").Add<Army>();
        army.CreateArmyFrom(hero, CommandRunner::CreateHeroId(team), team, i % 6, 0);
        CombatObjMgr::Add(army, army, nullptr);
        ids.push_back(army.ICO_Id);
    }
    return ids;
}

void RunCommands(std::int64_t battleId)
{
    Battle::Enter().id = battleId;
    Battle::Current().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    CombatTimebase::Instance();
    const std::vector<int> ids = PlaceArmies();
    CommandRunner::CombatInitData() = {.battleId = battleId, .mode = BATTLE_MODE_CAMPAIGN};
    CombatCommandSender::StartCombat(battleId);
    double longest = 0, all = 0;
    int frames = -2; // in the first ones the sheets are read
    for (std::size_t hit = 0; CommandRunner::CommandCount() < 100'000; ++frames) {
        const double before = Spent();
        for (int i = 0; i < 25; ++i, ++hit) // each brings another one: what it did
            Post::TakeDamage(ids[6 + hit % 6], {.attackerId = ids[hit % 6],
                                                .abilityName = "Strike",
                                                .payloadName = "Strike",
                                                .behaviorName = "StrikeDamage",
                                                .initiatorId = ids[hit % 6]});
        Engine::Step(1.0 / 60);
        const double took = Spent() - before;
        if (frames < 0) continue;
        longest = std::max(longest, took);
        all += took;
    }
    Show("100,000 commands, 50 a frame: the longest frame", longest * 1e3, "ms", AtMost(2));
    Show("on average", all / frames * 1e3, "ms");
    CommandRunner::EndCombat();
    CombatCommandSender::EndCombat({.battleId = battleId});
    Show("and the server has them all", Wait([] { return !CombatCommandSender::Running(); }), "", AtLeast(1));
}

void ReadStats()
{
    ArmyStats stats;
    for (int i = 0; i < 20; ++i) stats.RegisterBuff(i, {.attackerId = i}, ABU_Speed, 0.1f);
    const auto [read] = Fastest([&] { Use(stats.Speed()); });
    Show("a stat with 20 buffs on it", read * 1e9, "ns", AtMost(20));
}
} // namespace

int main()
{
    const ServerProcess server;
    SetLogLevel(4);
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Configuration().LoadGameConfig();
    Configuration().Load(server.settings, "bench");
    Device::Facts().appVersion = "1.0.0";
    RegisterConnection(Answers::Instance());
    Answers::Instance().On(MSG_COMBAT_REPLAY_SEGMENT_RSP, &CombatCommandSender::HandleCombatReplaySegmentRsp);
    Answers::Instance().On(MSG_COMBAT_INIT_RSP, [](const MsgCombatInitRsp&) {});
    RunCommands(AskForBattle());
    ReadStats();
    return Verdict();
}
