#pragma once

#include "battle/flow/Replays.h"
#include "engine/ui/UIRows.h"
#include "net/Send.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/UIPortrait.h"

// The history of fights against other players, as attacker and as defender. All modes use the same list; each provides its
// fights and their actions (UIReplayInfo):
//     game.screens.Add<GameScreenHistory>("PvpHistory", {.indoors = true, .place = "fortress"});
//     game.nodes.Add(ContextNodeType::PvpHistory, {.passby = &BattleHistoryMgr::Instance});
namespace kelmor
{

class IPvpHistoryInfoProvider
{
public:
    using Fights = std::vector<std::shared_ptr<const UIReplayInfo>>; // the latest first
    virtual ~IPvpHistoryInfoProvider() = default;
    virtual Outcome<Answer> RequestUpdateHistory() = 0;
    virtual const Fights& GetAttackHistoryList() const = 0;
    virtual const Fights& GetDefendHistoryList() const = 0;
    virtual int rank() const = 0; // 0: none
    virtual int rating() const = 0;
    virtual bool HasUnseenDefences() const { return false; }
    virtual void SeeDefences() {}
    Event<> onHistoryUpdateComplete;
};

class UIPvpHistroyItem : public UIButton
{
    COMPONENT(UIPvpHistroyItem)
    Ref<UIPortrait> icon;
    Ref<UILabel> labelName, labelPower, passTimeValue, labelResult, ratingValue, labelBattleId;
    Ref<UIButton> btnReplay, btnShare, btnStats, btnReport, btnRevenge, btnDetail;
    bool Show(const std::shared_ptr<const UIReplayInfo>& fight);

private:
    void Tapped() override; // shows the opponent, or the details of a raid
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }
    void Do(std::function<void()> UIReplayInfo::* deed);
    void Replay() { Do(&UIReplayInfo::replayCallback); }
    void Share() { Do(&UIReplayInfo::shareCallback); }
    void Stats() { Do(&UIReplayInfo::statsCallback); }
    void Report() { Do(&UIReplayInfo::cheatReportCallback); }
    void Revenge() { Do(&UIReplayInfo::revengeCallback); }
    void Detail();
    std::shared_ptr<const UIReplayInfo> m_info;
};

class GameScreenHistory : public ProviderScreen<IPvpHistoryInfoProvider>
{
    COMPONENT(GameScreenHistory)
    Ref<UIToggle> tabAttack, tabDefend;
    Ref<UILabel> labelTitle, playerName, playerLevel, rankValue, ratingValue, labelEmpty, updatingRoot;
    Ref<UIWidget> noticeDefend; // some haven't been seen yet
    Rows<UIPvpHistroyItem> historyRoot;
    Ref<UIButton> btnReturn;

protected:
    void Created() override;
    void Disabled() override;
    void Attach(IPvpHistoryInfoProvider& fights) override;
    void Fill(IPvpHistoryInfoProvider& fights) override;
    void Mask(bool isWaiting) override;

private:
    void ShowTab(const std::string& filter);
    void OnButtonCloseClick();
    bool m_areDefences = false, m_isWaiting = false;
    bool m_returns = false; // the player comes back, for example from a replay: the tab stays
};

std::shared_ptr<const UIReplayInfo> SampleFight(int ratingChange, bool isDefender); // for the gallery

// The fights of one raid, and what came of it.
struct UIRaidFights
{
    Text title, facts;
    IPvpHistoryInfoProvider::Fights fights;
};
UIRaidFights RaidFightsOf(const UIReplayInfo& raid);
class GameDialogRaidFights : public Dialog<UIRaidFights>
{
    COMPONENT(GameDialogRaidFights)
    Ref<UILabel> labelTitle, labelFacts;
    Rows<UIPvpHistroyItem> fights;
    Ref<UIButton> buttonClose;

protected:
    void Created() override;
    void Fill(const UIRaidFights& info) override;

private:
    void Leave() { Reply(true); }
};

} // namespace kelmor
