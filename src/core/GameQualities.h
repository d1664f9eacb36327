#pragma once

#include "core/DeviceProbe.h"
#include "engine/Component.h"
#include "engine/MemberName.h"

#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// How fine the picture is on this device: at first by what the device can do, later as the player wants it.
//     GameQualities::SetLevel(QualityLevel::Low);                       at once, and remembered
//     On(GameQualities::onQualityLevelChange(), &Self::ShowFiner);
// What each level means stands in the template "qualities"; who stands on a higher floor hears of it by onApplied.
class GameQualities : public Component
{
    COMPONENT(GameQualities)

    struct LevelSettings
    {
        std::string name = "Unknown";
        bool fog = true;
        bool blur = true;                           // behind dialogs
        bool adaptResolution = true;                // fewer pixels, as ResolutionSelector says
        int meshAnimationFrameGenerateInterval = 1; // frames between two pictures of a soldier's movement, at least
        float troopCapFactor = 1;                   // of each troop's soldiers
        bool displayBuffText = true;                // over armies
        using Members = MemberList<&LevelSettings::name, &LevelSettings::fog, &LevelSettings::blur,
                                   &LevelSettings::adaptResolution, &LevelSettings::meshAnimationFrameGenerateInterval,
                                   &LevelSettings::troopCapFactor, &LevelSettings::displayBuffText>;
    };
    std::vector<LevelSettings> levels; // by their number

    static void Load(); // of the start: the remembered one, else what was recommended, else what the device can do
    static QualityLevel Level();
    static void SetLevel(QualityLevel level);
    static bool HasQualityLevel(); // one was chosen on this device
    static const LevelSettings& Settings();
    static Event<QualityLevel>& onQualityLevelChange();
    static Event<const LevelSettings&>& onApplied();

    // From outside, for devices of this kind; counts for a first start. Unknown: none.
    static QualityLevel RecommendedQualityLevel();
    static void SetRecommendedQualityLevel(QualityLevel level);

    // What the performance tuner would choose. The city offers it to the player, once on each device.
    static QualityLevel Proposed(); // Unknown: nothing
    static void Propose(QualityLevel level);
    static bool ImproveQualityLevel() { return Level() < Proposed() && PromptQualityLevelValid(); }
    static bool PromptQualityLevelValid() { return Proposed() != QualityLevel::Unknown; }
    static bool HasPromptQualityLevel();
    static void SavePromptQualityLevel();

    // A row of the sheet "QualitySwitch"; none: no such row.
    static std::optional<bool> IsSwitchedOn(std::string_view key, QualityLevel level);
};

// Parts of a scene that only some levels show.
class GameQualitySwitch : public Component
{
    COMPONENT(GameQualitySwitch)
    std::vector<Ref<Component>> targets;
    std::string configKey; // of the sheet "QualitySwitch"; without a row the range counts
    QualityLevel beginQuality = QualityLevel::Low, endQuality = QualityLevel::Ultra;

protected:
    void Created() override;

private:
    void UpdateTargets(QualityLevel quality);
    void SetTargets(bool enable);
    bool m_enabled = true;
};

} // namespace kelmor
