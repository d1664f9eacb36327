#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Shows the text of the label on its object letter by letter. Restarts when the text changes.
class UITypewriter : public Component
{
    COMPONENT(UITypewriter)

    float charactersPerSecond = 30;
    void Restart();
    void Finish(); // shows the whole text now and raises the event for the end
    bool IsWriting() const { return m_isWriting; }
    Event<> onFinished;

protected:
    void Enabled() override;
    void Update() override;

private:
    float m_written = 0;
    bool m_isWriting = false;
    std::string m_text;
};

// Shows pictures of the atlas one after the other: all whose names have the same beginning, sorted by name.
class UISpriteAnimation : public Component
{
    COMPONENT(UISpriteAnimation)

    std::string prefix;
    float picturesPerSecond = 30;
    bool loops = true;
    bool backwards = false;
    void Play(); // from the beginning

protected:
    void Enabled() override { Play(); }
    void Update() override;

private:
    void Show();
    std::vector<std::string> m_names;
    float m_time = 0;
    bool m_isPlaying = false;
};

} // namespace kelmor
