#include "ui/stage/Stages.h"

#include "config/Session.h"

#include <algorithm>
#include <map>

namespace kelmor
{

namespace
{
std::map<std::string, StageLook, std::less<>>& Looks()
{
    static std::map<std::string, StageLook, std::less<>> looks;
    return looks;
}

// Removes the models from unused stages when memory runs low.
void EmptyFreeStages();

struct State
{
    State() { CharacterDef::OnTryUnload().Add(&EmptyFreeStages); }
    std::map<std::string, std::vector<Ref<Stage>>, std::less<>> used, free; // free: the last one returned last
};
Session<State> s;

void EmptyFreeStages()
{
    for (const auto& [viewer, stages] : s->free)
        for (const Ref<Stage>& stage : stages)
            if (stage) stage->Clear();
}
} // namespace

void Stages::Add(std::string viewer, const StageLook& look) { Looks().insert_or_assign(std::move(viewer), look); }

const StageLook& Stages::Of(const std::string& viewer)
{
    static const StageLook usual;
    const auto found = Looks().find(viewer);
    return found == Looks().end() ? usual : found->second;
}

std::vector<std::string> Stages::Names()
{
    std::vector<std::string> names;
    for (const auto& [name, look] : Looks()) names.push_back(name);
    return names;
}

Stage* Stages::Borrow(const std::string& viewer, const std::string& model)
{
    std::vector<Ref<Stage>>&used = s->used[viewer], &free = s->free[viewer];
    for (std::vector<Ref<Stage>>* stages : {&used, &free})
        std::erase_if(*stages, [](const Ref<Stage>& stage) { return !stage; });
    // Prefers the stage with this model, then an empty one, a new one, and the one unused for the longest time.
    auto chosen = std::ranges::find_if(free, [&](const Ref<Stage>& stage) { return stage->Wish().name == model; });
    if (chosen == free.end())
        chosen = std::ranges::find_if(free, [](const Ref<Stage>& stage) { return stage->Wish().name.empty(); });
    const StageLook& look = Of(viewer);
    if (chosen == free.end() && used.size() + free.size() < static_cast<std::size_t>(look.most)) {
        auto& made = Diorama::Make<Stage>(viewer.empty() ? "Stage" : viewer);
        made.look = look;
        chosen = free.emplace(free.end(), made);
    }
    if (chosen == free.end()) chosen = free.begin();
    if (chosen == free.end()) return nullptr;
    Stage& stage = **chosen;
    free.erase(chosen);
    used.emplace_back(stage);
    if (stage.Wish().name != model) stage.Clear();
    stage.GetObject().SetActive(true);
    return &stage;
}

void Stages::Return(Stage& stage)
{
    for (auto& [viewer, stages] : s->used)
        if (std::erase(stages, Ref<Stage>(stage)) > 0) {
            stage.GetObject().SetActive(false);
            stage.SetMoving(true);
            s->free[viewer].emplace_back(stage);
            return;
        }
}

} // namespace kelmor
