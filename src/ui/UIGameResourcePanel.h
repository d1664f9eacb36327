#pragma once

#include "ui/Press.h"
#include "ui/Things.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// How much the player has of one currency, and of how much at most. It counts up and down when that changes; held down, it
// tells where more comes from. A tap leads there.
class UIResourceIndicator : public UIAmount
{
    COMPONENT(UIResourceIndicator)
    proto::GameThing thing = proto::GameGoldCurrency;
    std::string id; // for items

    void SetValue(bool atOnce);

protected:
    void Created() override;
    void Enabled() override;

private:
    void Write(int value);
    void Counted(float value) { Write(static_cast<int>(value + 0.5f)); }
    void ValueChanged() { SetValue(false); }
    void GetMore();
    Tip Explain();
    int m_value = 0;
};

// The resource bar: a declared part "resPanel" stands at the top of its screen and keeps itself up to date.
//     type.Part<&Self::resPanel>(ShowsResources({GameFoodCurrency, GameGoldCurrency, GameGemCurrency}));
class UIGameResourcePanel : public UIWidget
{
    PLAIN_COMPONENT(UIGameResourcePanel)
    void SetResources(const std::vector<proto::GameThing>& things);
    bool forbidToClickButton = false;
};

inline auto ShowsResources(std::vector<proto::GameThing> things)
{
    return [things = std::move(things)](Component&, UIGameResourcePanel& panel) { panel.SetResources(things); };
}

// "The next 5 food come in 3m 20s", or that there is room for no more; nothing for what isn't produced.
Text GetResRateTips(const Thing& thing);

} // namespace kelmor
