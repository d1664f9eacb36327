#include "engine/ui/UIRoot.h"

#include "engine/Device.h"
#include "engine/ui/UIView.h"

namespace kelmor
{
namespace
{
std::vector<UIRoot*> s_roots;
}

void UIRoot::Describe(Type<Self>& type) { type.Fields<&Self::m_height, &Self::m_order>(); }

float UIRoot::ActiveWidth() const
{
    const DeviceFacts& screen = Device::Facts();
    return screen.screenHeight ? m_height * static_cast<float>(screen.screenWidth) / static_cast<float>(screen.screenHeight)
                               : 0;
}

float UIRoot::UnitsPerPixel() const
{
    const int height = Device::Facts().screenHeight;
    return height ? m_height / static_cast<float>(height) : 1;
}

void UIRoot::SetOrder(int order)
{
    m_order = order;
    UIView::OrderChanged();
}

void UIRoot::SetDrawn(bool drawn)
{
    m_drawn = drawn;
    UIView::LookChanged();
}

Vec2 UIRoot::FromScreen(Vec2 pixels) const
{
    const DeviceFacts& screen = Device::Facts();
    return (pixels - Vec2(screen.screenWidth, screen.screenHeight) / 2.0f) * UnitsPerPixel();
}

Vec2 UIRoot::ToScreen(Vec2 point) const
{
    const DeviceFacts& screen = Device::Facts();
    return point / UnitsPerPixel() + Vec2(screen.screenWidth, screen.screenHeight) / 2.0f;
}

UIRoot* UIRoot::Above(const Object& object) { return object.GetAbove<UIRoot>(true); }

std::vector<UIRoot*> UIRoot::All()
{
    std::vector<UIRoot*> roots = s_roots;
    std::stable_sort(roots.begin(), roots.end(), [](const UIRoot* a, const UIRoot* b) { return a->m_order < b->m_order; });
    return roots;
}

Event<>& UIRoot::OnScreenResized()
{
    static Event<> resized;
    return resized;
}

void UIRoot::Enabled()
{
    s_roots.push_back(this);
    UIView::OrderChanged();
}

void UIRoot::Disabled()
{
    std::erase(s_roots, this);
    UIView::OrderChanged();
}

} // namespace kelmor
