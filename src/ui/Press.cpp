#include "ui/Press.h"

#include "config/Session.h"
#include "engine/Engine.h"
#include "engine/RealLater.h"
#include "engine/Text.h"
#include "engine/draw/Markup.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIArrangement.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIUntouchable.h"
#include "platform/Sound.h"
#include "ui/GameUI.h"

#include <map>
#include <typeindex>

namespace kelmor
{
namespace
{
constexpr int kDepth = 200000; // before all dialogs
constexpr double kTap = 0.3;   // seconds

struct Panel
{
    const TypeInfo* type;
    void (*fill)(Component& panel, const void* record);
    const char* sound;
};
std::map<std::type_index, Panel> s_panels; // outlive restarts, as the screens do

struct State
{
    std::map<const TypeInfo*, Ref<Component>> made;
    Ref<Component> shown;
    Ref<UITipTrigger> by; // whose tool-tip it is, if it is a trigger's
    double since = 0;
};
Session<State> s;

Component* PanelOf(const TypeInfo& type)
{
    Ref<Component>& made = s->made[&type];
    if (!made && GameUI::PrimaryUI()) {
        Object& object = MakeArranged(type, &GameUI::PrimaryUI()->GetObject(), UIForm::Tip);
        object.GetOrAdd<UIPanel>().SetDepth(kDepth);
        object.Add<UIUntouchable>(); // the things in it would replace it with their own tool-tips
        made = object.Get<Component>();
    }
    return made.Get();
}

// How long a tool-tip stays after a tap, so that the player can read all of its texts. In seconds.
double ReadingTime(const Object& panel)
{
    constexpr double kLeast = 3, kStart = 0.3, kEach = 0.05;
    std::size_t characters = 0;
    for (const UILabel* label : panel.GetAllBelow<UILabel>()) characters += Length16(StripMarkup(label->GetText()));
    return std::max(kLeast, kStart + kEach * static_cast<double>(characters));
}

// Above the widget, or below it where there is no room; always on the screen.
void Place(Object& panel, const Object& at, const Tip& tip)
{
    const UIRoot* root = UIRoot::Above(panel);
    auto* arrangement = panel.Get<UIArrangement>();
    if (!root) return;
    if (arrangement) arrangement->Layout();
    const Vec2 half = (arrangement ? arrangement->Size() : WidgetBounds(panel).Size()) / 2.0f;
    const Box widget = WidgetBounds(at, root->GetObject());
    const Box screen = root->ScreenBox();
    Vec2 place{widget.Center().x, widget.top + theme::kGap + half.y};
    if (place.y + half.y > screen.top) place.y = widget.bottom - theme::kGap - half.y;
    place = tip.place ? *tip.place : place + tip.offset;
    const Vec2 room = glm::max(Vec2(0), Vec2(screen.Width(), screen.Height()) / 2.0f - half - Vec2(theme::kGap));
    panel.SetLocalPosition(Vec3(glm::clamp(place, -room, room), 0));
}
} // namespace

void Tips::AddPanel(const TypeInfo* panel, const std::type_info* record, Fill fill, const char* sound)
{
    s_panels[*record] = {panel, fill, sound};
}

void Tips::Show(const Tip& tip, const Object& at)
{
    if (!tip.record) return; // no tool-tip here: keep the one of another touch
    Hide();
    const auto known = s_panels.find(*tip.type);
    Component* panel = known == s_panels.end() ? nullptr : PanelOf(*known->second.type);
    if (!panel) return;
    known->second.fill(*panel, tip.record.get());
    panel->GetObject().SetActive(true);
    Place(panel->GetObject(), at, tip);
    s->shown = panel;
    PlayUISound(known->second.sound);
    GameUI::OnTipsOpen();
}

void Tips::Hide()
{
    Component* panel = Shown();
    s->shown = nullptr;
    s->by = nullptr;
    if (!panel) return;
    panel->GetObject().SetActive(false);
    GameUI::OnTipsClosed();
}

Component* Tips::Shown() { return s->shown.Get(); }

void UITipTrigger::Describe(Type<Self>& type)
{
    type.On(OnPress_, &Self::Press);
    type.On(OnDragOver_, &Self::Hold);
    type.On(OnDragOut_, &Self::Release);
}

void UITipTrigger::Set(std::function<Tip()> tip, double delay)
{
    m_tip = std::move(tip);
    m_delay = delay;
}

void UITipTrigger::Hold()
{
    const UIFinger* finger = UITouch::Current();
    if (finger && finger->dragged && finger->dragged != &GetObject())
        return Release(); // it would cover the list that is being scrolled
    if (!m_tip || !IsActive() || (m_shows && !IsPending(&Self::Release))) return;
    Cancel(&Self::Release);
    if (m_delay <= 0)
        Show();
    else if (!IsPending(&Self::Show))
        RealLater(*this, m_delay, &Self::Show); // a battle may run at double speed
}

void UITipTrigger::Show()
{
    const Tip tip = m_tip();
    m_shows = tip.record != nullptr;
    Tips::Show(tip, GetObject());
    if (!m_shows) return;
    s->by = *this;
    s->since = Clock::Real();
}

void UITipTrigger::Release()
{
    Cancel(&Self::Show);
    if (!m_shows) return;
    UIFinger* finger = UITouch::Current();
    if (finger && m_delay > 0) finger->clicks = false;
    const bool isOwn = s->by.Get() == this;                             // and not closed or replaced meanwhile
    const double shown = Clock::Real() - Clock::RealFrame() - s->since; // the finger may have been lifted early in a slow frame
    const bool isTap = finger && !finger->isDragging && m_delay <= 0 && shown < kTap;
    if (isOwn && isTap && IsActive() && !IsPending(&Self::Release)) {
        RealLater(*this, ReadingTime(s->shown->GetObject()), &Self::Release);
        return;
    }
    m_shows = false;
    if (isOwn) Tips::Hide();
}

} // namespace kelmor
