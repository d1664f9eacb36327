#include "modes/tournament/TournamentMgr.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/Defences.h"
#include "battle/team/EditTeam.h"
#include "collection/items/Received.h"
#include "collection/towers/TowerMgr.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "core/ChatLinks.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/RealLater.h"
#include "modes/tournament/TournamentHeroSelect.h"
#include "net/CombatMessage.h"
#include "player/Lock.h"
#include "player/Player.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/Prompts.h"
#include "ui/Waiting.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
const SheetTable<ResTournamentReward> s_rewards{"TournamentRewards", &DescribeTournamentReward, {.repeated = Repeated::First}};
const SheetTable<ResTournamentCost> s_costs{"TournamentCosts", &DescribeTournamentCost, {.repeated = Repeated::First}};
Session<std::vector<TournamentRewardInfo>> s_told;

constexpr Lock kOpen{.on = "TournamentEnable", .levelSetting = "TournamentLevelLimit"};
constexpr Lock kVersion{.version = "TournamentUnlockVersion"};
const Setting<int> kMaxHeroes{"TournamentFieldParticipantMaxHeroesCount", 0}, kLeast{"TournamentMinAttackerCount", 0};
const Setting<int> kPolls{"TournamentUpdateTime", 0};            // seconds
const Setting<float> kReadyPolls{"TournamentUpdateInterval", 3}; // the same while the player waits for the opponent
const Setting<int> kClosing{"TournamentClosingSeconds", 60}, kBanning{"TournamentBanSeconds", 60},
    kDeploying{"TournamentDeploySeconds", 240}, kFighting{"TournamentBattleSeconds", 420};
const Setting<bool> kTellsRounds{"TournamentCenterMessageEnable", false}, kTowers{"EnableTournamentTower", true};
const Setting<std::string> kIcon{"TournamentApplyNotificationIcon", ""};

constexpr const char* kTold = "tournament"; // a preference: the last round that was announced
constexpr std::size_t kBans = 2, kTeam = 5;
constexpr int kUsual = 12;
constexpr double kLate = 30; // seconds after which a reminder is skipped

Price Token() { return {GameTournamentToken, 1}; }

const TournamentParticipant* Find(const TournamentSquad& squad, std::string_view userId)
{
    return FindIn(squad.participants, userId, &TournamentParticipant::userId);
}

// Seconds until the next request outside the tournament's screen; 0: none.
float PollsAfter(const TournamentMgr& tournament)
{
    const TournamentSquad* squad = tournament.GetLastSquad();
    const TournamentParticipant* own = tournament.GetLastOwnInfo();
    const bool isReady =
        squad && own &&
        ((squad->squadPhase == TSP_BAN && own->setupReady) || (squad->squadPhase == TSP_DEPLOY && own->deployReady));
    // Without an end time, nothing else tells when the step is over.
    return isReady || !tournament.GetRemaining() ? kReadyPolls.Get() : static_cast<float>(kPolls.Get());
}

// All heroes but the banned ones.
std::vector<MemHero> HeroesOf(const TournamentParticipant* side)
{
    std::vector<MemHero> heroes;
    if (!side) return heroes;
    for (const TournamentHero& hero : side->heroes)
        if (!hero.ban && hero.hero.Has()) heroes.push_back(hero.hero);
    return heroes;
}

// Empty: the player's match is still in this step of this round.
Text WhyGone(TournamentFieldPhase round, TournamentSquadPhase step, ErrorCode why)
{
    const TournamentSquad* squad = TournamentMgr::Instance().GetLastSquad();
    return squad && squad->fieldPhase == round && squad->squadPhase == step ? Text() : ErrorText(why);
}

bool Has(const std::vector<TournamentTeam>& teams, std::string_view hero)
{
    return std::ranges::any_of(teams, [&](const TournamentTeam& team) { return Contains(team.usedHeroes, hero); });
}
} // namespace

// ---- the sheets

const ResTournamentCost& TournamentResMgr::GetCost(TournamentTitle title) { return s_costs.Get(title); }

ResTournamentReward TournamentResMgr::GetTournamentReward(TournamentTitle title)
{
    ResTournamentReward row = s_rewards.Get(title);
    const auto* told = FindIn(*s_told, title, &TournamentRewardInfo::title);
    if (!told) return row;
    row.title = title;
    row.rewards.clear();
    for (const GameThingInfo& thing : told->rewards) row.rewards.push_back({thing.thing, thing.key, thing.count});
    return row;
}

std::vector<ResTournamentReward> TournamentResMgr::GetTournamentRewards()
{
    if (s_told->empty()) return s_rewards.Rows();
    std::vector<ResTournamentReward> rows;
    for (const TournamentRewardInfo& told : *s_told) rows.push_back(GetTournamentReward(told.title));
    return rows;
}

void TournamentResMgr::SetServerRewards(std::vector<TournamentRewardInfo> rewards) { *s_told = std::move(rewards); }

// ---- the whole of it

bool TournamentMgr::CheckEnable() { return kOpen.IsOpen(); }
int TournamentMgr::GetMaxApplyCount() { return kMaxHeroes > 0 ? kMaxHeroes : kUsual; }

bool TournamentMgr::HasBegun() const { return m_now.startTime / 1000 <= KUtility::NowSecond(); }

bool TournamentMgr::GetTournamentActive() const
{
    const bool canJoin = HasBegun() && m_applyEnd && !m_applyEnd.HasPassed();
    return CheckEnable() && (canJoin || m_hasApplied) && m_now.phase != TGP_END;
}
bool TournamentMgr::IsNotice() const { return GetTournamentActive() && !m_hasApplied && Token().IsHeld(); }

bool TournamentMgr::IsFree(std::string_view hero) const { return Contains(m_now.freeHeroes, hero); }

Deadline TournamentMgr::GetRemaining() const
{
    if (m_now.phase == TGP_APPLY) return HasBegun() ? m_applyEnd : Deadline();
    // The next tournament may begin then. A second later the server is sure to have noticed.
    if (m_now.field->phase == TFP_END) return Deadline::At(m_now.endTime > 0 ? m_now.endTime / 1000 + 1 : 0);
    const TournamentSquad* squad = GetLastSquad();
    return squad ? StepEnd(squad->squadPhase) : Deadline();
}

void TournamentMgr::OpenView()
{
    if (!kVersion.IsOpen()) return kVersion.Explain();
    if (!m_hasApplied && !Token().IsHeld()) {
        LackForResource({.title = "TOURNAMENT/TITLE",
                         .content = Text("ERROR/NOT_ENOUGH", {Token().Name().Shown()}),
                         .resource = GameTournamentToken,
                         .resourceCount = Token().Held(),
                         .resourceCapacity = Token().Limit()});
        return;
    }
    if (ClientContext::Instance().GetStackTopType() != ContextNodeType::Tournament)
        return static_cast<void>(
            SwitchIn(ContextNodeType::Tournament, {key::BI = std::string("screen_tournament_view_btn_enter")}));
    ShowTournament();
}

// ---- the player's matches

const TournamentSquad* TournamentMgr::GetLastSquad() const
{
    const std::string me = Me().UserId();
    const TournamentSquad* last = nullptr;
    TournamentFieldPhase floor = TFP_QUARTER;
    for (const TournamentSquad& squad : m_now.field->squads) {
        if (squad.fieldPhase < floor) continue;
        floor = squad.fieldPhase;
        const bool isKnown = std::ranges::none_of(squad.participants, [](const auto& one) { return one.userId.empty(); });
        if (isKnown && Find(squad, me)) last = &squad;
    }
    return last;
}

const TournamentSquad* TournamentMgr::GetSquadByFieldPhase(TournamentFieldPhase round) const
{
    const std::string me = Me().UserId();
    const auto& squads = m_now.field->squads;
    return FindIn(squads, [&](const TournamentSquad& one) { return one.fieldPhase == round && Find(one, me); });
}

const TournamentParticipant* TournamentMgr::GetOwnParticipantByFieldPhase(TournamentFieldPhase round) const
{
    const TournamentSquad* squad = GetSquadByFieldPhase(round);
    return squad ? Find(*squad, Me().UserId()) : nullptr;
}

const TournamentParticipant* TournamentMgr::GetLastOwnInfo() const
{
    const TournamentSquad* squad = GetLastSquad();
    return squad && squad->participants.size() == 2 ? Find(*squad, Me().UserId()) : nullptr;
}

const TournamentParticipant* TournamentMgr::GetLastOppInfo() const
{
    const TournamentParticipant* own = GetLastOwnInfo();
    if (!own) return nullptr;
    const auto& both = GetLastSquad()->participants;
    return &both[own == &both[0] ? 1 : 0];
}

const TournamentParticipant* TournamentMgr::GetPersonData() const
{
    if (const TournamentParticipant* own = GetLastOwnInfo()) return own;
    return m_now.person.Has() ? &*m_now.person : nullptr;
}

TournamentFieldPhase TournamentMgr::GetLastPhaseByUserId(std::string_view userId) const
{
    int last = TFP_NONE;
    for (const TournamentSquad& squad : m_now.field->squads)
        if (const TournamentParticipant* one = Find(squad, userId); one && squad.fieldPhase >= last)
            last = squad.fieldPhase + (one->rank == 1);
    return static_cast<TournamentFieldPhase>(last);
}

Deadline TournamentMgr::StepEnd(TournamentSquadPhase step) const
{
    return step == TSP_BAN ? m_banEnd : step == TSP_DEPLOY ? m_deployEnd : step == TSP_BATTLE ? m_battleEnd : Deadline();
}

bool TournamentMgr::CanRetreat() const
{
    const TournamentSquad* squad = GetLastSquad();
    const TournamentParticipant* own = GetLastOwnInfo();
    return own && squad->squadPhase != TSP_NONE && squad->squadPhase != TSP_END && !own->isGiveUp;
}

// ---- actions

Outcome<Answer> TournamentMgr::SendUpdate()
{
    return CheckEnable() ? m_update.Join<MSG_TOURNAMENT_UPDATE_REQ>() : Outcome<Answer>(Answer{});
}

Process TournamentMgr::Apply(std::vector<TournamentApplySelectedHero> heroes, bool goesOn)
{
    const auto turn = m_deed.Take();
    if (!turn) co_return;
    const std::vector<SheetThing>& fee = TournamentResMgr::GetCost(TCT_APPLY).things;
    if (!m_hasApplied && !fee.empty()) {
        const auto time = [](int seconds) { return KUtility::GetFriendlyTimeString(seconds); };
        if (!co_await ResourceCostConfirm(
                {.title = "TOURNAMENT/APPLY_TITLE",
                 .content = Text("TOURNAMENT/APPLY_TEXT", {time(kClosing), time(kBanning + kDeploying + kFighting)}),
                 .items = ThingsOf(InfosOf(fee))}))
            co_return;
        for (const SheetThing& thing : fee)
            if (!Afford({thing.thing, thing.count, thing.id})) co_return;
    }
    const Answer answer = co_await Covered(m_deed.Call<MSG_TOURNAMENT_APPLY_REQ>({.heroes = std::move(heroes)}));
    const bool isHere = ClientContext::Instance().GetStackTopType() == ContextNodeType::Tournament;
    if (answer && isHere && !goesOn) OpenView();
}

bool TournamentMgr::HeroBanSelected(const std::string& id)
{
    const TournamentParticipant* other = GetLastOppInfo();
    const auto isHis = [&](const TournamentHero& hero) { return hero.hero->id == id; };
    if (!other || std::ranges::none_of(other->heroes, isHis)) return false;
    if (Contains(m_bans, id)) return true;
    if (m_bans.size() == kBans) m_bans.erase(m_bans.begin());
    m_bans.push_back(id);
    OnUpdate();
    if (m_banEnd && !IsPending(&Self::BanInTime)) BanInTime(); // in the last seconds
    return true;
}

bool TournamentMgr::EditDefendTeam(int slot)
{
    return SwitchIn(ContextNodeType::DefendDeploy,
                    {key::Defence = BATTLE_MODE_TOURNAMENT, key::DefendedPlace = std::to_string(slot)});
}

bool TournamentMgr::EnterEdit(int defenderPos)
{
    const TournamentParticipant* other = GetLastOppInfo();
    BattleEditTeamBasicSnapshot::Expect(0);
    if (other)
        for (const TournamentTeam& defence : other->defenses)
            if (defence.pos == defenderPos) BattleEditTeamBasicSnapshot::Expect(defence.power);
    return SwitchIn(ContextNodeType::TournamentEditTeam,
                    {key::Snapshot = Passby(BattleEditTeamBasicSnapshot::Make(AttackOn(defenderPos))),
                     key::BI = std::string("screen_tournament_campaign_setup_btn_enter")});
}

Process TournamentMgr::Retreat()
{
    const auto match = [this] {
        const TournamentSquad* squad = GetLastSquad();
        return std::pair(m_now.startTime.Get(), squad ? squad->fieldPhase.Get() : TFP_NONE);
    };
    const auto asked = match();
    if (!co_await Ask("TOURNAMENT/RETREAT_TIP_TITLE", "TOURNAMENT/RETREAT_TIP_TEXT")) co_return;
    if (match() != asked || !CanRetreat()) co_return; // that match is over
    co_await Send<MSG_TOURNAMENT_RETREAT_REQ>();
    SendUpdate();
}

// The two that are locked count, even if the player doesn't press the button before the time is over.
void TournamentMgr::BanInTime()
{
    const TournamentSquad* squad = GetLastSquad();
    const TournamentParticipant* own = GetLastOwnInfo();
    const bool isOpen = own && squad->squadPhase == TSP_BAN && !own->setupReady && !m_banEnd.HasPassed();
    if (isOpen && m_bans.size() == kBans) SendBan();
}

bool TournamentMgr::HasPrize() const
{
    const std::string me = Me().UserId();
    return std::ranges::any_of(m_now.field->records, [&](const TournamentRewardsRecord& record) {
        return record.userId == me && record.final && !record.finalRewards.empty();
    });
}

void TournamentMgr::ReqRewards()
{
    if (HasPrize()) m_rewards.Call<MSG_TOURNAMENT_REWARD_REQ>();
}

// ---- heroes for attacks and defences

BattlePlan TournamentMgr::AttackOn(int defenderPos) const
{
    const TournamentSquad* squad = GetLastSquad();
    const TournamentFieldPhase round = squad ? squad->fieldPhase.Get() : TFP_NONE;
    return {.mode = BATTLE_MODE_TOURNAMENT,
            .team = BattleTeam_Tournament,
            .least = kLeast,
            .ifEmpty = "ERROR/TOURNAMENT_TEAM_NOT_ENOUGH",
            .back = "screen_tournament_campaign_editteam_btn_back",
            .heroes = [] { return HeroesOf(Instance().GetLastOwnInfo()); },
            .mayFight =
                [](UnitKind kind, std::string_view id) { // each hero attacks once
                    const TournamentParticipant* own = Instance().GetLastOwnInfo();
                    return kind == UnitKind::Hero && own && !Has(own->attackers, id);
                },
            .advice = "EDITTEAM/EACH_ONCE",
            .until = m_battleEnd,
            .closed = ErrorText(TOURNAMENT_OPPONENT_NOT_EXIST),
            .gone = [round] { return WhyGone(round, TSP_BATTLE, TOURNAMENT_OPPONENT_NOT_EXIST); },
            .send =
                [defenderPos, round](std::string_view) {
                    if (const TournamentParticipant* own = Instance().GetLastOwnInfo())
                        CombatMessage::SendTournamentComabtInitReq(own->fieldKey.Get(), defenderPos, round);
                }};
}

BattlePlan TournamentMgr::DefencePlan(const std::string& slot)
{
    const int pos = Parse<int>(slot).value_or(0);
    const TournamentSquad* squad = Instance().GetLastSquad();
    const TournamentFieldPhase round = squad ? squad->fieldPhase.Get() : TFP_NONE;
    BattlePlan plan{.mode = BATTLE_MODE_TOURNAMENT,
                    .team = BattleTeam_None,
                    .least = static_cast<int>(kTeam),
                    .ifEmpty = "TOURNAMENT/TIP_DEPLOY_NOT_READY_OK",
                    .back = "screen_tournament_campaign_editteam_btn_back",
                    .heroes = [] { return HeroesOf(Instance().GetLastOwnInfo()); },
                    .until = Instance().m_placeUntil,
                    .gone = [round] { return WhyGone(round, TSP_DEPLOY, BATTLE_STARTED); }};
    plan.mayFight = [pos](UnitKind kind, std::string_view id) { // not if it is part of the other defence
        const TournamentParticipant* own = Instance().GetLastOwnInfo();
        if (!own || kind == UnitKind::Troop) return false;
        const auto* tower = FindIn(own->towers, [&](const TournamentTower& one) {
            return Tower::GetUid(one.info->type, one.info->donateOwner) == id;
        });
        const std::string type(tower ? std::string_view(tower->info->type) : id);
        return std::ranges::none_of(own->defenses, [&](const TournamentTeam& team) {
            const DefenderInfo& placed = *team.defenderTeam;
            const bool isThere = kind == UnitKind::Tower ? placed.tower.Has() && placed.tower->type == type
                                                         : Contains(placed.heros, id, &ProxyDefHero::id);
            return team.pos != pos && isThere;
        });
    };
    plan.towers = [] {
        std::vector<TowerBlueprint> towers;
        if (const TournamentParticipant* own = kTowers ? Instance().GetLastOwnInfo() : nullptr)
            for (const TournamentTower& tower : own->towers) towers.push_back(tower.info);
        return towers;
    };
    return plan;
}

DefenderInfo TournamentMgr::DefenceAt(const std::string& slot) const
{
    const TournamentParticipant* own = GetLastOwnInfo();
    if (!own) return {};
    const auto* team = FindIn(own->defenses, Parse<int>(slot).value_or(0), &TournamentTeam::pos);
    return team ? DefenderInfo(team->defenderTeam) : DefenderInfo();
}

// ---- answers

void TournamentMgr::HandleUpdate(MsgTournamentUpdateRsp& answer)
{
    TournamentResMgr::SetServerRewards(std::move(answer.rewards));
    m_hasApplied = answer.person.Has();
    Opt<TournamentField> field = std::exchange(answer.field, std::move(m_now.field)); // SetField compares the two
    const int ban = answer.banTime, deploy = answer.depolyTime, battle = answer.battleTime;
    m_now = std::move(answer);
    const bool isOpen = m_now.applyTime > 0 && m_now.startTime > 0;
    const std::int64_t end = isOpen ? m_now.startTime / 1000 + m_now.applyTime : 0;
    m_applyEnd = Deadline::At(end);
    m_changeEnd = Deadline::At(isOpen ? end - ClientReduceTime : 0);
    SetField(std::move(field), ban, deploy, battle);
    CheckTournamentSate();
    Cancel(&Self::Begins);
    if (!HasBegun()) RealLater(*this, static_cast<double>(m_now.startTime / 1000 - KUtility::NowSecond()), &Self::Begins);
}

void TournamentMgr::SetField(Opt<TournamentField> field, int ban, int deploy, int battle)
{
    const auto match = [&] {
        const TournamentSquad* squad = GetLastSquad();
        return squad ? std::pair(squad->fieldPhase.Get(), squad->squadPhase == TSP_BAN) : std::pair(TFP_NONE, false);
    };
    const auto before = match();
    m_now.field = std::move(field);
    if (match() != before) m_bans.clear();
    // While a step runs it has an end, even if that has passed on the client: then the screen asks the server again.
    const auto within = [](int left) { return left > 0 ? Deadline::At(KUtility::NowSecond() + left) : Deadline(); };
    m_banEnd = within(ban);
    m_deployEnd = within(deploy);
    m_battleEnd = within(battle);
    // Outside the step it is too late.
    const auto inTime = [](int left, int early) { return Deadline::At(KUtility::NowSecond() + std::max(left, 0) - early); };
    m_placeUntil = inTime(deploy, ClientReduceTime);
    m_fightUntil = inTime(battle, ClientReportTime);
    Cancel(&Self::BanInTime);
    if (m_banEnd) RealLater(*this, m_banEnd.Remaining() - ClientReduceTime, &Self::BanInTime);
    Remind();
    Notices::Touch("Tournament");
    OnUpdate();
    NotificationForPromotion();
    Cancel(&Self::IntervalUpdate);
    if (const float wait = PollsAfter(*this); wait > 0 && CanRetreat()) Later(wait, &Self::IntervalUpdate);
    // The server may need a while to pair the players. Their first match must not begin unnoticed.
    const bool isPairing = m_now.phase == TGP_MATCH || (m_now.phase == TGP_APPLY && m_applyEnd);
    if (m_hasApplied && isPairing && !GetLastSquad())
        RealLater(*this, m_applyEnd.Remaining() + kReadyPolls, &Self::IntervalUpdate);
}

void TournamentMgr::IntervalUpdate()
{
    if (GameUI::CurrentScreen() == "Tournament") // this screen sends its own requests
        Later(std::max(PollsAfter(*this), 1.0f), &Self::IntervalUpdate);
    else
        SendUpdate();
}

void TournamentMgr::HandleApply(MsgTournamentApplyRsp& answer)
{
    m_hasApplied = answer.result || answer.person.Has();
    m_now.person = std::move(answer.person);
    m_now.participantsCount = answer.participantsCount;
    if (!answer.result) Toast("TOURNAMENT/TIP_APPLY_FAIL", MessageType::Warning);
    Notices::Touch("Tournament");
    OnUpdate();
    SendUpdate(); // an application can bring the start forward
}

void TournamentMgr::HandleRewards(const MsgTournamentRewardRsp& answer)
{
    if (!answer.result || answer.rewards.empty()) return;
    ReceivedThings::TriggerChestReceived(answer.rewards);
    ShowGains(
        {.things = ThingsOf(answer.rewards), .title = "ALLIANCE/LOOT/REWARD_TITLE", .desc = "ALLIANCE/LOOT/REWARD_CONTENT"});
    Instance().SendUpdate(); // it doesn't wait any more
}

bool TournamentMgr::MayApplyFor(const ChatLine& news)
{
    constexpr int kClocksDiffer = 5; // seconds; players can't apply before the start
    const std::int64_t start = Parse<std::int64_t>(news.values[1]).value_or(0) / 1000, since = KUtility::NowSecond() - start;
    return CheckEnable() && news.values[0] == "trigger" && start > 0 && since >= -kClocksDiffer && since < news.Number(3);
}

void TournamentMgr::Reload(const ChatLine& news)
{
    const auto start = Parse<std::int64_t>(news.values[1]).value_or(0);
    const bool isRunning = GetLastSquad() && CanRetreat();
    if (!CheckEnable() || isRunning || start < 1 || (m_now.startTime > 0 && m_now.startTime >= start)) return;
    m_now = {};
    m_hasApplied = false;
    m_applyEnd = m_changeEnd = m_banEnd = m_deployEnd = m_battleEnd = m_placeUntil = m_fightUntil = {};
    if (MayApplyFor(news))
        CenterMessage({.title = "TOURNAMENT/TITLE", .content = "TOURNAMENT/MESSAGE_BEGIN", .icon = *kIcon, .isCurrent = [news] {
                           return MayApplyFor(news) && !Instance().m_hasApplied;
                       }});
    SendUpdate();
}

// ---- reminders and announcements

void TournamentMgr::Begins()
{
    Remind();
    Notices::Touch("Tournament");
    OnUpdate();
}

// Plans the reminders anew with each answer.
void TournamentMgr::Remind()
{
    const double left = m_applyEnd && HasBegun() ? m_applyEnd.Remaining() : 0;
    Cancel(&Self::Tell5);
    Cancel(&Self::Tell1);
    if (left > 300) RealLater(*this, left - 300, &Self::Tell5);
    if (left > 60) RealLater(*this, left - 60, &Self::Tell1);
}

void TournamentMgr::TellMinutes(int minutes)
{
    if (m_applyEnd.Remaining() > minutes * 60 - kLate)
        Toast(Text(m_hasApplied ? "TOURNAMENT/MESSAGE_1MIN_TEXT" : "TOURNAMENT/MESSAGE_JOIN", {std::to_string(minutes)}),
              MessageType::Warning);
}

// Announces each round once, even after a restart.
void TournamentMgr::NotificationForPromotion() const
{
    const TournamentSquad* squad = kTellsRounds ? GetLastSquad() : nullptr;
    if (!squad) return;
    const TournamentParticipant* own = GetLastOwnInfo();
    const bool isOut = own && own->rank == 2;
    const std::string round = fmt::format("{}:{}{}", m_now.startTime.Get(), EnumName(squad->fieldPhase.Get()), isOut ? 2 : 1);
    if (Preferences::GetText(kTold) == round) return;
    Preferences::SetText(kTold, round);
    Preferences::Save();
    const auto isCurrent = [isOut, start = m_now.startTime.Get(), phase = squad->fieldPhase.Get()] {
        const TournamentMgr& now = Instance();
        const TournamentSquad* latest = now.GetLastSquad();
        return latest && latest->fieldPhase == phase && now.m_now.startTime == start &&
               (isOut || now.m_now.field->phase != TFP_END);
    };
    CenterMessage({.title = "TOURNAMENT/TITLE",
                   .content = isOut                            ? "TOURNAMENT/ELIMINATED"
                              : squad->fieldPhase == TFP_FINAL ? "TOURNAMENT/ROUND_4"
                              : squad->fieldPhase == TFP_SEMI  ? "TOURNAMENT/ROUND_3"
                                                               : "TOURNAMENT/ROUND_1",
                   .icon = *kIcon,
                   .isCurrent = isCurrent});
}

// Ends a battle that doesn't count any more: when the next round has begun, or before the fight when the match is over, for
// example because the opponent has given up. A fight that has begun by then ends with its own time limit.
void TournamentMgr::CheckTournamentSate() const
{
    const TournamentSquad* squad = GetLastSquad();
    const Battle& battle = Battle::Current();
    const bool isFighting = CombatMgr::Instance().IsInCombat(), isPlacing = CombatMgr::Instance().IsInDeploy();
    const bool isOver = squad && (squad->squadPhase == TSP_BAN || (squad->squadPhase == TSP_END && isPlacing));
    if (!isOver || !(isFighting || isPlacing) || battle.isReplay || battle.mode->mode != BATTLE_MODE_TOURNAMENT) return;
    Log("Tournament force to retreat!");
    isFighting ? CombatMgr::Instance().Retreat() : CombatMgr::Instance().Leave();
}

} // namespace kelmor
