#pragma once

#include "collection/units/HeroCards.h"
#include "engine/ui/UIRows.h"
#include "modes/city/ICityInfoProvider.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/StarRating.h"
#include "ui/Tabs.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/UIStage.h"

// The data of a building and of its next level. All buildings share one dialog; a table defines the rows for each kind.
namespace kelmor
{

struct Game;

// Soldiers in training.
struct UITroopInfo
{
    int currentCount = 0, maxCount = 0, maxCountNext = 0;
    int trainingCount = 0; // in the queue
    int trainTimePerUnit = 0;
    float trainTimeRemainingCurrent = 0; // seconds, of the first
    int instantCostTotal = 0;            // gems

    float trainTimeRemainingTotal() const
    {
        return trainingCount < 1 ? 0 : trainTimeRemainingCurrent + static_cast<float>((trainingCount - 1) * trainTimePerUnit);
    }
    bool IsFull() const { return currentCount == maxCount; }
};

// The data of all building dialogs. Each dialog uses a part of it.
struct UIBuildingFacts
{
    UIBuildingInfo building;
    int resourceCurrent = 0, capacityCurrent = 0, capacityNext = 0;
    int productionCurrent = 0, productionNext = 0; // an hour
    UITroopInfo troop;
    std::vector<Thing> newItems; // of the next level: equipment, towers
};
void AddBuildingDialogs(Game& game); // the armoury as well
std::vector<std::string> LinesOf(std::string_view dialog, const UIBuildingFacts& facts);

class GameDialogBuilding : public Dialog<UIBuildingFacts>
{
    COMPONENT(GameDialogBuilding)
    Ref<UILabel> labelTitle;
    Ref<UISprite> iconBuilding;
    Ref<UILabel> labelDescription, labelResource, labelProduction, labelCapacity, labelRequirement;
    Ref<UITimeLeft> labelConstructionTime;
    Ref<UIAmount> labelUpgradeCost, labelInstantCost;
    Rows<UIThingCell> newItems;
    Ref<UIButton> buttonClose;

protected:
    void Created() override;
    void Fill(const UIBuildingFacts& facts) override;

private:
    void Leave() { Reply(true); }
};

// ---- the armoury: what one kind of soldiers can wear

struct UIArmoryItemInfo
{
    std::string itemID, icon, name;
    proto::UnitType type = proto::INFANTRY;
    bool equipped = false, upgradeable = false, locked = false, levelMax = false;
    int rating = 0;
    std::string requirement; // of one that is locked
    std::vector<UIHeroStatEntry> baseStats;
    const std::string& Key() const { return itemID; }
};
struct ArmoryItems : PassbyRecord
{
    explicit ArmoryItems(std::vector<UIArmoryItemInfo> items) : items(std::move(items)) {}
    std::vector<UIArmoryItemInfo> items;
};
inline Message<std::string> OnButtonSelectClicked_{"OnButtonSelectClicked"};

class UIArmoryListItem : public Component
{
    COMPONENT(UIArmoryListItem)
    Ref<UIThingCell> icon;
    Ref<StarRating> stars;
    Ref<UILabel> labelName, labelUnlockInfo;
    Ref<UIButton> btnItem;
    bool Show(const UIArmoryItemInfo& item);

private:
    void Select() { SendUp(OnButtonSelectClicked_, m_item); }
    std::string m_item;
};

class GameScreenArmory : public ProviderScreen<ArmoryItems>
{
    COMPONENT(GameScreenArmory)
    Ref<UILabel> labelTitle;
    Ref<UIStage> viewerHost; // a soldier of that kind
    Ref<UIToggle> tabInfantry, tabArchers, tabCavalry;
    Rows<UIArmoryListItem> gridItems;
    Ref<UIButton> buttonBack;

protected:
    void Created() override;
    void Fill(ArmoryItems& armory) override;

private:
    void Filter(const std::string& name);
    void Select(const std::string& item);
    proto::UnitType m_filter = proto::INFANTRY;
};

class GameDialogArmoryItem : public Dialog<UIArmoryItemInfo>
{
    COMPONENT(GameDialogArmoryItem)
    Ref<UILabel> labelTitle;
    Ref<UIThingCell> icon;
    Ref<StarRating> stars;
    Ref<UILabel> labelStats, labelRequirement;
    Ref<UIButton> buttonClose;

protected:
    void Fill(const UIArmoryItemInfo& item) override;

private:
    void Leave() { Reply(true); }
};

} // namespace kelmor
