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

// Used before there is a UI.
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
