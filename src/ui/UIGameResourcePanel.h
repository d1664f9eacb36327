#pragma once

#include "ui/Press.h"
#include "ui/Things.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

inline Message<> OnMoreClicked_{"OnMoreClicked"}; // sent upwards before the player is led to more of a currency

// Shows the player's amount of a currency and the limit, and animates changes. Holding it shows where to get more; a tap leads
// there.
class UIResourceIndicator : public UIAmount
{
    COMPONENT(UIResourceIndicator)
    UIResourceIndicator() { SetSize({206, 52}); } // "200/280" and a plus
    proto::GameThing thing = proto::GameGoldCurrency;
    std::string id; // the item's id

    void SetValue(bool atOnce);

protected:
    void Created() override;
    void Enabled() override;

private:
    void Write(int value);
    void Counted(float value) { Write(static_cast<int>(value + 0.5f)); }
    void ValueChanged() { SetValue(false); }
    bool LeadsToMore() const;
    void GetMore();
    Tip Explain();
    int m_value = 0, m_goal = 0; // m_value counts to m_goal
};

// A currency, or an item that is used as one.
struct Resource
{
    Resource(proto::GameThing thing, std::string id = {}) : thing(thing), id(std::move(id)) {}
    proto::GameThing thing;
    std::string id;
};

// The resource bar. A declared part "resPanel" is placed at the top of its screen and updates itself.
//     type.Part<&Self::resPanel>(ShowsResources({GameFoodCurrency, GameGemCurrency, {GameItem, "ChestGoldKey"}}));
class UIGameResourcePanel : public UIWidget
{
    PLAIN_COMPONENT(UIGameResourcePanel)
    void SetResources(const std::vector<Resource>& resources);
    bool forbidToClickButton = false;
};

inline auto ShowsResources(std::vector<Resource> resources)
{
    return [resources = std::move(resources)](Component&, UIGameResourcePanel& panel) { panel.SetResources(resources); };
}

// The number of likes that the player has received. Hidden below 2.
class UILikes : public UIAmount
{
    PLAIN_COMPONENT(UILikes)

protected:
    void Created() override;
    void Enabled() override;

private:
    void Count();
    Tip Explain();
};

// For example "The next 5 food come in 3m 20s", or a note that the limit is reached. Empty if the thing isn't produced.
Text GetResRateTips(const Thing& thing);

} // namespace kelmor
