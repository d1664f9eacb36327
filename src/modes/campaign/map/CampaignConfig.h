#pragma once

#include "engine/CameraPath.h"
#include "engine/Process.h"
#include "engine/Tween.h"

namespace kelmor
{

class CampaignMap;
class CampaignRegionBG;

// The camera of the campaign's map. It shows the whole world, or flies into a chapter and back. The scene defines its
// positions.
class CampaignConfig : public Component
{
    COMPONENT(CampaignConfig)
public:
    struct ZoomLevelConfig
    {
        Vec3 pos{0}, rotation{0}; // angles
        int finalChapter = 0;     // once that is passed, the next level shows more of the world
        using Members = MemberList<&ZoomLevelConfig::pos, &ZoomLevelConfig::rotation, &ZoomLevelConfig::finalChapter>;
    };
    enum class CtrlType
    {
        Default,   // straight, turning on the way
        PathUnion, // to the start of a path, and along it
        LookAt     // straight, looking at a point
    };
    struct RegionConfig
    {
        Vec3 pos{0}, rotation{0}; // angles
        Ref<CameraPath> path;
        CampaignConfig::CtrlType ctrlType = CampaignConfig::CtrlType::Default;
        Ref<Object> lookAtTrans;
        std::string loadName; // the template with its nodes
        using Members = MemberList<&RegionConfig::pos, &RegionConfig::rotation, &RegionConfig::path, &RegionConfig::ctrlType,
                                   &RegionConfig::lookAtTrans, &RegionConfig::loadName>;
    };

    // A straight line followed by a path, with the same speed on both.
    class PathUnion
    {
    public:
        PathUnion() = default;
        PathUnion(const Vec3& from, const Quat& turn, const CameraPath& path);
        CameraPath::View At(float share) const;

    private:
        Vec3 m_from{0};
        Quat m_fromRot = Quat(1, 0, 0, 0);
        Ref<CameraPath> m_path;
        float m_pre = 0; // the straight part's share
    };

    std::vector<ZoomLevelConfig> zoomLevels;
    std::vector<RegionConfig> chapters; // the first belongs to chapter 1
    Ease camera_zoomin_ease_type = Ease::InOutSine;
    float zoom_in_visual_time = 2.5f; // seconds
    float zoom_in_look_at_param = 0.12f, zoom_in_default_param = 0.3f;
    float fieldOfView = 42; // on a screen of 16:9
    Ref<CampaignMap> map;

    static CampaignConfig* Instance(); // null without the map's scene

    void SetCurrentLevel(int levelIndex);
    void SetBackground(int chapter, CampaignRegionBG* background);

    void GetInRegion(int chapter, float time); // 0: at once
    void ExitRegion(int chapter, float time, bool bgInstant);
    void CloseBackground(int regionIndex, bool instant);

protected:
    void Created() override;

private:
    void Fit();
    void ResetViewToCurrentLevel(float time);
    void StopMoving();
    void Place(const Vec3& position, const Quat& turn);
    void OnPathUpdate(const float& value);
    void OnRotationUpdate(const float& value);
    void OnRotationLookAtUpdate(const float& value);
    Process BackgroundIn(int regionIndex, float time);

    PathUnion m_currentPath;
    Quat m_initDir = Quat(1, 0, 0, 0), m_finalDir = Quat(1, 0, 0, 0);
    Vec3 m_lookAtPos{0};
    int m_currentLevelIndex = 0;
    std::vector<Ref<CampaignRegionBG>> m_backgrounds;
    Process m_backgroundIn;
};

} // namespace kelmor
