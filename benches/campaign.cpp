#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "assets/LooseBundles.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/ui/UIFollow.h"
#include "modes/campaign/CampaignMgr.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

#include <algorithm>

using namespace kelmor;
using namespace kelmor::proto;

// Opening the campaign's map, and updating it after a victory.
int main()
{
    UseTwoProcessors();
    Player& player = PlayerAtHome();
    UseLooseBundles(SourceFolder("data/bundles"));
    player.SetLevel(20);
    ScreenAtHome();

    CampaignRecords& records = player.Get<CampaignRecords>();
    std::vector<CampaignRecord> won;
    for (const ResCampaignInfo& node : CampaignMgr::Nodes().All())
        if (node.difficulty == CampaignDifficultyNormal && node.name != "C3_E7")
            won.push_back({.name = node.uniqueName, .score = 90});
    CampaignMgr::Init();
    records.ReloadCampaignHistory(won);
    const auto [change] = Fastest([&] { records.UpdateCampaignHistory({.name = "C3_E6_Normal", .score = 90}); });
    Show("a changed record", change * 1e3, "ms", AtMost(0.1));

    GameModes::Instance().Open();
    Frames(30);
    const double begun = Spent();
    SwitchTo(ContextNodeType::Campaign, {key::IgnoreIdle = true});
    const auto isOpen = [] { return GameUI::CurrentScreen() == "Campaign" && LevelMgr::Instance().IsFinished(); };
    int frames = 0;
    for (; !isOpen() && frames < 600; ++frames) Engine::Step(1.0 / 60);
    const double spent = Spent() - begun;
    Show("the map is open", isOpen(), "", AtLeast(1));
    Show("opening it", spent * 1e3, "ms", AtMost(50));
    Show("in frames", frames, "");

    CampaignMgr::Instance().GoTo(1, CampaignDifficultyNormal, false);
    double slowest = 0;
    for (int i = 0; i < 240; ++i) {
        const double start = Spent();
        Engine::Step(1.0 / 60);
        slowest = std::max(slowest, Spent() - start);
    }
    Show("slowest frame on the way into a chapter, without drawing", slowest * 1e3, "ms", AtMost(16));

    const FrameTime drawn = DrawFrames(240, [](int frame) {
        if (frame % 40 == 0) CampaignMgr::Instance().GoTo(2 - frame / 40 % 2, CampaignDifficultyNormal, false);
    });
    Show("a frame on the way from chapter to chapter on two processors", drawn.real * 1e3, "ms", AtMost(1000.0 / 30));
    Show("and of both processors' time", drawn.processors * 1e3, "ms");
    return Verdict();
}
