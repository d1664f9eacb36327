#pragma once

#include "ui/stage/Stage.h"

#include <string>

namespace kelmor
{

// The viewers by name, and their stages. Who shows somebody borrows one as long as he can be seen; whom it holds then stays on
// it, and is there at once for the next one who wants him.
//     game.stages.Add("TroopOverrideViewer", {.hasGround = true});                 a layout says: viewer: TroopOverrideViewer
class Stages
{
public:
    void Add(std::string viewer, const StageLook& look);
    static const StageLook& Of(const std::string& viewer); // one that nobody added looks as usual
    // Null: all of them are in use.
    static Stage* Borrow(const std::string& viewer, const std::string& model);
    static void Return(Stage& stage);
    static std::vector<std::string> Names();
};

} // namespace kelmor
