#include "core/Game.h"
#include "ui/stage/Stages.h"

namespace kelmor
{

// The settings of each kind of viewer.
const Feature viewers = [](Game& game) {
    // For the screens of units, with room for raised weapons.
    const StageLook whole{.most = 3, .room = 1.42f, .middle = 0.5f, .down = 7, .hasGround = true};
    for (const char* viewer : {"HeroViewer", "TowerViewer", "TroopOverrideViewer", "UnitsViewer"})
        game.stages.Add(viewer, whole);
    // For presentations of new heroes. The greeting starts later.
    StageLook arrival = whole;
    arrival.greetsAfter = 1.4;
    arrival.statuesTurn = 30;
    game.stages.Add("HeroSummonedViewer", arrival);
    // For previews beside a description.
    StageLook preview = whole;
    preview.most = 5;
    preview.greetsAfter = 1.4;
    game.stages.Add("HeroPreviewer", preview);
    // For battle reports, with several heroes side by side.
    game.stages.Add("ReportViewer", {.most = 5, .room = 1.24f, .middle = 0.46f, .down = 7, .hasGround = true});
    game.stages.Add("HeroTutorialViewer", {.most = 2});
    // For dialogs about a single hero, whose model fills the picture.
    for (const char* viewer : {"HeroAloneViewer", "HeroAloneParallelViewer"})
        game.stages.Add(viewer, {.most = 1, .room = 1.08f, .middle = 0.5f});
    // For portraits.
    game.stages.Add("HeroIconPortraitViewer",
                    {.most = 15, .down = 6, .faces = 157, .isPortrait = true, .behind = Color::Hex(0x3B5680)});
};

} // namespace kelmor
