#pragma once

#include "collection/heroscreen/HeroPanels.h"
#include "collection/troops/TroopSnapshot.h"

// What is shown of a troop beside whoever stands there in person.
namespace kelmor
{

// How far it has come, what takes it further, and what it can do.
class UITroopGrowth : public Component
{
    COMPONENT(UITroopGrowth)
    Ref<UILabel> labelLevel, labelXP, labelEvolve, labelTacit;
    Ref<UISprite> iconTacit;
    Ref<UIProgress> progressBarXP, progressBarEvolve;
    Ref<UIExpItemListView> expItemListView; // all that it takes: elixirs, stones, what binds it to its hero
    Rows<UIHeroGiftItem> skills;
    Ref<UIButton> buttonEvolve, buttonAddStone;

    void Show(const UITroopItemDetailInfo& troop);

protected:
    void Created() override { skills->perLine = 2, skills->SetRoom({844, 206}); }

private:
    void Evolve() { TroopSnapshot::Troops().ImproveStar(m_index); }
    void FindStones();
    std::string m_index, m_type;
    int m_stones = 0;
    EffectHandle m_glow; // where stones have come
};

inline Message<std::string> HandleSelectTroopItem_{"HandleSelectTroopItem"};

// One of those who could follow him.
class UITroopSelectItem : public UIThingCell
{
    COMPONENT(UITroopSelectItem)
    UITroopSelectItem() { SetSize({104, 110}); }
    bool Show(const UITroopItemDetailInfo& troop);
    void SetChosen(bool isChosen) { GetObject().SetLocalScale(Vec3(isChosen ? 1.0f : 0.86f)); }

private:
    void Click() { SendUp(HandleSelectTroopItem_, m_index); }
    std::string m_index;
};

inline Message<std::string> OnTroopTried_{"OnTroopTried"}; // the model of those who are looked at; empty: his usual ones

// The soldiers of one hero: who follows him, and who could.
class UITroopStatLess : public Component
{
    COMPONENT(UITroopStatLess)
    Rows<UITroopSelectItem> troopGrid;
    Ref<UILabel> tip, troopName;
    Ref<UITroopGrowth> main;
    Ref<UIAmount> foodCost;
    Ref<UIButton> btnAssign, btnFavorite, btnAblilityRoll, btnTroop;

    void Show(const std::string& hero);

protected:
    void Created() override;
    void Enabled() override;

private:
    void Fill();
    void Select(const std::string& index);
    Process Assign();
    void Favorite();
    void Roll();
    void ShowAll();
    TroopInfoProvider m_troops;
};

} // namespace kelmor
