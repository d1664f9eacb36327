#pragma once

#include "engine/MemberName.h"
#include "engine/Rect.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct _PangoLayout;

namespace kelmor
{

enum class Overflow
{
    Shrink,    // smaller letters until all fits
    Clip,      // what doesn't fit ends in an ellipsis
    Grow,      // as wide and high as the text; breaks lines only where it says so
    GrowHeight // as high as the text
};

enum class TextEffect
{
    None,
    Shadow,
    Outline,
    Outline8
};

enum class Align
{
    Start, // left, or right in scripts that run from right to left
    Center,
    End
};

struct TextLook
{
    float size = theme::kTextSize;
    bool title = false; // the theme's font for titles
    bool bold = false;
    Color color = theme::kText;
    std::optional<Color> bottom; // the colour flows to this one over each line
    TextEffect effect = TextEffect::None;
    Color effectColor = theme::kNight.WithAlpha(0.85f);
    Vec2 effectDistance{2, 2};
    float letterSpacing = 0;
    float lineSpacing = 0;
    Align align = Align::Start;

    bool operator==(const TextLook&) const = default;
    using Members = MemberList<&TextLook::size, &TextLook::title, &TextLook::bold, &TextLook::color, &TextLook::bottom,
                               &TextLook::effect, &TextLook::effectColor, &TextLook::effectDistance, &TextLook::letterSpacing,
                               &TextLook::lineSpacing, &TextLook::align>;
};

struct TextRoom
{
    Vec2 size{0, 0}; // what the overflow lets grow is ignored
    Overflow overflow = Overflow::Grow;
    int maxLines = 0; // 0: any number
    // No markup: for whatever players wrote. Where there is room for one line only it stays one, is cut before it gets too
    // small to be read, and stands where other names stand, whichever way it runs.
    bool plain = false;
    bool operator==(const TextRoom&) const = default;
};

// A text that is ready to be drawn: markup read, lines broken, size known. Any script, also from right to left.
class TextBlock
{
public:
    TextBlock() = default;
    TextBlock(std::string_view text, const TextLook& look, const TextRoom& room);
    TextBlock(TextBlock&& other) noexcept;
    TextBlock& operator=(TextBlock&& other) noexcept;
    ~TextBlock();

    Vec2 Size() const { return m_size; }          // printed
    float FontSize() const { return m_fontSize; } // smaller than asked for where it had to shrink
    bool IsCut() const { return m_isCut; }        // not all of it has room
    int Lines() const { return m_lines; }

    // The upper left corner of the room, or of the text where the room grows.
    // Only the first bytes of the plain text, if not all are wanted.
    void Draw(Canvas& canvas, Vec2 at, std::size_t shown = std::string::npos) const;

    // While this is set, drawing only tells what it would show: for whoever checks pictures.
    struct Shown
    {
        std::string text;
        Rect place; // of the letters, in the picture's pixels
        float size;
        bool isCut;
    };
    static inline std::vector<Shown>* s_told = nullptr;

    // For typing: places count bytes of the plain text.
    Rect CaretAt(std::size_t place) const;
    std::size_t PlaceAt(Vec2 point) const;

private:
    void Estimate(std::string_view plain, const TextRoom& room);

    _PangoLayout* m_layout = nullptr;
    TextLook m_look;
    Vec2 m_size{0, 0};
    float m_fontSize = 0;
    float m_left = 0; // where the printed part begins
    int m_lines = 0;
    bool m_isCut = false;
};

} // namespace kelmor
