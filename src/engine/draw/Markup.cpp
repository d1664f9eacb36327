#include "engine/draw/Markup.h"

#include "engine/Text.h"

namespace kelmor
{

MarkedText ReadMarkup(std::string_view text)
{
    MarkedText marked;
    marked.plain.reserve(text.size());
    std::vector<Color> colors;
    bool bold = false;
    std::size_t start = 0;
    const auto endRun = [&] {
        const std::size_t end = marked.plain.size();
        if (end > start && (bold || !colors.empty()))
            marked.runs.push_back({start, end, colors.empty() ? std::nullopt : std::optional(colors.back()), bold});
        start = end;
    };
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t open = text.find('[', at);
        marked.plain += text.substr(at, open - at);
        if (open == text.npos) break;
        // The longest tag has eight characters.
        const std::size_t length = text.substr(open + 1, 9).find(']');
        const std::string_view tag = length == text.npos ? std::string_view() : text.substr(open + 1, length);
        const std::optional<Color> color = tag.starts_with('#') ? std::nullopt : ParseColor(tag);
        if (!color && tag != "-" && tag != "b" && tag != "/b") {
            marked.plain += '[';
            at = open + (tag == "[" ? 3 : 1);
            continue;
        }
        endRun();
        if (color)
            colors.push_back(*color);
        else if (tag != "-")
            bold = tag == "b";
        else if (!colors.empty())
            colors.pop_back();
        at = open + length + 2;
    }
    endRun();
    return marked;
}

std::string StripMarkup(std::string_view text) { return ReadMarkup(text).plain; }
std::string EscapeMarkup(std::string_view text) { return ReplaceAll(text, "[", "[[]"); }

} // namespace kelmor
