#include "modes/chess/GameScreenAutoChess.h"

#include "config/Configurations.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "engine/Text.h"
#include "modes/arena/PvpMgr.h"
#include "player/Player.h"
#include "player/PlayerTables.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
using Chess = Leagues<AutoChess>;
const Setting<int> kPay{"AutoChessFightPay", 20};
std::string NameOf(ACLeagueType league) { return "AUTOCHESS/" + ToUpper(EnumName(league)); }

// The player's league. On the way back from a side trip, the one that was shown before.
int FirstTab()
{
    const NodeParameters* place = ClientContext::Instance().ParametersOf(ContextNodeType::AutoChessMain);
    return place && place->Has(key::forceToTab) ? place->Get(key::forceToTab) : Chess::OwnTab();
}
} // namespace

void AddChessRanking()
{
    AddRankingBoard({.dialog = "AutoChessRanking",
                     .title = "AUTOCHESS/MAIN_TITLE",
                     .columns = {"PVP/RATING", "AUTOCHESS/BEATEN"},
                     .tabs = {"AUTOCHESS/IRON", "PVP/BRONZE", "PVP/SILVER", "PVP/GOLD", "PVP/PLATINUM", "PVP/DIAMOND"},
                     .ask = &Chess::Ask,
                     .rows = &Chess::Rows,
                     .own = &Chess::Own,
                     .firstTab = &FirstTab,
                     .onUpdate = &Chess::onUpdate});
}

void HandleChessRanking(const MsgPvpLeaderBoardRsp& answer)
{
    if (Chess::Keep(answer) && answer.resetTime.Has()) AutoChessMgr::Instance().SetReset(answer.resetTime);
}

void GameScreenAutoChess::Describe(Type<Self>& type)
{
    type.Parts<&Self::leagueInfo, &Self::rankTier, &Self::ratingValue, &Self::rankValue, &Self::placesValue, &Self::labelPrize,
               &Self::rankTierValue, &Self::autoChessResetTime, &Self::list>();
    type.Part<&Self::resPanel>(ShowsResources({GameAutoChessToken, GameAutoChessCurrency, GameGemCurrency}));
    type.Text<&Self::leagueInfo>("AUTOCHESS/MAIN_TITLE");
    type.Button<&Self::btnClose>([] { SwitchOut(); }, "ChessMainBack");
    type.Button<&Self::btnInfo>(&Self::Explain);
    type.Button<&Self::btnReward>(&Self::ShowRewards);
    type.Button<&Self::btnShop>(&Self::OpenShop);
    type.Button<&Self::btnRefill>([] { AutoChessMgr::Instance().Refill(); }, "ChessRefill");
    type.Button<&Self::btnEnterBattle>([] { AutoChessMgr::Instance().EnterBoard(); }, "ChessEnter");
    type.Text<&Self::btnReward>("PVP/REWARDS");
    type.Text<&Self::btnShop>("PVP/STORE");
    type.Text<&Self::btnRefill>("AUTOCHESS/REFILL");
    type.Text<&Self::btnEnterBattle>("AUTOCHESS/TO_THE_BOARD");
    type.On(OnTabFilterChanged_, &Self::TabChanged);
}

void GameScreenAutoChess::Attach(AutoChessMgr& chess)
{
    btnClose->TakeBackKey();
    list->SetProvider(FindRankingBoard("AutoChessRanking"));
    Follow(chess.OnUpdate, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
}

void GameScreenAutoChess::Fill(AutoChessMgr& chess)
{
    const ACLeagueType league = AutoChessMgr::OwnLeague();
    const AutoChessTiresInfo* row = AutoChessMgr::LeagueRow(league);
    UIUtility::SetImage(*rankTierValue, UIUtility::GetAutoChessRankTierIcon(league));
    rankTier->SetText(Text(NameOf(league)));
    ratingValue->SetText(Text("REPORT/RATING", {UIUtility::NumFormat(Me().autoChessInfo.rating)}));
    rankValue->GetObject().SetActive(Me().autoChessInfo.rank > 0);
    rankValue->SetText(Text("HISTORY/RANK", {std::to_string(Me().autoChessInfo.rank)}));
    placesValue->SetText(Text("AUTOCHESS/LEAGUE_PLACES", {std::to_string(row ? row->teamSlot : 0)}));
    labelPrize->SetText(Text("AUTOCHESS/PAYS", {std::to_string(*kPay)}));
    autoChessResetTime->Show(chess.ResetTime(), "AUTOCHESS/RESET_IN");
    btnRefill->GetObject().SetActive(PvpMgr::GetRefillCost(0) > 0 && AutoChessMgr::Tokens() < AutoChessMgr::MaxTokens());
    btnShop->GetObject().SetActive(ClientContext::CanEnter(ContextNodeType::Store));
}

// The rules, and what the next league needs and offers.
void GameScreenAutoChess::Explain()
{
    const ACLeagueType league = AutoChessMgr::OwnLeague();
    const auto rowOf = [league](int above) { return AutoChessMgr::LeagueRow(ACLeagueType(league + above)); };
    const AutoChessTiresInfo *own = rowOf(0), *next = rowOf(1), *afterwards = rowOf(2);
    const std::string rating = UIUtility::NumFormat(Me().autoChessInfo.rating), name = Text(NameOf(league)).Shown();
    ShowRule({.title = "AUTOCHESS/DESCRIPTION_TITLE",
              .content = next ? Text("AUTOCHESS/DESCRIPTION_CONTENT",
                                     {rating, name, std::to_string(next->rating),
                                      afterwards ? std::to_string(afterwards->rating - 1) : Text("UNLIMITED").Shown(),
                                      std::to_string(*kRiseTokens), std::to_string(next->teamSlot - (own ? own->teamSlot : 0))})
                              : Text("AUTOCHESS/DESCRIPTION_CONTENT2", {rating, name})});
}

void GameScreenAutoChess::TabChanged(const std::string& tab)
{
    NodeParameters* place = ClientContext::Instance().ParametersOf(ContextNodeType::AutoChessMain);
    if (!place) return;
    const int chosen = Parse<int>(tab).value_or(0);
    if (chosen == Chess::OwnTab()) // not remembered, because the player may rise on the board
        place->Remove(key::forceToTab);
    else
        place->Set(key::forceToTab = chosen);
}

void GameScreenAutoChess::OpenShop() { SwitchIn(ContextNodeType::Store, {key::Store = std::string("AutoChessStore")}); }

void GameScreenAutoChess::ShowRewards()
{
    const auto league = ACLeagueType(Chess::LeagueOf(list->Tab()));
    const ResTimeZoneInfo* zone = PlayerTables::GetRankingSettleTime();
    Show(RewardTiers{.title = NameOf(league),
                     .text = Text("AUTOCHESS/LEAGUE_REWARD_DESC",
                                  {zone ? Localisation::Get(zone->pvpRankingSettleTimeLocTag) : std::string()}),
                     .until = AutoChessMgr::Instance().ResetTime(),
                     .tiers = AutoChessMgr::GetRewardList(league)});
}

} // namespace kelmor
