#pragma once

#include "modes/siege/SiegeMap.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"
#include "ui/stage/UI3DIcon.h"

namespace kelmor
{

struct Battle;

// A model of a siege building as a picture.
class UI3DIconFortress : public UISceneView
{
    PLAIN_COMPONENT(UI3DIconFortress)
    void SetModel(bool isFortress, const UISiegeFortressBaseInfo& place, float progressRate = 1);

protected:
    std::optional<float> Quality() const override { return UI3DIcon::Quality(); }
};
void ShowFallenFortress(const Battle& battle, const proto::MsgCombatEndRsp& end, Object& frame); // on the report

// The effect and the costs of an upgrade. Each number has its current value and its increase.
struct UISiegeFortressUpgradeInfo
{
    struct Growth
    {
        int now = 0, more = 0;
    };
    Text title, confirmText;
    int slot = 0; // 0: the citadel
    int level = 1;
    Growth guardianHeroes, guardianTowers, storageCapacity, generationRate; // the last one per hour
    std::vector<Thing> costs;
    bool canPay = true;
};
class UISiegeUpgradePanel : public Dialog<UISiegeFortressUpgradeInfo>
{
    COMPONENT(UISiegeUpgradePanel)
    Ref<UILabel> upgradeTitle, upgradeGuardianHeroes, upgradeGuardianTowers, upgradeStorageCapacity, upgradeGenerationRate;
    Ref<UI3DIconFortress> ui3DIcon;
    Rows<UIThingCell> costs;
    Ref<UIButton> btnUpgradeInfoClose, btnUpgradeConfirm;

protected:
    void Created() override;
    void Fill(const UISiegeFortressUpgradeInfo& info) override;

private:
    void Confirm() { Reply(true); }
    void Leave() { Reply(false); }
};

} // namespace kelmor
