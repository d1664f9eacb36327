#pragma once

#include "engine/Component.h"

#include <string>
#include <string_view>

namespace kelmor
{

enum class ContextNodeType;

// What the game tells the device's performance library. Names and numbers are defined by that library.
struct TunerAnnotation
{
    enum LoadingState
    {
        InvalidState,
        NotLoading,
        Loading
    };
    enum Scene
    {
        InvalidScene,
        Assetsscenesgamelauncher // the only scene that the game reports
    };
    enum Environment
    {
        Invalid,
        City,
        Herotemple,
        Treasureroom,
        Tocscene,
        Siegemain,
        Campaign,
        Battlefield
    };
    LoadingState loadingState = NotLoading;
    Scene scene = Assetsscenesgamelauncher;
    Environment currentEnvironment = Invalid;
};

// The device's performance library. A PC has none, so this stand-in doesn't start and never raises onFidelity.
class TunerLibrary
{
public:
    virtual ~TunerLibrary() = default;
    virtual bool Start() { return false; }
    virtual void SetAnnotation(const TunerAnnotation&) {}
    virtual void SetFidelity(int /*level*/) {} // the current quality level
    Event<int> onFidelity;                     // the level that the library suggests
    static TunerLibrary& Current();
    static void Set(TunerLibrary* library); // null: the stand-in
};

// Tells the performance library what the game is doing, and receives the quality that suits the device.
class QualityTuner : public Component
{
    PLAIN_COMPONENT(QualityTuner)
public:
    static void Init(); // adds it to the game's core if enabled in the settings
    static void LoadingAnnotation() { SetCurrentAnnotation(TunerAnnotation::Loading); }
    static void NotLoadingAnnotation() { SetCurrentAnnotation(TunerAnnotation::NotLoading); }
    static void UpdateFidelityParameters(); // call this when the quality level has changed
    static void SetEnvironmentToHeroTemple() { SetEnvironment(TunerAnnotation::Herotemple); }
    static void SetEnvironmentToCity() { SetEnvironment(TunerAnnotation::City); }
    static void SetEnvironmentToTreasureRoom(); // sent with the next annotation
    static void UpdateEnvironment(std::string_view levelName);

protected:
    void Started() override;

private:
    static QualityTuner* Active(); // null: disabled
    static void SetCurrentAnnotation(TunerAnnotation::LoadingState state);
    static void SetEnvironment(TunerAnnotation::Environment environment);
    void Entered(const ContextNodeType& place); // a place that needs no level of its own
    void LoadBegins(const std::string& levelName, const std::string& previousName, bool showsLoadingScreen);
    void Receive(int level);

    bool m_initialize = false;
    TunerAnnotation::Environment m_environment = TunerAnnotation::Invalid;
};

} // namespace kelmor
