#include "engine/Words.h"

#include "engine/Localisation.h"
#include "engine/TextFormat.h"
#include "engine/draw/Markup.h"

namespace kelmor
{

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
    std::vector<std::string> plain; // including names
    for (const std::string& argument : m_arguments) plain.push_back(EscapeMarkup(argument));
    return plain.empty() ? *found : FormatList(*found, std::vector<TextArg>(plain.begin(), plain.end()));
}

} // namespace kelmor
