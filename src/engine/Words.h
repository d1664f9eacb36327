#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// A text for the player. It is either a key of the text tables, or a finished text: plain (from players or the server) or with
// markup. Widgets update keys when the language changes.
//     label->SetText(Text("TROPHY/TITLE"));
//     label->SetText(Text("TROPHY/WON", {player.Name()}));
//     label->SetText(Text::Plain(player.Name()));
// For fixed texts, use the description of the component: type.Text<&Self::labelTitle>("TROPHY/TITLE");
class Text
{
public:
    Text();
    Text(const char* key);
    Text(std::string key, std::vector<std::string> arguments = {});
    template <class Field> // a text field of a record
        requires(std::convertible_to<const Field&, std::string_view> && !std::convertible_to<const Field&, const char*> &&
                 !std::same_as<Field, std::string>)
    Text(const Field& key) : Text(std::string(std::string_view(key)))
    {}
    // Defined in the source file, because many records contain texts. This keeps the program small and quick to compile.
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
    const std::string& Key() const { return m_text; } // or the finished text
    // Inserted for {0}, {1}, ... without interpreting their markup.
    const std::vector<std::string>& Arguments() const { return m_arguments; }
    bool operator==(const Text&) const = default;

    // Returns the text in the current language, with markup. A key without a text gives "<KEY>".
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
