#include "ui/tools/ResMap.h"

#include "engine/Numbers.h"

#include <fmt/format.h>
#include <stdexcept>

namespace kelmor
{
namespace
{
constexpr std::string_view kBlanks = " \t\r\n\v\f";
constexpr int kGrowth = 4; // indentation of nested maps
constexpr std::size_t kNone = std::string_view::npos;

bool IsBlank(char letter) { return kBlanks.find(letter) != kNone; }

template <class T>
T NumberOf(const std::string& text)
{
    if (text.empty()) return {};
    const auto number = Parse<T>(text);
    if (!number) throw std::invalid_argument(text + " is no number");
    return *number;
}

struct Property
{
    std::size_t colon, end; // the value ends there; "'," follows
};

// Finds the property that begins at `key`. A map or an array ends at the last bracket that can end a property.
Property FindProperty(std::string_view text, std::size_t key)
{
    for (std::size_t colon = text.find(':', key); colon != kNone; colon = text.find(':', colon + 1)) {
        const std::size_t value = colon + 1;
        if (value >= text.size()) break;
        const char first = text[value];
        std::size_t end = kNone;
        if (first == '{' || first == '[') {
            const std::size_t bracket = text.rfind(first == '{' ? "}'," : "]',");
            if (bracket != kNone && bracket > value) end = bracket + 1;
        } else if (!IsBlank(first)) {
            end = text.find("',", value + 1);
        }
        if (end != kNone) return {colon, end};
    }
    return {kNone, kNone};
}
} // namespace

ResMap ResMap::LoadFrom(std::string_view text)
{
    ResMap map;
    const std::size_t start = text.find('{'), last = text.rfind('}');
    if (start == kNone || last == kNone || last < start) return map;
    text = text.substr(start + 1, last - start - 1);
    for (std::size_t quote = text.find('\''); quote != kNone; quote = text.find('\'', quote)) {
        const auto [colon, end] = FindProperty(text, quote + 1);
        if (end == kNone) break; // nor does one begin later
        map.SetContent(std::string(text.substr(quote + 1, colon - quote - 1)),
                       std::string(text.substr(colon + 1, end - colon - 1)));
        quote = end + 2;
    }
    return map;
}

std::vector<std::string> ResMap::RegexGetArray(std::string_view text)
{
    std::vector<std::string> elements;
    for (std::size_t at = 0; at < text.size();) {
        std::size_t end = kNone;
        if (text[at] == '{') {
            end = text.find("};", at + 1);
            if (end != kNone) ++end;
        } else if (!IsBlank(text[at])) {
            end = text.find(';', at + 2);
            while (end != kNone && (text[end - 1] == '}' || IsBlank(text[end - 1]))) end = text.find(';', end + 1);
        }
        if (end == kNone) {
            ++at;
            continue;
        }
        elements.emplace_back(text.substr(at, end - at));
        at = end + 1;
    }
    return elements;
}

std::string ResMap::GetStr(const std::string& key) const
{
    const auto found = m_content.find(key);
    return found == m_content.end() ? std::string() : Write(found->second, 2 + kGrowth);
}
int ResMap::GetInt(const std::string& key) const { return NumberOf<int>(GetStr(key)); }
float ResMap::GetFloat(const std::string& key) const { return NumberOf<float>(GetStr(key)); }
ResMap ResMap::GetMap(const std::string& key) const { return LoadFrom(GetStr(key)); }
std::vector<std::string> ResMap::GetArray(const std::string& key) const { return RegexGetArray(GetStr(key)); }

void ResMap::SetContent(const std::string& key, Value value)
{
    if (m_content.insert_or_assign(key, std::move(value)).second) m_order.push_back(key);
}

void ResMap::ArrayAddElement(const std::string& key, Value element)
{
    const auto known = m_content.find(key);
    if (known == m_content.end() || !std::holds_alternative<Array>(known->second)) SetContent(key, Array());
    std::get<Array>(m_content.at(key)).arrays.push_back(std::move(element));
}

std::string ResMap::Write(const Value& value, int depth)
{
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* map = std::get_if<ResMap>(&value)) return map->ToString(depth);
    std::string lines;
    for (const Value& element : std::get<Array>(value).arrays)
        lines += fmt::format("{:{}}{};\n", "", depth, Write(element, depth + kGrowth));
    return fmt::format("[\n{}{:{}}]", lines, "", depth);
}

std::string ResMap::ToString(int depth) const
{
    std::string lines;
    for (const std::string& key : m_order)
        lines += fmt::format("{:{}}'{}:{}',\n", "", depth, key, Write(m_content.at(key), depth + kGrowth));
    return fmt::format("{{\n{}{}}}", lines, std::string(static_cast<std::size_t>(depth), ' '));
}

} // namespace kelmor
