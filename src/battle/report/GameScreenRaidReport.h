#pragma once

#include "battle/report/CombatReportScreen.h"
#include "battle/report/RaidReport.h"
#include "ui/stage/UI3DHeroGroup.h"

namespace kelmor
{

// A reward that the player can choose. Two of them may be the same thing in different amounts.
struct RaidLoot
{
    Thing thing;
    int place = 0; // in the report's loot
    std::string Key() const { return std::to_string(place); }
};
class UIRaidLootItem : public UIThingCell
{
    PLAIN_COMPONENT(UIRaidLootItem)
    bool Show(const RaidLoot& loot) { return UIThingCell::Show(loot.thing); }
    void SetChosen(bool isChosen);

private:
    Ref<UISprite> m_check; // made when first chosen
};

// The report after a raid boss: the damage so far, and the loot of which the player chooses one item.
class GameScreenRaidReport : public CombatReportScreen
{
    COMPONENT(GameScreenRaidReport)
    Ref<UIProgress> progressbar;
    Ref<UIWidget> lootRoot;
    Ref<UILabel> progressValue, addProgressValue, damageValue, lootLabel, lblRefundFood;
    Rows<UIBroughtItem> rewards;
    Rows<UIRaidLootItem> loot;
    Ref<UI3DHeroGroup> team; // the heroes, shown if there is no loot

protected:
    void Fill(CombatMgr& battle) override;
    Process Confirm() override;
    bool MustChoose() const override { return m_report.HasToChoose() && !m_report.Selected(); }
    void BeforeReplay() override;

private:
    void OnItemClicked(const Thing& thing);
    void ShowChoice();
    void ShowTeam(const proto::MsgCombatEndRsp& result);
    RaidReport m_report;
};

} // namespace kelmor
