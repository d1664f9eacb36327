#include "ui/tools/TestPanel.h"

#include "core/GameCore.h"
#include "engine/Text.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIInput.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRoot.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
constexpr float kWidth = 380, kGap = 8, kLeft = 16, kTop = 60;
constexpr int kOrder = 1000; // before the game's own interface

class TestButton : public UIButton
{
    PLAIN_COMPONENT(TestButton)
    bool TakeTap() { return std::exchange(m_isTapped, false); }

protected:
    void Tapped() override { m_isTapped = true; }

private:
    bool m_isTapped = false;
};
} // namespace

void TestPage::Enabled()
{
    TestPanel::Instance().Show(*this);
    Begin();
}

// Hides the last start screen, because there is no log-in that would replace it.
Process TestPage::Begin()
{
    co_await Until([] { return GameCore::IsReady(); });
    Ready();
    for (; GameUI::CurrentScreen() != "Empty"; co_await RealSeconds(0.1)) GameUI::SwitchWhenIdle("Empty");
}

void TestPage::Disabled()
{
    if (TestPanel::Exists()) std::erase(TestPanel::Instance().m_pages, this);
}

void TestPanel::Created()
{
    GetObject().SetLayer(LayerNumber("UI"));
    GetObject().Add<UIRoot>().SetOrder(kOrder);
    GetObject().Add<UIPanel>();
}

void TestPanel::Show(TestPage& page) { m_pages.emplace_back(page); }

void TestPanel::LateUpdate()
{
    m_told = 0;
    m_lineHeight = 0;
    m_isBeside = false;
    const Box screen = GetObject().Get<UIRoot>()->ScreenBox();
    m_corner = {screen.left + kLeft, screen.top - kTop};
    if (!m_pages.empty() && Button(m_isFolded ? "+" : "-", true, Width::Part)) m_isFolded = !m_isFolded;
    if (!m_isFolded)
        for (const Ref<TestPage>& page : std::vector(m_pages))
            if (page) page->Tell(*this);
    TrimTo(m_told);
}

void TestPanel::TrimTo(std::size_t count)
{
    for (; m_shown.size() > count; m_shown.pop_back())
        if (m_shown.back()) m_shown.back()->GetObject().Destroy();
}

template <class Widget>
Widget& TestPanel::Next(Vec2 size)
{
    const std::size_t place = m_told++;
    if (place < m_shown.size() && !dynamic_cast<Widget*>(m_shown[place].Get())) TrimTo(place);
    if (place == m_shown.size()) {
        auto& made = Object::Make("", &GetObject()).Add<Widget>();
        made.SetPivot(Pivot::TopLeft);
        m_shown.emplace_back(made);
    }
    auto& widget = static_cast<Widget&>(*m_shown[place]);
    if (widget.Size() != size) widget.SetSize(size);
    if (!std::exchange(m_isBeside, false)) {
        m_corner = {GetObject().Get<UIRoot>()->ScreenBox().left + kLeft, m_corner.y - m_lineHeight};
        m_lineHeight = 0;
    }
    const Vec3 corner(m_corner, 0);
    if (widget.GetObject().LocalPosition() != corner) widget.GetObject().SetLocalPosition(corner);
    m_corner.x += size.x + kGap;
    m_lineHeight = std::max(m_lineHeight, size.y + kGap);
    return widget;
}

bool TestPanel::Button(const std::string& text, bool isOn, Width width)
{
    const float share = width == Width::Whole ? kWidth : (kWidth - 3 * kGap) / 4;
    auto& button = Next<TestButton>({share, theme::kThumb});
    const bool isMeant = button.GetText() == text; // the text may have changed since the tap
    if (!isMeant) button.SetText(Text::Plain(text));
    if (button.IsPaintedDisabled() == isOn) button.PaintDisabled(!isOn);
    return button.TakeTap() && isMeant;
}

bool TestPanel::Field(std::string& value)
{
    auto& field = Next<UIInput>({kWidth, theme::kThumb});
    if (field.IsSelected()) return std::exchange(value, field.Value()) != field.Value();
    if (field.Value() != value) field.SetSilently(value);
    return false;
}

void TestPanel::Words(const std::string& text)
{
    constexpr std::size_t kLetters = 30; // in a line
    std::size_t lines = 0;
    for (const std::string& paragraph : Split(text, '\n')) lines += 1 + paragraph.size() / kLetters;
    auto& label = Next<UILabel>({kWidth, 34.0f * static_cast<float>(lines)});
    if (label.Look().effect != TextEffect::Outline)
        label.SetLook({.size = theme::kSmallSize, .color = theme::kText, .effect = TextEffect::Outline});
    label.SetText(Text::Plain(text));
}

} // namespace kelmor
