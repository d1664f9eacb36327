#pragma once

#include "ui/stage/Stage.h"

#include <string>

namespace kelmor
{

// The kinds of viewers by name, and their stages. A widget borrows a stage while it is visible. Returned stages keep their
// model, so that it can be shown again at once.
//     game.stages.Add("TroopOverrideViewer", {.hasGround = true});                 in a template: viewer: TroopOverrideViewer
class Stages
{
public:
    void Add(std::string viewer, const StageLook& look);
    static const StageLook& Of(const std::string& viewer); // the default settings if the name is unknown
    // Null if all are in use.
    static Stage* Borrow(const std::string& viewer, const std::string& model);
    static void Return(Stage& stage);
    static std::vector<std::string> Names();
};

} // namespace kelmor
