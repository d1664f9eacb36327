#pragma once

#include "engine/ui/UIRows.h"
#include "social/PowerRankMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/Tabs.h"
#include "ui/UIPortrait.h"
#include "ui/UIThingCell.h"

#include <set>

// One look for all rankings: which columns a board has is a row of a table.
namespace kelmor
{

// Somebody's place, and the numbers that brought him there.
struct RankingLine
{
    std::string playerId;
    int place = 0;
    std::vector<std::string> values; // one for each column
    std::int64_t battleId = 0;       // to be watched; 0: none
    Text act{};                      // on a button of his own, beside one column: "Challenge"; empty: none
    const std::string& Key() const { return playerId; }
};

// A mode brings its own:
//     AddRankingBoard({.dialog = "PvpRanking", .title = "PVP/RANKING", .columns = {"PVP/RATING"}, .tabs = kLeagues,
//                      .ask = &PvpMgr::AskForLeague, .rows = &PvpMgr::League});
struct RankingBoard
{
    std::string dialog{};
    Text title{};
    std::vector<Text> columns{};                         // from the left, at most four
    std::vector<Text> tabs{};                            // none: there is one list
    Outcome<Answer> (*ask)(int tab) = nullptr;           // when a tab is opened for the first time
    std::vector<RankingLine> (*rows)(int tab) = nullptr; // as it is known now
    void (*act)(const std::string& playerId) = nullptr;  // his button has been tapped
    Event<>* onUpdate = &PowerRankMgr::HandleRankUpdate;
    bool tabsAreOrders = false; // of one list: what is new begins with the first
};
void AddRankingBoard(RankingBoard board); // in the place of one with this name
struct ShownBoard final : PassbyRecord, RankingBoard
{};
std::shared_ptr<ShownBoard> FindRankingBoard(std::string_view dialog);

class UIPvpRankListItem : public UIButton
{
    COMPONENT(UIPvpRankListItem)
    Ref<UIPortrait> portrait;
    Ref<UILabel> rankValue, rankValueEx, playerName, allianceName;

protected:
    void ShowPlayer(const std::string& userId, int rank);
    void Tapped() override; // leads to the player's heroes

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }
    std::string m_userId;
    bool m_isOwn = false;
};

class UIPowerRankingListItem : public UIPvpRankListItem
{
    COMPONENT(UIPowerRankingListItem)
    Ref<UILabel> value1, value2, value3, value4; // from the left; a board with fewer uses the last ones
    Ref<UIButton> replayBtn, btnAct;
    bool Show(const RankingLine& line);

private:
    void Replay();
    void Act();
    std::string m_playerId;
    std::int64_t m_battleId = 0;
};

// A board with its tabs. It asks for the ranking whenever it is opened.
class UIRankingList : public ProviderView<ShownBoard>
{
    COMPONENT(UIRankingList)
    Ref<UIToggle> tab0, tab1, tab2, tab3;
    Ref<UILabel> column1, column2, column3, column4, labelEmpty, updatingRoot;
    Rows<UIPowerRankingListItem> rankListRoot;
    Ref<UIWidget> leader; // who is first, where a layout has room for him
    Ref<UIPortrait> best;
    Ref<UILabel> bestName, bestAlliance, bestValue;
    float height = 700; // of the list

protected:
    void Created() override;
    void Attach(ShownBoard& board) override;
    void Fill(ShownBoard& board) override;
    void Mask(bool isWaiting) override;

private:
    void ShowTab(const std::string& filter);
    void ShowBest();
    void Renewed();
    void NamesCame();
    void AskOnce();
    void Act(const std::string& playerId);
    std::set<int> m_asked; // tabs
    int m_tab = 0;
    bool m_isWaiting = false;
};

// The best teams.
class GameDialogPowerRanking : public Component, public IGameScreen
{
    COMPONENT(GameDialogPowerRanking)
    Ref<UILabel> ratingValue; // the title
    Ref<UIRankingList> list;
    Ref<UIButton> btnClose, btnReward;
    void SetPassbyObject(const Passby&) override { list->SetProvider(FindRankingBoard("PowerRank")); }

private:
    void ShowRewards();
};

// All others: the name that the dialog is opened by says which.
class GameDialogRanking : public Component, public IGameDialog
{
    COMPONENT(GameDialogRanking)
    Ref<UILabel> labelTitle;
    Ref<UIRankingList> list;
    Ref<UIButton> close;
    void OnOpen(const Passby&) override;

private:
    void Leave() { Close(); }
    void HandlePowerRankReplay(const std::int64_t& battleId);
};

// What the best of the week receives.
struct UIPowerRankRewards
{
    std::vector<proto::PlayerPowerRankRewardData> rewards;
};
class GameDialogRankPowerReward : public Dialog<UIPowerRankRewards>
{
    COMPONENT(GameDialogRankPowerReward)
    Ref<UILabel> labelTitle, content, labelReward;
    Rows<UIThingCell> items;
    Ref<UIButton> buttonClose;

protected:
    void Created() override;
    void Fill(const UIPowerRankRewards& info) override;

private:
    void Leave() { Reply(true); }
};

} // namespace kelmor
