#include "battle/show/camera/CombatCameraBounds.h"

#include "battle/show/camera/CombatCameraControl.h"
#include "engine/Log.h"
#include "engine/Physics.h"

namespace kelmor
{

void CombatCameraBounds::Describe(Type<Self>& type) { type.Fields<&Self::boundsType>(); }

void CombatCameraBounds::Update()
{
    const auto* collider = GetObject().Get<Collider>();
    if (!collider) {
        LogError("CombatCameraBounds:  Does not contain a collider");
        return GetObject().SetActive(false);
    }
    CombatCameraControl* control = CombatCameraControl::Instance();
    if (!control) return;
    const Bounds bounds = collider->GetBounds();
    const Rect ground = Rect::Around({bounds.center.x, bounds.center.z}, {bounds.size.x, bounds.size.z});
    boundsType == BoundsType::Normal ? control->SetNormalBounds(ground) : control->SetDeployBounds(ground);
    GetObject().SetActive(false);
}

} // namespace kelmor
