#pragma once

#include "engine/Color.h"
#include "engine/Singleton.h"
#include "engine/ui/UIWidget.h"

#include <string>
#include <vector>

// Draws lines and texts over the world for debugging. Costs nothing until it is first used:
//     DebugText::Instance().SetText(EnumName(state), army.Position(), 1, kRed);     for a second
//     DebugText::Instance().SetText2D(fmt::format("{} soldiers", count), kGreen);   in a column, for this frame
//     DebugRender::Instance().DrawLine(kRed, from, to);                             for this frame
namespace kelmor
{

// Covers the whole screen in front of everything.
class DebugOverlay : public UIWidget
{
    PLAIN_COMPONENT(DebugOverlay)
    static DebugOverlay& Instance();

    struct Line
    {
        Color color;
        Vec2 from, to; // pixels from the bottom left
    };
    struct Word
    {
        std::string text;
        Vec2 place;
        Color color;
    };
    void Show(std::vector<Line> lines) { Take(m_lines, std::move(lines)); }
    void Show(std::vector<Word> words) { Take(m_words, std::move(words)); }

private:
    template <class All>
    void Take(All& mine, All news)
    {
        if (mine.empty() && news.empty()) return;
        mine = std::move(news);
        Changed();
    }
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::vector<Line> m_lines;
    std::vector<Word> m_words;
};

class DebugText : public Singleton<DebugText>
{
    PLAIN_COMPONENT(DebugText)
    static constexpr int xSize = 8, ySize = 28; // the column's left edge and line height, in pixels

    void SetText(const std::string& text, const Vec3& worldPosition, double duration, const Color& color); // seconds
    void SetText2D(const std::string& text, const Color& color);
    static Vec2 GetScreenPosition(const Vec3& point); // pixels from the top left; also for points behind the camera
    std::size_t Count() const { return m_textList.size(); }

protected:
    void LateUpdate() override;

private:
    struct TextInfo
    {
        std::string text;
        Vec2 position{0};
        double duration = 0;
        Color color;
        bool renderedOnce = false;
    };
    std::vector<TextInfo> m_textList;
    Vec2 m_2dPosition{xSize, ySize};
};

class DebugRender : public Singleton<DebugRender>
{
    PLAIN_COMPONENT(DebugRender)
    void DrawLine(const Color& color, const Vec3& start, const Vec3& stop) { m_lineInfos.push_back({color, start, stop}); }

protected:
    void LateUpdate() override;

private:
    struct LineInfo
    {
        Color color;
        Vec3 start, stop;
    };
    std::vector<LineInfo> m_lineInfos;
};

} // namespace kelmor
