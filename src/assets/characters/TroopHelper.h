#pragma once

// Not used yet: adds equipment to a troop's model.

#include "engine/Object.h"

#include <string>
#include <vector>

namespace kelmor
{

// A piece of equipment on a troop's model.
struct AssemblePartInfo
{
    std::string path;         // path of its position below the model
    std::string templateName; // template of the equipment
};

// Adds equipment to the model of a troop.
//     TroopHelper::Assemble(*model, {{"body/hand", "armory/Halberd"}});
struct TroopHelper
{
    static constexpr float LOD_SIZES[] = {0.5f, 0.2f, 0.1f, 0.05f}; // fractions of the screen's height
    // Each part replaces the previous equipment at its position. If the template doesn't exist, nothing changes.
    static void Assemble(Object& model, const std::vector<AssemblePartInfo>& parts);
    // Sets up the levels of detail again, if the model has any. A renderer's level is the end of its name, "_LOD00" to
    // "_LOD03".
    static void SetupLODs(Object& model);
};

} // namespace kelmor
