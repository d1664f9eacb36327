#include "modes/city/BuildingCtrl.h"

#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Physics.h"
#include "engine/Renderer.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/CityCamera.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/UIBuildingHUD.h"

namespace kelmor
{

using namespace proto;

BuildingType BuildingCtrl::globalSelectRspFilter = BUILDING_NONE;

Bounds BoundsCalculator::GetBounds(const Object& tree)
{
    Bounds all{};
    for (const Renderer* renderer : tree.GetAllBelow<Renderer>(true)) {
        const Bounds one = renderer->GetBounds();
        if (all.size == Vec3(0)) {
            all = one;
            continue;
        }
        const Vec3 low = glm::min(all.center - all.size / 2.0f, one.center - one.size / 2.0f);
        const Vec3 high = glm::max(all.center + all.size / 2.0f, one.center + one.size / 2.0f);
        all.center = (low + high) / 2.0f;
        all.size = high - low;
    }
    return all;
}

void BuildingSelectHelper::Describe(Type<Self>& type) { type.On(OnSelectionChanged_, &Self::OnSelectionChanged); }
void BuildingSelectHelper::OnSelectionChanged(const bool& selected)
{
    if (Object* building = GetObject().Parent()) building->Tell(OnSelectionChanged_, selected);
}

void BuildingCtrl::Describe(Type<Self>& type)
{
    type.Fields<&Self::type, &Self::buildingLeveled, &Self::cameraOffset, &Self::buildingTarget>();
    type.On(OnSelectionChanged_, &Self::OnSelectionChanged);
}

void BuildingCtrl::Started()
{
    for (const Ref<Object>& level : buildingLeveled) {
        if (!level) continue;
        level->GetOrAdd<BuildingSelectHelper>();
        if (level->Get<Collider>()) continue;
        const Bounds bounds = BoundsCalculator::GetBounds(*level);
        BoxCollider& box = level->Add<BoxCollider>();
        box.center = bounds.center - level->Position();
        box.size = bounds.size;
    }
}

void BuildingCtrl::Disabled()
{
    if (m_HUD) m_HUD->GetObject().Destroy();
    m_HUD = nullptr;
}

const ResBuildingInfo* BuildingCtrl::StaticInfo() const { return BuildingBehavior::GetStatic(type, rating); }

void BuildingCtrl::DisableAllLevels()
{
    for (const Ref<Object>& level : buildingLeveled)
        if (level) level->SetActive(false);
}

void BuildingCtrl::LoadBuilding(int index)
{
    DisableAllLevels();
    if (index == -1) {
        const auto chosen = CityFeatures::Of(type).levelObject;
        index = chosen ? chosen() : isLock ? 1 : 0;
    }
    if (index >= 0 && index < static_cast<int>(buildingLeveled.size()))
        if (const Ref<Object>& level = buildingLeveled[static_cast<std::size_t>(index)]) level->SetActive(true);
}

void BuildingCtrl::UnLockBuilding()
{
    if (!std::exchange(isLock, false)) return;
    LoadBuilding();
}

void BuildingCtrl::FocusCamera()
{
    if (CityCamera* camera = CityCamera::Instance()) camera->FocusTo(cameraOffset);
}

Object& BuildingCtrl::GetHUD() const
{
    const std::size_t index = isLock ? 1 : 0;
    if (index >= buildingLeveled.size() || !buildingLeveled[index]) return GetObject();
    if (Object* anchor = buildingLeveled[index]->Child("HUD")) return *anchor;
    Log("can not find the HUD on the building Type:{} Rating: {}", EnumName(type), rating);
    return GetObject();
}

UIBuildingHUD* BuildingCtrl::GetBuildingHUD()
{
    if (!m_HUD) m_HUD = UIBuildingHUD::Create(GetHUD());
    return m_HUD.Get();
}

void BuildingCtrl::OnSelectionChanged(const bool& selected)
{
    if (!ReactsToTaps()) return;
    BuildingBehavior::Instance().HandleBuildingSelectionChanged(type, selected, "tap_building");
}

} // namespace kelmor
