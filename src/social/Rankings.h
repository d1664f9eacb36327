#pragma once

#include "engine/ui/UIRows.h"
#include "social/PowerRankMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/Tabs.h"
#include "ui/UIPortrait.h"
#include "ui/UIThingCell.h"

// One look for all rankings: which columns a board has is a row of a table.
namespace kelmor
{

struct RankingBoard final : PassbyRecord
{
    std::string dialog;
    proto::PlayerRankType type{};
    Text title;
    std::vector<Text> columns; // from the left, at most four
    std::vector<Text> tabs;    // none: there is one list
    PowerRankMgr::List (*rows)(int tab) = nullptr;
    std::vector<std::string> (*values)(const UIPowerListItemBaseInfo& row) = nullptr; // one for each column
};
std::shared_ptr<RankingBoard> FindRankingBoard(std::string_view dialog);

// Somebody's place, and the numbers that brought him there. The arena's rows are such ones with its own numbers.
struct RankingLine
{
    const RankingBoard* board = nullptr;
    UIPowerListItemBaseInfo row;
    const std::string& Key() const { return row.playerId; }
};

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
    Ref<UIButton> replayBtn;
    bool Show(const RankingLine& line);

private:
    void Replay();
    std::int64_t m_battleId = 0;
};

// A board with its tabs. It asks for the ranking whenever it is opened.
class UIRankingList : public ProviderView<RankingBoard>
{
    COMPONENT(UIRankingList)
    Ref<UIToggle> tab0, tab1, tab2, tab3;
    Ref<UILabel> column1, column2, column3, column4, labelEmpty, updatingRoot;
    Rows<UIPowerRankingListItem> rankListRoot;
    float height = 700; // of the list

protected:
    void Created() override;
    void Attach(RankingBoard& board) override;
    void Fill(RankingBoard& board) override;
    void Mask(bool isWaiting) override;

private:
    void ShowTab(const std::string& filter);
    void Renewed();
    void NamesCame();
    bool IsSorted() const; // its tabs are orders of one list: what is new begins with the first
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
