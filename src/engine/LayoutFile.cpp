#include "engine/LayoutFile.h"

#include "engine/Numbers.h"
#include "engine/Text.h"

namespace kelmor
{
namespace
{
constexpr std::size_t kDeepest = 200; // limited because layouts are built recursively

bool IsQuoted(std::string_view text) { return text.size() >= 2 && text.front() == '"' && text.back() == '"'; }

// A tab counts as up to four blanks, only to tell which lines belong below one that is rejected.
std::size_t IndentOf(std::string_view line)
{
    std::size_t indent = 0;
    for (const char letter : line) {
        if (letter != ' ' && letter != '\t') break;
        indent += letter == '\t' ? 4 - indent % 4 : 1;
    }
    return indent;
}

// Returns the position of the colon after a field's name, or npos if the line names an object.
std::size_t EndOfName(std::string_view text)
{
    if (text.front() == '"') return text.npos;
    const std::size_t colon = text.find(':');
    return colon != text.npos && (colon + 1 == text.size() || text[colon + 1] == ' ') ? colon : text.npos;
}

LayoutLine ReadLine(std::string_view text)
{
    using Kind = LayoutLine::Kind;
    if (text.front() == '[' && text.back() == ']') return {Kind::Component, std::string(Trim(text.substr(1, text.size() - 2)))};
    if (text == "-" || text.starts_with("- ")) return {Kind::Item, {}, std::string(Trim(text.substr(1)))};
    if (const std::size_t colon = EndOfName(text); colon != text.npos)
        return {Kind::Field, std::string(Trim(text.substr(0, colon))), std::string(Trim(text.substr(colon + 1)))};
    return {Kind::Object, Unquoted(text)};
}
} // namespace

std::string Unquoted(std::string_view text)
{
    if (!IsQuoted(text)) return std::string(text);
    std::string plain;
    for (std::size_t i = 1; i + 1 < text.size(); ++i) {
        if (text[i] == '\\' && i + 2 < text.size())
            plain += text[++i] == 'n' ? '\n' : text[i];
        else
            plain += text[i];
    }
    return plain;
}

std::optional<bool> ReadFlag(std::string_view text)
{
    if (text == "yes") return true;
    if (text == "no") return false;
    return Parse<bool>(text);
}

LayoutFile ReadLayoutFile(std::string name, std::string_view text, std::vector<LayoutProblem>& problems)
{
    LayoutFile file{std::move(name), {}};
    struct Level
    {
        std::size_t indent;
        std::vector<LayoutLine>* lines;
        LayoutLine::Kind kind; // kind of the parent line
    };
    std::vector<Level> open{{0, &file.roots, LayoutLine::Kind::Object}};
    if (constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF"; text.starts_with(kByteOrderMark))
        text.remove_prefix(kByteOrderMark.size());
    int number = 0;
    std::size_t refusedAt = std::string::npos; // lines below a rejected line are skipped too
    for (const std::string& whole : SplitLines(text)) {
        ++number;
        const std::string_view content = Trim(whole);
        if (content.empty() || content.front() == '#') continue;
        const std::size_t indent = IndentOf(whole);
        if (indent > refusedAt) continue;
        refusedAt = std::string::npos;
        const auto refuse = [&](const char* what) {
            problems.push_back({number, what});
            refusedAt = indent;
        };
        if (whole.find('\t') < whole.find_first_not_of(" \t")) {
            refuse("indent with blanks, not with tabs");
            continue;
        }
        // The parent of a line is the last line with less indentation.
        std::vector<LayoutLine>& lines = *open.back().lines;
        if (!lines.empty() && indent > open.back().indent) {
            if (open.size() >= kDeepest) {
                refuse("nested too deeply");
                continue;
            }
            open.push_back({indent, &lines.back().below, lines.back().kind});
        }
        while (open.size() > 1 && indent < open.back().indent) open.pop_back();
        if (indent != open.back().indent) {
            refuse("this indentation fits no line above");
            continue;
        }
        LayoutLine line = ReadLine(content);
        line.number = number;
        const bool isField = line.kind == LayoutLine::Kind::Field;
        const bool belowObject = open.back().kind == LayoutLine::Kind::Object;
        if (line.kind == LayoutLine::Kind::Object && content.front() != '"' && content.find(':') != content.npos)
            refuse("a field is written as 'name: value', with a blank; a name with a colon needs quotes");
        else if (open.size() == 1 ? line.kind != LayoutLine::Kind::Object
                 : belowObject    ? line.kind == LayoutLine::Kind::Item
                                  : false)
            refuse(open.size() == 1 ? "only objects stand at the top" : "a list belongs to a field");
        else if (!belowObject && !isField && line.kind != LayoutLine::Kind::Item)
            refuse("only fields stand below a component");
        else if (line.kind == LayoutLine::Kind::Object && content.front() == '[')
            refuse("a component is written as '[Name]'");
        else
            open.back().lines->push_back(std::move(line));
    }
    return file;
}

} // namespace kelmor
