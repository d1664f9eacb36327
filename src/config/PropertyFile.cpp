#include "config/PropertyFile.h"

#include "engine/Files.h"
#include "engine/Log.h"

#include <algorithm>
#include <filesystem>
#include <unordered_set>

namespace kelmor
{
namespace
{
// Calls `use` for each line that isn't empty. CR LF is one line break; a single CR isn't one.
template <class Use>
void EachLine(std::string_view text, Use use)
{
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        if (end < text.size() && line.ends_with('\r')) line.remove_suffix(1);
        if (!line.empty()) use(line);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}
} // namespace

Properties PropertyFile::ReadString(std::string_view text)
{
    Properties properties;
    std::unordered_set<std::string_view> keys;
    EachLine(text, [&](std::string_view line) {
        const std::size_t equals = line.find('=');
        if (equals == line.npos) return;
        const std::string_view key = line.substr(0, equals);
        if (!keys.insert(key).second) throw std::runtime_error(fmt::format("the key {} is there twice", key));
        properties.emplace_back(key, line.substr(equals + 1));
    });
    return properties;
}

std::string PropertyFile::SaveString(const Properties& properties)
{
    std::string text;
    std::unordered_set<std::string_view> keys;
    for (const auto& [key, value] : properties) {
        if (key.find_first_of("=\n") != key.npos || value.find('\n') != value.npos || !keys.insert(key).second) {
            LogWarning("PropertyFile: the value of {:?} would not read back and is left out", key);
            continue;
        }
        text.append(key).append("=").append(value).append(DEFAULT_LINE_BREAK);
    }
    return text;
}

Properties PropertyFile::Read(const std::string& path)
{
    const auto text = ReadFile(path);
    if (!text) throw std::runtime_error(fmt::format("can't read {}", std::filesystem::path(path).filename().string()));
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    return ReadString(std::string_view(*text).substr(text->starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0));
}

void PropertyFile::Save(const std::string& path, const Properties& properties)
{
    if (!ReplaceFile(path, SaveString(properties)))
        throw std::runtime_error(fmt::format("can't write {}", std::filesystem::path(path).filename().string()));
}

std::vector<std::string> PropertyFile::ReadLines(std::string_view text)
{
    std::vector<std::string> lines;
    EachLine(text, [&](std::string_view line) { lines.emplace_back(line); });
    return lines;
}

} // namespace kelmor
