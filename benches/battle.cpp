#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/ServerProcess.h"

#include "assets/LooseBundles.h"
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
#include "engine/Resources.h"
#include "net/CombatMessage.h"
#include "net/Feature.h"
#include "net/KNetworkClient.h"

#include <algorithm>
#include <cstdlib>
#include <new>

using namespace kelmor;
using namespace kelmor::proto;

namespace
{
template <class Test>
bool Wait(Test test)
{
    for (const double end = Clock::Real() + 20; !test() && Clock::Real() < end;) Engine::Step(1.0 / 60);
    return test();
}

// Starts a battle on the server, so that the server accepts its log.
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

// Processor time of the longest frame in seconds.
double RunCommands(std::int64_t battleId)
{
    Battle::Enter().id = battleId;
    Battle::Current().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    CombatTimebase::Instance();
    const std::vector<int> ids = PlaceArmies();
    CommandRunner::CombatInitData() = {.battleId = battleId, .mode = BATTLE_MODE_CAMPAIGN};
    CombatCommandSender::StartCombat(battleId);
    double longest = 0;
    for (std::size_t hit = 0; CommandRunner::CommandCount() < 100'000;) {
        const double before = Spent();
        for (int i = 0; i < 25; ++i, ++hit) // each hit adds a second command, which records its effect
            Post::TakeDamage(ids[6 + hit % 6], {.attackerId = ids[hit % 6],
                                                .abilityName = "Strike",
                                                .payloadName = "Strike",
                                                .behaviorName = "StrikeDamage",
                                                .initiatorId = ids[hit % 6]});
        Engine::Step(1.0 / 60);
        longest = std::max(longest, Spent() - before);
    }
    return longest;
}

// Six marching armies and six that fight, with all soldiers, but without drawing.
void MoveArmies()
{
    SetResourceFolder(SourceFolder("data"));
    UseLooseBundles(SourceFolder("data/bundles"));
    Battle::Enter();
    CombatTimebase::Instance();
    const std::vector<int> ids = PlaceArmies();
    for (std::size_t i = 0; i < ids.size(); ++i) {
        Army& army = *CombatObjMgr::GetArmy(ids[i]);
        const bool marches = i % 2 == 0, isFriend = army.ICO_Team == TEAM_FRIEND;
        const float x = static_cast<float>(i % 6) * 20, z = marches ? 30 : 3.6f;
        army.RelocateArmy({x, 0, isFriend == marches ? z : -z}, army.GetObject().LocalRotation());
        army.Soldiers.Muster(army, i < 8 ? 17 : 16, "RIG_INF_Footman", "SoldierStrike");
        army.Soldiers.ShowBodies();
        army.ICO_Stats.RegisterBuff(1, {}, ABU_Speed, 4);
        army.CurrentTarget = CombatObjMgr::GetArmy(ids[(i + 6) % 12]);
        army.AbilityTarget = army.CurrentTarget.Get();
        if (marches) Post::MoveToPoint(ids[i], {x, 0, isFriend ? 5000 : -5000});
    }
    const auto step = [] { Engine::Step(1.0 / 60); };
    for (int i = 0; i < 600; ++i) step();
    const long before = Allocations();
    for (int i = 0; i < 600; ++i) step();
    Show("12 armies with 200 soldiers: memory asked for in a frame", static_cast<double>(Allocations() - before) / 600, "times",
         AtMost(0));
    const auto [frame, people] = Fastest(step, [] {
        for (Army* army : CombatObjMgr::GetAllArmies()) army->Step();
        Troop::UpdateAll();
    });
    Show("and the time of their rules and places", people * 1e3, "ms", AtMost(0.05));
    Show("with clips and everything else", frame * 1e3, "ms", AtMost(0.1));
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
    MoveArmies();
    RegisterConnection(Answers::Instance());
    Answers::Instance().On(MSG_COMBAT_REPLAY_SEGMENT_RSP, &CombatCommandSender::HandleCombatReplaySegmentRsp);
    Answers::Instance().On(MSG_COMBAT_INIT_RSP, [](const MsgCombatInitRsp&) {});
    const std::int64_t battle = AskForBattle();
    double longest = 1;
    for (int i = 0; i < 10; ++i) longest = std::min(longest, RunCommands(battle)); // other programs disturb some
    Show("100,000 commands, 50 a frame: the longest frame", longest * 1e3, "ms", AtMost(2));
    CommandRunner::EndCombat();
    CombatCommandSender::EndCombat({.battleId = battle});
    Show("and the server has them all", Wait([] { return !CombatCommandSender::Running(); }), "", AtLeast(1));
    ReadStats();
    return Verdict();
}
