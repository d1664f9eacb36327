#pragma once

#include "tutorial/TutorialAction.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{

// Says something while it works. One text is shown at a time: the latest.
class TActionBasicText : public TutorialAction
{
    PLAIN_COMPONENT(TActionBasicText)
public:
    void LoadFrom(const ActionRow& row) override;

protected:
    enum class Sent
    {
        NotReady, // the screen is loading: try again
        Already,
        Now,
        Empty // there is nothing to say
    };
    Sent SendText();
    void CloseText() { CloseText(m_shown); }
    void CloseTextIn(float seconds); // even if the lesson ends earlier
    static bool IsFullText();        // the last letter is written
    void FullText();                 // writes all of them now
    void SimpleTapFlow();            // the first tap writes all, the second closes

    std::string m_message;  // a key
    std::string m_portrait; // the speaker: a model or a picture
    std::string m_soundAction;
    TutorialOverlay::TextPosition m_position = TutorialOverlay::TextPosition::Center;
    bool m_tapToContinue = false, m_sent = false;

private:
    friend class TipTextObject;
    static void CloseText(unsigned shown); // a newer one isn't its to close
    void StartSound();
    unsigned m_shown = 0; // which text it was
};

} // namespace kelmor
