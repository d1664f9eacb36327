#pragma once

#include "engine/Object.h"

#include <string>
#include <vector>

namespace kelmor
{

// A part that a troop's model wears.
struct AssemblePartInfo
{
    std::string path;         // where it goes, below the model
    std::string templateName; // what it looks like
};

// Equips the model of a troop.
//     TroopHelper::Assemble(*model, {{"body/hand", "armory/Halberd"}});
struct TroopHelper
{
    static constexpr float LOD_SIZES[] = {0.5f, 0.2f, 0.1f, 0.05f}; // shares of the picture's height
    // Each part takes the place of what was worn there; one that doesn't exist changes nothing.
    static void Assemble(Object& model, const std::vector<AssemblePartInfo>& parts);
    // Its levels of detail, if it has any, anew: renderers tell theirs by their name's end, "_LOD00" to "_LOD03".
    static void SetupLODs(Object& model);
};

} // namespace kelmor
