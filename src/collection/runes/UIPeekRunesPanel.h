#pragma once

#include "collection/runes/UIRunePopInfoPanel.h"

namespace kelmor
{

// Shows the runes of another player's hero. They can't be changed.
class UIPeekRunesPanel : public Component
{
    COMPONENT(UIPeekRunesPanel)
    Rows<UISlotRuneItem> slotItems;
    Ref<UILabel> labelSets;
    Ref<UIRuneTips> runeInfoPanel;
    void Show(std::vector<proto::Rune> runes);

protected:
    void Created() override;

private:
    void HandleItemSelected(const Thing& thing);
    std::vector<proto::Rune> m_runes;
};

} // namespace kelmor
