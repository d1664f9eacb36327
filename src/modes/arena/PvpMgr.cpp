#include "modes/arena/PvpMgr.h"

#include "battle/team/EditTeam.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/towers/TowerMgr.h"
#include "collection/towers/UnitsProvider.h"
#include "collection/troops/TroopSnapshot.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "net/CombatMessage.h"
#include "player/Player.h"
#include "ui/Dialog.h"
#include "ui/Seen.h"
#include "ui/TicketRefill.h"
#include "ui/Waiting.h"

namespace kelmor
{
using namespace proto;

namespace
{
const SheetTable<PvpTiresInfo> s_tires{"PvpTires", &DescribePvpTire, {.repeated = Repeated::Collect}};
const SheetTable<PvpLeagueInfo> s_leagues{"PvpLeague", &DescribePvpLeague};
const Setting<std::string> kRefillCost{"PvpRefillCost", ""}, kRefillSound{"PVPTicketRefillSFX", "notice_celebration"};
const Setting<int> kTowerLevel{"TowerUnlockLv", 0};

// All fights of the arena use the same saved team.
BattlePlan PlanOf(std::function<void(std::string_view)> send)
{
    return {.mode = BATTLE_MODE_SIEGE, .team = BattleTeam_Pvp, .ifEmpty = "ERROR/EMPTY_PVP_HERO_TEAM", .send = std::move(send)};
}
Price Ticket(int count = 1) { return {GamePvpTicket, count}; }

bool ChooseTeam(ContextNodeType place, BattlePlan plan, int enemiesPower = 0)
{
    BattleEditTeamBasicSnapshot::Expect(enemiesPower);
    return SwitchIn(place,
                    {key::Snapshot = Passby(BattleEditTeamBasicSnapshot::Make(std::move(plan))), key::IgnoreIdle = true});
}
} // namespace

// ---- leagues

std::vector<const PvpTiresInfo*> PvpMgr::GetTires(LeagueType league) { return s_tires.FindAll(league); }
const PvpLeagueInfo* PvpMgr::GetLeagueInfo(LeagueType league) { return s_leagues.Find(league); }

// Only the first price in the list is used.
int PvpMgr::GetRefillCost(int) { return Costs::Parse(kRefillCost.Get()).At(0).amount; }

LeagueType PvpMgr::OwnLeague() { return LeagueType(Me().pvpInfo.pvpLevel); }

static bool MayFight()
{
    if (Me().pvpInfo.CanPvP()) return true;
    Toast(ErrorText(PVP_LEVEL_TOO_LOW), MessageType::Warning);
    return false;
}
bool PvpMgr::OpenPVP() { return MayFight() && SwitchIn(ContextNodeType::PvpSetup); }

// ---- opponents

UIPVPPlayerTeamInfo PvpMgr::CreatePvpPlayerTeamInfo(const CombatOpponentInfo& opponent)
{
    UIPVPPlayerTeamInfo team;
    team.playerID = opponent.userId;
    team.name = opponent.name;
    team.guildShortName = opponent.allianceName;
    team.playerIcon = opponent.portrait;
    team.playerFrameIcon = opponent.portraitFrame;
    team.level = opponent.level;
    team.power = opponent.power;
    team.rating = opponent.rating;
    team.fightCost = opponent.cost;
    for (const HeroInfo& hero : opponent.heros)
        if (auto card = LentHeroCardOf(hero)) team.heroes.push_back(std::move(*card));
    if (opponent.troop.Has()) team.troopInfo = GetTroopDetail(*opponent.troop);
    return team;
}

UIPVPPlayerTeamInfo PvpMgr::GetOwnTeam()
{
    UIPVPPlayerTeamInfo team;
    Player& me = Me();
    team.playerID = me.UserId();
    team.name = me.Name();
    team.guildShortName = me.AllianceName();
    team.playerIcon = me.Portrait();
    team.playerFrameIcon = me.PortraitFrame();
    team.level = me.Level();
    team.rating = me.pvpInfo.rating;
    team.heroes = OwnGuards(me.defInfo);
    for (const UIBattlePlayerHeroInfo& guard : team.heroes) team.power += guard.power;
    team.troopInfo = GetAuxiliaryDetail(me.defInfo.defTroop);
    if (team.troopInfo) team.power += team.troopInfo->power;
    return team;
}

std::vector<UIPVPPlayerTeamInfo> PvpMgr::GetMatchList() const
{
    std::vector<UIPVPPlayerTeamInfo> teams;
    for (const CombatOpponentInfo& opponent : m_opponents) teams.push_back(CreatePvpPlayerTeamInfo(opponent));
    return teams;
}

int PvpMgr::PlaceOf(std::string_view playerId) const
{
    const auto found = std::ranges::find(m_opponents, playerId, &CombatOpponentInfo::userId);
    return found == m_opponents.end() ? -1 : static_cast<int>(found - m_opponents.begin());
}

const CombatOpponentInfo* PvpMgr::FindOpponent(std::string_view playerId) const
{
    const int place = PlaceOf(playerId);
    return place < 0 ? nullptr : &m_opponents[static_cast<std::size_t>(place)];
}

Outcome<Answer> PvpMgr::RequestOpponents()
{
    return m_list.IsBusy() ? m_list.Latest() : m_list.Call<MSG_COMBAT_OPPONENT_LIST_REQ>({.isGetCurrent = true}, Ahead);
}

void PvpMgr::HandleOpponents(MsgCombatOpponentListRsp& answer)
{
    m_opponents = std::move(answer.opponents);
    OnPvpMatchRefresh();
}

int PvpMgr::RefreshCost() const
{
    const PvpLeagueInfo* league = GetLeagueInfo(OwnLeague());
    return league ? league->refreshCost : PvpLeagueInfo().refreshCost;
}

bool PvpMgr::Refresh()
{
    const Price price{GameGoldCurrency, RefreshCost()};
    if (m_list.IsBusy() || !Afford(price, "screen_pvpsetup_refresh_check") || !Spend(price)) return false;
    Covered(m_list.Call<MSG_COMBAT_OPPONENT_LIST_REQ>({.isGetCurrent = false}, Ahead));
    return true;
}

// ---- tries

int PvpMgr::Tickets() { return Ticket().Held(); }

Outcome<Answer> PvpMgr::AskRefills() { return m_refill.Call<MSG_PVP_REFILL_REQ>({.isQuery = true}, Ahead); }

Process PvpMgr::Refill()
{
    co_await kelmor::Refill({.ticket = ResPvpTicket,
                             .price = {GameGemCurrency, GetRefillCost(m_refills)},
                             .title = "PVP/REFILL_TITLE",
                             .text = "PVP/REFILL_COST_NOTICE",
                             .tell = [] { return Send<MSG_PVP_REFILL_REQ>({.isQuery = false}, Ahead); },
                             .sound = kRefillSound.Get(),
                             .way = "revenge_pvp_fresh"});
}

bool PvpMgr::HasTickets(int count)
{
    if (Ticket(count).IsHeld()) return true;
    if (GetRefillCost(m_refills) > 0)
        Refill();
    else
        Toast(ErrorText(PVP_NOT_ENOUGH_TICKET_TO_START), MessageType::Warning);
    return false;
}

// ---- fights

bool PvpMgr::Fight(const std::string& playerId)
{
    const CombatOpponentInfo* opponent = FindOpponent(playerId);
    if (!opponent) return false;
    const int cost = std::max<int>(opponent->cost, 1);
    if (!HasTickets(cost)) return false;
    BattlePlan plan = PlanOf(
        [this, playerId](std::string_view commander) { CombatMessage::SendPvpCombatInitReq(PlaceOf(playerId), commander); });
    plan.cost = [cost] { return Ticket(cost); };
    plan.check = [this, playerId] {
        if (FindOpponent(playerId)) return true;
        Toast(ErrorText(PVP_OPPONENT_NOT_EXIST), MessageType::Warning);
        return false;
    };
    return ChooseTeam(ContextNodeType::PvpEditTeam, std::move(plan), opponent->power);
}

bool PvpMgr::Challenge(const CombatOpponentInfo& better)
{
    const Price price{GameGemCurrency, better.cost};
    if (!HasTickets() || !Afford(price, "screen_pvp_rank_challenge")) return false;
    BattlePlan plan = PlanOf([id = std::string(better.userId)](std::string_view commander) {
        CombatMessage::SendPvpChallengeCombatInitReq(id, commander);
    });
    plan.cost = [price] { return price; }; // NOLINT(performance-no-automatic-move)
    plan.ticket = [] { return Ticket(); };
    plan.check = [this] { return HasTickets(); };
    return ChooseTeam(ContextNodeType::PvpEditTeam, std::move(plan), better.power);
}

bool PvpMgr::Revenge(std::int64_t battleId, const std::string& attacker)
{
    if (!HasTickets()) return false;
    BattlePlan plan = PlanOf([battleId, attacker](std::string_view commander) {
        CombatMessage::SendRevengeCombatInitReq(battleId, attacker, commander);
    });
    plan.cost = [] { return Ticket(); };
    return ChooseTeam(ContextNodeType::RevengeEditTeam, std::move(plan));
}

Process PvpMgr::AskToChallenge(std::string playerId)
{
    const Sight before;
    const Answer answer = co_await m_challenge.Call<MSG_COMBAT_PVP_CHALLENGE_OPPONENT_REQ>({.userId = playerId});
    if (!answer || !before.IsSeen()) co_return;
    const CombatOpponentInfo& better = *answer.Get<MSG_COMBAT_PVP_CHALLENGE_OPPONENT_RSP>().opponent;
    if (co_await Show(CreatePvpPlayerTeamInfo(better))) Challenge(better);
}

Process PvpMgr::AskToTest(std::string ally)
{
    if (!MayFight()) co_return;
    const Sight before;
    const Answer answer = co_await m_challenge.Call<MSG_COMBAT_PVP_TEST_REQ>({.userId = ally});
    if (!answer || !before.IsSeen()) co_return;
    if (!co_await Show(CreatePvpPlayerTeamInfo(*answer.Get<MSG_COMBAT_PVP_TEST_RSP>().defender))) co_return;
    ChooseTeam(ContextNodeType::BattlePvpTestAllEditTeam,
               PlanOf([ally](std::string_view commander) { CombatMessage::SendPvpTestAllCombatInitReq(ally, commander); }));
}

// ---- towers

bool PvpMgr::TowerLocked() { return Me().Level() < kTowerLevel && !Me().Get<TowerMgr>().HasTowerStone(); }

bool PvpMgr::EditTower()
{
    if (TowerLocked())
        Toast(Text("PVP/TOWER_LOCK_NOTICE", {std::to_string(kTowerLevel.Get())}), MessageType::Warning);
    else if (!Me().Get<TowerMgr>().HasTowerStone())
        Toast("TOWER/NOT_EXIST_BLUEPRINT", MessageType::Warning);
    else if (const auto why = GetUnitExistlock(SUT_TOWER))
        Toast(*why, MessageType::Warning);
    else
        return SwitchIn(ContextNodeType::UnitsCN);
    return false;
}

} // namespace kelmor
