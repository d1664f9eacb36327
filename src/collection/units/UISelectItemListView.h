#pragma once

#include "collection/units/UnitWidgets.h"

namespace kelmor
{

// The strip of portraits below a unit. The chosen one stands in the middle, unless that left a gap at an end. A tap chooses,
// and so does the finger that draws the strip along: by one portrait to the left, and the next one is chosen.
//     selectItemListView->Show(rows);
//     selectItemListView->Select("HC004");                     glides there, and tells nobody
//     On(selectItemListView->ItemSelectCallBack, &Self::Choose);     only what the player did
class UISelectItemListView : public UIRows<UIHeroSelectItem>
{
    COMPONENT(UISelectItemListView)
    UISelectItemListView();

    void Show(std::vector<UIHeroSelectInfo> rows); // whoever is chosen stays so
    void Select(std::string_view id, bool atOnce = false);
    Event<std::string> ItemSelectCallBack;

protected:
    void Started() override;

private:
    int IndexOf(std::string_view id) const; // below 0: not in the list
    void Center(bool atOnce);
    void Hold();
    void Moved();
    void LetGo();
    void Tap(const Thing& who);

    int m_heldAt = -1; // who was chosen when the finger came down
    float m_from = 0;  // and where the strip was
};

} // namespace kelmor
