#include "modes/bosses/TimedBoss.h"

#include "battle/Battle.h"
#include "battle/Encounters.h"
#include "battle/Modes.h"
#include "battle/flow/CombatMgr.h"
#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/LootMgr.h"
#include "collection/troops/TroopIds.h"
#include "collection/troops/TroopRows.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Find.h"
#include "engine/Preferences.h"
#include "modes/festival/SpecialEventMgr.h"
#include "player/Player.h"
#include "social/Rankings.h"
#include "ui/RewardTiers.h"
#include "ui/UIUtility.h"
#include "ui/accounts/ServerGroupMgr.h"

#include <cmath>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kMostInRanking{"WorldBossRankingMaxCount", 0};
const Setting<bool> kChoosesTen{"TenHeroAutoSelectPreset", true};
const Setting<bool> kOnlyOtherGroups{"WorldbossMessageGroupIdFilter", false};

// Whether the player has already been notified of this boss, also before a restart of the app.
bool Remember(const char* entrance, const std::string& start)
{
    const std::string key = std::string(entrance) + "Reminder";
    if (Preferences::GetText(key) == start) return false;
    Preferences::SetText(key, start);
    Preferences::Save();
    return true;
}
} // namespace

const TimedBossRow* TimedBoss::Who() const
{
    if (m_session->id.empty() || m_session->until.HasPassed()) return nullptr;
    return FindIn(rules.rows(), m_session->id, &TimedBossRow::campaignId);
}

Deadline TimedBoss::Until() const { return Who() ? m_session->until : Deadline(); }

const std::vector<EncounterInfo>& TimedBoss::ArmyOf(std::string_view campaign) const
{
    const auto [place, isNew] = m_session->armies.try_emplace(std::string(campaign));
    if (isNew) place->second = Encounters::GetEncounterData(EncounterOf(campaign), CampaignDifficultyNormal);
    return place->second;
}

int TimedBoss::FoodCost() const { return Who() ? Who()->CostOf(m_session->tries) : 0; }

bool TimedBoss::MayFight(UnitKind kind, std::string_view id) const
{
    if (kind == UnitKind::Spell || (kind == UnitKind::Troop && id == kDefaultTroopIndex)) return true;
    return !m_session->used.contains(id);
}

// ---- from place to place

void TimedBoss::Open()
{
    if (!Who()) return static_cast<void>(Ask());
    SwitchIn(rules.setup, {key::BI = std::string(rules.way) + "_setup"});
}

bool TimedBoss::Choose()
{
    if (!Who() || !Health()) return false; // it isn't known yet which units have fought
    if (!BattleEditTeamBasicSnapshot::HasCandidates(Plan(), rules.mode != BATTLE_MODE_TEN_HERO)) {
        Toast("TENHERO/ALL_HERO_USED", MessageType::Warning);
        return false;
    }
    return Afford({GameFoodCurrency, FoodCost()}) && SwitchIn(rules.edit, {key::Snapshot = Passby(Team())});
}

void TimedBoss::AddTry(const Battle& battle)
{
    ++m_session->tries;
    m_session->chosen.clear();
    for (const BattleHero& hero : battle.playerHeroes) {
        m_session->used.emplace(hero.memHero->id);
        if (const std::string troop = TroopIdOf(*hero.memHero); !troop.empty()) m_session->used.insert(troop);
    }
}

// The heroes of a try that hasn't ended are chosen again. Ten heroes are chosen anew for each try.
std::shared_ptr<BattleEditTeamBasicSnapshot> TimedBoss::Team() const
{
    TeamBaseInfo team = BattleEditTeamBasicSnapshot::LastTeam(rules.team, m_session->id);
    const bool isTen = rules.mode == BATTLE_MODE_TEN_HERO;
    if (isTen || !m_session->chosen.empty()) team.heroes.clear();
    if (isTen) team.troopId.clear(); // each hero leads their own soldiers
    if (!isTen || kChoosesTen)
        for (const std::string& hero : m_session->chosen) team.heroes.push_back({.HeroId = hero});
    return std::make_shared<BattleEditTeamBasicSnapshot>(Plan(), std::move(team));
}

BattlePlan TimedBoss::Plan() const
{
    return {.mode = rules.mode,
            .team = rules.team,
            .secondary = m_session->id,
            .slots = rules.slots(),
            .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
            .back = "screen_" + std::string(rules.way) + "_editteam_btn_back",
            .mayFight = [this](UnitKind kind, std::string_view id) { return MayFight(kind, id); },
            .cost = [this] { return Price{GameFoodCurrency, FoodCost()}; },
            .advice = "EDITTEAM/EACH_ONCE",
            .until = m_session->until,
            .closed = TimeoutText(),
            .gone =
                [this, start = m_session->start] {
                    if (Who() && m_session->start == start) return Text();
                    return m_session->hasFallen ? FallText() : TimeoutText();
                },
            .send =
                [this](std::string_view commander) {
                    const State& boss = *m_session;
                    rules.fight({boss.id, EncounterOf(boss.id)},
                                boss.id + std::to_string(boss.alliance) + std::to_string(boss.start), commander);
                }};
}

void TimedBoss::ShowRewards() const
{
    const TimedBossRow* boss = Who();
    if (!boss) return;
    RewardTiers rewards{
        .title = "WORLDBOSS/REWARDS",
        .text = Text("WORLDBOSS/YOUR_DAMAGE", {UIUtility::NumFormat(m_session->totalDamage)}),
        .until = m_session->until,
        .tiers = {{.who = "WORLDBOSS/EACH_TRY", .things = LootMgr::GetCombatRewardsFromLoots(boss->lootTable, true)}}};
    SpecialEventMgr::CheckEventLoots(rules.mode, rewards.tiers.front().things);
    for (const BossRewardRow& row : rules.rewards()) {
        if (!row.IsOf(boss->campaignId)) continue;
        RewardTier& tier = rewards.tiers.emplace_back(RewardTier{.who = Text(row.name), .things = {}});
        tier.things = ThingsOf(InfosOf(row.rewards));
        if (row.point > 0)
            tier.least = Text("WORLDBOSS/FROM_POINTS", {std::to_string(row.point)});
        else if (row.requireDamage > 0)
            tier.least = Text("WORLDBOSS/FROM_DAMAGE", {UIUtility::StatsFormat(row.requireDamage)});
        tier.isOwn = &row == RewardOf(rules.rewards(), boss->campaignId, m_session->totalRank, m_session->totalDamage);
    }
    rewards.isCurrent = [this, start = m_session->start] { return Who() && m_session->start == start; };
    Show(std::move(rewards));
}

// ---- requests

Outcome<Answer> TimedBoss::Ask() const { return rules.lock.IsOpen() ? rules.ask() : Answer{}; }
Outcome<Answer> TimedBoss::AskRecord() const { return IsOurs() ? rules.askRecord() : Answer{}; }
Outcome<Answer> TimedBoss::AskRanking() const { return IsOurs() ? rules.askRanking(kMostInRanking) : Answer{}; }

// An alliance's boss doesn't follow a player into another alliance.
bool TimedBoss::IsOurs() const
{
    return rules.lock.IsOpen() && (!rules.lock.alliance || m_session->alliance == Me().allianceId);
}

void TimedBoss::HandleUpdate(const MsgAllianceMiniBossUpdateRsp* state)
{
    const auto& rows = rules.rows();
    const auto row =
        state ? std::ranges::find(rows, std::string_view(state->campaignId), &TimedBossRow::campaignId) : rows.end();
    const std::int64_t left = row == rows.end() ? 0 : row->lifeTime - state->usedTime;
    if (left <= 0) return Leave();
    Appear({.id = row->campaignId,
            .start = state->startTime,
            .alliance = state->allianceId,
            .until = Deadline::After(static_cast<double>(left)),
            .tries = state->tryCount});
}

// If it is the same boss as before, only updates its end and the number of tries. The bosses of all alliances come at the same
// time.
void TimedBoss::Appear(State boss)
{
    if (Who() && m_session->id == boss.id && m_session->start == boss.start && m_session->alliance == boss.alliance) {
        m_session->tries = boss.tries;
        m_session->until = boss.until;
        return onUpdate();
    }
    *m_session = std::move(boss);
    const TimedBossRow* who = Who();
    if (who && rules.lock.IsOpen() && m_session->tries == 0 &&
        Remember(rules.entrance, m_session->id + ":" + std::to_string(m_session->start)))
        CenterMessage({.title = Text(std::string(rules.texts) + "TRIGGER_TITLE"),
                       .content = Text(std::string(rules.texts) + "TRIGGER_TEXT", {Text(who->nameKey).Shown()}),
                       .icon = who->icon,
                       .isCurrent = [this, start = m_session->start] { return Who() && m_session->start == start; }});
    onUpdate();
}

// Also ends the player's fight against the boss. The boss's end is reported in several ways, and any of them may be the first.
void TimedBoss::Leave(bool hasFallen)
{
    *m_session = {.hasFallen = hasFallen || m_session->hasFallen};
    if (hasFallen && GameUI::CurrentScreen() == rules.screen)
        Toast(FallText(), MessageType::Warning); // the set-up screen closes
    onUpdate();
    const Battle& battle = Battle::Current();
    const bool isFought = battle.mode && battle.mode->mode == rules.mode && !battle.isReplay;
    if (isFought && CombatMgr::Instance().IsInCombat()) CombatMgr::Instance().Retreat();
}

void TimedBoss::HandleRecord(const MsgWorldBossRecordRsp* told)
{
    const MsgWorldBossRecordRsp record = told ? *told : MsgWorldBossRecordRsp();
    State& s = *m_session;
    s.tries = record.tryCount;
    s.totalRank = record.totalRank;
    s.totalDamage = record.totalDamage;
    s.maxRank = record.maxRank;
    s.maxDamage = record.maxDamage;
    s.used.clear();
    for (const WorldBossCampaignCasualty& unit : record.usedHeroes) s.used.emplace(unit.heroId);
    s.chosen.clear();
    for (const WorldBossCampaignCasualty& unit : record.curTryCountUsedHeroesRecord) s.chosen.emplace_back(unit.heroId);
    s.health = HealthIn(record);
    if (s.health <= 0) {
        // The record also has no enemies once the boss has left, or is about to. That isn't a fall.
        const bool isTimeUp = s.until.Remaining() <= 1;
        if (told && isTimeUp && Who() && GameUI::CurrentScreen() == rules.screen) Toast(TimeoutText(), MessageType::Warning);
        return Leave(told && !isTimeUp);
    }
    onUpdate();
}

float TimedBoss::HealthIn(const MsgWorldBossRecordRsp& record) const
{
    const auto& army = ArmyOf(m_session->id);
    const auto boss = std::ranges::find_if(army.rbegin(), army.rend(), &EncounterInfo::IsBoss);
    auto unit = record.enemyHeroes.end();
    if (rules.lock.alliance) unit = std::ranges::find(record.enemyHeroes, true, &WorldBossCampaignCasualty::isBoss);
    if (unit == record.enemyHeroes.end() && boss != army.rend())
        unit = std::ranges::find(record.enemyHeroes, std::string_view(boss->UnitId), &WorldBossCampaignCasualty::heroId);
    if (unit == record.enemyHeroes.end() || unit->hp == 0) return 0;
    const float whole = static_cast<float>(unit->hp), left = (whole - static_cast<float>(unit->casualty)) * 100;
    const bool isBegun = rules.countsStarted && std::fmod(left, whole) > 0;
    return std::clamp(left / whole + (isBegun ? 1 : 0), 0.0f, 100.0f);
}

void TimedBoss::HandleRanking(MsgWorldBossHistoryRsp* ranking)
{
    m_session->totals = ranking ? std::move(ranking->totalDamageHistory) : std::vector<WorldBossCampaignHistory>();
    m_session->bests = ranking ? std::move(ranking->maxDamageHistory) : std::vector<WorldBossCampaignHistory>();
    for (const auto* list : {&m_session->totals, &m_session->bests}) KnowThoseOn(*list);
    onRanking();
}

// ---- chat links: campaign, player, action, start time

bool TimedBoss::IsMeant(const ChatLine& line) const
{
    if (!rules.lock.IsOpen()) return false;
    if (rules.lock.alliance) return line.values[1] == std::to_string(Me().allianceId);
    const std::string group = kOnlyOtherGroups ? ServerGroupMgr::GetGroupId(line.values[1]) : "";
    return group.empty() || group != Me().groupId;
}

void TimedBoss::Hear(const ChatLine& line)
{
    if (!IsMeant(line)) return;
    // Only identifies the boss, as servers may count it in milliseconds.
    const auto start = Parse<std::int64_t>(line.Value(3)).value_or(0);
    const std::string& action = line.values[2];
    if (action == "trigger") {
        const auto* row = FindIn(rules.rows(), line.values[0], &TimedBossRow::campaignId);
        const std::int64_t began = start > 0 ? std::min(start, line.time) : line.time;
        const Deadline until = row ? Deadline::At(began + row->lifeTime) : Deadline();
        if (until && !until.HasPassed() && !Who())
            Appear(
                {.id = line.values[0], .start = start, .alliance = rules.lock.alliance ? Me().allianceId : 0, .until = until});
    } else if (action == "success" || action == "timeout") {
        const bool isThisOne = line.values.size() < 4 || start == m_session->start || m_session->start == 0;
        if (!m_session->id.empty() && isThisOne) Leave(action == "success");
    }
}

Text TimedBoss::WordsOf(const ChatLine& line) const
{
    if (!IsMeant(line)) return {};
    const std::string &action = line.values[2], key = std::string(rules.texts) + ToUpper(action);
    if (action == "success" || action == "timeout") return Text(key);
    if (action != "trigger") return {};
    if (!rules.lock.alliance) return Text(key + "_TITLE");
    const auto* row = FindIn(rules.rows(), line.values[0], &TimedBossRow::campaignId);
    return row ? Text(key + "_TEXT", {Text(row->nameKey).Shown()}) : Text();
}

// ---- the ranking

std::vector<RankingLine> TimedBoss::Ranking(bool isBest) const
{
    std::vector<RankingLine> lines;
    for (const WorldBossCampaignHistory& who : isBest ? m_session->bests : m_session->totals)
        if (who.damage != 0)
            lines.push_back({.playerId = who.userId,
                             .place = who.rank,
                             .values = {UIUtility::StatsFormat(static_cast<float>(who.damage))},
                             .battleId = isBest ? std::max<std::int64_t>(who.battleId, 0) : 0});
    return lines;
}

RankingLine TimedBoss::Own(bool isBest) const
{
    for (RankingLine& line : Ranking(isBest))
        if (line.playerId == Me().UserId()) return std::move(line);
    const int damage = isBest ? m_session->maxDamage : m_session->totalDamage;
    return {.playerId = Me().UserId(),
            .place = isBest ? m_session->maxRank : m_session->totalRank,
            .values = {UIUtility::StatsFormat(static_cast<float>(damage))}};
}

// ---- what waits there

std::optional<UICampaignBaseInfo> TimedBossSetup::GetCampaignInfo() const
{
    const TimedBossRow* who = boss.Who();
    if (!who) return {};
    UICampaignBaseInfo info{.campaignName = who->nameKey,
                            .campaignDescription = who->descKey,
                            .chapter = who->chapter,
                            .cost = {GameFoodCurrency, boss.FoodCost()},
                            .loots = LootMgr::GetCombatRewardsFromLoots(who->lootTable, true),
                            .until = boss.Until(),
                            .closed = boss.TimeoutText(),
                            .ways = {{"WORLDBOSS/RANKING", [this] { ShowRanking(boss.Board()); }},
                                     {"WORLDBOSS/REWARDS", [this] { boss.ShowRewards(); }}}};
    if (const auto health = boss.Health()) info.progress = *health / 100;
    // Without the enemies' power: no player beats the boss alone, so a comparison would mislead.
    info.armyHeros = ArmyOf(boss.ArmyOf(who->campaignId));
    return info;
}

bool TimedBossSetup::Back()
{
    if (std::exchange(m_isLeft, true)) return false;
    if (!boss.Who()) boss.Ask(); // its time is up
    SwitchBack(boss.rules.back);
    return true;
}

} // namespace kelmor
