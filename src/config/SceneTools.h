#pragma once

#include "engine/Renderer.h"
#include "engine/Template.h"

#include <string_view>
#include <vector>

namespace kelmor::KUtility
{

// Itself or the first active object below it with this name, depth first.
Object* FindChild(Object& object, std::string_view name);
void MoveChildren(const Object& from, Object& to); // they keep their places in the world

// At or below the object, of active ones: characters, and whatever bears the tag.
std::vector<Renderer*> FindRenderersWithTagOrSMR(Object& object, std::string_view tag);

// The declared fields of the other one, which must be of exactly the same type: else null.
inline Component* GetCopyOf(Component& component, const Component& other)
{
    return CopyFields(other, component) ? &component : nullptr;
}

// The ground's height, 0 where there is none. A battlefield counts as flat: the last height found is the answer from
// then on, wherever one asks, unless the cache is left out. The first call decides for the session which ground is
// meant: that of the path grid or that of the scenery. A new scene has another ground.
float SampleTerrainHeight(const Vec3& position, bool useCache = true, bool useGrid = true);

} // namespace kelmor::KUtility
