#include "social/Rankings.h"

#include "battle/flow/CombatMgr.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "engine/draw/Canvas.h"
#include "player/PlayerMgr.h"
#include "social/PeekMgr.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kMaxPowerTopRank{"MaxPowerTopRank", 3};
const Message<std::int64_t> HandlePowerRankReplay_{"HandlePowerRankReplay"};

using Row = UIPowerListItemBaseInfo;
std::string Number(int value) { return UIUtility::NumFormat(value); }
std::vector<std::string> TierAndTime(const Row& row)
{
    return {std::to_string(row.tier), KUtility::GetFriendlyTimeString(row.battleTime)};
}

std::vector<std::shared_ptr<RankingBoard>> MakeBoards()
{
    std::vector<std::shared_ptr<RankingBoard>> boards;
    const auto add = [&](std::string dialog, PlayerRankType type, Text title, std::vector<Text> columns) -> RankingBoard& {
        boards.push_back(std::make_shared<RankingBoard>());
        RankingBoard& board = *boards.back();
        board.dialog = std::move(dialog);
        board.type = type;
        board.title = std::move(title);
        board.columns = std::move(columns);
        return board;
    };
    RankingBoard& power = add("PowerRank", PRT_POWER, "POWER_RANKING", {"HERO/POWER"});
    power.rows = [](int) { return PowerRankMgr::GetRankList(RankList::Power); };
    power.values = [](const Row& row) { return std::vector{Number(row.power)}; };

    RankingBoard& dungeons = add("PvpRankingRol", PRT_ROL, "ROL/RANKING", {"RANKING/TIER", "ROL/RANKINGS_TIME"});
    dungeons.tabs = {"ROL/GOBLINS", "ROL/DEFENDLORD", "ROL/TELEPORT", "ROL/ARMORED"};
    dungeons.rows = [](int tab) {
        return PowerRankMgr::GetRankList(static_cast<RankList>(static_cast<int>(RankList::Goblins) + tab));
    };
    dungeons.values = &TierAndTime;

    RankingBoard& crusaders = add("RankingToc", PRT_TOC, "TOC/RANKING", {"RANKING/TIER", "RANKING/TIMES"});
    crusaders.rows = [](int) { return PowerRankMgr::GetRankList(RankList::Toc); };
    crusaders.values = [](const Row& row) { return std::vector{std::to_string(row.tier), std::to_string(row.tierTimes)}; };

    RankingBoard& challenge = add("RankingSc", PRT_SC, "SC/RANKING", {"RANKING/TIER", "ROL/RANKINGS_TIME"});
    challenge.rows = [](int) { return PowerRankMgr::GetRankList(RankList::Sc); };
    challenge.values = &TierAndTime;

    RankingBoard& war = add("AllianceWarRanking", PRT_AW, "WAR/RANK_TITLE",
                            {"GAMETHING/WARTOKEN", "WAR/TIMES", "WAR/DEFENSE_SCORE", "WAR/TOTAL_SCORE"});
    war.tabs = {"WAR/TOTAL_SCORE", "WAR/DEFENSE_SCORE", "WAR/TIMES"};
    war.rows = [](int tab) { return PowerRankMgr::GetAllianceWarRankList(static_cast<AllianceWarSort>(tab)); };
    war.values = [](const Row& row) {
        return std::vector{Number(row.warTokenCount), std::to_string(row.warTimes) + " / " + std::to_string(row.warCount),
                           Number(row.warDefenseScore), Number(row.warTotalScore)};
    };
    return boards;
}
} // namespace

std::shared_ptr<RankingBoard> FindRankingBoard(std::string_view dialog)
{
    static const auto boards = MakeBoards();
    const auto board = std::ranges::find(boards, dialog, [](const auto& one) { return one->dialog; });
    return board == boards.end() ? nullptr : *board;
}

// ---- a player's row

void UIPvpRankListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::rankValue, &Self::rankValueEx, &Self::playerName, &Self::allianceName>();
}

void UIPvpRankListItem::ShowPlayer(const std::string& userId, int rank)
{
    m_userId = userId;
    const Player* me = PlayerMgr::GetLocalPlayer();
    m_isOwn = me && me->UserId() == userId;
    PlayerMgr& players = PlayerMgr::Instance();
    portrait->Show(players.GetPortraitById(userId), players.GetPortraitFrameById(userId), players.GetLevelById(userId));
    playerName->SetText(Text::Plain(players.GetNameById(userId)));
    allianceName->SetText(Text::Plain(players.GetAllianceNameById(userId)));
    const bool isTop = rank <= kMaxPowerTopRank;
    rankValueEx->GetObject().SetActive(isTop);
    rankValue->GetObject().SetActive(!isTop);
    rankValueEx->SetText(std::to_string(rank));
    rankValue->SetText(UIUtility::NumFormat(rank));
    Changed();
}

void UIPvpRankListItem::Tapped()
{
    if (m_isOwn || m_userId.empty()) return;
    PlayerMgr& players = PlayerMgr::Instance();
    PeekMgr::Peek(m_userId, players.GetNameById(m_userId),
                  Text("LEVEL_WITH_COLON").Shown() + " " + std::to_string(players.GetLevelById(m_userId)));
}

void UIPvpRankListItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isOwn) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
    if (rankValueEx->GetObject().IsActiveSelf()) {
        const Rect medal = Rect::Around({area.x + 70, area.Center().y}, Vec2(84));
        canvas.Shadow(Shape::Oval(medal.Moved({0, 3})), kBlack.WithAlpha(0.5f), 5);
        canvas.Fill(Shape::Oval(medal), Paint::Down({theme::kGold, theme::kGoldDeep}));
        canvas.Outline(Shape::Oval(medal.Grown(-5)), theme::kText.WithAlpha(0.7f), 3);
    }
}

void UIPowerRankingListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::value1, &Self::value2, &Self::value3, &Self::value4>();
    type.Button<&Self::replayBtn>(&Self::Replay);
}

bool UIPowerRankingListItem::Show(const RankingLine& line)
{
    ShowPlayer(line.row.playerId, line.row.index);
    m_battleId = line.row.battleId;
    const std::vector<std::string> values = line.board->values(line.row);
    const std::array labels{value1, value2, value3, value4};
    const std::size_t first = labels.size() - values.size();
    for (std::size_t i = 0; i < labels.size(); ++i) labels[i]->SetText(i < first ? std::string() : values[i - first]);
    replayBtn->GetObject().SetActive(m_battleId > 0);
    return true;
}

void UIPowerRankingListItem::Replay() { SendUp(HandlePowerRankReplay_, m_battleId); }

// ---- a board

void UIRankingList::Describe(Type<Self>& type)
{
    type.Parts<&Self::column1, &Self::column2, &Self::column3, &Self::column4, &Self::rankListRoot, &Self::labelEmpty,
               &Self::updatingRoot>();
    type.Fields<&Self::height>();
    type.Text<&Self::labelEmpty>("RANKING/EMPTY");
    type.Text<&Self::updatingRoot>("PLAYER/UPDATING");
    type.Part<&Self::tab0>(IsTab("0"));
    type.Part<&Self::tab1>(IsTab("1"));
    type.Part<&Self::tab2>(IsTab("2"));
    type.Part<&Self::tab3>(IsTab("3"));
    type.On(OnTabFilterChanged_, &Self::ShowTab);
}

void UIRankingList::Created()
{
    rankListRoot->SetRoom({1300, height});
    rankListRoot->perLine = 1;
}

void UIRankingList::Attach(RankingBoard& board)
{
    Follow(PowerRankMgr::HandleRankUpdate, &Self::Renewed);
    Follow(PlayerMgr::onNameCacheUpdated, &Self::NamesCame);
    Await(PowerRankMgr::SendPowerRankingReq(board.type));
}

void UIRankingList::Mask(bool isWaiting)
{
    m_isWaiting = isWaiting;
    updatingRoot->GetObject().SetActive(isWaiting);
    rankListRoot->GetObject().SetActive(!isWaiting);
}

void UIRankingList::Fill(RankingBoard& board)
{
    const std::array tabs{tab0, tab1, tab2, tab3};
    for (std::size_t i = 0; i < tabs.size(); ++i) {
        tabs[i]->GetObject().SetActive(i < board.tabs.size());
        if (i < board.tabs.size()) tabs[i]->SetText(board.tabs[i]);
    }
    const std::array columns{column1, column2, column3, column4};
    const std::size_t first = columns.size() - board.columns.size();
    for (std::size_t i = 0; i < columns.size(); ++i) columns[i]->SetText(i < first ? Text() : board.columns[i - first]);

    std::vector<RankingLine> lines;
    for (UIPowerListItemBaseInfo& row : board.rows(m_tab)) lines.push_back({&board, std::move(row)});
    labelEmpty->GetObject().SetActive(lines.empty() && !m_isWaiting);
    rankListRoot.Show(std::move(lines));
}

void UIRankingList::ShowTab(const std::string& filter)
{
    m_tab = Parse<int>(filter).value_or(0);
    Changed();
}

bool UIRankingList::IsSorted() const { return GetProvider() && GetProvider()->type == PRT_AW; }

void UIRankingList::Renewed()
{
    if (IsSorted()) GetObject().GetOrAdd<TabManager>().SwitchToTab(0);
    Changed();
}

void UIRankingList::NamesCame()
{
    if (IsSorted())
        Renewed();
    else
        rankListRoot->ShowAgain();
}

// ---- where the boards are shown

void GameDialogPowerRanking::Describe(Type<Self>& type)
{
    type.Parts<&Self::ratingValue, &Self::list>();
    type.Text<&Self::ratingValue>("POWER_RANKING");
    type.Button<&Self::btnClose>(&Self::Back, "PowerRankClose");
    type.Button<&Self::btnReward>(&Self::ShowRewards, "PowerRankReward");
    type.Text<&Self::btnReward>("WEEKLY_REWARDS");
}

void GameDialogPowerRanking::ShowRewards() { ShowDialog("PowerRankRreward", UIPowerRankRewards{PowerRankMgr::Rewards()}); }

void GameDialogRanking::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::list>();
    type.Button<&Self::close>(&Self::Leave);
    type.On(HandlePowerRankReplay_, &Self::HandlePowerRankReplay);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogRanking::OnOpen(const Passby&)
{
    const auto board = FindRankingBoard(opening.dialog);
    if (!board) return;
    labelTitle->SetText(board->title);
    list->SetProvider(board);
}

void GameDialogRanking::HandlePowerRankReplay(const std::int64_t& battleId)
{
    CombatMgr::Instance().RequestCombatReplay(battleId, RM_InstantReplay);
    Close();
}

void GameDialogRankPowerReward::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::content, &Self::labelReward, &Self::items>();
    type.Text<&Self::labelTitle>("SYNTHETICAL/POWER_RANK");
    type.Text<&Self::content>("POWER_RANK_REWARD_DESC");
    type.Text<&Self::labelReward>("WEEKLY_REWARDS");
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogRankPowerReward::Created()
{
    items->SetRoom({760, 210});
    items->centered = true;
}

void GameDialogRankPowerReward::Fill(const UIPowerRankRewards& info)
{
    items.Show(info.rewards.empty() ? std::vector<Thing>() : ThingsOf(info.rewards.front().rewards));
}

} // namespace kelmor
