#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "ui/Dialog.h"

namespace kelmor
{

// A possible main attribute of runes, and whether the list is filtered by it.
struct ItemRuneAttribute
{
    std::string name;
    bool selectval = false;
};
inline Message<ItemRuneAttribute> OnItemSelect_{"OnItemSelect"};

class UIRuneAttributeItem : public UIToggle
{
    PLAIN_COMPONENT(UIRuneAttributeItem)
    UIRuneAttributeItem() { SetSize({300, 76}); }
    bool Show(const ItemRuneAttribute& attribute);

protected:
    void Created() override { On(onChanged, &UIRuneAttributeItem::Tell); }

private:
    void Tell(bool isOn) { SendUp(OnItemSelect_, {m_name, isOn}); }
    std::string m_name;
};

// The answer contains the selected attributes; empty if the player cancels.
//     if (auto stats = co_await Show(UIRuneAttributesInfo{m_attributes})) m_attributes = std::move(*stats);
struct UIRuneAttributesInfo
{
    using Answer = std::optional<std::vector<std::string>>;
    std::vector<std::string> chosen;
};
class GameDialogRuneAttribute : public Dialog<UIRuneAttributesInfo>
{
    COMPONENT(GameDialogRuneAttribute)
    Ref<UILabel> titleLabel;
    Rows<UIRuneAttributeItem> grid;
    Ref<UIButton> btnClose;

protected:
    void Created() override;
    void Fill(const UIRuneAttributesInfo& info) override;

private:
    void Select(const ItemRuneAttribute& attribute);
    void Apply() { Reply(m_selectedValues); }
    std::vector<std::string> m_selectedValues;
};

} // namespace kelmor
