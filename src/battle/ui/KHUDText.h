#pragma once

#include "ui/HUDText.h"

#include <deque>

namespace kelmor
{

// Floating texts that appear one after the other, even if many are added at once.
class KHUDText : public HUDText
{
    PLAIN_COMPONENT(KHUDText)
    void Enqueue(std::string text, const Color& color, float stayDuration = 0, std::string icon = {});

protected:
    void Update() override;

private:
    struct TextEntry
    {
        std::string text;
        Color color;
        float stayDuration;
        std::string icon;
    };
    std::deque<TextEntry> m_queuedEntries;
    double m_nextPrint = 0;
};

} // namespace kelmor
