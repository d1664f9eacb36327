#pragma once

#include "collection/units/UnitWidgets.h"

namespace kelmor
{

// The strip of portraits below a unit. The selected one is in the middle, except near the ends. A tap selects, and so does
// dragging the strip: by one portrait to the left selects the next one.
//     selectItemListView->Show(rows);
//     selectItemListView->Select("HC004");                     scrolls there and raises no event
//     On(selectItemListView->ItemSelectCallBack, &Self::Choose);     only raised for the player's selection
class UISelectItemListView : public UIRows<UIHeroSelectItem>
{
    COMPONENT(UISelectItemListView)
    UISelectItemListView();

    void Show(std::vector<UIHeroSelectInfo> rows); // keeps the selection
    void Select(std::string_view id, bool atOnce = false);
    Event<std::string> ItemSelectCallBack;
    Event<> onChosenTapped; // the selected portrait was tapped

protected:
    void Started() override;

private:
    int IndexOf(std::string_view id) const; // negative if it isn't in the list
    void Center(bool atOnce);
    void Hold();
    void Moved();
    void LetGo();
    void Tap(const Thing& who);

    int m_heldAt = -1; // index of the selection when the touch began
    float m_from = 0;  // position of the strip at that time
};

} // namespace kelmor
