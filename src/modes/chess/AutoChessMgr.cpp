#include "modes/chess/AutoChessMgr.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/SiegeRows.h"
#include "battle/Ways.h"
#include "battle/army/Army.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/flow/CombatMgr.h"
#include "collection/abilities/AbilityRecords.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Ask.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/RealLater.h"
#include "modes/arena/PvpMgr.h"
#include "net/CombatMessage.h"
#include "net/PlayerMessage.h"
#include "player/Player.h"
#include "social/Leagues.h"

namespace kelmor
{
using namespace proto;

namespace
{
const SheetTable<AutoChessTiresInfo> s_leagues{"AutoChessTires", &DescribeChessTire};
const SheetTable<AutoChessLeagueReward> s_rewards{
    "AutoChessLeagueReward", &DescribeChessReward, {.repeated = Repeated::Collect}};
const SheetTable<SiegeTiersInfo> s_weekRewards{"AutoChessWeekReward", &DescribeSiegeTier, {.repeated = Repeated::Collect}};
const Setting<std::string> kScene{"AutoChess Scene", "Reg10_AutoChess_CityWall@SVS_PVP_CityWall_Sunset"};
const Setting<int> kTokens{"AutoChessTokenMax", 5}, kRefreshCost{"RefreshAutoChessCost", 2}, kHold{"HoldFightTime", 0};
const Setting<int> kRefreshPause{"AutoChessRefreshCD", 2}, kFightPause{"AutoChessTurnForwardCD", 5}; // seconds between two

// The report leads back to the board while the player has tokens.
BattleWay WayOn(const Battle&, const MsgCombatEndRsp& end)
{
    const bool hasEnded = end.result != CombatResult_Unknown;
    return {.next = hasEnded ? +[] { return AutoChessMgr::Instance().EnterBoard(); } : nullptr,
            .to = ContextNodeType::AutoChessMain};
}

const BattleModeFeature s_fights{BATTLE_MODE_AUTOCHESS,
                                 {.apply =
                                      [](const Battle&, const MsgCombatEndRsp& end) {
                                          if (const auto& own = end.pvpSelfMini; own.Has())
                                              Me().autoChessInfo.rating = own->orgRating + own->ratingOffset;
                                      },
                                  .way = &WayOn}};
} // namespace

void AutoChessMgr::Created() { On(DeployMgr::onPlaced, &AutoChessMgr::NoteCells); }

void AutoChessMgr::Explain(std::string_view heroId, ChessHero& chess)
{
    const ChessBoard::Hero* piece = Exists() ? Instance().m_board.FindHero(heroId) : nullptr;
    const MemHero hero = kChess.Piece(heroId, piece ? piece->star.Get() : 1);
    chess.power = hero.power;
    chess.hero = MakeHero(hero);
}

// ---- standing

ACLeagueType AutoChessMgr::OwnLeague()
{
    return ACLeagueType(std::clamp<int>(Me().autoChessInfo.pvpLevel, ACLeagueIron, ACLeagueDiamond));
}
const AutoChessTiresInfo* AutoChessMgr::LeagueRow(ACLeagueType league) { return s_leagues.Find(league); }
int AutoChessMgr::Tokens() { return Me().GetResource(ResAutoChessToken); }
int AutoChessMgr::MaxTokens() { return kTokens; }

std::vector<RewardTier> AutoChessMgr::GetRewardList(ACLeagueType league)
{
    std::vector<RewardTier> tiers;
    for (const AutoChessLeagueReward* row : s_rewards.FindAll(league)) {
        RewardTier tier{.who = Text(row->locTitleKey)};
        tier.things = ThingsOf(InfosOf(row->itemRewards));
        tier.isOwn = league == OwnLeague() && Me().autoChessInfo.rank > 0 && row->Holds(Me().autoChessInfo.rank);
        tiers.push_back(std::move(tier));
    }
    if (!tiers.empty()) return tiers;
    for (const SiegeTiersInfo& row : s_weekRewards.Rows()) // the same ones for all leagues
        tiers.push_back({.who = row.rankMin > 0 ? Text("HISTORY/RANK", {std::to_string(row.rankMin)}) : Text(),
                         .things = ThingsOf(InfosOf(row.itemRewards)),
                         .least = row.ratingMin > 0 ? Text("REPORT/RATING", {std::to_string(row.ratingMin)}) : Text()});
    return tiers;
}

// Gems and tokens change when the server has confirmed.
Process AutoChessMgr::Refill()
{
    const auto turn = m_refill.Take();
    const int price = PvpMgr::GetRefillCost(0), lacking = kTokens - Tokens();
    if (!turn || price < 1 || lacking < 1) co_return;
    const Price gems{GameGemCurrency, price};
    if (!Afford(gems) || !co_await Ask("AUTOCHESS/REFILL_TITLE",
                                       Text("AUTOCHESS/REFILL_COST_NOTICE", {std::to_string(kTokens), std::to_string(price)}),
                                       {.costIcon = gems.Icon(), .cost = price, .isCurrent = [end = m_reset] {
                                            return !end.HasPassed(); // it brings new tokens
                                        }}))
        co_return;
    co_await m_refill.Call<MSG_AUTOCHESS_REFILL_REQ>({.isQuery = false});
    OnUpdate();
}

void AutoChessMgr::SetReset(std::int64_t milliseconds)
{
    constexpr double kLater = 1; // second: the server is sure to have noticed
    m_reset = Deadline::After(static_cast<double>(milliseconds) / 1000);
    Cancel(&AutoChessMgr::AskAfterReset);
    if (m_reset) RealLater(*this, m_reset.Remaining() + kLater, &AutoChessMgr::AskAfterReset);
    OnUpdate();
}

// The answer contains the next reset; the server also sends the new ranking and tokens.
void AutoChessMgr::AskAfterReset() { Leagues<AutoChess>::Ask(Leagues<AutoChess>::OwnTab()); }

bool AutoChessMgr::IsHeld() const
{
    if (!m_reset || m_reset.Remaining() >= kHold) return false;
    Toast("AUTOCHESS/HOLD_FIGHT", MessageType::Warning);
    return true;
}

// ---- the board

void AutoChessMgr::SetCoins(int coins)
{
    m_board.coins = coins;
    Me().UpdateResource(ResAutoChessCoin, coins);
}

void AutoChessMgr::Load(const std::vector<AutoChessHeroInfo>& pieces, std::optional<int> coins)
{
    m_board.Load(pieces);
    if (coins) SetCoins(*coins);
    OnUpdate();
}

bool AutoChessMgr::IsOnBoard() const
{
    const Battle& battle = Battle::Current();
    return battle.mode && battle.mode->mode == BATTLE_MODE_AUTOCHESS && !battle.isReplay && CombatMgr::Instance().IsInDeploy();
}

bool AutoChessMgr::EnterBoard()
{
    if (Tokens() < 1) {
        Toast("NOT_ENOUGH_AUTOCHESS_TOKEN", MessageType::Warning);
        return false;
    }
    if (IsHeld()) return false;
    m_fought = -1000;
    const AutoChessTiresInfo* league = LeagueRow(OwnLeague());
    m_board.places = league ? league->teamSlot : 0;
    m_board.coins = Me().GetResource(ResAutoChessCoin);
    MsgCombatInitRsp own{.mode = BATTLE_MODE_AUTOCHESS, .scene = kScene.Get()};
    for (const ChessBoard::Hero& hero : m_board.heroes) own.playerHeroes.push_back(kChess.Piece(hero.heroId, hero.star));
    CombatMgr::Instance().EnterAhead(std::move(own));
    for (std::size_t i = 0; i < m_board.heroes.size(); ++i) {
        BattleHero& stands = Battle::Current().playerHeroes.at(i);
        stands.row = m_board.heroes[i].row;
        stands.column = m_board.heroes[i].column;
    }
    return true;
}

// The board stays as the player leaves it.
void AutoChessMgr::LeaveBoard()
{
    if (m_isWaiting || !DeployMgr::LetGo()) return;
    SendBoard();
    CombatMgr::Instance().AbortDeploy();
}

void AutoChessMgr::AppPaused()
{
    if (IsOnBoard()) SendBoard();
}

void AutoChessMgr::SendBoard()
{
    if (IsBusy()) return; // a request has just sent it
    NoteCells();
    SetCoins(m_board.coins);
    Send<MSG_AUTOCHESS_SYNC_REQ>(m_board.State());
}

void AutoChessMgr::NoteCells()
{
    if (!IsOnBoard()) return;
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND && DeployArea::IsInside(army->DeployCell()))
            m_board.MoveTo(army->ICO_HeroId(), army->DeployCell().y, army->DeployCell().x);
}

// Sends the board, then asks for an opponent. The wait ends even if one of the requests fails.
Process AutoChessMgr::Fight()
{
    const auto turn = m_deed.Take();
    if (!turn || !IsOnBoard() || !DeployMgr::LetGo() || Clock::Real() < m_fought + kFightPause || IsHeld()) co_return;
    if (m_board.heroes.empty()) co_return Toast("AUTOCHESS_HINT1", MessageType::Warning);
    NoteCells();
    m_fought = Clock::Real();
    m_isWaiting = true;
    const Guard ends = [this] {
        m_isWaiting = false;
        OnUpdate();
    };
    OnUpdate();
    const Answer kept = co_await m_deed.Call<MSG_AUTOCHESS_SYNC_REQ>(m_board.State());
    if (!kept || kept.Get<MSG_AUTOCHESS_SYNC_RSP>().reject || !IsOnBoard()) co_return;
    co_await CombatMessage::SendAutoChessCombatInitReq();
}

int AutoChessMgr::RefreshCost() { return kRefreshCost; }

Process AutoChessMgr::Refresh()
{
    const auto turn = m_deed.Take();
    if (!turn || !DeployMgr::LetGo() || Clock::Real() < m_refreshed + kRefreshPause) co_return;
    if (m_board.coins < kRefreshCost) co_return Toast("ERROR/NOT_ENOUGH_AUTOCHESS_COIN", MessageType::Warning);
    if (!m_board.CanRefresh()) co_return Toast("AUTOCHESS/ALL_CARDS_STAY", MessageType::Warning);
    if (m_board.heroes.empty() && !m_board.CanPlaceWith(m_board.coins - kRefreshCost, true))
        co_return Toast("AUTOCHESS_HINT1", MessageType::Warning); // otherwise the board might stay empty until the reset
    m_refreshed = Clock::Real();
    NoteCells();
    const Guard ends = [this] { OnUpdate(); };
    OnUpdate();
    co_await PlayerMessage::SendAutoChessRefreshReq(m_board.State(), true);
}

// ---- what the server says

void AutoChessMgr::HandleSync(const MsgAutoChessSyncRsp& answer)
{
    if (!answer.reject && IsOnBoard() && !IsBusy()) return; // the player has returned and continued meanwhile
    if (answer.coinValue.Has()) SetCoins(answer.coinValue);
    if (!answer.heroInfo.empty()) m_board.Load(answer.heroInfo);
    OnUpdate();
    if (answer.reject) Reject();
}

void AutoChessMgr::Reject()
{
    if (!IsOnBoard()) return;
    Notice("ERROR/EXCEPTION_TITLE", "AUTOCHESS_SERVER_SYNC_REJECTED", {.yes = "OKAY"});
    CombatMgr::Instance().AbortDeploy();
}

// New cards. Unless the player has asked for them, the pieces on the board may have changed, too: then there was a reset.
void AutoChessMgr::HandleRefresh(const MsgAutoChessRefreshRsp& answer)
{
    if (answer.heroInfo.empty()) return;
    const std::vector<ChessBoard::Hero> before = m_board.heroes;
    m_board.Load(answer.heroInfo);
    if (IsBusy()) m_board.heroes = before;
    if (answer.coin.Has() && answer.coin >= 0) SetCoins(answer.coin);
    OnUpdate();
    const bool areSame = std::ranges::equal(before, m_board.heroes, {}, &ChessBoard::Hero::chessId, &ChessBoard::Hero::chessId);
    if (areSame || !IsOnBoard()) return;
    Toast("AUTOCHESS/NEW_ROUND");
    CombatMgr::Instance().AbortDeploy();
}

// The answer to any battle can bring new cards. A board on which the player is already placing pieces stays as it is.
void AutoChessMgr::HandleCombatEnd(const MsgCombatEndRsp& end)
{
    if (!end.chessHeroInfo.empty() && !IsOnBoard()) Load(end.chessHeroInfo, {});
    if (end.dayAutoChessFirstBattle.Has()) Me().dayAutoChessFirstBattle = end.dayAutoChessFirstBattle;
}

} // namespace kelmor
