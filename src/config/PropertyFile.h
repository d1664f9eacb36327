#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace kelmor
{

using Properties = std::vector<std::pair<std::string, std::string>>; // unique keys, in the order of the text

// Reads and writes the key=value text of the settings layers. There are no comments, and spaces are kept. Lines without "=" are
// ignored; any further "=" belongs to the value.
struct PropertyFile
{
    static constexpr std::string_view DEFAULT_LINE_BREAK = "\r\n";

    // Lines end with CR LF or LF. A repeated key throws std::runtime_error.
    static Properties ReadString(std::string_view text);
    static Properties Read(const std::string& path);

    // Leaves out pairs that couldn't be read back (a line break, a "=" in the key, a repeated key) and logs a warning. They
    // could change other keys or make the whole text invalid.
    static std::string SaveString(const Properties& properties);
    static void Save(const std::string& path, const Properties& properties);

    static std::vector<std::string> ReadLines(std::string_view text); // without empty lines
};

} // namespace kelmor
