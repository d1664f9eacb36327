#include "social/Rankings.h"

#include "battle/flow/CombatMgr.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "core/Game.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "player/PlayerMgr.h"
#include "social/chat/ChatDialogs.h"
#include "ui/TwoLines.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kMaxPowerTopRank{"MaxPowerTopRank", 3};
const Setting<bool> kWarDetails{"EnableAllianceWarRankDetailInfo", true};
const Message<std::int64_t> HandlePowerRankReplay_{"HandlePowerRankReplay"};
const Message<std::string> OnRankingAct_{"OnRankingAct"}, OnRankingTell_{"OnRankingTell"};

using Row = UIPowerListItemBaseInfo;
std::string Number(int value) { return UIUtility::ThousandStatsFormat(value); }

template <PlayerRankType type>
Outcome<Answer> AskFor(int)
{
    return PowerRankMgr::SendPowerRankingReq(type);
}
template <class Values>
std::vector<RankingLine> Lines(const std::vector<Row>& rows, const Values& values)
{
    std::vector<RankingLine> lines;
    for (const Row& row : rows) lines.push_back({row.playerId, row.index, values(row), row.battleId});
    return lines;
}
std::vector<std::string> TierAndTime(const Row& row)
{
    return {std::to_string(row.tier), KUtility::GetFriendlyTimeString(row.battleTime)};
}

std::vector<RankingLine> WarLines(int tab)
{
    const std::vector<Row> rows = PowerRankMgr::GetAllianceWarRankList(static_cast<AllianceWarSort>(tab));
    std::vector<RankingLine> lines = Lines(rows, [](const Row& row) {
        return std::vector{Number(row.warTokenCount), std::to_string(row.warTimes) + " / " + std::to_string(row.warCount),
                           Number(row.warDefenseScore), Number(row.warTotalScore)};
    });
    for (std::size_t i = 0; i < lines.size(); ++i) {
        lines[i].hasMore = kWarDetails && !rows[i].records.empty();
        lines[i].order = 3 - static_cast<std::size_t>(tab); // the tabs name the columns from the last one on
    }
    return lines;
}
void TellOfWars(const std::string& playerId)
{
    const auto& rows = PowerRankMgr::GetRankList(RankList::AllianceWar);
    if (const auto* row = FindIn(rows, playerId, &Row::playerId)) Show(UIAllianceWarRecords{row->records});
}

IdNameMapping CardOf(const RankingLine& line)
{
    if (line.card) return *line.card;
    PlayerMgr& players = PlayerMgr::Instance();
    return {.userId = line.playerId,
            .userName = players.GetNameById(line.playerId),
            .level = players.GetLevelById(line.playerId),
            .allianceName = players.GetAllianceNameById(line.playerId),
            .portrait = players.GetPortraitById(line.playerId),
            .portraitFrame = players.GetPortraitFrameById(line.playerId)};
}

std::vector<std::shared_ptr<ShownBoard>>& Boards()
{
    static std::vector<std::shared_ptr<ShownBoard>> boards;
    return boards;
}
} // namespace

void AddRankingBoard(RankingBoard board)
{
    std::erase_if(Boards(), [&](const auto& known) { return known->dialog == board.dialog; });
    Boards().push_back(std::make_shared<ShownBoard>());
    static_cast<RankingBoard&>(*Boards().back()) = std::move(board);
}

std::shared_ptr<ShownBoard> FindRankingBoard(std::string_view dialog)
{
    const auto* board = FindIn(Boards(), dialog, [](const auto& one) { return one->dialog; });
    return board ? *board : nullptr;
}

bool ShowRanking(std::string_view name)
{
    const auto board = FindRankingBoard(name);
    if (!board) return false;
    if (board->place != ContextNodeType::None) return SwitchIn(board->place, {key::Snapshot = board});
    GameUI::OpenDialog(board->dialog);
    return true;
}

const Feature rankingBoards = [](Game&) {
    AddRankingBoard({.dialog = "PowerRank",
                     .title = "POWER_RANKING",
                     .columns = {"RANKING/TEAM_POWER"},
                     .ask = &AskFor<PRT_POWER>,
                     .rows =
                         [](int) {
                             return Lines(PowerRankMgr::GetRankList(RankList::Power),
                                          [](const Row& row) { return std::vector{Number(row.power)}; });
                         },
                     .rewards = [](int) { ShowDialog("PowerRankRreward", UIPowerRankRewards{PowerRankMgr::Rewards()}); },
                     .place = ContextNodeType::PowerRank});
    AddRankingBoard({.dialog = "PvpRankingRol",
                     .title = "ROL/RANKING",
                     .columns = {"RANKING/TIER", "ROL/RANKINGS_TIME"},
                     .tabs = {"ROL/GOBLINS", "ROL/DEFENDLORD", "ROL/TELEPORT", "ROL/ARMORED"},
                     .ask = &AskFor<PRT_ROL>,
                     .rows = [](int tab) {
                         return Lines(
                             PowerRankMgr::GetRankList(static_cast<RankList>(static_cast<int>(RankList::Goblins) + tab)),
                             &TierAndTime);
                     }});
    AddRankingBoard({.dialog = "RankingToc",
                     .title = "TOC/RANKING",
                     .columns = {"RANKING/TIER", "RANKING/TIMES"},
                     .ask = &AskFor<PRT_TOC>,
                     .rows = [](int) {
                         return Lines(PowerRankMgr::GetRankList(RankList::Toc), [](const Row& row) {
                             return std::vector{std::to_string(row.tier), std::to_string(row.tierTimes)};
                         });
                     }});
    AddRankingBoard({.dialog = "RankingSc",
                     .title = "SC/RANKING",
                     .columns = {"RANKING/TIER", "ROL/RANKINGS_TIME"},
                     .ask = &AskFor<PRT_SC>,
                     .rows = [](int) { return Lines(PowerRankMgr::GetRankList(RankList::Sc), &TierAndTime); }});
    AddRankingBoard({.dialog = "AllianceWarRanking",
                     .title = "WAR/RANK_TITLE",
                     .columns = {"GAMETHING/WARTOKEN", "WAR/TIMES", "WAR/DEFENSE_SCORE", "WAR/TOTAL_SCORE"},
                     .tabs = {"WAR/TOTAL_SCORE", "WAR/DEFENSE_SCORE", "WAR/TIMES"},
                     .ask = &AskFor<PRT_AW>,
                     .rows = &WarLines,
                     .more = &TellOfWars,
                     .tabsAreOrders = true,
                     .hidesLevels = true});
};

// ---- a player's row

void UIPvpRankListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::rankValue, &Self::rankValueEx, &Self::playerName, &Self::allianceName>();
}

void UIPvpRankListItem::ShowPlayer(const RankingLine& line)
{
    m_userId = line.playerId;
    m_isOwn = m_userId == Me().UserId();
    SetClickable(!m_isOwn && !m_userId.empty());
    const int rank = line.place;
    const IdNameMapping card = CardOf(line);
    portrait->Show(card.portrait, card.portraitFrame, line.hidesLevel ? 0 : static_cast<int>(card.level));
    playerName->SetText(Text::Plain(card.userName));
    allianceName->SetText(Text::Plain(card.allianceName));
    PlaceTwoLines(*playerName, *allianceName);
    const bool isTop = rank > 0 && rank <= kMaxPowerTopRank;
    rankValueEx->GetObject().SetActive(isTop);
    rankValue->GetObject().SetActive(!isTop);
    rankValueEx->SetText(std::to_string(rank));
    rankValue->SetText(rank > 0 ? UIUtility::NumFormat(rank) : "–"); // no place yet
    Changed();
}

void UIPvpRankListItem::Tapped() { GameDialogRemoteUserMenu::Open(m_userId); }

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
    type.Button<&Self::btnAct>(&Self::Act);
    type.Button<&Self::btnDetail>(&Self::Tell);
}

bool UIPowerRankingListItem::Show(const RankingLine& line)
{
    ShowPlayer(line);
    m_battleId = line.battleId;
    const std::vector<std::string>& values = line.values;
    const std::array labels{value1, value2, value3, value4};
    const std::size_t first = labels.size() - values.size();
    const std::size_t golden = line.order ? first + *line.order : labels.size() - 1;
    for (std::size_t i = 0; i < labels.size(); ++i) {
        labels[i]->SetText(i < first ? std::string() : values[i - first]);
        labels[i]->SetColor(i == golden ? theme::kGold : theme::kText);
    }
    replayBtn->GetObject().SetActive(m_battleId > 0);
    m_playerId = line.playerId;
    btnAct->GetObject().SetActive(!line.act.IsEmpty());
    btnAct->SetText(line.act);
    btnDetail->GetObject().SetActive(line.hasMore);
    return true;
}

void UIPowerRankingListItem::Replay() { SendUp(HandlePowerRankReplay_, m_battleId); }
void UIPowerRankingListItem::Act() { SendUp(OnRankingAct_, m_playerId); }
void UIPowerRankingListItem::Tell() { SendUp(OnRankingTell_, m_playerId); }

// ---- a board

void UIRankingList::Describe(Type<Self>& type)
{
    type.Parts<&Self::column1, &Self::column2, &Self::column3, &Self::column4, &Self::room, &Self::rankListRoot, &Self::own,
               &Self::columnRank, &Self::columnName, &Self::labelEmpty, &Self::updatingRoot>();
    type.Text<&Self::columnRank>("PVP/RANK");
    type.Text<&Self::columnName>("PVP/PLAYER_NAME");
    type.Parts<&Self::leader, &Self::best, &Self::bestName, &Self::bestAlliance, &Self::bestValue>();
    type.Fields<&Self::height>();
    type.Text<&Self::labelEmpty>("RANKING/EMPTY");
    type.Text<&Self::updatingRoot>("PLAYER/UPDATING");
    type.Part<&Self::tab0>(IsTab("0"));
    type.Part<&Self::tab1>(IsTab("1"));
    type.Part<&Self::tab2>(IsTab("2"));
    type.Part<&Self::tab3>(IsTab("3"));
    type.Part<&Self::tab4>(IsTab("4"));
    type.Part<&Self::tab5>(IsTab("5"));
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnRankingAct_, &Self::Act);
    type.On(OnRankingTell_, &Self::Tell);
}

void UIRankingList::Place()
{
    constexpr float kWidth = 1300, kTab = 304, kTabHeight = 72, kHead = 34, kRow = 112, kGap = 16;
    const std::size_t tabs = GetProvider() ? GetProvider()->tabs.size() : 0;
    const auto put = [](const Component& part, float x, float y) { part.GetObject().SetLocalPosition({x, y, 0}); };
    float top = height / 2, bottom = -height / 2;
    if (tabs > 0) {
        const auto count = static_cast<float>(tabs);
        const float width = std::min(kTab, (kWidth - 2 * kGap - (count - 1) * kGap) / count);
        float x = -(count - 1) * (width + kGap) / 2;
        for (const Ref<UIToggle>& tab : Tabs()) {
            tab->SetSize({width, kTabHeight});
            put(*tab, x, top - kTabHeight / 2);
            x += width + kGap;
        }
        top -= kTabHeight + kGap;
    }
    top -= kHead + kGap / 2;
    if (own->GetObject().IsActiveSelf()) {
        put(*own, 0, bottom + kRow / 2);
        bottom += kRow + kGap;
    }
    put(*room, 0, (top + bottom) / 2);
    const float head = (top - bottom) / 2 + kGap / 2 + kHead / 2; // belongs to the list, also on its card
    for (const Ref<UILabel>& column : {columnRank, columnName, column1, column2, column3, column4})
        put(*column, column->GetObject().LocalPosition().x, head);
    rankListRoot->SetRoom({kWidth, top - bottom});
    rankListRoot->perLine = 1;
}

float UIRankingList::HeightWanted() const
{
    const float rows = rankListRoot->WantedHeight();
    if (!m_isFilled || (rows <= 0 && rankListRoot->Count() > 0)) return -1;
    return height - rankListRoot->Frame().BaseClip().Height() + rows;
}

void UIRankingList::FitHeight(float room)
{
    height = room;
    Place();
}

void UIRankingList::Attach(ShownBoard& board)
{
    Follow(*board.onUpdate, &Self::Renewed);
    Follow(PlayerMgr::onNameCacheUpdated, &Self::NamesCame);
    m_asked.clear();
    m_isFilled = false;
    own->GetObject().SetActive(false);
    Mask(false);
    if (board.firstTab) {
        m_tab = board.firstTab();
        GetObject().GetOrAdd<TabManager>().SwitchToTab(m_tab, false);
    }
    AskOnce();
}

void UIRankingList::AskOnce()
{
    const ShownBoard* board = GetProvider();
    const int list = board && board->tabsAreOrders ? 0 : m_tab;
    if (board && board->ask && m_asked.insert(list).second) Await(board->ask(list));
}

void UIRankingList::Mask(bool isWaiting)
{
    m_isWaiting = isWaiting;
    updatingRoot->GetObject().SetActive(isWaiting);
    rankListRoot->GetObject().SetActive(!isWaiting);
    labelEmpty->GetObject().SetActive(!isWaiting && rankListRoot->Records().empty());
}

void UIRankingList::Fill(ShownBoard& board)
{
    const std::array tabs = Tabs();
    for (std::size_t i = 0; i < tabs.size(); ++i) {
        tabs[i]->GetObject().SetActive(i < board.tabs.size());
        if (i < board.tabs.size()) tabs[i]->SetText(board.tabs[i]);
    }
    std::vector<RankingLine> lines = board.rows(m_tab);
    for (RankingLine& line : lines) line.hidesLevel = board.hidesLevels;
    const std::array columns = Columns();
    const std::size_t first = columns.size() - (lines.empty() ? 0 : board.columns.size());
    const auto order = lines.empty() ? std::nullopt : lines.front().order;
    for (std::size_t i = 0; i < columns.size(); ++i) {
        columns[i]->SetText(i < first ? Text() : board.columns[i - first]);
        columns[i]->SetColor(order && i == first + *order ? theme::kGold : theme::kMuted);
    }
    for (const Ref<UILabel>& column : {columnRank, columnName}) column->GetObject().SetActive(!lines.empty());

    labelEmpty->GetObject().SetActive(lines.empty() && !m_isWaiting);
    ShowOwn(board, lines);
    Place();
    rankListRoot.Show(std::move(lines));
    ShowBest();
    m_isFilled = !m_isWaiting;
}

void UIRankingList::ShowOwn(const ShownBoard& board, const std::vector<RankingLine>& lines)
{
    const auto found = std::ranges::find(lines, Me().UserId(), &RankingLine::playerId);
    m_ownRow = found == lines.end() ? -1 : static_cast<int>(found - lines.begin());
    RankingLine line = m_ownRow >= 0 ? *found : board.own ? board.own(m_tab) : RankingLine();
    line.act = {};
    line.hidesLevel = board.hidesLevels;
    const bool isKnown = !line.playerId.empty() && !m_isWaiting;
    if (isKnown) own->Show(line);
    if (!isKnown || m_ownRow < 0) own->GetObject().SetActive(isKnown); // else it depends on what is seen
}

// While the player's line is visible in the list, the list also uses the space of the separate line below. The test uses the
// list's present size; otherwise the two layouts would alternate at the edge.
void UIRankingList::LateUpdate()
{
    if (m_ownRow < 0 || m_isWaiting || rankListRoot->Cells() == 0) return;
    const auto* row = rankListRoot->Cell(m_ownRow);
    const Box seen = rankListRoot->Frame().FinalClip();
    const float place = row ? row->GetObject().LocalPosition().y : 0;
    const bool isSeen = row && place < seen.top && place > seen.bottom;
    if (own->GetObject().IsActiveSelf() != isSeen) return;
    own->GetObject().SetActive(!isSeen);
    Place();
    if (!rankListRoot->IsMoving()) rankListRoot->Restrict(false);
}

void UIRankingList::ShowBest()
{
    leader->GetObject().SetActive(!rankListRoot->Records().empty());
    if (rankListRoot->Records().empty()) return;
    const RankingLine& line = rankListRoot->Records().front();
    const IdNameMapping card = CardOf(line);
    best->Show(card.portrait, card.portraitFrame, line.hidesLevel ? 0 : static_cast<int>(card.level));
    bestName->SetText(Text::Plain(card.userName));
    bestAlliance->SetText(Text::Plain(card.allianceName));
    bestValue->SetText(line.values.empty() ? std::string() : line.values.front());
}

void UIRankingList::ShowTab(const std::string& filter)
{
    m_tab = Parse<int>(filter).value_or(0);
    AskOnce();
    Changed();
}

void UIRankingList::Act(const std::string& playerId)
{
    const ShownBoard* board = GetProvider();
    if (board && board->act) board->act(playerId);
}

void UIRankingList::Tell(const std::string& playerId)
{
    const ShownBoard* board = GetProvider();
    if (board && board->more) board->more(playerId);
}

void UIRankingList::Renewed()
{
    if (GetProvider() && GetProvider()->tabsAreOrders) GetObject().GetOrAdd<TabManager>().SwitchToTab(0);
    Changed();
}

void UIRankingList::NamesCame()
{
    if (GetProvider() && GetProvider()->tabsAreOrders) return Renewed();
    rankListRoot->ShowAgain();
    ShowBest();
}

// ---- where the boards are shown

void GameScreenRanking::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::list, &Self::badge, &Self::standing>();
    type.Button<&Self::btnClose>(&Self::Back, "PowerRankClose");
    type.Button<&Self::btnReward>(&Self::ShowRewards, "PowerRankReward");
    type.Text<&Self::btnReward>("PVP/REWARDS");
    type.On(HandlePowerRankReplay_, &Self::HandlePowerRankReplay);
}

void GameScreenRanking::SetPassbyObject(const Passby& passby)
{
    list->SetProvider(passby);
    const ShownBoard* board = passby.As<ShownBoard>();
    if (!board) return;
    labelTitle->SetText(board->title);
    btnReward->GetObject().SetActive(board->rewards != nullptr);
    On(*board->onUpdate, &Self::ShowStanding);
    ShowStanding();
}

void GameScreenRanking::ShowStanding()
{
    const ShownBoard* board = list->GetProvider();
    const std::string icon = board && board->badge ? board->badge() : "";
    badge->GetObject().SetActive(!icon.empty() && UIUtility::SetImage(*badge, icon));
    standing->SetText(board && board->standing ? board->standing() : Text());
    badge->GetObject().SetLocalPosition({-standing->PrintedSize().x - 46, 0, 0}); // before the words
}

void GameScreenRanking::ShowRewards()
{
    if (const ShownBoard* board = list->GetProvider(); board && board->rewards) board->rewards(list->Tab());
}

void GameScreenRanking::HandlePowerRankReplay(const std::int64_t& battleId)
{
    CombatMgr::Instance().RequestCombatReplay(battleId, RM_InstantReplay, {}, true);
}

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
    Close();
    CombatMgr::Instance().RequestCombatReplay(battleId, RM_InstantReplay, {}, true);
}

void UIAllianceWarRecordItem::Describe(Type<Self>& type) { type.Parts<&Self::allianceName, &Self::scoreValue>(); }

bool UIAllianceWarRecordItem::Show(const AllianceWarRecord& war)
{
    allianceName->SetText(Text::Plain(std::string(war.allianceName)));
    scoreValue->SetText(Text("ALLIANCEWAR/CAPTURE_POINTS", {UIUtility::NumFormat(war.score)}));
    return true;
}

void GameDialogAllianceWarDetailInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::wars>();
    type.Text<&Self::labelTitle>("MONTHLY_RECORD");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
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
