#pragma once

#include "engine/Object.h"

namespace kelmor
{

// A path for a camera, defined by points. The points are evenly distributed over the path's range from 0 to 1.
class CameraPath : public Component
{
    COMPONENT(CameraPath)

    struct Point
    {
        Vec3 position{0}, angles{0}; // relative to the path's object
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
