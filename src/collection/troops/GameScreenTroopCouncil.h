#pragma once

#include "collection/troops/TroopSnapshot.h"
#include "ui/ProviderView.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

struct UITroopCouncilItemInfo
{
    std::string id, iconString;
    int level = 0, star = 0;
    bool isPicked = false;
    const std::string& Key() const { return id; }
};

class UITroopCouncilListItem : public UIThingCell
{
    COMPONENT(UITroopCouncilListItem)
    Ref<UISprite> checkMark;
    UITroopCouncilListItem() { SetSize({176, 186}); }
    bool Show(const UITroopCouncilItemInfo& troop);
    void SetChosen(bool isChosen) { GetObject().SetLocalScale(Vec3(isChosen ? 1.0f : 0.86f)); }

private:
    void Click();
    std::string m_id;
};

// All troops that the player has: who they follow, and whom to let go.
class GameScreenTroopCouncil : public ProviderScreen<TroopSnapshot>
{
    COMPONENT(GameScreenTroopCouncil)
    Rows<UITroopCouncilListItem> troopGrid;
    Ref<UIThingCell> troopIcon;
    Ref<UILabel> screenName, troopName, abilityDes, level, labelAssignTip;
    Ref<StarRating> star;
    Ref<UIButton> buttonReturn, btnTroopInfo, btnSellTroop, btnMultiSelect;

protected:
    void Created() override;
    void Attach(TroopSnapshot& troops) override;
    void Fill(TroopSnapshot& troops) override;

private:
    void SelectItem(const std::string& id);
    void ShowSelected();
    void HandleTroopInfoClick();
    void HandleSellTroopClick();
    void HandleMultiSelectClick();

    std::string m_selected;
    std::vector<std::string> m_picked; // to be sold together
    bool m_picks = false;
};

} // namespace kelmor
