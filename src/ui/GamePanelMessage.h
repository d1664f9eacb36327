#pragma once

#include "core/Ask.h"
#include "engine/draw/TextBlock.h"
#include "engine/ui/UIWidget.h"

namespace kelmor
{

// A line of text that fades out.
class UIMessageItem : public UIWidget
{
    PLAIN_COMPONENT(UIMessageItem)
    void Begin(const Text& text, float seconds, const Color& color);
    bool Step(float seconds); // false once it is over
    void Hurry();             // fades out now if it has been read
    const std::string& Words() const { return m_words; }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 8; }
    TextBlock m_text;
    std::string m_words;
    float m_duration = 1, m_elapsed = 0;
};

// Toasts: the newest is at the panel's position, older ones are above. They appear at once and ignore touches.
class GamePanelMessage : public Component
{
    PLAIN_COMPONENT(GamePanelMessage)
    static constexpr float kSpacing = 64;

    void Append(const Text& text, float seconds, const Color& color);
    std::size_t Count() const { return m_items.size(); }

protected:
    void Created() override;
    void Update() override;

private:
    void Touched();
    std::vector<Ref<UIMessageItem>> m_items, m_cache; // shown ones, the oldest first; finished ones for reuse
};

} // namespace kelmor
