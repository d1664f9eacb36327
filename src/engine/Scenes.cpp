#include "engine/Scenes.h"

#include "engine/Background.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/LayoutBuilder.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Template.h"

#include <mutex>

namespace kelmor
{
namespace
{
struct Load
{
    std::string name;
    SceneMode mode;
    LayoutFilePtr file; // null if there is no such scene
    std::function<void(float)> progress;
    Resolver<bool> done;
};

std::mutex s_sourcesLock;
std::vector<std::function<AssetPtr(std::string_view)>> s_sources;
std::vector<Load> s_read, s_placed; // loaded files; and scenes whose objects exist and start before the next frame's processes
std::string s_current;
std::vector<void (*)()> s_droppers;

AssetPtr FindScene(std::string_view name)
{
    if (AssetPtr own = LoadResource(fmt::format("scenes/{}", name), "Scene")) return own;
    std::vector<std::function<AssetPtr(std::string_view)>> sources;
    {
        const std::lock_guard lock(s_sourcesLock);
        sources = s_sources;
    }
    for (const auto& find : sources)
        if (AssetPtr found = find(name)) return found;
    return nullptr;
}

void Place(const Load& load)
{
    if (load.mode == SceneMode::Replace) {
        for (Object* root : std::vector(Object::Roots()))
            if (root->IsAlive() && !root->IsKeptOverScenes()) root->DestroyNow();
        s_current = load.name;
    }
    // All objects must exist before the first one is activated.
    for (const LayoutBuilder::Built& root : LayoutBuilder(*load.file).Build(nullptr)) root.object->SetActive(root.isActive);
}

void PlaceScenes()
{
    for (Load& load : std::exchange(s_placed, {})) {
        load.progress(1);
        load.done.Resolve(load.file != nullptr);
    }
    for (Load& load : std::exchange(s_read, {})) {
        if (load.file)
            Place(load);
        else
            LogError("there is no scene '{}'", load.name);
        s_placed.push_back(std::move(load));
    }
}
} // namespace

bool Scenes::CanLoad(std::string_view name) { return FindScene(name) != nullptr; }

SceneLoad Scenes::Load(std::string name, SceneMode mode)
{
    Engine::AddToFrame(FrameStep::Scenes, &PlaceScenes);
    SceneLoad load;
    load.m_state = std::make_shared<SceneLoad::State>();
    const auto progress = [state = load.m_state](float share) { state->progress = share; };
    const auto work = std::make_shared<kelmor::Load>(kelmor::Load{std::move(name), mode, nullptr, progress, {}});
    load.m_outcome = work->done.GetOutcome();
    RunInBackground([work] { work->file = ReadLayout(FindScene(work->name)); },
                    [work] {
                        work->progress(0.9f);
                        s_read.push_back(std::move(*work));
                    });
    return load;
}

const std::string& Scenes::Current() { return s_current; }

void Scenes::AddSource(std::function<AssetPtr(std::string_view)> find)
{
    const std::lock_guard lock(s_sourcesLock);
    s_sources.push_back(std::move(find));
}

void WhenFreeing(void (*drop)())
{
    if (!Contains(s_droppers, drop)) s_droppers.push_back(drop);
}

Outcome<bool> FreeUnused()
{
    const auto done = std::make_shared<Resolver<bool>>();
    Engine::Post([done] {
        for (void (*const drop)() : s_droppers) drop();
        done->Resolve(true);
    });
    return done->GetOutcome();
}

} // namespace kelmor
