#pragma once

#include "battle/team/HeroItems.h"
#include "modes/crusade/CrusaderMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIThingCell.h"

// The crusade as a list of rounds instead of a map.
namespace kelmor
{

enum class UITocRoundItemStatus
{
    Locked,
    UnLocked,
    Finished
};
struct UITocRoundItemInfo
{
    int round = 0;
    std::string name;
    int level = 0; // of the opponent
    UITocRoundItemStatus status{};
    std::vector<UIBattlePlayerHeroInfo> heros;
    std::string Key() const { return std::to_string(round); }
};
std::vector<UITocRoundItemInfo> GetRoundItems(); // all rounds of the current run

class UITocRoundItemPanel : public Component
{
    COMPONENT(UITocRoundItemPanel)
    Ref<UILabel> roundValue, nameValue;
    Rows<UIBattlePlayerHeroItem> team;
    Ref<UIButton> btnBattle;
    bool Show(const UITocRoundItemInfo& round);

protected:
    void Created() override;

private:
    void Fight();
};

class GameScreenBattleToc : public ProviderScreen<CrusaderMgr>
{
    COMPONENT(GameScreenBattleToc)
    static constexpr std::size_t MIN_ITEM_NUM = 3; // number of rounds shown even near the end
    Ref<UILabel> chapterName, roundInfo;
    Ref<UIGameResourcePanel> resPanel;
    Rows<UITocRoundItemPanel> roundGrid;
    Ref<UIButton> btnBack;

protected:
    void Created() override;
    void Attach(CrusaderMgr& crusade) override;
    void Fill(CrusaderMgr& crusade) override;
};

// The rewards of a run.
struct UIChestRewardInfo
{
    int gold = 0, tocPoint = 0;
    std::vector<Thing> items;
};
class GameDialogRewardReceived : public Dialog<UIChestRewardInfo>
{
    COMPONENT(GameDialogRewardReceived)
    Ref<UILabel> labelTitle;
    Ref<UIAmount> goldValue, pointValue;
    Rows<UIThingCell> rewardGrid;
    Ref<UIButton> btnOkay;

protected:
    void Created() override;
    void Fill(const UIChestRewardInfo& info) override;

private:
    void Okay() { Reply(true); }
};

} // namespace kelmor
