#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "core/GameModes.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/ui/UIFollow.h"
#include "modes/crusade/CrusaderMgr.h"
#include "modes/crusade/CrusaderVisualMgr.h"
#include "ui/GameUI.h"

#include <algorithm>

using namespace kelmor;
using namespace kelmor::proto;

// Opening the crusade's map. In the game, the enemies on it are loaded later, three at a time; here they aren't loaded.
int main()
{
    PlayerAtHome();
    ScreenAtHome();
    Crusader run{.startTime = 1, .level = 4, .tier = 1};
    for (int round = 1; round <= 6; ++round)
        run.allLevels.push_back({.level = round, .levelHeros = {{.id = "HC001", .level = 12, .colorRank = 3, .star = 2}}});
    CrusaderMgr::Instance().UpdateState(run);
    GameModes::Instance().Open();
    Frames(30);

    const double begun = Spent();
    SwitchTo(ContextNodeType::Crusader, {key::IgnoreIdle = true});
    const auto isOpen = [] { return GameUI::CurrentScreen() == "Crusader" && LevelMgr::Instance().IsFinished(); };
    int frames = 0;
    for (; !isOpen() && frames < 600; ++frames) Engine::Step(1.0 / 60);
    const double spent = Spent() - begun;
    const auto rounds = Object::FindAll<CrusaderNode>();
    Show("rounds that stand there", static_cast<double>(std::ranges::count_if(rounds, &CrusaderNode::IsUp)), "", AtLeast(4));
    Show("opening it", spent * 1e3, "ms", AtMost(50));
    Show("in frames", frames, "");

    Frames(300); // until nothing moves any more
    constexpr int kFrames = 600;
    Show("a frame at rest, without drawing", Frames(kFrames) / kFrames * 1e3, "ms", AtMost(0.2));
    return Verdict();
}
