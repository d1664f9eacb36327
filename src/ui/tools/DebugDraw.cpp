/*
 * Collects texts and lines during a frame and hands them to one overlay in LateUpdate. DebugText
 * keeps its entries until their time is up, while DebugRender gives up its lines each time. Texts
 * are stored with y counted from the top, but the overlay expects pixels from the bottom, so
 * DebugText converts them on the way.
 */
#include "ui/tools/DebugDraw.h"

#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIRoot.h"

namespace kelmor
{

// ---- what is drawn

DebugOverlay& DebugOverlay::Instance()
{
    static Ref<DebugOverlay> s_overlay;
    // Built on first use, and again if the reference has become empty.
    if (!s_overlay) {
        Object& screen = Object::Make("DebugOverlay");
        screen.KeepOverScenes();
        screen.SetLayer(LayerNumber("UI"));
        screen.Add<UIRoot>().SetOrder(999);
        screen.Add<UIPanel>();
        s_overlay = Object::Make("lines", &screen).Add<DebugOverlay>();
    }
    const Vec2 size = UIRoot::Above(s_overlay->GetObject())->ScreenBox().Size();
    if (s_overlay->Size() != size) s_overlay->SetSize(size);
    return *s_overlay;
}

void DebugOverlay::Draw(Canvas& canvas, const Rect& area) const
{
    const float unit = UIRoot::Above(GetObject())->UnitsPerPixel();
    // Converts pixels to canvas units and turns y around. In an area at (0, 0) with a height of
    // 720 and 0.5 units per pixel, pixel (100, 40) lands at (50, 700).
    const auto place = [&](Vec2 pixel) { return Vec2(area.x + pixel.x * unit, area.y + area.height - pixel.y * unit); };
    for (const Line& line : m_lines) canvas.Outline(Shape().From(place(line.from)).To(place(line.to)), line.color, 2);
    for (const Word& word : m_words) {
        const TextBlock block(word.text, {.size = theme::kSmallSize, .color = word.color, .effect = TextEffect::Shadow},
                              {.plain = true});
        block.Draw(canvas, place(word.place));
    }
}

// ---- texts

Vec2 DebugText::GetScreenPosition(const Vec3& point)
{
    const Camera* camera = Camera::Main();
    if (!camera) return Vec2(0);
    const Vec3 pixel = camera->WorldToScreen(point);
    return {pixel.x, static_cast<float>(Device::Facts().screenHeight) - pixel.y};
}

void DebugText::SetText(const std::string& text, const Vec3& worldPosition, double duration, const Color& color)
{
    // The position is worked out once, so a lasting text stays at its place on the screen even if
    // the camera moves.
    m_textList.push_back({.text = text, .position = GetScreenPosition(worldPosition), .duration = duration, .color = color});
}

void DebugText::SetText2D(const std::string& text, const Color& color)
{
    m_textList.push_back({.text = text, .position = m_2dPosition, .color = color});
    // The first text stands at y = 28, the next at 56, until LateUpdate starts the column again.
    m_2dPosition.y += ySize;
}

void DebugText::LateUpdate()
{
    // Removal comes before drawing, so even a text with duration 0 appears once. With a duration
    // of 1 and frames of 0.5 seconds, a text is drawn by three updates and erased by the fourth.
    std::erase_if(m_textList, [](const TextInfo& text) { return text.renderedOnce && text.duration <= 0; });
    std::vector<DebugOverlay::Word> words;
    for (TextInfo& text : m_textList) {
        if (text.renderedOnce) text.duration -= Clock::Frame();
        text.renderedOnce = true;
        const auto height = static_cast<float>(Device::Facts().screenHeight);
        words.push_back({text.text, {text.position.x, height - text.position.y}, text.color});
    }
    // An empty list is passed on too, as it clears the texts of the previous frame.
    DebugOverlay::Instance().Show(std::move(words));
    m_2dPosition = {xSize, ySize};
}

// ---- lines

void DebugRender::LateUpdate()
{
    std::vector<DebugOverlay::Line> lines;
    const Camera* camera = Camera::Main();
    // The exchange empties the list even without a camera, so old lines do not pile up. A lasting
    // line has to be drawn again every frame.
    for (const LineInfo& line : std::exchange(m_lineInfos, {}))
        if (camera)
            lines.push_back({line.color, Vec2(camera->WorldToScreen(line.start)), Vec2(camera->WorldToScreen(line.stop))});
    DebugOverlay::Instance().Show(std::move(lines));
}

} // namespace kelmor
