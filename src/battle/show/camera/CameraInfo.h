#pragma once

#include "engine/Vector.h"

#include <string>

// The sheets about the battle's camera: one row for each screen format, and one for all others.
namespace kelmor
{

enum class CameraAspect
{
    Unknown,
    Wide,
    Narrow,
    XWide
};

// The sheet "CameraBattleInfo", tab "Battle". Units, seconds and degrees.
struct CameraBattleInfo
{
    CameraAspect Aspect = CameraAspect::Unknown;
    float FOV = 45;
    float DistanceStart = 30, DistanceMin = 29.9f, DistanceMax = 30;
    float AngleMin = 30, AngleMax = 30; // from above, at the nearest and at the farthest
    float Rotation = 185;
    float FriendAbilityDistance = 12, EnemyAbilityDistance = 22; // of the close-ups
    float AutoCenterOffset = 2;                                  // distance of the armies' centre beyond the centre of the view
};

// The sheet "CameraDeployInfo", tab "Deploy".
struct CameraDeployInfo
{
    CameraAspect Aspect = CameraAspect::Unknown;
    float FOV = 45;
    Vec3 FlyOverEnd{0, 30, 0}, DefendFlyOverEnd{0}, TutorialFlyOverEnd{0};
    float FlyOverSpeed = 8;
};

// The sheet "CameraSettings", tab "Settings": names and values.
struct CameraShake
{
    Vec3 amount{0};
    float seconds = 0;
};

class CameraInfo
{
public:
    static CameraAspect GetAspectSetting(); // of the screen as it is now
    static CameraBattleInfo GetBattleInfo();
    static CameraDeployInfo GetDeployInfo();
    static CameraShake SmallShake();
    static CameraShake BigShake();
};

} // namespace kelmor
