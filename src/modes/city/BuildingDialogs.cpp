#include "modes/city/BuildingDialogs.h"

#include "collection/troops/SoldierInfo.h"
#include "config/Friendly.h"
#include "core/Game.h"
#include "engine/Find.h"
#include "modes/city/ManorMgr.h"
#include "player/Price.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
enum class Facts
{
    None,
    Production, // with the amount that can be collected
    Storage,
    Room, // for equipment
    Barrack,
    Training
};
struct BuildingDialog
{
    const char* name;
    Facts facts = Facts::None;
    bool isUpgrade = false;
};
constexpr std::array kDialogs = std::to_array<BuildingDialog>({{"CastleInfo"},
                                                               {"CastleUpgrade", Facts::None, true},
                                                               {"TempleInfo", Facts::Production},
                                                               {"TempleUpgrade", Facts::Production, true},
                                                               {"MineInfo", Facts::Production},
                                                               {"MineUpgrade", Facts::Production, true},
                                                               {"FarmInfo", Facts::Production},
                                                               {"FarmUpgrade", Facts::Production, true},
                                                               {"WareHouseInfo", Facts::Storage},
                                                               {"WareHouseUpgrade", Facts::Storage, true},
                                                               {"ManaWellInfo", Facts::Storage},
                                                               {"ManaWellUpgrade", Facts::Storage, true},
                                                               {"MarketInfo", Facts::Storage},
                                                               {"MarketUpgrade", Facts::Storage, true},
                                                               {"ArmoryInfo", Facts::Room},
                                                               {"ArmoryUpgrade", Facts::Room, true},
                                                               {"BarrackInfo", Facts::Barrack},
                                                               {"BarrackUpgrade", Facts::Barrack, true},
                                                               {"FortressUpgrade", Facts::None, true},
                                                               {"Barrack", Facts::Training},
                                                               {"BarrackFinishTraining", Facts::Training}});

const BuildingDialog& DialogOf(std::string_view name)
{
    const auto* found = FindIn(kDialogs, name, &BuildingDialog::name);
    return found ? *found : kDialogs.front();
}

UIBuildingFacts Sample(const BuildingDialog& dialog)
{
    UIBuildingFacts facts{.resourceCurrent = 480,
                          .capacityCurrent = 2000,
                          .capacityNext = 2600,
                          .productionCurrent = 120,
                          .productionNext = 150,
                          .troop = {.currentCount = 17,
                                    .maxCount = 20,
                                    .maxCountNext = 24,
                                    .trainingCount = 3,
                                    .trainTimePerUnit = 60,
                                    .trainTimeRemainingCurrent = 40,
                                    .instantCostTotal = 4}};
    facts.building = {.type = BUILDING_TOC,
                      .name = "BUILDING/TREASURE",
                      .icon = "icon_chest",
                      .level = 3,
                      .description = "BUILDING/TREASURE_DESC",
                      .constructionTimeTotal = 5400,
                      .upgradeCost = 12'000,
                      .instantCost = 30};
    if (dialog.isUpgrade) facts.newItems = {ThingOf(GameItem, 1, "ChestGoldKey")};
    return facts;
}
} // namespace

std::vector<std::string> LinesOf(std::string_view name, const UIBuildingFacts& facts)
{
    const BuildingDialog& dialog = DialogOf(name);
    const UITroopInfo& troop = facts.troop;
    std::vector<std::string> lines;
    const auto add = [&](const char* caption, const std::string& value) {
        lines.push_back(Text(caption).Shown() + "  [F4C869]" + value + "[-]");
    };
    const auto more = [&](int now, int next, const char* unit = nullptr) {
        const auto say = [unit](int number) {
            return unit ? Text(unit, {std::to_string(number)}).Shown() : std::to_string(number);
        };
        return dialog.isUpgrade ? say(now) + " +" + say(next - now) : say(now);
    };
    const bool hasStock = dialog.facts == Facts::Production || dialog.facts == Facts::Storage;
    if (hasStock && !dialog.isUpgrade) add("BUILDING/IN_STOCK", std::to_string(facts.resourceCurrent));
    if (dialog.facts == Facts::Production)
        add("BUILDING/PRODUCTION", more(facts.productionCurrent, facts.productionNext, "BUILDING/PER_HOUR"));
    if (hasStock || dialog.facts == Facts::Room) add("BUILDING/CAPACITY", more(facts.capacityCurrent, facts.capacityNext));
    if (dialog.facts == Facts::Barrack) add("BUILDING/SOLDIERS", more(troop.maxCount, troop.maxCountNext));
    if (dialog.facts != Facts::Training) return lines;
    lines.push_back(Text("BUILDING/SOLDIERS").Shown() + fmt::format("  [{}]{}[ffffff]/{}", troop.IsFull() ? "ff0000" : "2cb3ff",
                                                                    troop.currentCount, troop.maxCount));
    add("BUILDING/IN_TRAINING", std::to_string(troop.trainingCount));
    return lines;
}

void GameDialogBuilding::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::iconBuilding, &Self::labelDescription, &Self::labelResource, &Self::labelProduction,
               &Self::labelCapacity, &Self::labelRequirement, &Self::labelConstructionTime, &Self::labelUpgradeCost,
               &Self::labelInstantCost, &Self::newItems>();
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonClose>("OKAY");
}

void GameDialogBuilding::Created()
{
    buttonClose->TakeBackKey();
    newItems->SetRoom({600, 150});
    newItems->centered = true;
}

void GameDialogBuilding::Fill(const UIBuildingFacts& facts)
{
    const BuildingDialog& dialog = DialogOf(opening.dialog);
    const UIBuildingInfo& building = facts.building;
    const std::string name = Text(building.name).Shown();
    labelTitle->SetText(dialog.isUpgrade ? Text("BUILDING/NAME_WITH_UPGRADE",
                                                {name, std::to_string(building.level), std::to_string(building.level + 1)})
                                         : Text::Plain(name));
    iconBuilding->SetName(building.icon);
    const bool isTraining = dialog.facts == Facts::Training;
    const auto show = [](const auto& part, bool isShown) { part->GetObject().SetActive(isShown); };
    show(labelDescription, !dialog.isUpgrade && !isTraining);
    labelDescription->SetText(Text(building.description));
    const std::vector<std::string> lines = LinesOf(dialog.name, facts);
    const std::array labels{labelResource, labelProduction, labelCapacity};
    for (std::size_t i = 0; i < labels.size(); ++i) {
        show(labels[i], i < lines.size());
        if (i < lines.size()) labels[i]->SetText(lines[i]);
    }

    // The dialog closes when the running upgrade or training is finished.
    const double left = isTraining               ? facts.troop.trainTimeRemainingTotal()
                        : building.IsUpgrading() ? building.constructionTimeRemaining
                                                 : 0;
    const bool mayBegin = dialog.isUpgrade && building.requirement.empty() && !building.IsUpgrading();
    if (left > 0)
        labelConstructionTime->Show(Deadline::After(left), {}, &Self::Leave);
    else {
        labelConstructionTime->Show({});
        show(labelConstructionTime, mayBegin);
        labelConstructionTime->SetText(KUtility::GetFriendlyTimeString(building.constructionTimeTotal, true));
    }
    show(labelRequirement, dialog.isUpgrade && !building.requirement.empty() && !building.IsUpgrading());
    labelRequirement->SetText(Text(building.requirement));
    show(labelUpgradeCost, mayBegin);
    labelUpgradeCost->Show(Price{GameGoldCurrency, building.upgradeCost});
    const int gems = isTraining ? facts.troop.instantCostTotal : building.instantCost;
    show(labelInstantCost, gems > 0 && (mayBegin || left > 0));
    labelInstantCost->Show(Price{GameGemCurrency, gems});
    show(newItems, dialog.isUpgrade && !facts.newItems.empty());
    newItems.Show(facts.newItems);
}

// ---- the armoury

void UIArmoryListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::stars, &Self::labelName, &Self::labelUnlockInfo>();
    type.Button<&Self::btnItem>(&Self::Select);
    type.Text<&Self::btnItem>("ARMORY/LOOK");
}

bool UIArmoryListItem::Show(const UIArmoryItemInfo& item)
{
    m_item = item.itemID;
    icon->Show({.thing = GameItem, .icon = item.icon});
    icon->SetAlpha(item.locked ? 0.4f : 1);
    stars->SetStars(item.rating);
    labelName->SetText(Text::Plain(item.name));
    labelUnlockInfo->SetText(item.locked                          ? Text::Plain(item.requirement)
                             : item.equipped                      ? Text("ARMORY/WORN")
                             : item.upgradeable && !item.levelMax ? Text("ARMORY/CAN_GROW")
                                                                  : Text());
    btnItem->GetObject().SetActive(!item.locked);
    return true;
}

void GameScreenArmory::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::viewerHost, &Self::gridItems>();
    type.Part<&Self::tabInfantry>(IsTab("infantry"));
    type.Part<&Self::tabArchers>(IsTab("archers"));
    type.Part<&Self::tabCavalry>(IsTab("cavalry"));
    type.Text<&Self::labelTitle>("ARMORY/TITLE");
    type.Text<&Self::tabInfantry>("ARMORY/INFANTRY");
    type.Text<&Self::tabArchers>("ARMORY/ARCHERS");
    type.Text<&Self::tabCavalry>("ARMORY/CAVALRY");
    type.Button<&Self::buttonBack>([] { GameUI::SwitchWhenIdle("Manor", ManorMgr::Instance()); });
    type.On(OnTabFilterChanged_, &Self::Filter);
    type.On(OnButtonSelectClicked_, &Self::Select);
}

void GameScreenArmory::Created()
{
    buttonBack->TakeBackKey();
    gridItems->SetRoom({1000, 760});
}

void GameScreenArmory::Filter(const std::string& name)
{
    m_filter = name == "archers" ? ARCHER : name == "cavalry" ? CAVALRY : INFANTRY;
    Changed();
}

void GameScreenArmory::Fill(ArmoryItems& armory)
{
    viewerHost->Show({.name = SoldierInfo::GetSoldierInfo(m_filter).troopModel});
    std::vector<UIArmoryItemInfo> shown;
    std::ranges::copy_if(armory.items, std::back_inserter(shown), [this](const auto& item) { return item.type == m_filter; });
    gridItems.Show(std::move(shown));
}

void GameScreenArmory::Select(const std::string& id)
{
    const auto* item = FindIn(GetProvider()->items, id, &UIArmoryItemInfo::itemID);
    if (item) Show(*item);
}

void GameDialogArmoryItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::icon, &Self::stars, &Self::labelStats, &Self::labelRequirement>();
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonClose>("OKAY");
}

void GameDialogArmoryItem::Fill(const UIArmoryItemInfo& item)
{
    labelTitle->SetText(Text::Plain(item.name));
    icon->Show({.thing = GameItem, .icon = item.icon});
    stars->SetStars(item.rating);
    std::string lines;
    for (const UIHeroStatEntry& stat : item.baseStats)
        lines += (lines.empty() ? "" : "\n") + Text(stat.name).Shown() + "  " + stat.value + stat.exValue;
    labelStats->SetText(lines);
    labelRequirement->SetText(Text::Plain(item.requirement));
}

// ---- all of them

namespace
{
template <std::size_t... places>
void AddDialogs(Dialogs& dialogs, std::index_sequence<places...>)
{
    ((dialogs.Add<GameDialogBuilding>(kDialogs[places].name, {.indoors = true}).sample =
          [] { ShowDialog(kDialogs[places].name, Sample(kDialogs[places])); }),
     ...);
}

std::vector<UIArmoryItemInfo> SampleItems()
{
    UIArmoryItemInfo boots{.itemID = "boots", .icon = "icon_defence", .name = "Iron boots", .equipped = true, .rating = 2};
    UIArmoryItemInfo lance{.itemID = "lance", .icon = "icon_attack", .name = "A long lance", .upgradeable = true, .rating = 1};
    UIArmoryItemInfo crest{
        .itemID = "crest", .icon = "icon_flag", .name = "A crest", .locked = true, .requirement = "The armoury's third level"};
    std::vector<UIArmoryItemInfo> items;
    for (const auto type : {INFANTRY, ARCHER, CAVALRY})
        for (UIArmoryItemInfo item : {boots, lance, crest}) {
            item.type = type;
            items.push_back(std::move(item));
        }
    return items;
}
} // namespace

void AddBuildingDialogs(Game& game)
{
    AddDialogs(game.dialogs, std::make_index_sequence<kDialogs.size()>());
    game.dialogs.Add<GameDialogArmoryItem>("ArmoryItem").sample = [] { Show(SampleItems().front()); };
    game.screens.Add<GameScreenArmory>("Armory", {.indoors = true, .place = "fortress"}).sample = [] {
        GameUI::SwitchWhenIdle("Armory", std::make_shared<ArmoryItems>(SampleItems()));
    };
}

} // namespace kelmor
