#include "modes/city/Construction.h"

#include "engine/Find.h"
#include "engine/Log.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/CityCamera.h"

#include <fmt/format.h>

namespace kelmor
{
namespace
{
Ref<Construction> s_current;

// Places the effect at the target, but not as its child, so that it remains when the building changes its look.
Object& PutAt(Object& target, const Template& what)
{
    Object& copy = what.Copy(&target);
    copy.SetParent(nullptr);
    return copy;
}
void Drop(Ref<Object>& object)
{
    if (object) object->Destroy();
    object = nullptr;
}
} // namespace

void Construction::Describe(Type<Self>& type) { type.Fields<&Self::frames, &Self::effect>(); }
void Construction::Enabled() { s_current = *this; }
Construction* Construction::Current() { return s_current && s_current->IsActive() ? s_current.Get() : nullptr; }

TemplatePtr Construction::GetConstructionFrame(const Vec3& size) const
{
    const float footprint = std::max(size.x, size.z);
    if (frames.empty()) {
        LogWarning("Suitable construction frame not found for size={}", footprint);
        return nullptr;
    }
    const auto* fits = FindIn(frames, [&](const Frame& frame) { return frame.size > footprint; });
    const Frame& frame = fits ? *fits : frames.back();
    if (!frame.prefab) LogWarning("Construction frame not found: \"building_construction_frame_{:.1f}\"", frame.size);
    return frame.prefab;
}

void BuildingCtrl::EntryConstruction(int targetRating)
{
    if (targetRating < 1 || targetRating > BuildingBehavior::GetTopBuildingRating(type))
        return LogError("Construction error rating configure , stop and try to cancel.");
    rating = targetRating;
    if (!buildingTarget) return LogError("It is impossible, target is null!?");
    if (!m_constructionEffect) CreateConstructionEffect(*buildingTarget);
}

void BuildingCtrl::FinishConstruction(int level)
{
    rating = level;
    DestroyConstructionEffect();
    CityCamera* camera = CityCamera::Instance();
    const bool wasSelected = camera && buildingTarget && camera->IsSelection(*buildingTarget);
    LoadBuilding();
    if (wasSelected) camera->SetSelection(*buildingTarget);
}

void BuildingCtrl::CreateConstructionEffect(Object& target)
{
    const Construction* construction = Construction::Current();
    if (construction && construction->effect) m_constructionEffect = PutAt(target, *construction->effect);
}

void BuildingCtrl::CreateConstructionFrame(Object& target)
{
    const Vec3 size = BoundsCalculator::GetBounds(target).size;
    if (size == Vec3(0)) return LogError("SIZE ZERO");
    const Construction* construction = Construction::Current();
    const TemplatePtr frame = construction ? construction->GetConstructionFrame(size) : nullptr;
    if (!frame) return LogError("Frame template null");
    m_constructionFrame = PutAt(target, *frame);
}

void BuildingCtrl::DestroyConstructionEffect() { Drop(m_constructionEffect); }
void BuildingCtrl::DestroyConstructionFrame() { Drop(m_constructionFrame); }

} // namespace kelmor
