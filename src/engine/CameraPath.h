#pragma once

#include "engine/Object.h"

namespace kelmor
{

// A way for a camera, made by hand: it passes its points at equal shares of the way.
class CameraPath : public Component
{
    COMPONENT(CameraPath)

    struct Point
    {
        Vec3 position{0}, angles{0}; // as seen from the path's object
        float fieldOfView = 60;
        using Members = MemberList<&Point::position, &Point::angles, &Point::fieldOfView>;
    };
    std::vector<Point> points;

    struct View
    {
        Vec3 position{0};
        Quat rotation{1, 0, 0, 0};
        float fieldOfView = 60;
    };
    View At(float share) const; // 0 at the first point, 1 at the last
    static View Between(const View& a, const View& b, float share);
};

} // namespace kelmor
