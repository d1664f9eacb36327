#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace kelmor
{

using Properties = std::vector<std::pair<std::string, std::string>>; // each key once, in the order of the text

// The key=value text that configuration layers are stored in. No comments, nothing is trimmed; a line without "=" is
// ignored; later "=" belong to the value.
struct PropertyFile
{
    static constexpr std::string_view DEFAULT_LINE_BREAK = "\r\n";

    // Lines end with CR LF or LF. A repeated key throws std::runtime_error, and nothing of the text counts.
    static Properties ReadString(std::string_view text);
    static Properties Read(const std::string& path);

    // Pairs that would not read back (a line break, a "=" in the key, a key a second time) are left out with a warning:
    // they could change other keys or void the whole text.
    static std::string SaveString(const Properties& properties);
    static void Save(const std::string& path, const Properties& properties);

    static std::vector<std::string> ReadLines(std::string_view text); // without the empty ones
};

} // namespace kelmor
