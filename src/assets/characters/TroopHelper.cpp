#include "assets/characters/TroopHelper.h"

#include "engine/LodGroup.h"
#include "engine/Template.h"

#include <fmt/format.h>

namespace kelmor
{

void TroopHelper::Assemble(Object& model, const std::vector<AssemblePartInfo>& parts)
{
    for (const AssemblePartInfo& part : parts) {
        Object* place = part.path.empty() ? nullptr : model.Child(part.path);
        const TemplatePtr source = place && !part.templateName.empty() ? FindTemplate(part.templateName) : nullptr;
        if (!source) continue;
        place->ClearChildren();
        Object& worn = source->Copy(place);
        worn.SetName(part.templateName);
        worn.SetLocalPosition(Vec3(0));
        worn.SetLayerOfTree(model.Layer());
    }
    SetupLODs(model);
}

void TroopHelper::SetupLODs(Object& model)
{
    auto* group = model.Get<LodGroup>();
    if (!group) return;
    std::vector<LodGroup::Level> levels;
    for (const float size : LOD_SIZES) {
        LodGroup::Level& level = levels.emplace_back(LodGroup::Level{size});
        for (Renderer* renderer : model.GetAllBelow<Renderer>(true))
            if (renderer->GetObject().Name().ends_with(fmt::format("_LOD{:02}", levels.size() - 1)))
                level.renderers.emplace_back(*renderer);
    }
    group->SetLevels(std::move(levels));
}

} // namespace kelmor
