#include "engine/ui/UIButton.h"

#include "engine/Guard.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Tinted.h"
#include "engine/ui/UIBackButton.h"

#include <cmath>

namespace kelmor
{
namespace
{
constexpr float kSignShare = 0.6f;              // as a fraction of the button's height
constexpr Color kDisabled{0.55f, 0.55f, 0.55f}; // tint of a disabled button's picture, which also loses its colours

void DrawText(Canvas& canvas, const std::string& text, const Rect& area, const Color& color)
{
    if (text.empty()) return;
    const Vec2 room = area.Size() - Vec2(2 * theme::kGap, 0);
    const bool isSign = Length16(text) == 1; // a single character such as "×" is shown as large as an icon
    const float size = isSign ? std::max(area.height * kSignShare, theme::kButtonSize) : theme::kButtonSize;
    const TextBlock block(text, {.size = size, .bold = true, .color = color, .align = Align::Center},
                          {room, Overflow::Shrink, 1});
    block.Draw(canvas, {area.x + theme::kGap, area.Center().y - block.Size().y / 2});
}

theme::Surface SurfaceOf(ButtonRole role)
{
    switch (role) {
    case ButtonRole::Main:
        return theme::Surface::MainButton;
    case ButtonRole::Chosen:
        return theme::Surface::ChosenButton;
    case ButtonRole::Quiet:
        return theme::Surface::QuietButton;
    case ButtonRole::Danger:
        return theme::Surface::DangerButton;
    case ButtonRole::Usual:
        break;
    }
    return theme::Surface::Button;
}

const Color& LettersOf(ButtonRole role)
{
    return role == ButtonRole::Main ? theme::kDark : role == ButtonRole::Chosen ? theme::kGold : theme::kText;
}

UIButton* s_clicked = nullptr;
UIToggle* s_changed = nullptr;
std::vector<UIToggle*> s_toggles;
} // namespace

UIButton::Gate UIButton::s_gate;

void UIButton::Describe(Type<Self>& type)
{
    type.Fields<&Self::m_name, &Self::m_text, &Self::m_sprite, &Self::m_role, &Self::m_clickable, &Self::m_paintedDisabled>();
    type.On(OnClick_, &Self::Click);
    type.On(OnPress_, &Self::Pressed);
}

UIButton::UIButton()
{
    SetTouchable(true);
    SetSize({280, 84});
}

void UIButton::TakeBackKey() { GetObject().GetOrAdd<UIBackButton>(); }

void UIButton::AddClick(const Callback<>& click)
{
    std::erase_if(m_clicks, [](const Callback<>& other) { return !other; });
    if (std::find(m_clicks.begin(), m_clicks.end(), click) == m_clicks.end()) m_clicks.push_back(click);
}

void UIButton::FieldsSet()
{
    UIWidget::FieldsSet();
    SetName(std::string(m_name));
}
void UIButton::SetName(std::string name)
{
    m_name = std::move(name);
    if (!m_name.empty() && s_gate.named) s_gate.named(*this);
}

void UIButton::SetClickable(bool clickable)
{
    m_clickable = clickable;
    PaintDisabled(!clickable);
}

void UIButton::PaintDisabled(bool disabled)
{
    if (disabled == m_paintedDisabled) return;
    m_paintedDisabled = disabled;
    Changed();
}

void UIButton::SetText(std::string text)
{
    m_words = {};
    if (text == m_text) return;
    m_text = std::move(text);
    Changed();
}

void UIButton::Say(const Text& words)
{
    const bool listens = !m_words.IsEmpty();
    SetText(words.Shown());
    m_words = words;
    if (!listens) On(Localisation::onChanged, &Self::LanguageChanged);
}

void UIButton::LanguageChanged()
{
    if (!m_words.IsEmpty()) Say(Text(m_words));
}

void UIButton::SetSprite(std::string name)
{
    if (name == m_sprite) return;
    m_sprite = std::move(name);
    Changed();
}

void UIButton::SetRole(ButtonRole role, bool isSaid)
{
    if (m_roleIsSaid && !isSaid) return;
    m_roleIsSaid = isSaid;
    if (role == std::exchange(m_role, role)) return;
    Changed();
}

UIButton* UIButton::Current() { return s_clicked; }

void UIButton::Click()
{
    if (!m_clickable || !IsActive()) return;
    if (!m_name.empty() && s_gate.mayPress && !s_gate.mayPress(m_name)) return;
    UIButton* before = std::exchange(s_clicked, this);
    const Guard restore = [before] { s_clicked = before; };
    if (s_gate.pressed) s_gate.pressed(*this);
    Tapped();
    for (const Callback<>& click : Clicks(m_clicks)) { // a copy, so that all methods are called whatever they do to the button
        try {
            click();
        } catch (...) {
            LogFailure(Who() + ", click");
        }
    }
}

void UIButton::Pressed(bool down)
{
    if (down == m_isDown) return;
    m_isDown = down;
    Changed();
}

void UIButton::Draw(Canvas& canvas, const Rect& area) const
{
    const auto kept = canvas.Keep();
    if (m_isDown) canvas.Move({0, 2});
    if (m_sprite.empty())
        theme::PaintSurface(canvas, m_paintedDisabled ? theme::Surface::QuietButton : SurfaceOf(m_role), area);
    else if (const TexturePtr texture = Atlas::Default()->Find(m_sprite))
        DrawTinted(canvas, area, m_paintedDisabled ? kDisabled : kWhite, m_paintedDisabled ? 1 : 0,
                   [&](Canvas& into, const Rect& room) { texture->Paint(into, room); });
    DrawText(canvas, m_text, area, m_paintedDisabled ? theme::kMuted : m_sprite.empty() ? LettersOf(m_role) : theme::kText);
}

// ---- toggle

void UIToggle::Describe(Type<Self>& type) { type.Fields<&Self::m_on, &Self::m_group>(); }

void UIToggle::Enabled()
{
    UIButton::Enabled();
    s_toggles.push_back(this);
}

void UIToggle::Disabled()
{
    std::erase(s_toggles, this);
    UIButton::Disabled();
}

void UIToggle::Tapped()
{
    if (!m_on || !m_group) Set(!m_on);
}

void UIToggle::SetSilently(bool on)
{
    if (on == m_on) return;
    m_on = on;
    Changed();
}

void UIToggle::Set(bool on)
{
    if (on == m_on) return;
    SetSilently(on);
    if (on && m_group)
        for (UIToggle* other : std::vector(s_toggles))
            if (other != this && other->m_group == m_group) other->Set(false);
    UIToggle* before = std::exchange(s_changed, this);
    const Guard restore = [before] { s_changed = before; };
    onChanged(m_on);
}

UIToggle* UIToggle::Current() { return s_changed; }

void UIToggle::Draw(Canvas& canvas, const Rect& area) const
{
    // A tab where it has a text or is one of several, else a box to tick.
    if (m_group || !GetText().empty()) {
        theme::PaintSurface(canvas, m_on ? theme::Surface::ChosenButton : theme::Surface::QuietButton, area);
        DrawText(canvas, GetText(), area,
                 m_on                  ? theme::kGold
                 : IsPaintedDisabled() ? theme::kMuted.WithAlpha(0.45f)
                                       : theme::kMuted);
        return;
    }
    const float side = std::min(area.width, area.height);
    const Rect box = Rect::Around(area.Center(), Vec2(side));
    theme::PaintSurface(canvas, theme::Surface::Inset, box);
    if (m_on)
        canvas.Outline(Shape()
                           .From(box.Position() + Vec2(0.25f, 0.52f) * side)
                           .To(box.Position() + Vec2(0.43f, 0.7f) * side)
                           .To(box.Position() + Vec2(0.76f, 0.3f) * side),
                       theme::kGold, side * 0.1f);
}

// ---- slider

void UISlider::Describe(Type<Self>& type)
{
    type.Fields<&Self::m_value, &Self::m_steps>();
    type.On(OnPress_, &Self::Press);
    type.On(OnDrag_, &Self::Drag);
    type.On(OnDragEnd_, &Self::DragEnded);
}

UISlider::UISlider()
{
    SetTouchable(true);
    SetSize({400, 36});
}

void UISlider::SetSilently(float value)
{
    value = std::clamp(value, 0.0f, 1.0f);
    if (m_steps > 1) value = std::round(value * static_cast<float>(m_steps - 1)) / static_cast<float>(m_steps - 1);
    if (value == m_value) return;
    m_value = value;
    Changed();
}

void UISlider::Set(float value)
{
    const float before = m_value;
    SetSilently(value);
    if (m_value != before) onChanged(m_value);
}

void UISlider::Press(bool down)
{
    if (down) FollowFinger();
}
void UISlider::Drag() { FollowFinger(); }

void UISlider::FollowFinger()
{
    const UIFinger* finger = UITouch::Current();
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!finger || !root) return;
    const Vec4 point = root->GetObject().ToWorld() * Vec4(root->FromScreen(finger->position), 0, 1);
    const Box box = LocalBox();
    Set((Vec2(glm::inverse(GetObject().ToWorld()) * point).x - box.left) / std::max(box.Width(), 1.0f));
}

void UISlider::Draw(Canvas& canvas, const Rect& area) const
{
    const Rect bar = Rect::Around(area.Center(), {area.width, std::min(area.height, 24.0f)});
    theme::PaintSurface(canvas, theme::Surface::Bar, bar);
    if (m_value > 0) theme::PaintSurface(canvas, theme::Surface::Fill, {bar.x, bar.y, bar.width * m_value, bar.height});
    if (!IsTouchable()) return;
    const float side = area.height;
    canvas.Fill(Shape::Oval(Rect::Around({area.x + side / 2 + (area.width - side) * m_value, area.Center().y}, Vec2(side))),
                Paint::Down({theme::kGold, theme::kGoldDeep}));
}

void UIProgress::SetColors(const Color& hollow, const Color& fill, const Color& tip)
{
    m_colors = {hollow, fill, tip};
    Changed();
}

void UIProgress::Draw(Canvas& canvas, const Rect& area) const
{
    if (m_colors.empty()) return UISlider::Draw(canvas, area);
    const Rect bar = Rect::Around(area.Center(), {area.width, std::min(area.height, 24.0f)}).Grown(-2);
    const float radius = bar.height / 2, length = std::max(bar.width * Value(), bar.height);
    canvas.Fill(Shape::Box(bar, radius), Paint::Down({m_colors[0].Mixed(kBlack, 0.55f), m_colors[0].Mixed(kBlack, 0.25f)}));
    canvas.Outline(Shape::Box(bar, radius), m_colors[0].Mixed(kWhite, 0.25f), 2);
    if (Value() <= 0) return;
    const Rect full = Rect{bar.x, bar.y, length, bar.height}.Grown(-3);
    canvas.Fill(Shape::Box(full, full.height / 2), Paint::Down({m_colors[1].Mixed(kWhite, 0.25f), m_colors[1]}));
    canvas.Fill(Shape::Oval(Rect::Around({full.Right() - full.height / 2, full.Center().y}, Vec2(full.height))),
                Paint::Outwards({m_colors[2].Mixed(kWhite, 0.6f), m_colors[2]}));
}

} // namespace kelmor
