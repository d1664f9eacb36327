#include "engine/Name.h"

#include <deque>
#include <limits>
#include <stdexcept>
#include <unordered_map>

namespace kelmor
{
namespace
{
// Names are kept until the program ends.
struct Names
{
    std::deque<std::string> texts{std::string()};
    std::unordered_map<std::string_view, std::uint16_t> numbers{{std::string_view(), 0}};
};
Names& AllNames()
{
    static Names names;
    return names;
}
} // namespace

Name::Name(std::string_view text)
{
    Names& names = AllNames();
    const auto known = names.numbers.find(text);
    if (known != names.numbers.end()) {
        m_number = known->second;
        return;
    }
    if (names.texts.size() > std::numeric_limits<std::uint16_t>::max()) throw std::length_error("too many names");
    m_number = static_cast<std::uint16_t>(names.texts.size());
    names.numbers.emplace(names.texts.emplace_back(text), m_number);
}

const std::string& Name::Text() const { return AllNames().texts[m_number]; }

} // namespace kelmor
