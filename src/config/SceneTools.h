#pragma once

#include "engine/Renderer.h"
#include "engine/Template.h"

#include <string_view>
#include <vector>

namespace kelmor::KUtility
{

// Searches the object itself and its active descendants, depth first.
Object* FindChild(Object& object, std::string_view name);
void MoveChildren(const Object& from, Object& to); // the children keep their positions in the world

// Finds renderers at or below an object, active objects only: those of characters and those with the tag.
std::vector<Renderer*> FindRenderersWithTagOrSMR(Object& object, std::string_view tag);

// Copies the declared fields of `other`. Null if the two types differ.
inline Component* GetCopyOf(Component& component, const Component& other)
{
    return CopyFields(other, component) ? &component : nullptr;
}

// The ground's height; 0 where there is no ground. Battlefields count as flat: with `useCache`, the last height found is
// returned for every position. The first call decides for the whole session whether the path grid or the scenery is the ground.
// A new scene resets the cache.
float SampleTerrainHeight(const Vec3& position, bool useCache = true, bool useGrid = true);

} // namespace kelmor::KUtility
