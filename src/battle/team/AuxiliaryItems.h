#pragma once

#include "battle/team/HeroItems.h"
#include "collection/troops/TroopSnapshot.h"

// The troops that a team can lead and the towers that can defend a fortress: cards to choose from, and a model of the chosen
// one.
namespace kelmor
{

inline Message<std::string> TroopDeploySelected_{"TroopDeploySelected"}, TowerDeploySelected_{"TowerDeploySelected"}; // unit id

class UIAuxiliaryDeployItem : public UIBattleHeroItem
{
    COMPONENT(UIAuxiliaryDeployItem)
    bool Show(const UIAuxiliaryItemBaseInfo& item);

protected:
    void Created() override;
    virtual void Tapped() {}
    virtual Tip Explain() { return {}; }
    UIAuxiliaryItemBaseInfo m_item;

private:
    void Click();
};

class UITroopDeployItem : public UIAuxiliaryDeployItem
{
    PLAIN_COMPONENT(UITroopDeployItem)
protected:
    void Tapped() override;
    Tip Explain() override;
};

// The soldiers of any player's team. The tool-tip describes them as the server has sent them.
class UITeamTroopItem : public UIAuxiliaryDeployItem
{
    PLAIN_COMPONENT(UITeamTroopItem)
    bool Show(const UITroopItemDetailInfo& troop);

protected:
    Tip Explain() override { return m_troop; }

private:
    UITroopItemDetailInfo m_troop;
};

class UITowerDeployItem : public UIAuxiliaryDeployItem
{
    PLAIN_COMPONENT(UITowerDeployItem)
protected:
    void Tapped() override;
    Tip Explain() override;
};

// The model, name and stars of the chosen troop or tower. A tap clears the choice and opens the list.
class UITroop3DItem : public Component
{
    COMPONENT(UITroop3DItem)
    Ref<UIWidget> card;
    Ref<UIStage> troopIcon3D;
    Ref<UILabel> labelName;
    Ref<StarRating> stars;
    Ref<UISprite> emptyMark; // a plus, because one could be chosen
    void SetContent(const std::optional<UIAuxiliaryItemDetailInfo>& item, bool staysIfEmpty = false);

protected:
    void Created() override;
    virtual void Tapped();
    virtual Tip Explain();
    std::string m_id;
};
class UITower3DItem : public UITroop3DItem
{
    PLAIN_COMPONENT(UITower3DItem)
protected:
    void Tapped() override;
    Tip Explain() override;
};

} // namespace kelmor
