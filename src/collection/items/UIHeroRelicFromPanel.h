#pragma once

#include "collection/items/Sources.h"
#include "core/Nodes.h"
#include "engine/ui/UIButton.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// A place where an item is found. The player goes there, or has it fetched, where he may.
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
    Ref<UIButton> buttonClose;

    void Show(const std::string& item);
    void Return(); // shows it again if the player has followed a way from here, and come back
    virtual void CloseDialog() { GetObject().SetActive(false); }
    inline static Event<> onFollowed; // the player leaves on one of the ways

protected:
    void Created() override;
    void Enabled() override;

private:
    void Count();
    void Go(const std::string& link);
    void Raid(const std::string& link);
    void Arrive(const ContextNodeType& place);
    std::string m_item;
    bool m_isAway = false;
};

} // namespace kelmor
