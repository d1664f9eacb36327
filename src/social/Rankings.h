#pragma once

#include "core/Nodes.h"
#include "engine/ui/UIRows.h"
#include "player/PlayerMgr.h"
#include "social/PowerRankMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/Tabs.h"
#include "ui/UICardOfList.h"
#include "ui/UIPortrait.h"
#include "ui/UIThingCell.h"

#include <optional>
#include <set>

// The common screen for all rankings. A table defines the columns of each board.
namespace kelmor
{

// A place in a ranking, with the numbers that it is based on.
struct RankingLine
{
    std::string playerId;
    int place = 0;
    std::vector<std::string> values;            // one for each column
    std::int64_t battleId = 0;                  // to be watched; 0: none
    Text act{};                                 // text of a button in the line, such as "Challenge"; empty: none
    bool hasMore = false;                       // a small button shows details of the numbers
    std::optional<proto::IdNameMapping> card{}; // the player's name, portrait and so on; empty: from the name cache
    bool hidesLevel = false;                    // set by the list, from its board
    std::optional<std::size_t> order{};         // the column that decides the place; empty: the last
    std::string Key() const { return playerId.empty() ? std::to_string(place) : playerId; }
};

// Each mode registers its board:
//     AddRankingBoard({.dialog = "RankingWar", .title = "WAR/RANKING", .columns = {"PVP/RATING"}, .tabs = kSeasons,
//                      .ask = &WarMgr::AskForSeason, .rows = &WarMgr::Season});
//     ShowRanking("RankingWar");
//     game.dialogs.Add<GameDialogRanking>("RankingWar", {.prefab = "Game/dialog_ranking", .ofScreen = true});
// One with `.place = ContextNodeType::WorldBossRanking` has the whole screen; several may share a place:
//     game.screens.Add<GameScreenRanking>("WorldBossRanking", {.prefab = "Game/screen_ranking", .place = "field"});
//     game.nodes.Add(ContextNodeType::WorldBossRanking, {});
struct RankingBoard
{
    std::string dialog{};
    Text title{};
    std::vector<Text> columns{};                         // from the left, at most four
    std::vector<Text> tabs{};                            // at most six; none: there is one list
    Outcome<Answer> (*ask)(int tab) = nullptr;           // when a tab is opened for the first time
    std::vector<RankingLine> (*rows)(int tab) = nullptr; // from the data that is already loaded
    // The player's own line, which is shown below the list if it isn't visible in it. Needed if the list may end before the
    // player's place. Without an id there is no line.
    RankingLine (*own)(int tab) = nullptr;
    int (*firstTab)() = nullptr;                        // such as the player's league
    void (*rewards)(int tab) = nullptr;                 // called by the button for rewards
    void (*act)(const std::string& playerId) = nullptr; // called by the button in a line
    void (*more)(const std::string& playerId) = nullptr;
    Event<>* onUpdate = &PowerRankMgr::HandleRankUpdate;
    bool tabsAreOrders = false; // of one list: what is new begins with the first
    bool hidesLevels = false;   // portraits without the player's level
    // The player's own standing, beside the title. Only shown by boards that have the whole screen.
    std::string (*badge)() = nullptr; // an icon, such as the league's
    Text (*standing)() = nullptr;
    ContextNodeType place = ContextNodeType::None;
};
void AddRankingBoard(RankingBoard board); // in the place of one with this name
bool ShowRanking(std::string_view board); // false: it can't be opened from here
struct ShownBoard final : PassbyRecord, RankingBoard
{};
std::shared_ptr<ShownBoard> FindRankingBoard(std::string_view dialog);

// Stores the players of a ranking in the name cache, so that they needn't be requested.
template <class Entry>
void KnowThoseOn(const std::vector<Entry>& board)
{
    for (const Entry& entry : board) {
        proto::IdNameMapping card{.userId = entry.userId,
                                  .userName = entry.name,
                                  .level = entry.level,
                                  .allianceName = entry.allianceName,
                                  .portrait = entry.icon,
                                  .portraitFrame = entry.frameIcon};
        PlayerMgr::Instance().UpdateIdNameCache(card);
    }
}

class UIPvpRankListItem : public UIButton
{
    COMPONENT(UIPvpRankListItem)
    Ref<UIPortrait> portrait;
    Ref<UILabel> rankValue, rankValueEx, playerName, allianceName;

protected:
    void ShowPlayer(const RankingLine& line);
    void Tapped() override; // what can be done with the player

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
    Ref<UIButton> replayBtn, btnAct, btnDetail;
    bool Show(const RankingLine& line);

private:
    void Replay();
    void Act();
    void Tell();
    std::string m_playerId;
    std::int64_t m_battleId = 0;
};

// A ranking with tabs, column titles, the list, and the player's own line below. Requests the data each time it is opened.
class UIRankingList : public ProviderView<ShownBoard>, public IFitsHeight
{
    COMPONENT(UIRankingList)
    Ref<UIToggle> tab0, tab1, tab2, tab3, tab4, tab5;
    Ref<UILabel> columnRank, columnName, column1, column2, column3, column4, labelEmpty, updatingRoot;
    Ref<UIWidget> room; // the visible area of the list
    Rows<UIPowerRankingListItem> rankListRoot;
    Ref<UIPowerRankingListItem> own;
    Ref<UIWidget> leader; // the first player, if the layout has room for this
    Ref<UIPortrait> best;
    Ref<UILabel> bestName, bestAlliance, bestValue;
    float height = 912;
    int Tab() const { return m_tab; }
    float HeightNow() const override { return height; }
    float HeightWanted() const override;
    void FitHeight(float room) override;

protected:
    void Attach(ShownBoard& board) override;
    void Fill(ShownBoard& board) override;
    void Mask(bool isWaiting) override;
    void LateUpdate() override;

private:
    std::array<Ref<UIToggle>, 6> Tabs() const { return {tab0, tab1, tab2, tab3, tab4, tab5}; }
    std::array<Ref<UILabel>, 4> Columns() const { return {column1, column2, column3, column4}; }
    void ShowTab(const std::string& filter);
    void ShowBest();
    void ShowOwn(const ShownBoard& board, const std::vector<RankingLine>& lines);
    void Place();
    void Renewed();
    void NamesCame();
    void AskOnce();
    void Act(const std::string& playerId);
    void Tell(const std::string& playerId);
    std::set<int> m_asked; // tabs
    int m_tab = 0;
    int m_ownRow = -1; // in the list
    bool m_isWaiting = false, m_isFilled = false;
};

// A board that is a place.
class GameScreenRanking : public Component, public IGameScreen
{
    COMPONENT(GameScreenRanking)
    Ref<UILabel> labelTitle, standing;
    Ref<UISprite> badge;
    Ref<UIRankingList> list;
    Ref<UIButton> btnClose, btnReward;
    void SetPassbyObject(const Passby& board) override;

private:
    void ShowStanding();
    void ShowRewards();
    void HandlePowerRankReplay(const std::int64_t& battleId);
};

// The best teams.
class GameDialogPowerRanking : public GameScreenRanking
{
    PLAIN_COMPONENT(GameDialogPowerRanking)
    void SetPassbyObject(const Passby&) override { GameScreenRanking::SetPassbyObject(FindRankingBoard("PowerRank")); }
};

// All other rankings. The dialog's name selects the board.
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

// A member's results in the alliance's wars.
struct UIAllianceWarRecords
{
    std::vector<proto::AllianceWarRecord> records;
};
class UIAllianceWarRecordItem : public Component
{
    COMPONENT(UIAllianceWarRecordItem)
    Ref<UILabel> allianceName, scoreValue;
    bool Show(const proto::AllianceWarRecord& war);
};
class GameDialogAllianceWarDetailInfo : public Dialog<UIAllianceWarRecords>
{
    COMPONENT(GameDialogAllianceWarDetailInfo)
    Ref<UILabel> labelTitle;
    Rows<UIAllianceWarRecordItem> wars;
    Ref<UIButton> btnClose;

protected:
    void Created() override { wars->SetRoom({640, 560}); }
    void Fill(const UIAllianceWarRecords& info) override { wars.Show(info.records); }

private:
    void Leave() { Reply(true); }
};

// The weekly rewards of the power ranking.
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
