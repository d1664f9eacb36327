#include "engine/Scatter.h"

#include "engine/Geometry.h"

namespace kelmor
{

void Scatter::Describe(Type<Self>& type) { type.Fields<&Self::what, &Self::at, &Self::size>(); }

void Scatter::Created()
{
    if (!what) return;
    for (const Vec4& place : at) {
        Object& copy = what->Copy(&GetObject());
        copy.SetLocalPosition({place.x, 0, place.y});
        copy.SetLocalRotation(TurnOf({0, place.z, 0}));
        copy.SetLocalScale(Vec3(place.w * size));
    }
}

} // namespace kelmor
