#include "core/Ask.h"

#include "engine/Log.h"
#include "engine/Numbers.h"

#include <algorithm>

namespace kelmor
{
namespace
{
std::vector<Voice*> s_voices;
Voice* s_usual = nullptr;

// Where nobody shows anything yet.
class LogVoice final : public Voice
{
    void Toast(const Text& text, MessageType, float) override { Log("toast: {}", text.Key()); }
    Outcome<bool> Notice(const Text& title, const Text& text, const AskOptions&) override
    {
        Log("notice: {}: {}", title.Key(), text.Key());
        return true;
    }
    Outcome<bool> Ask(const Text& title, const Text& text, const AskOptions&) override
    {
        Log("question, answered \"no\": {}: {}", title.Key(), text.Key());
        return false;
    }
    Outcome<bool> KeepOut(Closed reason) override
    {
        Log("kept out: {}", EnumName(reason));
        return true;
    }
};

Voice& Speaker()
{
    static LogVoice log;
    return !s_voices.empty() ? *s_voices.back() : s_usual ? *s_usual : log;
}
} // namespace

Text::Text() = default;
Text::Text(const char* key) : m_text(key) {}
Text::Text(std::string key, std::vector<std::string> arguments) : m_text(std::move(key)), m_arguments(std::move(arguments)) {}
Text::Text(const proto::Opt<std::string>& key) : m_text(key) {}
Text::Text(std::string text, Kind kind) : m_text(std::move(text)), m_kind(kind) {}
Text::Text(const Text& other) = default;
Text::Text(Text&& other) noexcept = default;
Text& Text::operator=(const Text& other) = default;
Text& Text::operator=(Text&& other) noexcept = default;
Text::~Text() = default;

void Voice::Enter(Voice& voice) { s_voices.push_back(&voice); }
void Voice::Leave(Voice& voice) { std::erase(s_voices, &voice); }
void Voice::SetUsual(Voice* voice) { s_usual = voice; }

void Toast(const Text& text, MessageType type, float seconds) { Speaker().Toast(text, type, seconds); }
Outcome<bool> Notice(const Text& title, const Text& text, const AskOptions& options)
{
    return Speaker().Notice(title, text, options);
}
Outcome<bool> Ask(const Text& title, const Text& text, const AskOptions& options)
{
    return Speaker().Ask(title, text, options);
}
Outcome<bool> KeepOut(Closed reason) { return Speaker().KeepOut(reason); }

} // namespace kelmor
