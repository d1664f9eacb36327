#include "ui/Notices.h"

#include "config/Session.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "ui/UIRedDot.h"

#include <map>

namespace kelmor
{
namespace
{
struct Source
{
    bool (*has)() = nullptr;
    std::string parent;
};
std::map<std::string, Source> s_sources; // remain after a restart, like the screens

struct State
{
    struct Known
    {
        bool has = false;
        double askedAt = -Notices::kInterval;
    };
    std::map<std::string, Known> known;
    Event<> changed;
};
Session<State> s;

// Whether the source itself or one of its children has something new.
bool Find(const std::string& name, int depth = 0)
{
    const auto source = s_sources.find(name);
    if (source == s_sources.end() || depth > 8) return false;
    State::Known& known = s->known[name];
    if (Clock::Real() - known.askedAt >= Notices::kInterval / 2) { // several marks ask for the same source
        known.askedAt = Clock::Real();
        try {
            known.has = source->second.has && source->second.has();
        } catch (...) {
            known.has = false;
            LogFailure("notice " + name);
        }
    }
    if (known.has) return true;
    for (const auto& [child, entry] : s_sources)
        if (entry.parent == name && Find(child, depth + 1)) return true;
    return false;
}
} // namespace

void Notices::Add(std::string name, bool (*has)(), std::string parent)
{
    s_sources[std::move(name)] = {has, std::move(parent)};
}

bool Notices::Has(const std::string& name) { return Find(name); }

void Notices::Touch(const std::string& name)
{
    s->known.erase(name);
    s->changed();
}

UINotice::UINotice() { SetSize({30, 30}); }

void UINotice::Watch(std::string name)
{
    m_notice = std::move(name);
    if (!s_sources.empty() && !s_sources.contains(m_notice)) LogWarning("Nobody has added the notice \"{}\"", m_notice);
    if (IsActive()) Ask();
}

void UINotice::Enabled()
{
    UIWidget::Enabled();
    On(s->changed, &Self::Ask);
    Cancel(&Self::Ask);
    Repeat(0, Notices::kInterval, &Self::Ask);
}

void UINotice::Disabled()
{
    Cancel(&Self::Ask);
    Off(s->changed, &Self::Ask);
    UIWidget::Disabled();
}

void UINotice::Ask()
{
    if (std::exchange(m_shows, Notices::Has(m_notice)) != m_shows) Changed();
}

void UINotice::Draw(Canvas& canvas, const Rect& area) const
{
    if (m_shows) UIRedDot::Paint(canvas, area);
}

void ShowsNotice::On(UIWidget& widget, const std::string& name)
{
    Object* object = widget.GetObject().Child("notice");
    if (!object) object = &Object::Make("notice", &widget.GetObject());
    auto& notice = object->GetOrAdd<UINotice>();
    notice.SetDepth(widget.Depth() + 20);
    using enum UIWidget::Edge;
    for (const auto& [edge, offset] : {std::pair{Left, -24.0f}, {Right, 6.0f}})
        notice.Anchor(edge, widget.GetObject(), 1, offset);
    for (const auto& [edge, offset] : {std::pair{Bottom, -24.0f}, {Top, 6.0f}})
        notice.Anchor(edge, widget.GetObject(), 1, offset);
    notice.UpdateAnchorsEachFrame();
    notice.Watch(name);
}

} // namespace kelmor
