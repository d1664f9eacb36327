#include "engine/draw/TextBlock.h"

#include "engine/Text.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/Markup.h"

#include <algorithm>
#include <cmath>
#include <pango/pangocairo.h>
#include <utility>

namespace kelmor
{

namespace
{
constexpr float kDisplaySize = 90;
constexpr float kSmallest = 9; // the smallest readable size
// As a fraction of the font size: blank space above and below a line, which may extend beyond the room.
constexpr float kAir = 0.25f;

// Replaces control characters and line breaks with blanks.
std::string WithoutControls(std::string text, bool keepsLines)
{
    if (!keepsLines)
        for (const char* breaks : {"\u2028", "\u2029", "\u0085"}) text = ReplaceAll(text, breaks, " ");
    for (char& letter : text)
        if ((static_cast<unsigned char>(letter) < ' ' && !(keepsLines && letter == '\n')) || letter == '\x7F') letter = ' ';
    return text;
}

int Units(float size) { return static_cast<int>(std::lround(size * PANGO_SCALE)); }
guint16 Channel(float share) { return static_cast<guint16>(std::clamp(share, 0.0f, 1.0f) * 65535); }

struct Measure
{
    Vec2 size;
    float left;
    int lines;
};

Measure MeasureLayout(PangoLayout* layout)
{
    PangoRectangle logical;
    pango_layout_get_extents(layout, nullptr, &logical);
    const auto units = [](int value) { return static_cast<float>(value) / PANGO_SCALE; };
    return {{units(logical.width), units(logical.height)}, units(logical.x), pango_layout_get_line_count(layout)};
}

// Ends the text with an ellipsis after a number of lines or at the given height. Returns whether this was necessary.
bool CutLines(PangoLayout* layout, float height, int most)
{
    PangoLayoutIter* line = pango_layout_get_iter(layout);
    int lines = 0, end = 0;
    bool isWhole = true;
    do {
        int bottom;
        pango_layout_iter_get_line_yrange(line, nullptr, &bottom);
        isWhole = lines == 0 || (static_cast<float>(bottom) <= height * PANGO_SCALE && (most == 0 || lines < most));
        if (!isWhole) break;
        const PangoLayoutLine* content = pango_layout_iter_get_line_readonly(line);
        end = content->start_index + content->length;
        ++lines;
    } while (pango_layout_iter_next_line(line));
    pango_layout_iter_free(line);
    if (isWhole) return false;
    std::string text(pango_layout_get_text(layout), static_cast<std::size_t>(end));
    do { // removes one or two characters to make room for the ellipsis
        while (!text.empty() && (text.back() & 0xC0) == 0x80) text.pop_back();
        if (!text.empty()) text.pop_back();
        pango_layout_set_text(layout, (text + "…").c_str(), -1);
    } while (!text.empty() && pango_layout_get_line_count(layout) > lines);
    return true;
}

void SetFont(PangoLayout* layout, const TextLook& look, float size)
{
    // Cached, because parsing a font's name takes longer than laying out a short line.
    static PangoFontDescription* const fonts[] = {pango_font_description_from_string(theme::kTextFont),
                                                  pango_font_description_from_string(theme::kTitleFont),
                                                  pango_font_description_from_string(theme::kDisplayFont)};
    PangoFontDescription* font = fonts[!look.title ? 0 : look.size < kDisplaySize ? 1 : 2];
    pango_font_description_set_absolute_size(font, size * PANGO_SCALE);
    pango_font_description_set_weight(font, look.bold || look.title ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
    pango_layout_set_font_description(layout, font);
}

PangoAttrList* Attributes(const MarkedText& text, const TextLook& look)
{
    PangoAttrList* list = pango_attr_list_new();
    const auto add = [&](PangoAttribute* attribute, const MarkedText::Run& run) {
        attribute->start_index = static_cast<guint>(run.start);
        attribute->end_index = static_cast<guint>(run.end);
        pango_attr_list_insert(list, attribute);
    };
    for (const MarkedText::Run& run : text.runs) {
        if (run.color) {
            add(pango_attr_foreground_new(Channel(run.color->r), Channel(run.color->g), Channel(run.color->b)), run);
            if (run.color->a < 1) add(pango_attr_foreground_alpha_new(std::max<guint16>(1, Channel(run.color->a))), run);
        }
        if (run.bold) add(pango_attr_weight_new(PANGO_WEIGHT_BOLD), run);
    }
    if (look.letterSpacing != 0) pango_attr_list_insert(list, pango_attr_letter_spacing_new(Units(look.letterSpacing)));
    return list;
}

// Without a given height, Pango draws blank lines higher on small screens and lower on large ones than it measured them.
void KeepBlankLines(PangoLayout* layout)
{
    PangoAttrList* known = pango_layout_get_attributes(layout);
    PangoAttrList* list = known ? pango_attr_list_copy(known) : pango_attr_list_new();
    PangoLayoutIter* at = pango_layout_get_iter(layout);
    bool isBlank = false;
    do {
        const PangoLayoutLine* line = pango_layout_iter_get_line_readonly(at);
        if (line->length > 0) continue;
        int top, bottom;
        pango_layout_iter_get_line_yrange(at, &top, &bottom);
        PangoAttribute* height = pango_attr_line_height_new_absolute(bottom - top);
        height->start_index = static_cast<guint>(line->start_index);
        height->end_index = height->start_index + 1;
        pango_attr_list_insert(list, height);
        isBlank = true;
    } while (pango_layout_iter_next_line(at));
    pango_layout_iter_free(at);
    if (isBlank) pango_layout_set_attributes(layout, list);
    pango_attr_list_unref(list);
}
} // namespace

TextBlock::TextBlock(std::string_view text, const TextLook& look, const TextRoom& room) : m_look(look), m_fontSize(look.size)
{
    if (text.empty()) return;
    MarkedText marked;
    constexpr float kTwoLines = 2.2f; // in font sizes
    const bool isName =
        room.plain && room.overflow == Overflow::Shrink && room.size.y > 0 && room.size.y < look.size * kTwoLines;
    const int maxLines = isName ? 1 : room.maxLines;
    if (room.plain)
        marked.plain = WithoutControls(CleanUtf8(text), !isName);
    else
        marked = ReadMarkup(CleanUtf8(text));
    if (!Fonts::AreReady()) {
        Estimate(marked.plain, room);
        return;
    }

    m_layout = pango_layout_new(Fonts::Context());
    pango_layout_set_text(m_layout, marked.plain.data(), static_cast<int>(marked.plain.size()));
    if (!marked.runs.empty() || look.letterSpacing != 0) {
        PangoAttrList* attributes = Attributes(marked, look);
        pango_layout_set_attributes(m_layout, attributes);
        pango_attr_list_unref(attributes);
    }
    pango_layout_set_spacing(m_layout, Units(look.lineSpacing));
    const bool isTurned = isName && pango_find_base_dir(marked.plain.data(), -1) == PANGO_DIRECTION_RTL;
    pango_layout_set_alignment(m_layout, look.align == Align::Center                ? PANGO_ALIGN_CENTER
                                         : (look.align == Align::Start) != isTurned ? PANGO_ALIGN_LEFT
                                                                                    : PANGO_ALIGN_RIGHT);
    SetFont(m_layout, look, m_fontSize);

    if (room.overflow == Overflow::Grow) {
        if (room.maxLines > 0) m_isCut = CutLines(m_layout, 1e6f, room.maxLines);
        const Measure natural = MeasureLayout(m_layout);
        // Lines can only be aligned if the layout has a width.
        if (natural.lines > 1) pango_layout_set_width(m_layout, static_cast<int>(std::ceil(natural.size.x * PANGO_SCALE)));
    } else {
        // While the room has no width, avoid a break after each letter.
        const float width = room.size.x > 0 ? room.size.x : 1e5f;
        const float height = room.overflow == Overflow::GrowHeight || room.size.y <= 0 ? 1e6f : room.size.y;
        pango_layout_set_width(m_layout, Units(width));
        bool cut = room.overflow != Overflow::Shrink;
        if (room.overflow == Overflow::Shrink) {
            pango_layout_set_wrap(m_layout, PANGO_WRAP_WORD); // long words reduce the font size instead of being broken
            const auto fits = [&](float size) {
                if (size != m_fontSize) SetFont(m_layout, look, size);
                const Measure tried = MeasureLayout(m_layout);
                return tried.size.x <= width + 0.5f && tried.size.y - size * kAir <= height + 0.5f &&
                       (maxLines == 0 || tried.lines <= maxLines);
            };
            if (!fits(look.size)) {
                float low = std::min(isName ? theme::kSmallSize : kSmallest, look.size), high = look.size;
                cut = !fits(low);
                while (!cut && high - low > 0.5f) {
                    const float middle = (low + high) / 2;
                    (fits(middle) ? low : high) = middle;
                }
                m_fontSize = low;
                SetFont(m_layout, look, m_fontSize);
            }
        }
        if (cut) {
            pango_layout_set_wrap(m_layout, PANGO_WRAP_WORD_CHAR);
            m_isCut = CutLines(m_layout, height + m_fontSize * kAir, maxLines);
        }
    }
    if (marked.plain.find("\n\n") != std::string::npos) KeepBlankLines(m_layout);
    const Measure measure = MeasureLayout(m_layout);
    m_size = measure.size;
    m_left = measure.left;
    m_lines = measure.lines;
}

void TextBlock::Estimate(std::string_view plain, const TextRoom& room)
{
    const float letter = m_look.size * 0.56f + m_look.letterSpacing, line = m_look.size * 1.36f;
    const float width = room.overflow == Overflow::Grow || room.size.x <= 0 ? 1e6f : room.size.x;
    float x = 0;
    m_lines = 1;
    for (const char byte : plain) {
        if ((byte & 0xC0) == 0x80) continue;
        if (byte == '\n' || x + letter > width) {
            x = 0;
            ++m_lines;
        }
        if (byte != '\n') x += (byte & 0xF0) == 0xE0 ? m_look.size : letter; // most characters with three bytes are wide
        m_size.x = std::max(m_size.x, x);
    }
    m_size.y = line * static_cast<float>(m_lines);
    if (room.overflow == Overflow::Shrink || room.overflow == Overflow::Clip) {
        if (room.size.x > 0) m_size.x = std::min(m_size.x, room.size.x);
        if (room.size.y > 0) m_size.y = std::min(m_size.y, room.size.y);
    }
}

TextBlock::TextBlock(TextBlock&& other) noexcept { *this = std::move(other); }

TextBlock& TextBlock::operator=(TextBlock&& other) noexcept
{
    std::swap(m_layout, other.m_layout);
    m_look = other.m_look;
    m_size = other.m_size;
    m_fontSize = other.m_fontSize;
    m_left = other.m_left;
    m_lines = other.m_lines;
    m_isCut = other.m_isCut;
    return *this;
}

TextBlock::~TextBlock()
{
    if (m_layout) g_object_unref(m_layout);
}

// Returns the area of the visible part: all complete lines, and the last line up to a position. Supports text from right to
// left.
static Shape ShownPart(PangoLayout* layout, std::size_t shown)
{
    Shape part;
    PangoLayoutIter* line = pango_layout_get_iter(layout);
    do {
        const PangoLayoutLine* content = pango_layout_iter_get_line_readonly(line);
        const auto start = static_cast<std::size_t>(content->start_index),
                   end = start + static_cast<std::size_t>(content->length);
        if (start >= shown) break;
        int top, bottom;
        pango_layout_iter_get_line_yrange(line, &top, &bottom);
        constexpr float kFar = 1e4f;
        float left = -kFar, right = kFar;
        if (shown < end) {
            PangoRectangle place;
            pango_layout_index_to_pos(layout, static_cast<int>(shown), &place);
            (content->resolved_dir == PANGO_DIRECTION_RTL ? left : right) = static_cast<float>(place.x) / PANGO_SCALE;
        }
        part.And(Shape::Box(
            Rect::Between({left, static_cast<float>(top) / PANGO_SCALE}, {right, static_cast<float>(bottom) / PANGO_SCALE})));
    } while (pango_layout_iter_next_line(line));
    pango_layout_iter_free(line);
    return part;
}

void TextBlock::Draw(Canvas& canvas, Vec2 at, std::size_t shown) const
{
    if (!m_layout) return;
    cairo_t* context = canvas.Context();
    if (s_told) {
        if (m_look.color.a < 0.5f) return; // not meant to be read, such as the build number
        const float scale = canvas.PixelsPerUnit(), air = m_fontSize * kAir;
        double x = at.x + m_left, y = at.y + air;
        cairo_user_to_device(context, &x, &y);
        s_told->push_back({pango_layout_get_text(m_layout),
                           {static_cast<float>(x), static_cast<float>(y), m_size.x * scale, (m_size.y - 2 * air) * scale},
                           m_fontSize * scale,
                           m_isCut});
        return;
    }
    const auto kept = canvas.Keep();
    cairo_translate(context, at.x, at.y);
    pango_cairo_update_layout(context, m_layout);
    if (shown != std::string::npos) canvas.Clip(ShownPart(m_layout, shown));
    const auto use = [&](const Color& color) { cairo_set_source_rgba(context, color.r, color.g, color.b, color.a); };

    if (m_look.effect == TextEffect::Shadow) {
        // Markup would also colour the shadow, so use the letters as a mask.
        const auto moved = canvas.Keep();
        cairo_translate(context, m_look.effectDistance.x, m_look.effectDistance.y);
        cairo_push_group_with_content(context, CAIRO_CONTENT_ALPHA);
        cairo_set_source_rgba(context, 0, 0, 0, 1);
        pango_cairo_show_layout(context, m_layout);
        cairo_pattern_t* letters = cairo_pop_group(context);
        use(m_look.effectColor);
        cairo_mask(context, letters);
        cairo_pattern_destroy(letters);
    } else if (m_look.effect != TextEffect::None) {
        cairo_new_path(context);
        pango_cairo_layout_path(context, m_layout);
        use(m_look.effectColor);
        cairo_set_line_width(context, 2 * std::max(m_look.effectDistance.x, m_look.effectDistance.y));
        cairo_set_line_join(context, CAIRO_LINE_JOIN_ROUND);
        cairo_stroke(context);
    }
    if (m_look.bottom) {
        const float line = m_size.y / static_cast<float>(m_lines);
        // Covers the letters without the line spacing.
        cairo_pattern_t* flow = cairo_pattern_create_linear(0, line * 0.2, 0, line * 1.2);
        cairo_pattern_add_color_stop_rgba(flow, 0, m_look.color.r, m_look.color.g, m_look.color.b, m_look.color.a);
        cairo_pattern_add_color_stop_rgba(flow, 0.65, m_look.bottom->r, m_look.bottom->g, m_look.bottom->b, m_look.bottom->a);
        cairo_pattern_set_extend(flow, CAIRO_EXTEND_REPEAT);
        cairo_set_source(context, flow);
        cairo_pattern_destroy(flow);
    } else
        use(m_look.color);
    cairo_new_path(context);
    pango_cairo_show_layout(context, m_layout);
}

Rect TextBlock::CaretAt(std::size_t place) const
{
    if (!m_layout) return {0, 0, 0, m_look.size * 1.36f};
    PangoRectangle caret;
    const std::size_t length = std::string_view(pango_layout_get_text(m_layout)).size();
    pango_layout_get_cursor_pos(m_layout, static_cast<int>(std::min(place, length)), &caret, nullptr);
    const auto units = [](int value) { return static_cast<float>(value) / PANGO_SCALE; };
    return {units(caret.x), units(caret.y), 0, units(caret.height)};
}

std::size_t TextBlock::PlaceAt(Vec2 point) const
{
    if (!m_layout) return 0;
    int place = 0, trailing = 0;
    pango_layout_xy_to_index(m_layout, Units(point.x), Units(point.y), &place, &trailing);
    const char* text = pango_layout_get_text(m_layout);
    const char* at = text + place;
    while (trailing-- > 0 && *at) at = g_utf8_next_char(at);
    return static_cast<std::size_t>(at - text);
}

} // namespace kelmor
