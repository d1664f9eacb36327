#include "engine/ui/UIFollow.h"

#include "engine/Device.h"
#include "engine/Template.h"

namespace kelmor
{

namespace
{
Ref<UIHudRoot> s_hud;
}

void UIHudRoot::Enabled()
{
    s_hud = *this;
    rests = false;
}
Object* UIHudRoot::Current() { return s_hud && s_hud->IsActive() ? &s_hud->GetObject() : nullptr; }
Object* UIHudRoot::Make(const std::string& source)
{
    Object* root = Current();
    const TemplatePtr made = root ? FindTemplate(source) : nullptr;
    return made ? &made->Copy(root) : nullptr;
}

void UIFollow::Describe(Type<Self>& type) { type.Fields<&Self::offset, &Self::hidesChildren, &Self::diesWithTarget>(); }

void UIFollow::Follow(Object& newTarget)
{
    target = newTarget;
    m_isFollowing = true;
    Refresh(IsActive());
}

void UIFollow::MakeStatic()
{
    m_isFollowing = false;
    target = nullptr;
    SetVisible(true);
    GetObject().SetLocalPosition(Vec3(0));
}

void UIFollow::Refresh(bool now)
{
    m_isKnown = false;
    m_seen = {};
    if (now) Place();
}

void UIFollow::ShowChildren(bool shown)
{
    const std::vector<Object*> children = GetObject().Children(); // a copy, because activated objects may add children
    for (Object* child : children) child->SetActive(shown);
}

void UIFollow::SetVisible(bool visible)
{
    if (m_isKnown && visible == m_isVisible) return;
    m_isKnown = true;
    m_isVisible = visible;
    if (hidesChildren) ShowChildren(visible);
    onVisibleChanged(visible);
}

void UIFollow::Place()
{
    if (target) m_isFollowing = true; // for targets set by a layout
    if (!m_isFollowing) return;
    const Camera* eye = camera ? camera.Get() : Camera::Main();
    if (target && !eye && UIHudRoot::rests) return;
    if (!target || !eye) {
        if (!diesWithTarget)
            SetVisible(false);
        else
            GetObject().Destroy();
        return;
    }
    const Object* parent = GetObject().Parent();
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root || !parent) return;
    const DeviceFacts& screen = Device::Facts();
    const View now{eye,
                   eye->GetObject().Moves(),
                   target->Moves(),
                   parent->Moves(),
                   eye->fieldOfView,
                   screen.screenWidth,
                   screen.screenHeight,
                   (eye->layers >> target->Layer() & 1) != 0};
    if (now == std::exchange(m_seen, now)) return;

    const Vec3 share = eye->WorldToViewport(target->Position() + offset);
    SetVisible(now.isDrawn && share.x > 0 && share.x < 1 && share.y > 0 && share.y < 1 && (share.z > 0 || eye->isOrthographic));
    if (!m_isVisible) return;
    const Vec2 point = root->FromScreen(Vec2(eye->WorldToScreen(target->Position() + offset)));
    const Vec4 place = glm::inverse(parent->ToWorld()) * root->GetObject().ToWorld() * Vec4(point, 0, 1);
    GetObject().SetLocalPosition({place.x, place.y, 0});
}

void UIViewport::LateUpdate()
{
    if (!camera || !topLeft || !bottomRight) return;
    const UIRoot* root = UIRoot::Above(*topLeft);
    if (!root) return;
    const Matrix toRoot = glm::inverse(root->GetObject().ToWorld());
    const Vec2 screen(Device::Facts().screenWidth, Device::Facts().screenHeight);
    const auto share = [&](const Object& marker) { return root->ToScreen(Vec2(toRoot * Vec4(marker.Position(), 1))) / screen; };
    const Vec2 high = share(*topLeft), low = share(*bottomRight);
    camera->area = {high.x, low.y, low.x - high.x, high.y - low.y};
}

} // namespace kelmor
