#include "ui/GamePanelMessage.h"

#include "engine/Curve.h"
#include "engine/Engine.h"
#include "engine/Text.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITouch.h"

namespace kelmor
{
namespace
{
constexpr float kHeight = 440;                           // above the middle of the screen: below the title, above the content
constexpr float kHighest = 532;                          // edge of the oldest line: the screen ends at 540
constexpr float kLeast = 0.1f;                           // seconds
constexpr float kLongest = 640, kPadding = 36, kGap = 4; // of a line: titles and names on the left stay readable
constexpr float kComes = 0.06f, kGoes = 0.8f;            // shares of its time
} // namespace

void UIMessageItem::Begin(const Text& text, float seconds, const Color& color)
{
    m_duration = seconds > 0 ? seconds : kLeast;
    m_elapsed = 0;
    m_words = text.Shown();
    m_text = TextBlock(m_words, {.size = 30, .bold = true, .color = color, .align = Align::Center},
                       {.size = {kLongest, 0}, .overflow = Overflow::GrowHeight});
    SetSize(m_text.Size() + Vec2(2 * kPadding, 18));
    GetObject().SetLocalPosition({0, std::max(0.0f, Height() - GamePanelMessage::kSpacing) / 2, 0}); // further lines go upwards
    SetAlpha(0);
    Changed();
}

void UIMessageItem::Hurry()
{
    const float reading = 0.3f + 0.05f * static_cast<float>(Length16(m_words)); // seconds
    if (m_elapsed > std::min(reading, m_duration)) m_elapsed = std::max(m_elapsed, m_duration * kGoes);
}

bool UIMessageItem::Step(float seconds)
{
    m_elapsed += seconds;
    const float share = m_elapsed / m_duration;
    SetAlpha(std::clamp(std::min(share / kComes, (1 - share) / (1 - kGoes)), 0.0f, 1.0f));
    return share < 1;
}

void UIMessageItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Tip, area);
    m_text.Draw(canvas, {area.Center().x - kLongest / 2, area.Center().y - m_text.Size().y / 2});
}

void GamePanelMessage::Created()
{
    GetObject().SetLocalPosition({0, kHeight, 0});
    On(UITouch::OnTouched(), &GamePanelMessage::Touched);
}

// The player has gone on to something else.
void GamePanelMessage::Touched()
{
    for (const Ref<UIMessageItem>& item : m_items)
        if (item) item->Hurry();
}

void GamePanelMessage::Append(const Text& text, float seconds, const Color& color)
{
    if (!m_items.empty() && m_items.back() && m_items.back()->Words() == text.Shown()) // said again
        return m_items.back()->Begin(text, seconds, color);
    UIMessageItem* item = nullptr;
    while (!item && !m_cache.empty()) {
        item = m_cache.back().Get();
        m_cache.pop_back();
    }
    if (!item) item = &Object::Make("toast", &GetObject()).Add<UIMessageItem>();
    item->GetObject().SetActive(true);
    item->Begin(text, seconds, color);
    const float up = std::max(kSpacing, item->Height() + kGap);
    for (const Ref<UIMessageItem>& other : m_items)
        if (other) other->GetObject().SetLocalPosition(other->GetObject().LocalPosition() + Vec3(0, up, 0));
    m_items.push_back(*item);

    float top = 0;
    for (const Ref<UIMessageItem>& each : m_items)
        if (each) top = std::max(top, each->GetObject().LocalPosition().y + each->Height() / 2);
    GetObject().SetLocalPosition({0, std::min(kHeight, kHighest - top), 0}); // many lines begin lower, so that all are visible
}

void GamePanelMessage::Update()
{
    // In real time, because a battle may be paused or run at double speed.
    constexpr double kLongestStep = 0.1; // seconds, so that a message isn't skipped by a slow frame
    const auto step = static_cast<float>(std::min(Clock::RealFrame(), kLongestStep));
    std::erase_if(m_items, [this, step](const Ref<UIMessageItem>& item) {
        if (item && item->Step(step)) return false;
        if (item) {
            item->GetObject().SetActive(false);
            m_cache.push_back(item);
        }
        return true;
    });
}

} // namespace kelmor
