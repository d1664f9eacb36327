#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kelmor
{

// A name converted to a number, for comparisons in every frame, such as states, parameters and parts of a body.
//     static const Name kMarch{"March"};
class Name
{
public:
    constexpr Name() = default; // no name
    Name(std::string_view text);
    Name(const char* text) : Name(std::string_view(text)) {}
    Name(const std::string& text) : Name(std::string_view(text)) {}
    const std::string& Text() const;
    std::uint16_t Number() const { return m_number; }
    explicit operator bool() const { return m_number != 0; }
    bool operator==(const Name&) const = default;

private:
    std::uint16_t m_number = 0;
};

} // namespace kelmor
