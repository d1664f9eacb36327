#include "modes/siege/SiegeUpgrade.h"

#include "engine/Localisation.h"
#include "engine/TextFormat.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

void UI3DIconFortress::SetModel(bool isFortress, const UISiegeFortressBaseInfo& place, float progressRate)
{
    constexpr float kFortress = 9, kCitadel = 15;
    Object* building = isFortress ? Put("maps/SiegeFortress", kFortress) : Put("maps/SiegeCitadel", kCitadel);
    if (!building) return;
    auto* node = building->Get<SiegeTowerNode>();
    node->Show(place, false);
    node->SetProgress(progressRate);
}

// Shows the fortress that has just been destroyed. The citadel has a report of its own.
void ShowFallenFortress(const Battle&, const MsgCombatEndRsp& end, Object& frame)
{
    if (end.siegeBuilding == SIEGE_BUILDING_CITADEL) return;
    frame.Add<UI3DIconFortress>().SetModel(true, {.locked = false, .defeated = true}, 0);
}

void UISiegeUpgradePanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::upgradeTitle, &Self::ui3DIcon, &Self::upgradeGuardianHeroes, &Self::upgradeGuardianTowers,
               &Self::upgradeStorageCapacity, &Self::upgradeGenerationRate, &Self::costs>();
    type.Button<&Self::btnUpgradeConfirm>(&Self::Confirm, "SiegeUpgradeConfirm");
    type.Button<&Self::btnUpgradeInfoClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void UISiegeUpgradePanel::Created()
{
    costs->SetRoom({620, 190});
    costs->centered = true;
}

void UISiegeUpgradePanel::Fill(const UISiegeFortressUpgradeInfo& info)
{
    float y = 220; // of the next line
    const auto tell = [&y](UILabel& label, const char* caption, const UISiegeFortressUpgradeInfo::Growth& growth) {
        std::string value = UIUtility::NumFormat(growth.now);
        if (growth.more > 0) value += " [7CC56B]+" + UIUtility::NumFormat(growth.more) + "[-]";
        const bool isShown = growth.now + growth.more > 0;
        label.GetObject().SetActive(isShown);
        label.SetText(Format(Localisation::Get(caption), value));
        label.GetObject().SetLocalPosition({label.GetObject().LocalPosition().x, y, 0});
        if (isShown) y -= 60;
    };
    upgradeTitle->SetText(info.title);
    ui3DIcon->SetModel(info.slot > 0, {.locked = false, .level = info.level});
    tell(*upgradeGuardianHeroes, "SIEGE/HOLDS_HEROES", info.guardianHeroes);
    tell(*upgradeGuardianTowers, "SIEGE/HOLDS_TOWERS", info.guardianTowers);
    tell(*upgradeStorageCapacity, "SIEGE/HOLDS_OBSIDIAN", info.storageCapacity);
    tell(*upgradeGenerationRate, "SIEGE/DIGS", info.generationRate);
    costs.Show(info.costs);
    btnUpgradeConfirm->SetText(info.confirmText);
    btnUpgradeConfirm->PaintDisabled(!info.canPay);
}

} // namespace kelmor
