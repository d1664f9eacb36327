#pragma once

// Not used yet: what has been selected on a grid.

#include "engine/Object.h"

#include <array>
#include <string_view>

namespace kelmor
{

// Kinds of objects on a grid that can be selected. The object's layer tells its kind.
struct Objects
{
    enum Type
    {
        None,
        Terrain,
        Unit,
        Building,
        Helper,
        Hero,
        Count
    };
    static Type GetType(const Object* object)
    {
        constexpr std::array<std::string_view, Count> kLayers{"", "Terrain", "Unit", "Building", "Helper", "Hero"};
        for (int type = Terrain; object && type < Count; ++type)
            if (object->Layer() == LayerNumber(kLayers[static_cast<std::size_t>(type)])) return static_cast<Type>(type);
        return None;
    }
};

struct SelectionObj
{
    Objects::Type type = Objects::None;
    Ref<Object> obj;
    int gridX = -1, gridY = -1;
};

} // namespace kelmor
