#pragma once

#include "engine/CameraDamp.h"
#include "engine/CameraPath.h"
#include "engine/Gestures.h"

namespace kelmor
{

// The city's camera. It moves on predefined paths; two numbers define its position, one across the paths and one along them. A
// swipe moves it, a tap selects the object below the finger.
class CityCamera : public SwipeListener
{
    COMPONENT(CityCamera)
public:
    struct Settings
    {
        std::string name;
        float WHRatio = 0; // for screens up to this width by height
        std::vector<Ref<CameraPath>> paths;
        using Members = MemberList<&Settings::name, &Settings::WHRatio, &Settings::paths>;
    };

    Ref<Camera> targetCamera; // none: the one on the same object
    LayerMask selectionLayer = 1;
    std::vector<Settings> settings;
    Vec2 defaultOffset{0};
    float dragScale = 4;
    float dragDampSmoothTime = 0.15f, focusDampSmoothTime = 0.25f; // seconds
    float maxSpeed = 10;                                           // of the offset, a second

    static CityCamera* Instance(); // null outside the city

    bool IsCameraEnabled() const { return targetCamera && targetCamera->IsEnabled(); }
    void SetCameraEnabled(bool enabled);     // not used yet: the engine doesn't draw a covered city anyway
    Vec2 Offset() const { return m_offset; } // x from -1 to 1 across the paths, y from 0 to 1 along them

    void ResetCamera();
    void FocusTo(Vec2 offset);
    void MoveCamera(Vec2 delta);
    // Prevents movements by touches and by focusing.
    void ForceCamera() { m_forceCamera = true; }
    void CancelForceCamera()
    {
        m_forceCamera = false;
        Place(); // the window may have changed meanwhile
    }

    void ResetSelection() { m_selection = nullptr; } // without notifying the object
    bool IsSelection(const Object& object) const { return m_selection == &object; }
    void SetSelection(Object& object) { m_selection = object; }
    void UpdateSelection(Vec2 screenPoint);

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

private:
    void OnDrag(const Gesture& gesture);
    void OnTap(const Gesture& gesture);
    void OnPinch(const Gesture& gesture);
    Object* ObjectAt(Vec2 screenPoint) const; // null: nothing that can be selected
    void Select(Object& object);
    void UnSelect();
    void ChoosePaths(); // those made for a screen of this shape
    void ScreenResized();
    void Place();

    Vec2 m_offset{0};
    bool m_forceCamera = false;
    const Settings* m_settings = nullptr;
    CameraDampVector2 m_damp;
    Ref<Object> m_selection;
};

} // namespace kelmor
