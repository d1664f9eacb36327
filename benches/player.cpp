#include "SourceFolder.h"
#include "config/Session.h"
#include "config/SheetSource.h"
#include "core/Starts.h"
#include "engine/Engine.h"
#include "net/Answers.h"
#include "player/Feature.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"
#include "proto/Record.h"
#include "support/Bench.h"
#include "support/BigPlayer.h"

// Loading the player's data, and reading values that screens need many times in a frame.
using namespace kelmor;
using namespace kelmor::proto;

int main()
{
    Engine::Begin();
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    PlayerDataSteps steps;
    Starts starts;
    RegisterPlayer(Answers::Instance(), steps, starts);
    PlayerMgr& players = PlayerMgr::Instance();
    players.UpdatePlayer("1000000042");
    Player& player = *PlayerMgr::GetLocalPlayer();

    const std::string bytes = Write(MakeBigPlayer());
    const auto [read, applied] = Fastest([&] { Use(Read<MsgPlayerDataRsp>(bytes)); },
                                         [&] {
                                             MsgPlayerDataRsp data = Read<MsgPlayerDataRsp>(bytes);
                                             for (int step = 0; step < int(LoadStep::End); ++step)
                                                 if (LoadStep(step) != LoadStep::Behaviour) // this step sends a request
                                                     steps.Run(LoadStep(step), player, data);
                                         });
    Show("player data, size", static_cast<double>(bytes.size()) / 1000, "KB");
    Show("player data, decoding", read * 1e3, "ms");
    Show("player data, applying", (applied - read) * 1e3, "ms", AtMost(2));

    MsgIdNameMappingRsp names;
    for (int i = 0; i < 1000; ++i) names.idnames.push_back({.userId = Serial(i), .userName = "Ann", .level = i});
    const auto [merged, asked, limit, level, tick] =
        Fastest([&] { players.HandleIdNameMappingRsp(names); }, [&] { Use(players.GetInfoById("HC500")); },
                [&] { Use(PlayerMgr::GetResourceLimit(ResFoodCurrency)); }, [&] { Use(PlayerMgr::FindApproachLevel(70'000)); },
                [&] { Use(player.UpdateResProduct()); });
    Show("a thousand names, kept", merged * 1e6, "us");
    Show("a known name", asked * 1e9, "ns");
    Show("the cap of food", limit * 1e9, "ns");
    Show("the level for an experience", level * 1e9, "ns");
    Show("a second's production", tick * 1e9, "ns");
    Engine::Quit();
    return Verdict();
}
