#include "collection/troops/GameDialogReRoll.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/items/ItemDef.h"
#include "collection/troops/TroopSnapshot.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/ProgressTables.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "net/Pending.h"
#include "player/PlayerMgr.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kEnabled{"EnableLevelAbilityRoll", true};
const Setting<std::string> kCatalyst{"Troop Catalyst Item", "TroopCatalyst"};
const Setting<int> kPrice{"TroopRollPrice", 20000};
Session<Pending> s_roll;

// A catalyst if the player has one, otherwise gold.
Price RollPrice()
{
    const Price catalyst{GameItem, 1, kCatalyst};
    return catalyst.IsHeld() ? catalyst : Price{GameGoldCurrency, kPrice};
}
} // namespace

bool EnableAbilityRoll() { return kEnabled; }

void GameDialogReRoll::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelContent, &Self::labelCost>();
    type.Text<&Self::labelTitle>("ABILITY/TROOP_BUFF_ROLL_TITLE");
    type.Button<&Self::btnRoll>(&Self::Roll, "TroopAbilityRoll");
    type.Text<&Self::btnRoll>("ABILITY/TROOP_BUFF_ROLL");
    type.Button<&Self::btnClose>(&Self::CloseDialog);
}

void GameDialogReRoll::Fill(const UIReRollInfo& info)
{
    labelContent->Show(info.content);
    const Price price = RollPrice();
    const ItemDef* item = ItemMgr::GetInfo(price.item);
    labelCost->Show(item ? item->icon : price.Icon(), price.amount, !price.IsHeld());
}

static Process AskToRoll(TroopSnapshot&, UIReRollInfo info)
{
    const auto turn = s_roll->Take(); // until the answer offers the choice
    if (turn && co_await Show(info) && Afford(RollPrice())) s_roll->Call<MSG_TROOP_ABILITY_ROLL_REQ>({.troopId = info.troopId});
}

void OpenAbilityRollDialog(std::string_view index)
{
    const TroopInfo* troop = TroopSnapshot::Troops().GetTroopInfo(index);
    if (!troop) return;
    if (!troop->levelAbilityRoll.empty()) {
        TroopSnapshot::Instance().PromptTroopAbilityChoose(std::string(index));
        return;
    }
    auto rolls = GetAbilityRolls(GetTroopOverrideData(troop->type).LevelAbility);
    std::erase_if(rolls, [troop](const ResAbilityRoll* roll) { return roll->abilityRoll == troop->levelAbility; });
    if (rolls.empty()) return LogError("Trying to roll ability but no roll option.");
    std::string text;
    for (const ResAbilityRoll* roll : rolls) text += GetAbilityStat1LocalWithNoFormat(roll->abilityRoll, troop->level) + "\n";
    AskToRoll(TroopSnapshot::Instance(),
              {.troopId = std::string(index), .content = Text("ABILITY/TROOP_BUFF_ROLL_MSG", {text}).Shown()});
}

} // namespace kelmor
