#include "config/SceneTools.h"

#include "config/Session.h"
#include "engine/Geometry.h"
#include "engine/Physics.h"

#include <optional>

namespace kelmor::KUtility
{
namespace
{
struct State
{
    std::optional<int> ground; // its layer
    std::optional<float> height;
    std::uint64_t scene = 0; // the scene for which `height` is valid
};
Session<State> s;
} // namespace

Object* FindChild(Object& object, std::string_view name)
{
    if (object.Name() == name) return &object;
    for (Object* child : object.Children())
        if (child->IsActive())
            if (Object* found = FindChild(*child, name)) return found;
    return nullptr;
}

void MoveChildren(const Object& from, Object& to)
{
    const auto children = from.Children(); // NOLINT(performance-unnecessary-copy-initialization): SetParent changes the list
    for (Object* child : children) child->SetParent(&to);
}

std::vector<Renderer*> FindRenderersWithTagOrSMR(Object& object, std::string_view tag)
{
    auto renderers = object.GetAllBelow<Renderer>();
    std::erase_if(renderers, [tag](const Renderer* renderer) {
        return renderer->GetObject().Tag() != tag && renderer->GetLook().form != Renderer::Form::Figure;
    });
    return renderers;
}

float SampleTerrainHeight(const Vec3& position, bool useCache, bool useGrid)
{
    constexpr float kAbove = 10, kLength = 100;
    if (!s->ground) s->ground = LayerNumber(useGrid ? "Path Grid" : "EnvTerrain");
    if (const std::uint64_t scene = Object::TreeChanges(*s->ground); std::exchange(s->scene, scene) != scene) s->height.reset();
    if (useCache && s->height) return *s->height;
    const auto hit = Physics::Cast({position + kUp * kAbove, -kUp}, LayerMask(1) << *s->ground, kLength);
    if (!hit) return 0;
    s->height = hit->point.y;
    return hit->point.y;
}

} // namespace kelmor::KUtility
