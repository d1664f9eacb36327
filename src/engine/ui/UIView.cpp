#include "engine/ui/UIView.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/draw/Fonts.h"
#include "engine/ui/UIArrangement.h"

namespace kelmor
{
namespace
{
std::uint64_t s_order = 1, s_look = 1;
std::vector<UIView::Shown> s_shown;
struct Asked
{
    Ref<Component> component;
    Method<> method;
};
std::vector<Asked> s_queue;
std::vector<Ref<UIWidget>> s_followers;

int UILayer()
{
    static const int layer = LayerNumber("UI");
    return layer;
}

// Changes when the set of visible widgets or their order changes.
std::uint64_t Order() { return s_order + Object::TreeChanges(UILayer()); }

// A panel with its direct content. Inner panels are drawn after that, each as a whole.
struct Group
{
    UIPanel* panel;
    std::vector<UIWidget*> widgets;
    std::vector<Group> inner;
};

void Gather(const Object& object, Group& into)
{
    Group* group = &into;
    for (Component* component : object.Components())
        if (auto* panel = dynamic_cast<UIPanel*>(component); panel && panel->IsActive())
            group = &into.inner.emplace_back(Group{panel, {}, {}});
    for (Component* component : object.Components())
        if (auto* widget = dynamic_cast<UIWidget*>(component); widget && widget->IsActive()) group->widgets.push_back(widget);
    for (const Object* child : object.Children())
        if (child->IsActive()) Gather(*child, *group);
}

void Show(Group& group, UIRoot& root)
{
    std::stable_sort(group.widgets.begin(), group.widgets.end(),
                     [](const UIWidget* a, const UIWidget* b) { return a->Depth() < b->Depth(); });
    for (UIWidget* widget : group.widgets) s_shown.push_back({widget, group.panel, &root});
    std::stable_sort(group.inner.begin(), group.inner.end(),
                     [](const Group& a, const Group& b) { return a.panel->Depth() < b.panel->Depth(); });
    for (Group& inner : group.inner) Show(inner, root);
}

void Layout()
{
    static std::pair<int, int> s_screen;
    const DeviceFacts& facts = Device::Facts();
    if (const std::pair screen{facts.screenWidth, facts.screenHeight}; screen != s_screen) {
        s_screen = screen;
        UIView::OrderChanged();
        UIRoot::OnScreenResized()();
    }
    static int s_fonts = 0;
    if (std::exchange(s_fonts, Fonts::Edition()) != Fonts::Edition())
        for (const Object* top : Object::Roots())
            for (UIWidget* widget : top->GetAllBelow<UIWidget>(true)) widget->FontsChanged();
    UIView::LayoutNow();
}

[[maybe_unused]] const bool s_inFrame = [] {
    Engine::AddToFrame(FrameStep::Layout, &Layout);
    return true;
}();
} // namespace

void UIView::OrderChanged() { ++s_order; }
void UIView::LookChanged() { ++s_look; }

std::uint64_t UIView::Changes() { return Order() + s_look + Object::MovesOnLayer(UILayer()); }

const std::vector<UIView::Shown>& UIView::All()
{
    static std::uint64_t s_madeFor = 0;
    const std::uint64_t now = Order();
    if (now == s_madeFor) return s_shown;
    s_madeFor = now;
    s_shown.clear();
    for (UIRoot* root : UIRoot::All()) {
        Group all{nullptr, {}, {}};
        Gather(root->GetObject(), all);
        Show(all, *root);
    }
    return s_shown;
}

Box UIView::VisibleBox(const UIWidget& widget)
{
    const UIRoot* root = UIRoot::Above(widget.GetObject());
    if (!root) return {};
    const Matrix toRoot = glm::inverse(root->GetObject().ToWorld());
    Box visible = widget.LocalBox().Through(toRoot * widget.GetObject().ToWorld()).Common(root->ScreenBox());
    for (const Object* object = &widget.GetObject(); object; object = object->Parent())
        if (const auto* panel = object->Get<UIPanel>(); panel && panel->IsClipping())
            visible = visible.Common(panel->FinalClip().Through(toRoot * object->ToWorld()));
    return visible;
}

void UIView::Follow(UIWidget& widget)
{
    std::erase_if(s_followers, [&](const Ref<UIWidget>& other) { return !other || other == &widget; });
    s_followers.push_back(widget);
}

void UIView::BeforeDrawing(Component& component, const Method<>& method) { s_queue.push_back({component, method}); }

void UIView::LayoutLater(UILayout& layout)
{
    if (!std::exchange(layout.m_isQueued, true)) BeforeDrawing(layout, &UILayout::LayoutNow);
}

void UILayout::LayoutNow()
{
    m_isQueued = false;
    Layout();
}

void UIView::LayoutNow()
{
    // Arranging one widget may change the size of another one, so repeat this. The limit prevents an endless loop.
    static std::uint64_t s_followedAt = 0;
    for (int round = 0; round < 8; ++round) {
        for (const Asked& next : std::exchange(s_queue, {})) {
            Component* component = next.component.Get();
            if (!component) continue;
            try {
                next.method(component);
            } catch (...) {
                LogFailure(component->Who());
            }
        }
        if (Changes() != s_followedAt) {
            UIArrangement::FollowAll();
            for (std::size_t i = 0; i < s_followers.size(); ++i)
                if (UIWidget* widget = s_followers[i].Get(); widget && widget->IsActive()) widget->UpdateAnchors();
            s_followedAt = Changes();
        }
        if (s_queue.empty()) return;
    }
    LogWarning("layouts keep asking for one another: {} wait for the next frame", s_queue.size());
}

} // namespace kelmor
