#pragma once

#include "engine/Bundle.h"
#include "engine/Process.h"

#include <functional>

namespace kelmor
{

enum class SceneMode
{
    Replace, // all objects go but the kept ones
    Add
};

// Read in the background; the objects change at the start of a frame. Who waits goes on when the new ones have started.
//     if (!co_await Scenes::Load("Core", SceneMode::Add)) ...
class SceneLoad
{
public:
    float Progress() const { return m_state ? m_state->progress : 1; }
    bool IsDone() const { return m_outcome.IsDone(); }
    auto operator co_await() const { return m_outcome.operator co_await(); } // whether there was such a scene

private:
    friend class Scenes;
    struct State
    {
        float progress = 0;
    };
    std::shared_ptr<State> m_state;
    Outcome<bool> m_outcome;
};

// Layout files of kind "Scene", by their plain name: "scenes/Core.scene" among the game's own resources is "Core".
class Scenes
{
public:
    static bool CanLoad(std::string_view name);
    static SceneLoad Load(std::string name, SceneMode mode = SceneMode::Replace);
    static const std::string& Current(); // the last that replaced all

    // Where else scenes may lie: asked in turn, from any thread.
    static void AddSource(std::function<AssetPtr(std::string_view name)> find);
};

// What keeps assets for a next time lets go of those that nobody uses.
Outcome<bool> FreeUnused();
void WhenFreeing(void (*drop)()); // the same function twice counts once

} // namespace kelmor
