#include "engine/ui/UIView.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"

#include <tuple>

namespace kelmor
{
namespace
{
std::uint64_t s_order = 1, s_look = 1;
std::vector<UIView::Shown> s_shown;
std::vector<Ref<UILayout>> s_queue;
std::vector<Ref<UIWidget>> s_followers;

struct Ranked
{
    UIView::Shown shown;
    std::tuple<int, int, int> rank;
};

void Gather(const Object& object, UIPanel* panel, UIRoot& root, int rootRank, std::vector<Ranked>& found)
{
    for (Component* component : object.Components())
        if (auto* own = dynamic_cast<UIPanel*>(component); own && own->IsActive()) panel = own;
    for (Component* component : object.Components())
        if (auto* widget = dynamic_cast<UIWidget*>(component); widget && widget->IsActive())
            found.push_back({{widget, panel, &root}, {rootRank, panel ? panel->Depth() : 0, widget->Depth()}});
    for (const Object* child : object.Children())
        if (child->IsActive()) Gather(*child, panel, root, rootRank, found);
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
    UIView::LayoutNow();
}

[[maybe_unused]] const bool s_inFrame = [] {
    Engine::AddToFrame(FrameStep::Layout, &Layout);
    return true;
}();
} // namespace

void UIView::OrderChanged() { ++s_order; }
void UIView::LookChanged() { ++s_look; }

std::uint64_t UIView::Changes()
{
    std::uint64_t moves = 0;
    static const int layer = LayerNumber("UI");
    moves += Object::MovesOnLayer(layer);
    return s_order + s_look + moves + Object::TreeChanges();
}

const std::vector<UIView::Shown>& UIView::All()
{
    static std::uint64_t s_madeFor = 0;
    const std::uint64_t now = s_order + Object::TreeChanges();
    if (now == s_madeFor) return s_shown;
    s_madeFor = now;
    std::vector<Ranked> found;
    int rank = 0;
    for (UIRoot* root : UIRoot::All()) Gather(root->GetObject(), nullptr, *root, rank++, found);
    std::stable_sort(found.begin(), found.end(), [](const Ranked& a, const Ranked& b) { return a.rank < b.rank; });
    s_shown.clear();
    for (const Ranked& entry : found) s_shown.push_back(entry.shown);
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

void UIView::Follow(UIWidget& widget, bool eachFrame)
{
    std::erase_if(s_followers, [&](const Ref<UIWidget>& other) { return !other || other == &widget; });
    if (eachFrame) s_followers.push_back(widget);
}

void UIView::LayoutLater(UILayout& layout)
{
    if (layout.m_isQueued) return;
    layout.m_isQueued = true;
    s_queue.push_back(layout);
}

void UIView::LayoutNow()
{
    // Placing one thing may change the size of another: a few rounds, then it is somebody's endless quarrel.
    static std::uint64_t s_followedAt = 0;
    for (int round = 0; round < 8; ++round) {
        for (const Ref<UILayout>& next : std::exchange(s_queue, {})) {
            UILayout* layout = next.Get();
            if (!layout) continue;
            layout->m_isQueued = false;
            try {
                layout->Layout();
            } catch (...) {
                LogFailure(layout->Who());
            }
        }
        if (Changes() != s_followedAt) {
            for (std::size_t i = 0; i < s_followers.size(); ++i)
                if (UIWidget* widget = s_followers[i].Get(); widget && widget->IsActive()) widget->UpdateAnchors();
            s_followedAt = Changes();
        }
        if (s_queue.empty()) return;
    }
    LogWarning("layouts keep asking for one another: {} wait for the next frame", s_queue.size());
}

} // namespace kelmor
