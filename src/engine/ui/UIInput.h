#pragma once

#include "engine/Input.h"
#include "engine/draw/TextBlock.h"
#include "engine/ui/UITouch.h"

namespace kelmor
{

// A field to type in. What it holds is always plain text.
class UIInput : public UIWidget
{
    COMPONENT(UIInput)
    UIInput();

    const std::string& Value() const { return m_value; }
    void Set(std::string value); // tells the listeners if it differs
    void SetSilently(std::string value);

    // Lengths and places count 16-bit units, as the server does.
    std::size_t limit = 0; // 0: any length
    // What becomes of a unit that is typed or pasted; 0 rejects it. Half a character is never kept.
    char16_t (*validator)(const std::string& text, std::size_t place, char16_t added) = nullptr;
    bool hasLines = false; // Enter breaks the line instead of submitting
    bool isSecret = false; // shows dots
    std::string hint;      // while it is empty

    bool IsSelected() const { return UITouch::Selected() == &GetObject(); }
    void Select() { UITouch::Select(&GetObject()); }
    void Submit();

    Event<> onSubmit, onChanged;
    Event<bool> onSelect;

protected:
    void Disabled() override;

private:
    void Typed(const std::string& text);
    void Pressed(const Key& key);
    void Clicked();
    void Selected(const bool& selected);
    void ValueChanged(bool tell);
    std::string Shown() const;
    TextBlock Block(const Rect& area) const;
    Vec2 Scrolled(const TextBlock& block, const Rect& area) const;
    void Draw(Canvas& canvas, const Rect& area) const override;

    std::string m_value;
    std::size_t m_caret = 0; // in bytes
};

} // namespace kelmor
