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
    UIResourceIndicator() { SetSize({206, 52}); } // "200/280" and a plus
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
    bool LeadsToMore() const;
    void GetMore();
    Tip Explain();
    int m_value = 0, m_goal = 0; // m_value counts up or down to it
};

// A currency, or an item that is used as one.
struct Resource
{
    Resource(proto::GameThing thing, std::string id = {}) : thing(thing), id(std::move(id)) {}
    proto::GameThing thing;
    std::string id;
};

// The resource bar: a declared part "resPanel" stands at the top of its screen and keeps itself up to date.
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

// How often others have liked the player; from the second time on.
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

// "The next 5 food come in 3m 20s", or that there is room for no more; nothing for what isn't produced.
Text GetResRateTips(const Thing& thing);

} // namespace kelmor
