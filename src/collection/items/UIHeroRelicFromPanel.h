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
};
inline Message<std::string> OnFromItemLinkClicked_{"OnFromItemLinkClicked"}, OnFromItemRaidClicked_{"OnFromItemRaidClicked"};

// Where an item can be found, and how many of it the player has.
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
    void Return(); // shows the panel again when the player comes back from one of the places
    virtual void ShowAgain() { Show(m_item); }
    virtual void CloseDialog() { GetObject().SetActive(false); }
    inline static Event<> onFollowed; // the player leaves for one of the places

protected:
    void Created() override;
    void Enabled() override;
    const std::string& Item() const { return m_item; }

private:
    void Count();
    void Go(const std::string& link);
    void Raid(const std::string& link);
    void Raided();
    void Arrive(const ContextNodeType& place);
    std::string m_item;
    bool m_isAway = false;
    std::string m_raidsFrom;                         // the screen
    inline static Ref<UIHeroRelicFromPanel> s_raids; // the panel that was used last to obtain something without a fight
};

} // namespace kelmor
