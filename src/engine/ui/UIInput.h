#pragma once

#include "engine/Input.h"
#include "engine/draw/TextBlock.h"
#include "engine/ui/UITouch.h"

namespace kelmor
{

// A text field. Its content is always plain text.
class UIInput : public UIWidget
{
    COMPONENT(UIInput)
    UIInput();

    const std::string& Value() const { return m_value; }
    void Set(std::string value); // notifies the listeners if the text changes
    void SetSilently(std::string value);

    // Lengths and positions are in 16-bit units, as on the server.
    std::size_t limit = 0; // 0: no limit
    // Checks each unit that is typed or pasted. Returns the unit to insert, or 0 to reject it. Incomplete characters are
    // removed.
    char16_t (*validator)(const std::string& text, std::size_t place, char16_t added) = nullptr;
    bool hasLines = false; // Enter inserts a line break instead of submitting
    bool isSecret = false; // shows dots instead of the text
    std::string hint;      // shown while the field is empty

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
