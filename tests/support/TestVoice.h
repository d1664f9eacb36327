#pragma once

#include "core/Ask.h"
#include "engine/Find.h"
#include "engine/Numbers.h"

#include <algorithm>
#include <string>
#include <vector>

namespace kelmor
{

// Receives the messages and questions that the player would see, and lets the test press their buttons.
//     TestVoice voice;
//     EXPECT_THAT(voice.toasts, ElementsAre("MAIL/SENT"));
//     EXPECT_TRUE(voice.Press("STORE/TEXT"));            // the box or question with this text; false: "no"
//     EXPECT_TRUE(voice.Press("Maintenance"));           // the log-in was refused for this reason
class TestVoice final : public Voice
{
public:
    TestVoice() { Enter(*this); }
    ~TestVoice() override { Leave(*this); }

    std::vector<std::string> toasts; // text keys or plain texts
    Text lastToast;                  // with its arguments

    std::vector<std::string> Boxes() const
    {
        std::vector<std::string> texts;
        for (const Box& box : m_boxes) texts.push_back(box.text.Key());
        return texts;
    }
    // Returns the text of an open box with its arguments; null if there is none.
    const Text* Find(const std::string& text) const
    {
        const auto* box = FindIn(m_boxes, text, [](const Box& one) { return one.text.Key(); });
        return box ? &box->text : nullptr;
    }
    bool Press(const std::string& text, bool yes = true)
    {
        const auto box = std::ranges::find(m_boxes, text, [](const Box& one) { return one.text.Key(); });
        if (box == m_boxes.end()) return false;
        box->answer.Resolve(yes);
        m_boxes.erase(box);
        return true;
    }

private:
    struct Box
    {
        Text text;
        Resolver<bool> answer{};
    };
    void Toast(const Text& text, MessageType, float) override
    {
        toasts.push_back(text.Key());
        lastToast = text;
    }
    Outcome<bool> Notice(const Text&, const Text& text, const AskOptions&) override { return Open(text); }
    Outcome<bool> Ask(const Text&, const Text& text, const AskOptions&) override { return Open(text); }
    Outcome<bool> KeepOut(Closed reason) override { return Open(EnumName(reason)); }
    Outcome<bool> Open(const Text& text)
    {
        m_boxes.push_back({text});
        return m_boxes.back().answer.GetOutcome();
    }

    std::vector<Box> m_boxes;
};

} // namespace kelmor
