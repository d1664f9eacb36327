#include "modes/city/CityCamera.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Picking.h"
#include "engine/ui/UIRoot.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/UIBuildingHUD.h"

#include <functional>

namespace kelmor
{
namespace
{
Ref<CityCamera> s_camera;
} // namespace

void CityCamera::Describe(Type<Self>& type)
{
    type.Fields<&Self::targetCamera, &Self::selectionLayer, &Self::settings, &Self::defaultOffset, &Self::dragScale,
                &Self::dragDampSmoothTime, &Self::focusDampSmoothTime, &Self::maxSpeed>();
}

CityCamera* CityCamera::Instance() { return s_camera.Get(); }

void CityCamera::Created()
{
    if (!targetCamera) targetCamera = GetObject().Get<Camera>();
    m_damp.SetLimit({-1, 0, 2, 1});
    m_damp.MaxSpeed = maxSpeed;
    ChoosePaths();
    On(UIRoot::OnScreenResized(), &Self::ScreenResized);
}

void CityCamera::ChoosePaths()
{
    const auto& device = Device::Facts();
    const float ratio = static_cast<float>(device.screenWidth) / static_cast<float>(device.screenHeight);
    const auto* fits = FindIn(settings, [ratio](const Settings& one) { return one.WHRatio >= ratio; });
    if (!settings.empty()) m_settings = fits ? fits : &settings.back();
}

void CityCamera::ScreenResized()
{
    ChoosePaths();
    if (!m_forceCamera) Place();
}

void CityCamera::Enabled()
{
    SwipeListener::Enabled();
    s_camera = *this;
    ResetCamera();
    On(Gestures::OnSwipe(), &Self::OnDrag);
    On(Gestures::OnTap(), &Self::OnTap);
    On(Gestures::OnPinch(), &Self::OnPinch);
}

// The camera is only deactivated when the player leaves the city, so it keeps its position.
void CityCamera::Disabled()
{
    if (s_camera == this) s_camera = nullptr;
    Off(Gestures::OnSwipe(), &Self::OnDrag);
    Off(Gestures::OnTap(), &Self::OnTap);
    Off(Gestures::OnPinch(), &Self::OnPinch);
    SwipeListener::Disabled();
}

void CityCamera::SetCameraEnabled(bool enabled)
{
    if (!targetCamera) return;
    targetCamera->SetEnabled(enabled);
    if (enabled) Log("Set CityCamera Enabled true!");
}

// ---- where it is

void CityCamera::Place()
{
    if (!targetCamera || !m_settings || m_settings->paths.empty()) return;
    const auto& paths = m_settings->paths;
    const float place = std::clamp((m_offset.x + 1) * 0.5f, 0.0f, 1.0f) * static_cast<float>(paths.size() - 1);
    const auto first = static_cast<std::size_t>(place);
    const std::size_t second = std::min(first + 1, paths.size() - 1);
    if (!paths[first] || !paths[second]) return;
    const auto view =
        CameraPath::Between(paths[first]->At(m_offset.y), paths[second]->At(m_offset.y), place - static_cast<float>(first));
    targetCamera->GetObject().SetPosition(view.position);
    targetCamera->GetObject().SetRotation(view.rotation);
    targetCamera->fieldOfView = view.fieldOfView;
}

void CityCamera::ResetCamera()
{
    m_offset = defaultOffset;
    Place();
    m_damp.SetCurrent(defaultOffset);
}

void CityCamera::FocusTo(Vec2 offset) { m_damp.SetTarget(offset, focusDampSmoothTime); }
void CityCamera::MoveCamera(Vec2 delta) { m_damp.AddTarget(delta, dragDampSmoothTime); }

void CityCamera::LateUpdate()
{
    if (m_forceCamera || !m_damp.UpdateValue(static_cast<float>(Clock::Frame()))) return;
    m_offset = m_damp.GetValue();
    Place();
}

// ---- touches. Those that began on a widget are ignored.

void CityCamera::OnDrag(const Gesture& gesture)
{
    if (gesture.beganOnUI || m_forceCamera) return;
    MoveCamera(gesture.movement * (-dragScale / static_cast<float>(Device::Facts().screenHeight)));
}

void CityCamera::OnPinch(const Gesture& gesture)
{
    if (gesture.beganOnUI || m_forceCamera) return;
    // The paths lead into the city.
    MoveCamera({0, gesture.pinch * dragScale / 2 / static_cast<float>(Device::Facts().screenHeight)});
}

void CityCamera::OnTap(const Gesture& gesture)
{
    if (!gesture.beganOnUI) UpdateSelection(gesture.position);
}

void CityCamera::UpdateSelection(Vec2 screenPoint)
{
    if (!targetCamera) return;
    if (Object* object = ObjectAt(screenPoint))
        Select(*object);
    else
        UnSelect();
}

// A name plate selects its building, also where it lies over another one. The plate of a locked building doesn't cover an open
// building, and the margin of a plate covers nothing.
Object* CityCamera::ObjectAt(Vec2 screenPoint) const
{
    std::vector<RayHit> hits = Physics::CastAll(targetCamera->ScreenRay(screenPoint), selectionLayer);
    const auto isBuilding = [](const RayHit& hit) { return hit.object && hit.object->GetAbove<BuildingCtrl>(true); };
    Object* object = hits.empty() ? nullptr : hits.front().object.Get();
    if (!hits.empty() && isBuilding(hits.front())) { // otherwise a person or a ship in front of the buildings
        std::erase_if(hits, std::not_fn(isBuilding));
        object = BestAimed(hits, *targetCamera, screenPoint);
    }
    const BuildingCtrl* building = object ? object->GetAbove<BuildingCtrl>(true) : nullptr;
    BuildingCtrl* named = UIBuildingHUD::BelowPlateAt(screenPoint, &UIWidget::LocalBox);
    if (named && named->isLock && building && !building->isLock) named = nullptr;
    if (!named && !object) named = UIBuildingHUD::BelowPlateAt(screenPoint, &UIWidget::TouchBox);
    return named ? &named->GetObject() : object;
}

void CityCamera::Select(Object& object)
{
    if (IsSelection(object)) return;
    UnSelect();
    m_selection = object;
    object.Tell(OnSelectionChanged_, true);
}

void CityCamera::UnSelect()
{
    if (const Ref<Object> last = std::exchange(m_selection, {})) last->Tell(OnSelectionChanged_, false);
}

} // namespace kelmor
