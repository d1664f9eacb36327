#include "battle/show/camera/CameraInfo.h"

#include "config/SheetTable.h"
#include "engine/Device.h"

#include <cmath>
#include <fmt/format.h>

namespace kelmor
{
namespace
{
void DescribeBattle(Columns<CameraBattleInfo>& column)
{
    using Row = CameraBattleInfo;
    column("Aspect", &Row::Aspect).Key();
    column("FOV", &Row::FOV);
    column("Distance Start", &Row::DistanceStart);
    column("Distance Min", &Row::DistanceMin);
    column("Distance Max", &Row::DistanceMax);
    column("Angle Min", &Row::AngleMin);
    column("Angle Max", &Row::AngleMax);
    column("Rotation", &Row::Rotation);
    column("Friend Ability Distance", &Row::FriendAbilityDistance);
    column("Enemy Ability Distance", &Row::EnemyAbilityDistance);
    column("Auto Center Offset", &Row::AutoCenterOffset);
}

void DescribeDeploy(Columns<CameraDeployInfo>& column)
{
    using Row = CameraDeployInfo;
    column("Aspect", &Row::Aspect).Key();
    column("FOV", &Row::FOV);
    column("FlySpeed", &Row::FlyOverSpeed);
    const auto point = [&column](const std::string& name, Vec3 value) {
        for (int i = 0; i < 3; ++i) value[i] = column.Get<float>(name + "XYZ"[i], value[i]);
        return value;
    };
    column->FlyOverEnd = point("FlyEnd", column->FlyOverEnd);
    column->DefendFlyOverEnd = point("DefFlyEnd", column->DefendFlyOverEnd);
    column->TutorialFlyOverEnd = point("TutFlyEnd", column->TutorialFlyOverEnd);
}

struct SettingRow
{
    std::string name;
    float value = 0;
};
void DescribeSetting(Columns<SettingRow>& column)
{
    column("Name", &SettingRow::name).Key();
    column("Value", &SettingRow::value);
}

const SheetTable<CameraBattleInfo> kBattle{"CameraBattleInfo", &DescribeBattle, {.tab = "Battle"}};
const SheetTable<CameraDeployInfo> kDeploy{"CameraDeployInfo", &DescribeDeploy, {.tab = "Deploy"}};
const SheetTable<SettingRow> kSettings{"CameraSettings", &DescribeSetting, {.tab = "Settings", .repeated = Repeated::Refuse}};

// Cells can contain any number, but the camera needs a sensible one.
void KeepWithin(float& value, float low, float high, float otherwise)
{
    if (!(value >= low && value <= high)) value = otherwise;
}
void KeepFinite(Vec3& point)
{
    for (int i = 0; i < 3; ++i) KeepWithin(point[i], -1e4f, 1e4f, 0);
}

CameraShake Shake(const char* size)
{
    const auto setting = [size](const char* what) { return kSettings.Get(fmt::format("{}Shake{}", size, what)).value; };
    CameraShake shake{{setting("X"), setting("Y"), setting("Z")}, setting("Time")};
    KeepFinite(shake.amount);
    KeepWithin(shake.seconds, 0, 60, 0);
    return shake;
}
} // namespace

CameraAspect CameraInfo::GetAspectSetting()
{
    const DeviceFacts& device = Device::Facts();
    const float ratio = static_cast<float>(device.screenWidth) / static_cast<float>(device.screenHeight);
    return ratio >= 2 ? CameraAspect::XWide : ratio >= 1.5f ? CameraAspect::Wide : CameraAspect::Narrow;
}

CameraBattleInfo CameraInfo::GetBattleInfo()
{
    constexpr float kFar = 1000;
    const CameraBattleInfo usual;
    CameraBattleInfo info = kBattle.Get(GetAspectSetting());
    KeepWithin(info.FOV, 1, 170, usual.FOV);
    KeepWithin(info.DistanceMin, 1, kFar, usual.DistanceMin);
    KeepWithin(info.DistanceMax, info.DistanceMin, kFar, info.DistanceMin);
    KeepWithin(info.DistanceStart, info.DistanceMin, info.DistanceMax, info.DistanceMin);
    for (float* angle : {&info.AngleMin, &info.AngleMax}) KeepWithin(*angle, 1, 90, usual.AngleMin);
    KeepWithin(info.Rotation, -360, 360, usual.Rotation);
    KeepWithin(info.FriendAbilityDistance, 1, kFar, usual.FriendAbilityDistance);
    KeepWithin(info.EnemyAbilityDistance, 1, kFar, usual.EnemyAbilityDistance);
    KeepWithin(info.AutoCenterOffset, -kFar, kFar, 0);
    return info;
}

CameraDeployInfo CameraInfo::GetDeployInfo()
{
    const CameraDeployInfo usual;
    CameraDeployInfo info = kDeploy.Get(GetAspectSetting());
    KeepWithin(info.FOV, 1, 170, usual.FOV);
    KeepWithin(info.FlyOverSpeed, 0.1f, 1000, usual.FlyOverSpeed);
    for (Vec3* end : {&info.FlyOverEnd, &info.DefendFlyOverEnd, &info.TutorialFlyOverEnd}) KeepFinite(*end);
    return info;
}

CameraShake CameraInfo::SmallShake() { return Shake("Small"); }
CameraShake CameraInfo::BigShake() { return Shake("Big"); }

} // namespace kelmor
