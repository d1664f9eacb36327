#pragma once

#include "engine/Bundle.h"
#include "engine/Process.h"

#include <functional>

namespace kelmor
{

enum class SceneMode
{
    Replace, // removes all objects, except those marked with KeepOverScenes
    Add
};

// A scene that is being loaded. The file is read in the background; the objects are created at the start of a frame. The caller
// continues when they have started.
//     if (!co_await Scenes::Load("Core", SceneMode::Add)) ...
class SceneLoad
{
public:
    float Progress() const { return m_state ? m_state->progress : 1; }
    bool IsDone() const { return m_outcome.IsDone(); }
    auto operator co_await() const { return m_outcome.operator co_await(); } // the result is false if there is no such scene

private:
    friend class Scenes;
    struct State
    {
        float progress = 0;
    };
    std::shared_ptr<State> m_state;
    Outcome<bool> m_outcome;
};

// Loads scenes: layout files of kind "Scene". The name is the file's name, so "scenes/Core.scene" in the game's own resources
// is "Core".
class Scenes
{
public:
    static bool CanLoad(std::string_view name);
    static SceneLoad Load(std::string name, SceneMode mode = SceneMode::Replace);
    static const std::string& Current(); // the last scene loaded with SceneMode::Replace

    // Adds a source of scenes. Sources are searched in order, in any thread.
    static void AddSource(std::function<AssetPtr(std::string_view name)> find);
};

// Frees cached assets that are no longer used.
Outcome<bool> FreeUnused();
void WhenFreeing(void (*drop)()); // registers a function that drops a cache; registering it twice has no effect

} // namespace kelmor
