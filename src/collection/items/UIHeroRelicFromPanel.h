#pragma once

#include "collection/items/Sources.h"
#include "core/Nodes.h"
#include "engine/ui/UIButton.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// A place where an item can be found, with buttons to go there or to obtain it without a fight.
class UIInventoryInfoFrom : public Component
{
    COMPONENT(UIInventoryInfoFrom)
    Ref<UISprite> icon;
    Ref<UILabel> description, labelCampaignNo, dropRate;
    Ref<UIAmount> raidCost1, raidCost2;
    Ref<UIButton> buttonLink, buttonRaid;
    bool Show(const ItemPlace& place);

private:
    void Follow();
    void Raid();
    std::string m_link;
    bool m_canRaid = false;
};
inline Message<std::string> OnFromItemLinkClicked_{"OnFromItemLinkClicked"}, OnFromItemRaidClicked_{"OnFromItemRaidClicked"};

// Where an item can be found, and how many of it the player has. When the player comes back from one of the places, or from the
// shop, the panel opens again, but not after a visit to the city.
//     heroRelicFromPanel->Show("Stone_HC001");
class UIHeroRelicFromPanel : public Component
{
    COMPONENT(UIHeroRelicFromPanel)
    Ref<UIThingCell> header;
    Ref<UILabel> labelName, labelOwned, labelEmpty;
    Rows<UIInventoryInfoFrom> fromTable;
    Ref<UIGameResourcePanel> sweepPanel; // what a sweep costs
    Ref<UIButton> buttonClose;

    virtual void Show(const std::string& item);
    virtual void ShowAgain() { Show(m_item); }
    virtual void CloseDialog() { GetObject().SetActive(false); }
    inline static Event<> onFollowed; // the player leaves for one of the places

protected:
    void Created() override;
    void Enabled() override;
    const std::string& Item() const { return m_item; }

private:
    void Count();
    void Dismiss();
    void Go(const std::string& link);
    void Raid(const std::string& link);
    void Raided(const std::string& link);
    void WantMore() { m_wantsMore = true; }
    void ScreenAsked();
    void Depart();
    void Arrive(const ContextNodeType& place);
    void Return(const std::string& from, const std::string& to);
    std::string m_item;
    std::string m_left;                              // the screen to which the player may return
    bool m_wantsMore = false;                        // a tap on a currency may lead to the shop
    std::string m_raidsFrom, m_raidedLink;           // the screen and the place
    inline static Ref<UIHeroRelicFromPanel> s_raids; // the panel that was used last to obtain something without a fight
};

} // namespace kelmor
