#include "core/Game.h"
#include "ui/stage/Stages.h"

namespace kelmor
{

// How each kind of viewer shows somebody.
const Feature viewers = [](Game& game) {
    // Of the screens of units: he stands there with room for what he lifts.
    const StageLook whole{.most = 3, .room = 1.42f, .middle = 0.5f, .down = 7, .hasGround = true};
    for (const char* viewer : {"HeroViewer", "TowerViewer", "TroopOverrideViewer", "UnitsViewer"})
        game.stages.Add(viewer, whole);
    // Of reveals: one takes a look at him first.
    StageLook arrival = whole;
    arrival.greetsAfter = 1.4;
    arrival.statuesTurn = 30;
    game.stages.Add("HeroSummonedViewer", arrival);
    // Beside what is said of him.
    StageLook preview = whole;
    preview.most = 5;
    preview.greetsAfter = 1.4;
    game.stages.Add("HeroPreviewer", preview);
    // Of reports: all who fought stand side by side.
    game.stages.Add("ReportViewer", {.most = 5, .room = 1.24f, .middle = 0.46f, .down = 7, .hasGround = true});
    game.stages.Add("HeroTutorialViewer", {.most = 2});
    // Of dialogs that are about one hero: he fills the picture.
    for (const char* viewer : {"HeroAloneViewer", "HeroAloneParallelViewer"})
        game.stages.Add(viewer, {.most = 1, .room = 1.08f, .middle = 0.5f});
    // His face and shoulders.
    game.stages.Add("HeroIconPortraitViewer",
                    {.most = 15, .down = 6, .faces = 157, .isPortrait = true, .behind = Color::Hex(0x3B5680)});
};

} // namespace kelmor
