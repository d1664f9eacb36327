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
    Shrink,    // reduces the font size until the text fits
    Clip,      // ends the visible part with an ellipsis
    Grow,      // sizes the widget to the text; breaks lines only at line breaks in the text
    GrowHeight // sizes only the height to the text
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
    Start, // left; right in scripts that run from right to left
    Center,
    End
};

struct TextLook
{
    float size = theme::kTextSize;
    bool title = false; // uses the theme's font for titles
    bool bold = false;
    Color color = theme::kText;
    std::optional<Color> bottom; // makes each line a gradient from the colour above to this one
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
    Vec2 size{0, 0}; // ignored in the directions in which the overflow grows
    Overflow overflow = Overflow::Grow;
    int maxLines = 0; // 0: no limit
    // For text entered by players: ignores markup. If there is only room for one line, the text stays on one line, is cut
    // before it gets too small to read, and is aligned like other names even if it runs from right to left.
    bool plain = false;
    bool operator==(const TextRoom&) const = default;
};

// A text that is ready to be drawn. Markup, line breaks and size have been calculated. Supports all scripts, including those
// from right to left.
class TextBlock
{
public:
    TextBlock() = default;
    TextBlock(std::string_view text, const TextLook& look, const TextRoom& room);
    TextBlock(TextBlock&& other) noexcept;
    TextBlock& operator=(TextBlock&& other) noexcept;
    ~TextBlock();

    Vec2 Size() const { return m_size; }          // of the drawn text
    float FontSize() const { return m_fontSize; } // smaller than requested if the text was shrunk
    bool IsCut() const { return m_isCut; }        // whether a part of the text is missing
    int Lines() const { return m_lines; }

    // `at` is the upper left corner of the room, or of the text if the overflow grows. `shown` limits the text to its first
    // bytes, without markup.
    void Draw(Canvas& canvas, Vec2 at, std::size_t shown = std::string::npos) const;

    // For checks of the interface: while this is set, drawing only reports what it would show.
    struct Shown
    {
        std::string text;
        Rect place; // of the letters, in pixels of the picture
        float size;
        bool isCut;
    };
    static inline std::vector<Shown>* s_told = nullptr;

    // For text input. Positions are in bytes of the plain text.
    Rect CaretAt(std::size_t place) const;
    std::size_t PlaceAt(Vec2 point) const;

private:
    void Estimate(std::string_view plain, const TextRoom& room);

    _PangoLayout* m_layout = nullptr;
    TextLook m_look;
    Vec2 m_size{0, 0};
    float m_fontSize = 0;
    float m_left = 0; // where the drawn part begins
    int m_lines = 0;
    bool m_isCut = false;
};

} // namespace kelmor
