#pragma once

#include "core/DeviceProbe.h"
#include "engine/Component.h"
#include "engine/MemberName.h"

#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// The graphics quality on this device. The first start chooses it by the hardware; later the player can change it.
//     GameQualities::SetLevel(QualityLevel::Low);                       applies at once and is saved
//     On(GameQualities::onQualityLevelChange(), &Self::ShowFiner);
// The template "qualities" defines the levels. Higher layers apply their part of the settings in onApplied.
class GameQualities : public Component
{
    COMPONENT(GameQualities)

    struct LevelSettings
    {
        std::string name = "Unknown";
        bool fog = true;
        bool blur = true;                           // behind dialogs
        bool adaptResolution = true;                // renders at a lower resolution: see ResolutionSelector
        int meshAnimationFrameGenerateInterval = 1; // of a KMeshAnimator: shows only every nth baked frame
        float troopCapFactor = 1;                   // fraction of each troop's soldiers that is shown
        bool displayBuffText = true;                // over armies
        using Members = MemberList<&LevelSettings::name, &LevelSettings::fog, &LevelSettings::blur,
                                   &LevelSettings::adaptResolution, &LevelSettings::meshAnimationFrameGenerateInterval,
                                   &LevelSettings::troopCapFactor, &LevelSettings::displayBuffText>;
    };
    std::vector<LevelSettings> levels; // indexed by QualityLevel

    static void Load(); // at start-up: the saved level, else the recommended one, else one that suits the hardware
    static QualityLevel Level();
    static void SetLevel(QualityLevel level);
    static bool HasQualityLevel(); // whether a level has been saved on this device
    static const LevelSettings& Settings();
    static Event<QualityLevel>& onQualityLevelChange();
    static Event<const LevelSettings&>& onApplied();

    // Set by a remote service for devices of this kind. Only used at the first start. Unknown: none.
    static QualityLevel RecommendedQualityLevel();
    static void SetRecommendedQualityLevel(QualityLevel level);

    // Suggested by the performance tuner. The city offers it to the player, once on each device.
    static QualityLevel Proposed(); // Unknown: none
    static void Propose(QualityLevel level);
    static bool ImproveQualityLevel() { return Level() < Proposed() && PromptQualityLevelValid(); }
    static bool PromptQualityLevelValid() { return Proposed() != QualityLevel::Unknown; }
    static bool HasPromptQualityLevel();
    static void SavePromptQualityLevel();

    // Reads the sheet "QualitySwitch"; empty if it has no such row.
    static std::optional<bool> IsSwitchedOn(std::string_view key, QualityLevel level);
};

// Shows parts of a scene at some quality levels only.
class GameQualitySwitch : public Component
{
    COMPONENT(GameQualitySwitch)
    std::vector<Ref<Component>> targets;
    std::string configKey; // row in the sheet "QualitySwitch"; without such a row the range below applies
    QualityLevel beginQuality = QualityLevel::Low, endQuality = QualityLevel::Ultra;

protected:
    void Created() override;

private:
    void UpdateTargets(QualityLevel quality);
    void SetTargets(bool enable);
    bool m_enabled = true;
};

} // namespace kelmor
