#include "engine/Words.h"

#include "engine/Localisation.h"
#include "engine/TextFormat.h"
#include "engine/draw/Markup.h"

#include <algorithm>

namespace kelmor
{
namespace
{
// Whether a text has letters that run from right to left, or marks that change the direction.
bool RunsLeft(std::string_view text)
{
    struct Range // UTF-8 sorts like the characters' numbers
    {
        std::string_view from, beyond;
    };
    static constexpr Range kLeft[]{{"\u0590", "\u0900"}, {"\u202A", "\u202F"},         {"\uFB1D", "\uFE00"},
                                   {"\uFE70", "\uFEFF"}, {"\U00010800", "\U00011000"}, {"\U0001E800", "\U0001F000"}};
    for (; !text.empty(); text.remove_prefix(1))
        if (std::ranges::any_of(kLeft, [&](const Range& range) { return text >= range.from && text < range.beyond; }))
            return true;
    return false;
}
} // namespace

Text::Text() = default;
Text::Text(const char* key) : m_text(key) {}
Text::Text(std::string key, std::vector<std::string> arguments) : m_text(std::move(key)), m_arguments(std::move(arguments)) {}
Text::Text(std::string text, Kind kind) : m_text(std::move(text)), m_kind(kind) {}
Text::Text(const Text& other) = default;
Text::Text(Text&& other) noexcept = default;
Text& Text::operator=(const Text& other) = default;
Text& Text::operator=(Text&& other) noexcept = default;
Text::~Text() = default;

std::string Text::Shown() const
{
    if (IsPlain()) return EscapeMarkup(m_text);
    if (IsEmpty() || !IsKey()) return m_text;
    const std::string* found = Localisation::Find(m_text);
    if (!found || found->empty()) return "<" + m_text + ">";
    if (m_arguments.empty()) return *found;
    std::vector<std::string> plain; // including names
    bool isMixed = false;
    for (const std::string& argument : m_arguments) {
        plain.push_back(EscapeMarkup(argument));
        if (!RunsLeft(argument)) continue;
        plain.back() = "\u2068" + plain.back() + "\u2069"; // keeps its direction for itself
        isMixed = true;
    }
    const std::string words = FormatList(*found, std::vector<TextArg>(plain.begin(), plain.end()));
    return isMixed && !RunsLeft(*found) ? "\u200E" + words : words; // even if a name comes first, it runs to the right
}

} // namespace kelmor
