#include "engine/ui/UIInput.h"

#include "engine/Text.h"

namespace kelmor
{
namespace
{
// Returns the position after the next character. The text must be valid UTF-8.
std::size_t After(const std::string& text, std::size_t place)
{
    if (place < text.size()) ++place;
    while (place < text.size() && (text[place] & 0xC0) == 0x80) ++place;
    return place;
}
std::size_t Before(const std::string& text, std::size_t place)
{
    if (place > 0) --place;
    while (place > 0 && (text[place] & 0xC0) == 0x80) --place;
    return place;
}

std::uint32_t CodeOf(std::string_view character)
{
    const auto first = static_cast<unsigned char>(character.front());
    std::uint32_t code = character.size() == 1 ? first : first & (0x7F >> character.size());
    for (const char byte : character.substr(1)) code = code << 6 | (byte & 0x3F);
    return code;
}

std::string Utf8Of(char16_t unit)
{
    if (unit < 0x80) return {static_cast<char>(unit)};
    if (unit < 0x800) return {static_cast<char>(0xC0 | unit >> 6), static_cast<char>(0x80 | (unit & 0x3F))};
    return {static_cast<char>(0xE0 | unit >> 12), static_cast<char>(0x80 | (unit >> 6 & 0x3F)),
            static_cast<char>(0x80 | (unit & 0x3F))};
}

// Pasted lines and columns become words beside each other.
std::string InOneLine(std::string_view text)
{
    std::string line;
    for (const std::string& part : SplitAny(text, "\r\n\t"))
        if (!part.empty()) line += (line.empty() ? "" : " ") + part;
    return line;
}

// The place of the text in its field.
Rect InsideOf(const UIInput& field) { return {theme::kGap, 0, field.Width() - 2 * theme::kGap, field.Height()}; }

// Returns the position in the line above or below the caret, or at an end of its line.
std::size_t PlaceInLines(const TextBlock& text, std::size_t from, Key key)
{
    constexpr float kFar = 1e6f;
    const Rect caret = text.CaretAt(from);
    const float x = key == Key::Home ? 0 : key == Key::End ? kFar : caret.x;
    const float lines = key == Key::Up ? -1 : key == Key::Down ? 1 : 0;
    return text.PlaceAt({x, caret.Center().y + lines * caret.height});
}
} // namespace

void UIInput::Describe(Type<Self>& type)
{
    type.Fields<&Self::limit, &Self::hasLines, &Self::isSecret, &Self::hint>();
    type.On(OnType_, &Self::Typed);
    type.On(OnKey_, &Self::Pressed);
    type.On(OnClick_, &Self::Clicked);
    type.On(OnSelect_, &Self::Selected);
}

UIInput::UIInput()
{
    SetSize({420, 64});
    SetTouchable(true);
}

void UIInput::ValueChanged(bool tell)
{
    m_caret = std::min(m_caret, m_value.size());
    Changed();
    if (tell) onChanged();
}

void UIInput::SetSilently(std::string value)
{
    value = CleanUtf8(value);
    if (limit > 0) value = First16(value, limit);
    if (value == m_value) return;
    m_value = std::move(value);
    m_caret = m_value.size();
    ValueChanged(false);
}

void UIInput::Set(std::string value)
{
    const std::string before = m_value;
    SetSilently(std::move(value));
    if (m_value != before) onChanged();
}

void UIInput::Submit() { onSubmit(); }

void UIInput::Typed(const std::string& given)
{
    const std::string text = CleanUtf8(hasLines ? given : InOneLine(given));
    const std::string before = m_value;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t end = After(text, at);
        std::string character = text.substr(at, end - at);
        at = end;
        if (static_cast<unsigned char>(character.front()) < 0x20 && character != "\n") continue;
        if (validator) {
            const std::size_t place = Length16(std::string_view(m_value).substr(0, m_caret));
            const std::uint32_t code = CodeOf(character);
            if (code < 0x10000) {
                const char16_t kept = validator(m_value, place, static_cast<char16_t>(code));
                if (kept == 0) continue;
                if (kept != code) character = Utf8Of(kept);
            } else {
                // Pass both halves to the validator, even if it rejects the first one, because it may have a state.
                const bool first = validator(m_value, place, static_cast<char16_t>(0xD7C0 + (code >> 10))) != 0;
                const bool second = validator(m_value, place + 1, static_cast<char16_t>(0xDC00 + (code & 0x3FF))) != 0;
                if (!first || !second) continue;
            }
        }
        if (limit > 0 && Length16(m_value) + Length16(character) > limit) continue;
        m_value.insert(m_caret, character);
        m_caret += character.size();
    }
    if (m_value != before) ValueChanged(true);
}

void UIInput::Pressed(const Key& key)
{
    const std::size_t caret = m_caret, length = m_value.size();
    const auto inLines = [&] { return PlaceInLines(Block(InsideOf(*this)), caret, key); };
    switch (key) {
    case Key::Left:
        m_caret = Before(m_value, m_caret);
        break;
    case Key::Right:
        m_caret = After(m_value, m_caret);
        break;
    case Key::Up:
    case Key::Down:
        if (!hasLines) return;
        m_caret = inLines();
        break;
    case Key::Home:
        m_caret = hasLines ? inLines() : 0;
        break;
    case Key::End:
        m_caret = hasLines ? inLines() : length;
        break;
    case Key::Backspace:
        m_caret = Before(m_value, m_caret);
        m_value.erase(m_caret, caret - m_caret);
        break;
    case Key::Delete:
        m_value.erase(m_caret, After(m_value, m_caret) - m_caret);
        break;
    case Key::Enter:
        if (hasLines) return Typed("\n");
        return Submit();
    default:
        return;
    }
    if (m_value.size() != length)
        ValueChanged(true);
    else if (m_caret != caret)
        Changed();
}

void UIInput::Clicked()
{
    const UIFinger* finger = UITouch::Current();
    const UIRoot* root = UIRoot::Above(GetObject());
    if (finger && root && !isSecret) {
        const Vec4 point =
            glm::inverse(GetObject().ToWorld()) * root->GetObject().ToWorld() * Vec4(root->FromScreen(finger->position), 0, 1);
        const Rect area = InsideOf(*this);
        const TextBlock block = Block(area);
        const Box box = LocalBox();
        m_caret = block.PlaceAt(Vec2(point.x - box.left, box.top - point.y) - area.Position() - Scrolled(block, area));
        Changed();
    }
    Select(); // only now, because a selected field scrolls to its caret
}

void UIInput::Selected(const bool& selected)
{
    Changed();
    onSelect(selected);
}

void UIInput::Disabled()
{
    if (IsSelected()) UITouch::Select(nullptr);
    UIWidget::Disabled();
}

std::string UIInput::Shown() const
{
    if (!isSecret) return m_value;
    std::string dots;
    for (std::size_t at = 0; at < m_value.size(); at = After(m_value, at)) dots += "•";
    return dots;
}

TextBlock UIInput::Block(const Rect& area) const
{
    TextRoom room{.plain = true};
    if (hasLines) room = {{area.width, 0}, Overflow::GrowHeight, 0, true};
    return TextBlock(Shown(), {}, room);
}

// Returns the offset of the text that keeps the caret visible.
Vec2 UIInput::Scrolled(const TextBlock& block, const Rect& area) const
{
    const Rect caret = block.CaretAt(isSecret ? Shown().size() : m_caret);
    if (hasLines) return {0, std::min(theme::kGap, area.height - caret.Bottom() - theme::kGap)};
    const float overlap = IsSelected() ? caret.x + 2 - area.width : 0;
    return {-std::max(overlap, 0.0f), (area.height - caret.height) / 2};
}

void UIInput::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Inset, area);
    if (IsSelected()) canvas.Outline(Shape::Box(area.Grown(-theme::kEdgeWidth / 2), 12), theme::kGold, theme::kEdgeWidth);
    const Rect inner{area.x + theme::kGap, area.y, area.width - 2 * theme::kGap, area.height};
    canvas.Clip(inner.Grown(2));
    const TextBlock block = Block(inner);
    const Vec2 corner = inner.Position() + Scrolled(block, inner);
    if (m_value.empty() && !IsSelected()) {
        const TextBlock words(hint, {.color = theme::kMuted}, {inner.Size(), Overflow::Shrink, hasLines ? 0 : 1});
        words.Draw(canvas, {inner.x, hasLines ? corner.y : inner.Center().y - words.Size().y / 2});
    }
    block.Draw(canvas, corner);
    if (!IsSelected()) return;
    const Rect caret = block.CaretAt(isSecret ? Shown().size() : m_caret);
    canvas.Fill(Rect{corner.x + caret.x, corner.y + caret.y + 2, 2, caret.height - 4}, theme::kGold);
}

} // namespace kelmor
