#pragma once

#include "engine/Component.h"

#include <string>
#include <string_view>

namespace kelmor
{

// What the device's own library for performance is told: its records, by the names and numbers that it knows.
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
        Assetsscenesgamelauncher // all that the game ever says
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

// This machine has none: it doesn't start, and the tuner says nothing. Where there is one, it is put in its place.
class TunerLibrary
{
public:
    virtual ~TunerLibrary() = default;
    virtual bool Start() { return false; }
    virtual void SetAnnotation(const TunerAnnotation&) {}
    virtual void SetFidelity(int /*level*/) {} // of the picture now
    Event<int> onFidelity;                     // the level that it would choose
    static TunerLibrary& Current();
    static void Set(TunerLibrary* library); // null: the stand-in
};

// Tells the library what the game is doing, and hears which quality suits the device.
class QualityTuner : public Component
{
    PLAIN_COMPONENT(QualityTuner)
public:
    static void Init(); // on the game's core, if the settings allow it
    static void LoadingAnnotation() { SetCurrentAnnotation(TunerAnnotation::Loading); }
    static void NotLoadingAnnotation() { SetCurrentAnnotation(TunerAnnotation::NotLoading); }
    static void UpdateFidelityParameters(); // the level has changed
    static void SetEnvironmentToHeroTemple() { SetEnvironment(TunerAnnotation::Herotemple); }
    static void SetEnvironmentToCity() { SetEnvironment(TunerAnnotation::City); }
    static void SetEnvironmentToTreasureRoom(); // told with the next annotation
    static void UpdateEnvironment(std::string_view levelName);

protected:
    void Started() override;

private:
    static QualityTuner* Active(); // null: nobody listens
    static void SetCurrentAnnotation(TunerAnnotation::LoadingState state);
    static void SetEnvironment(TunerAnnotation::Environment environment);
    void LoadBegins(const std::string& levelName, const std::string& previousName, bool showsLoadingScreen);
    void Receive(int level);

    bool m_initialize = false;
    TunerAnnotation::Environment m_environment = TunerAnnotation::Invalid;
};

} // namespace kelmor
