#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// What the player reads: a key of the text tables, or a text as it stands: plain (what players wrote, what a server sent), or
// ready with its markup. Whatever shows words takes one, and shows a key again in another language.
//     label->SetText(Text("TROPHY/TITLE"));
//     label->SetText(Text("TROPHY/WON", {player.Name()}));
//     label->SetText(Text::Plain(player.Name()));
// What a part always says stands in its owner's description: type.Text<&Self::labelTitle>("TROPHY/TITLE");
class Text
{
public:
    Text();
    Text(const char* key);
    Text(std::string key, std::vector<std::string> arguments = {});
    template <class Field> // of a record
        requires(std::convertible_to<const Field&, std::string_view> && !std::convertible_to<const Field&, const char*> &&
                 !std::same_as<Field, std::string>)
    Text(const Field& key) : Text(std::string(std::string_view(key)))
    {}
    // Every record of the interface holds some: their copying is compiled once.
    Text(const Text& other);
    Text(Text&& other) noexcept;
    Text& operator=(const Text& other);
    Text& operator=(Text&& other) noexcept;
    ~Text();
    static Text Plain(std::string text) { return Text(std::move(text), Kind::Plain); }
    static Text Ready(std::string text) { return Text(std::move(text), Kind::Ready); }

    bool IsEmpty() const { return m_text.empty(); }
    bool IsKey() const { return m_kind == Kind::Key; }
    bool IsPlain() const { return m_kind == Kind::Plain; }
    const std::string& Key() const { return m_text; }                         // or the text itself
    const std::vector<std::string>& Arguments() const { return m_arguments; } // for {0}, {1}, ...: shown as they stand
    bool operator==(const Text&) const = default;

    // In the current language, with markup. A key without a text shows as "<KEY>".
    std::string Shown() const;

private:
    enum class Kind
    {
        Key,
        Plain,
        Ready
    };
    Text(std::string text, Kind kind);
    std::string m_text;
    std::vector<std::string> m_arguments;
    Kind m_kind = Kind::Key;
};

} // namespace kelmor
