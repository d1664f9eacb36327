#include "alliance/war/AllianceWarMgr.h"

#include "alliance/AllianceMgr.h"
#include "alliance/war/BonusRewards.h"
#include "alliance/war/WarMap.h"
#include "battle/Battle.h"
#include "battle/Encounters.h"
#include "battle/Modes.h"
#include "battle/SiegeRows.h"
#include "battle/flow/Defences.h"
#include "battle/team/CombatSetup.h"
#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopSnapshot.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/GlobalConfig.h"
#include "config/SheetTable.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "proto/Record.h"
#include "ui/Prompts.h"
#include "ui/RewardTiers.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <map>

// The data of the alliance war, and the player's requests.
namespace kelmor
{

using namespace proto;

namespace
{
const Setting<int> kPrepare{"AllianceWarPrepareTime", 0}, kLimit{"AllianceWarLimitTime", 0},
    kCap{"AllianceWarTotalVictoryPoints", 0}, kRetreat{"AllianceWarRetreatTime", 0},
    kMembers{"AllianceWarActiveMemberRequire", 0}, kFixedBonus{"AllianceWarWinFixedBonus", 0},
    kDecay{"AllianceWarBuffDecayTime", 900}, kBounty{"AllianceWarBountyBuffLevel", 10};
const Setting<float> kEdge{"AllianceWarNodeBuffPentrationValue", 5}, kArmour{"AllianceWarNodeBuffDefenseValue", 5};
const Setting<bool> kAsksFirst{"AllianceWarAttackNotice", false}, kByHand{"AllianceWarTowerManualEnable", false};
const Setting<std::string> kMusic{"MusicAllianceWar", ""}, kLoot{"AllianceWarPossibleLootItem", ""},
    kRuleUrl{"AllianceWarRuleQAUrl", ""};

SheetTable<ResAllianceWarNode> s_nodes{"AllianceWar", &DescribeWarNode};
SheetTable<ResAllianceWarTier> s_tiers{"AllianceWarTier", &DescribeWarTier};
SheetTable<ResAllianceWarExDefender> s_towers{"AllianceWarExDefenderList", &DescribeWarExDefender};
SheetTable<SiegeTiersInfo> s_rewards{"AllianceWarTiers", &DescribeSiegeTier, {.repeated = Repeated::Collect}};

std::int64_t OwnAlliance() { return Me().allianceId > 0 ? Me().allianceId : -1; }

// None if the time has passed: a place isn't shielded any more, a phase has no time left.
Deadline Coming(std::int64_t time)
{
    const std::int64_t left = time - KUtility::NowMilliSec();
    return left > 0 ? Deadline::After(static_cast<double>(left) / 1000) : Deadline();
}
} // namespace

Text UIAllianceWarNodeDetailInfo::Title() const
{
    return Text::Ready(Text("ALLIANCE/WAR_NODE_" + std::to_string(nodeLevel)).Shown() + " #" + std::to_string(number));
}
bool UIAllianceWarNodeDetailInfo::CanRetreat() const { return IsOwner && isFriend && kRetreat < kLimit; }

// ---- from the hall

Outcome<Answer> AllianceWarMgr::RequestWarInfo() { return m_asking.Join<MSG_ALLIANCE_WAR_INFO_REQ>(); }

void AllianceWarMgr::HandleInfo(const MsgAllianceWarInfoRsp& answer)
{
    m_info = answer.war;
    m_canWar = answer.canWar;
    Me().allianceWarStart = GetPhase() == Phase::Fight && m_canWar;
    OnAllianceWarUpdate();
}

void AllianceWarMgr::HandleStart(const MsgAllianceWarStartRsp& answer)
{
    m_info.allianceWarId = answer.warId;
    m_info.startTime = answer.startTime;
    m_info.state = AllianceWarInProcess;
    OnAllianceWarUpdate();
    RequestWarInfo(); // requests the opponents
}

AllianceWarMgr::Phase AllianceWarMgr::GetPhase() const
{
    const std::int64_t now = KUtility::NowMilliSec();
    if (m_info.state == AllianceWarInProcess)
        return now < WarHours{m_info.startTime, kPrepare, kLimit}.Begin() ? Phase::Prepare : Phase::Fight;
    return m_info.state == AllianceWarFinished && m_info.guardTime > now ? Phase::Rest : Phase::Choose;
}

Deadline AllianceWarMgr::PhaseEnd() const
{
    const WarHours hours{m_info.startTime, kPrepare, kLimit};
    switch (GetPhase()) {
    case Phase::Prepare:
        return Coming(hours.Begin());
    case Phase::Fight:
        return Coming(hours.End());
    case Phase::Rest:
        return Coming(m_info.guardTime);
    default:
        return {};
    }
}

bool AllianceWarMgr::HasEnoughMembers() { return AllianceMgr::Instance().GetMemberCount() >= kMembers; }

Process AllianceWarMgr::DeclareWar(std::int64_t opponent)
{
    const auto* other = FindIn(m_info.warOpponents, opponent, &AllianceWarOpponentInfo::allianceId);
    if (!other) co_return;
    const AllianceMgr& alliances = AllianceMgr::Instance();
    if (!alliances.May(AllianceDeed::DeclareWar)) {
        Toast("ERROR/ALLIANCE_NOT_ENOUGH_PERMISSION", MessageType::Warning);
        co_return;
    }
    if (!HasEnoughMembers()) {
        Toast("ERROR/ALLIANCE_WAR_NOT_ENOUGH_ACTIVE_MEMBER", MessageType::Warning);
        co_return;
    }
    const auto turn = m_deed.Take();
    if (!turn || !co_await Ask("ALLIANCE/DECLARE_WAR_TITLE", Text("ALLIANCE/DECLARE_WAR_TEXT", {std::string(other->name)})))
        co_return;
    PlayUISound("alliance_war");
    co_await m_deed.Call<MSG_ALLIANCE_WAR_START_REQ>({.opponentId = opponent});
}

Outcome<Answer> AllianceWarMgr::SendAllianceWarRankReq() { return m_asking.Join<MSG_ALLIANCE_WAR_LEADER_BOARD_REQ>(); }

void AllianceWarMgr::HandleLeaderBoard(const MsgAllianceWarLeaderBoardRsp& answer)
{
    m_board = answer.allianceLeaderBoard;
    m_rating = answer.rating;
    OnAllianceWarUpdate();
}

void AllianceWarMgr::ShowAllianceWarRankRuleInfo() const
{
    ShowRule({.title = "RULE/ALLIANCE_RATING_TITLE",
              .content = "RULE/ALLIANCE_RATING_CONTENT",
              .extra = m_rating > 0 ? Text("RULE/ALLIANCE_RATING_EXTRA_CONTENT", {UIUtility::NumFormat(m_rating)}) : Text()});
}

void AllianceWarMgr::ShowWeeklyRewards() const
{
    int own = 0;
    for (const AllianceLeaderBoardEntry& entry : m_board)
        if (entry.name == Me().AllianceName()) own = entry.rank;
    RewardTiers rewards{.title = "ALLIANCEWAR/ALLIANCE_WEEKLY_REWARDS_TITLE",
                        .text = "ALLIANCEWAR/ALLIANCE_MONTHLY_REWARDS_TEXT"};
    const SiegeTiersInfo* ownTier = own > 0 ? FindSiegeTier(s_rewards.Rows(), own, m_rating) : nullptr;
    for (const SiegeTiersInfo& row : s_rewards) {
        const std::string first = std::to_string(row.rankMax);
        const std::string last = row.rankMin > 0 ? std::to_string(row.rankMin) : "";
        rewards.tiers.push_back(
            {.who = Text::Ready(first == last ? first : first + "–" + last),
             .things = ThingsOf(InfosOf(row.itemRewards)),
             .isOwn = &row == ownTier,
             .least = row.ratingMin > 0 ? Text("REPORT/RATING", {UIUtility::NumFormat(row.ratingMin)}) : Text()});
    }
    Show(std::move(rewards));
}

// During a war, also contains the bonus for a victory over the opponent.
void AllianceWarMgr::ExplainWar() const
{
    int bonus = kFixedBonus;
    for (const AllianceWarAlliance& side : m_info.alliances)
        if (m_info.state == AllianceWarInProcess && side.allianceId != OwnAlliance()) bonus += side.winBonus;
    Show(UIBonusRewardInfo{.title = "RULE/ALLIANCE_WAR_TITLE",
                           .rewardText = Text("ALLIANCEWAR/BONUS_LOOT_CONTENT", {std::to_string(bonus)}),
                           .content = "RULE/ALLIANCE_WAR_CONTENT",
                           .url = kRuleUrl,
                           .things = ThingsOf(GlobalConfig::ParseGameThing(kLoot.Get())),
                           .showRankBtn = true},
         "dialog_alliance_campaign_bouns_click");
}

void AllianceWarMgr::EnterMap() const { SwitchIn(ContextNodeType::AllianceWarMap); }

// ---- the map loads

void AllianceWarMgr::OnEnterState() { PlayMusic(kMusic.Get()); }

void AllianceWarMgr::Request(const std::string& customTag)
{
    if (!customTag.empty()) return; // already loaded
    LevelMgr::Instance().LoadWorld(
        GAMEMODE_ALLIANCE_WAR, "AllianceWarMap",
        {.onLoaded = {*this, &AllianceWarMgr::OnAllianceWarLoaded}, .localizedName = Localisation::Get("SCENE_ALLIANCE_WAR")});
}

Process AllianceWarMgr::OnAllianceWarLoaded(bool failed)
{
    if (failed) LogWarning("Failed to load alliance war: AllianceWarMap");
    Lessons::Enter(TutorialEventCondition::In_AllianceWar);
    ClientContext::Instance().WorldBegins(GAMEMODE_ALLIANCE_WAR);
    co_await Until([] { return LevelMgr::Instance().IsFinished(); });
    ClientContext::Instance().WorldLoaded(GAMEMODE_ALLIANCE_WAR);
}

// ---- the war

void AllianceWarMgr::RequestWarDetails() { Send<MSG_ALLIANCE_WAR_DETAIL_REQ>(); }

void AllianceWarMgr::AskHowItEnded()
{
    if (m_war && !IsOver() && std::exchange(m_askedFor, m_war->startTime) != m_war->startTime) RequestWarDetails();
}

void AllianceWarMgr::HandleDetail(const MsgAllianceWarDetailRsp* answer, ErrorCode error)
{
    if (answer) return UpdateWar(answer->war);
    if (error != ALLIANCE_WAR_NOT_INPROCESS) Toast(ErrorText(error), MessageType::Error);
    if (error != ALLIANCE_WAR_NOT_INPROCESS && error != ALLIANCE_NOT_MEMBER) return; // the war goes on
    m_war.reset();
    OnWarInfoUpdate();
    if (!AllianceMgr::isInAlliance()) AllianceMgr::BeKicked(); // removed during a fight, which leads here
}

TextMap<AllianceWarMgr::Place> AllianceWarMgr::PlacesOf(std::string_view map)
{
    TextMap<Place> places;
    std::map<int, int> counts;
    for (const ResAllianceWarNode& row : s_nodes)
        if (row.map == map) places[row.node] = {row.tier, ++counts[row.tier]};
    return places;
}

// Notifies only the places that have changed.
void AllianceWarMgr::UpdateWar(AllianceWarDetail war)
{
    if (war.template_ != m_map) {
        m_map = war.template_;
        m_places = PlacesOf(m_map);
    }
    const auto before = std::exchange(m_war, std::move(war));
    m_readAt.clear();
    for (const AllianceWarNode& node : m_war->nodes) m_readAt[std::string(node.node)] = KUtility::NowMilliSec();
    const bool isSame = before && before->startTime == m_war->startTime && before->nodes.size() == m_war->nodes.size();
    std::vector<std::string> changed;
    for (std::size_t i = 0; isSame && i < m_war->nodes.size(); ++i)
        if (Write(before->nodes[i]) != Write(m_war->nodes[i])) changed.emplace_back(m_war->nodes[i].node);
    OnWarInfoUpdate();
    for (const std::string& node : changed) OnNodeUpdated(node);
}

void AllianceWarMgr::UpdateNode(const AllianceWarNode& node, const std::vector<AllianceWarAlliance>& sides)
{
    if (!m_war || node.node.empty()) return;
    for (AllianceWarNode& known : m_war->nodes)
        if (known.node == node.node.Get()) known = node;
    if (!sides.empty()) m_war->alliances = sides;
    OnNodeUpdated(std::string(node.node));
    OnWarInfoUpdate();
}

void AllianceWarMgr::HandleNode(const MsgAllianceWarNodeDetailRsp& answer)
{
    if (!answer.node.Has()) return;
    m_readAt[std::string(answer.node->node)] = KUtility::NowMilliSec();
    UpdateNode(*answer.node, answer.alliances);
    OnNodeClicked(std::string(answer.node->node));
}
void AllianceWarMgr::HandleRetreat(const MsgAllianceWarNodeDetailRsp& answer) { HandleNode(answer); }

void AllianceWarMgr::HandleDefence(const MsgAllianceWarSaveDefenseTeamRsp& answer)
{
    const AllianceWarNode* known = GetNodeData(answer.node);
    if (!known) return;
    AllianceWarNode node = *known;
    node.defenderInfo = answer.defender;
    UpdateNode(node, {});
    RequestWarDetails(); // how they look to others
}

void AllianceWarMgr::HandleSetCoreNodeRsp(const MsgAllianceWarSetCoreNodeReq& answer)
{
    if (!m_war || answer.nodeId.empty()) return;
    if (answer.detail.Has()) return UpdateWar(*answer.detail);
    for (AllianceWarNode& node : m_war->nodes)
        if (node.node == answer.nodeId.Get()) node.coreNode = true;
    OnNodeUpdated(std::string(answer.nodeId));
}

void AllianceWarMgr::HandleRefusal(ErrorCode error)
{
    Toast(ErrorText(error), MessageType::Warning);
    RequestWarDetails();
}

// The place counts as the player's before the server sends it, because a slow answer mustn't look like a loss.
void AllianceWarMgr::TakeAttackedPlace()
{
    if (const AllianceWarNode* known = GetNodeData(m_attackingNode)) {
        AllianceWarNode node = *known;
        node.state = AllianceWarCaptured;
        node.ownerId = OwnAlliance();
        node.defenderId = Me().UserId();
        node.defenderInfo = DefenderInfo();
        node.defenderDetail = AllianceWarDefenderDetail();
        UpdateNode(node, {});
    }
    RequestWarDetails();
}

void AllianceWarMgr::Hear(bool isMap)
{
    const Battle& battle = Battle::Current();
    const bool isFighting =
        GameModes::Current() == GAMEMODE_BATTLE && battle.mode && battle.mode->mode == BATTLE_MODE_ALLIANCE_WAR;
    if (GameModes::Current() == GAMEMODE_ALLIANCE_WAR || isFighting)
        RequestWarDetails();
    else if (!isMap)
        RequestWarInfo();
}

WarHours AllianceWarMgr::Hours() const { return {m_war ? m_war->startTime : 0, kPrepare, kLimit}; }
Deadline AllianceWarMgr::FightEnds() const
{
    const Deadline end = Coming(Hours().End());
    return end ? end : Deadline::At(1); // long ago, because a war that is over has no time left
}
bool AllianceWarMgr::MayMoveTowers() { return kByHand; }
int AllianceWarMgr::GetMaxWarPoint() { return kCap; }
bool AllianceWarMgr::IsOver() const { return m_war && m_war->state != AllianceWarInProcess; }
bool AllianceWarMgr::IsFought() const
{
    const auto hasWon = [this](const AllianceWarAlliance& side) { return kCap > 0 && PointsOf(side) >= kCap; };
    return m_war && !IsOver() && Hours().IsFought(KUtility::NowMilliSec()) && std::ranges::none_of(m_war->alliances, hasWon);
}

const AllianceWarAlliance* AllianceWarMgr::Side(bool isOwn) const
{
    if (!m_war || m_war->alliances.size() != 2) return nullptr;
    for (const AllianceWarAlliance& side : m_war->alliances)
        if ((side.allianceId == OwnAlliance()) == isOwn) return &side;
    return nullptr;
}
const AllianceWarAlliance* AllianceWarMgr::GetOwnAllianceInfo() const { return Side(true); }
const AllianceWarAlliance* AllianceWarMgr::GetOppAllianceInfo() const { return Side(false); }

int AllianceWarMgr::PointsOf(const AllianceWarAlliance& side) const
{
    return WarPointsAt(side, std::min(KUtility::NowMilliSec(), Hours().End()), kCap);
}

// ---- its places

const AllianceWarNode* AllianceWarMgr::GetNodeData(std::string_view node) const
{
    if (!m_war) return nullptr;
    return FindIn(m_war->nodes, node, &AllianceWarNode::node);
}

const ResAllianceWarTier& AllianceWarMgr::TierOf(int tier)
{
    static const ResAllianceWarTier unknown{.attackHeroes = 5, .defenseHeroes = 5};
    const ResAllianceWarTier* row = s_tiers.Find(tier);
    return row ? *row : unknown;
}

Text AllianceWarMgr::NameOf(std::string_view map, std::string_view node)
{
    const TextMap<Place> places = PlacesOf(map);
    const auto place = places.find(node);
    if (place == places.end()) return {};
    return UIAllianceWarNodeDetailInfo{.nodeLevel = place->second.tier, .number = place->second.number}.Title();
}

// The number that the player saw on the field. The server's leaves out runes and soldiers.
static int PowerOfOwn(const AllianceWarDefenderDetail& defenders)
{
    std::vector<std::string> ids;
    for (const HeroInfo& hero : defenders.heroes) ids.emplace_back(hero.id.Get());
    return CalcLocalTeamPower(ids) + (defenders.troop.Has() ? TroopOverrideMgr::PowerOf(*defenders.troop) : 0);
}

// Walls lose a level with each period since the place was taken.
static std::int64_t PeriodOfWalls() { return std::max(kDecay.Get(), 1) * std::int64_t{1000}; }

int AllianceWarMgr::LevelsLost(const AllianceWarNode& node) const // since the server told of the place
{
    const auto readAt = m_readAt.find(node.node.Get());
    if (readAt == m_readAt.end()) return 0;
    const auto periods = [&](std::int64_t time) {
        return std::max<std::int64_t>(time - node.capturedTime, 0) / PeriodOfWalls();
    };
    return static_cast<int>(periods(KUtility::NowMilliSec()) - periods(readAt->second));
}

UIAllianceWarNodeDetailInfo AllianceWarMgr::Describe(const AllianceWarNode& node, const Place& place, bool withHeroes) const
{
    const ResAllianceWarTier& tier = TierOf(place.tier);
    const AllianceWarDefenderDetail& defender = *node.defenderDetail;
    UIAllianceWarNodeDetailInfo info{
        .nodeSlot = std::string(node.node), .nodeLevel = place.tier, .number = place.number, .pointSlot = node.pointSlot};
    info.shield = Coming(node.protectTime);
    info.status = node.state == AllianceWarNodeNeutral ? AllianceWarNodeStatus::Neutral
                  : info.shield                        ? AllianceWarNodeStatus::Captured
                                                       : AllianceWarNodeStatus::Owned;
    info.captureVictoryPointAmount = node.capturePoint;
    info.victoryPointGenerationRate = node.pointGeneration;
    info.warTokenCost = tier.tokenCost;
    info.foodCost = node.foodCost;
    info.hasBounty = node.bounty;
    info.coreNode = node.coreNode;
    info.defendedCount = node.defendedCount;
    info.defendedPoint = node.defensePoint;
    info.guardAbilities = node.guardAbilities;
    for (AbilityInfo& walls : info.guardAbilities) walls.level = std::max(walls.level - LevelsLost(node), 0);
    std::erase_if(info.guardAbilities, [](const AbilityInfo& walls) { return walls.level < 1; });
    info.playerName = defender.name;
    info.playerRating = defender.rating;
    info.playerIcon = defender.portrait;
    info.playerFrameIcon = defender.portraitFrame;
    info.teamPower = defender.power;
    if (info.status == AllianceWarNodeStatus::Neutral) {
        info.playerName = Text("ALLIANCE/WAR_NEUTRAL").Shown();
    } else {
        info.towers = tier.exDefenderCount;
        info.isFriend = node.ownerId == OwnAlliance();
        info.IsOwner = node.defenderId == Me().UserId();
        if (info.IsOwner) info.teamPower = PowerOfOwn(defender);
        if (info.IsOwner) info.playerFrameIcon = Me().PortraitFrame();
        if (info.IsOwner) info.retreat = Coming(node.capturedTime + kRetreat * kWarMinute);
        for (const AllianceWarAlliance& side : m_war->alliances)
            if (side.allianceId == node.ownerId) info.allianceName = side.name;
    }
    if (info.IsOwner && defender.heroes.empty() && !node.defenderInfo->heros.empty()) { // only the positions were sent
        info.playerName = Me().Name();
        info.playerRating = Me().pvpInfo.rating;
        info.playerIcon = Me().Portrait();
        info.playerFrameIcon = Me().PortraitFrame();
        const std::string troop(node.defenderInfo->defTroop);
        const TroopInfo* soldiers = TroopSnapshot::Troops().GetTroopInfo(troop);
        info.teamPower = soldiers ? TroopOverrideMgr::PowerOf(*soldiers) : 0;
        for (const UIBattlePlayerHeroInfo& card : OwnGuards(*node.defenderInfo)) {
            info.teamPower += card.power;
            if (withHeroes) info.heroes.push_back(CreateHeroTipsInfo(card));
        }
        if (withHeroes && !troop.empty()) info.troopInfo = GetAuxiliaryDetail(troop);
    }
    if (withHeroes)
        for (const HeroInfo& hero : defender.heroes) {
            auto card = HeroCardOf(hero);
            if (!card) continue;
            const HeroMgr::Entry own = info.IsOwner ? Me().Get<HeroMgr>().Find(card->id) : HeroMgr::Entry();
            if (own) card->power = own->info.power; // the server's leaves out runes and soldiers
            info.heroes.push_back(CreateHeroTipsInfo(*card));
        }
    if (withHeroes && defender.troop.Has()) info.troopInfo = GetTroopDetail(*defender.troop);
    if (info.status == AllianceWarNodeStatus::Neutral) {
        if (defender.heroes.empty() && !node.encounterId.empty()) { // the server leaves the usual guards to the client
            std::vector<UIBattlePveHeroInfo> guards = ArmyOf(std::string(node.encounterId), {});
            info.teamPower = ArmyPower(guards);
            if (!guards.empty()) info.playerIcon = guards.front().heroIcon;
            if (withHeroes) info.heroes = std::move(guards);
        } else if (!info.heroes.empty()) {
            info.playerIcon = info.heroes.front().heroIcon;
        }
    }
    return info;
}

std::optional<UIAllianceWarNodeDetailInfo> AllianceWarMgr::GetNodeDetail(std::string_view node, bool withHeroes) const
{
    const AllianceWarNode* known = GetNodeData(node);
    const auto place = m_places.find(node);
    if (!known || place == m_places.end()) return {};
    return Describe(*known, place->second, withHeroes);
}

std::vector<UIAllianceWarNodeDetailInfo> AllianceWarMgr::GetAllNodeInfo() const
{
    std::vector<UIAllianceWarNodeDetailInfo> places;
    if (!m_war) return places;
    for (const AllianceWarNode& node : m_war->nodes)
        if (const auto place = m_places.find(node.node.Get()); place != m_places.end())
            places.push_back(Describe(node, place->second, false));
    return places;
}

std::vector<UIAllianceWarNodeDetailInfo> AllianceWarMgr::GetAllianceWarNodeList(std::int64_t owner, int tier) const
{
    std::vector<UIAllianceWarNodeDetailInfo> places;
    if (!m_war) return places;
    for (const AllianceWarNode& node : m_war->nodes) {
        const auto place = m_places.find(node.node.Get());
        if (place == m_places.end() || (tier > 0 && place->second.tier != tier)) continue;
        if ((node.state == AllianceWarNodeNeutral ? 0 : node.ownerId.Get()) == owner)
            places.push_back(Describe(node, place->second, false));
    }
    std::ranges::stable_sort(places, std::greater(), &UIAllianceWarNodeDetailInfo::nodeLevel);
    return places;
}

std::vector<BattleHero> AllianceWarMgr::GetExDefenderHeroes(std::string_view node) const
{
    const AllianceWarNode* known = GetNodeData(node);
    const auto place = m_places.find(node);
    if (!known || place == m_places.end()) return {};
    std::vector<BattleHero> towers;
    std::map<std::string, int> counts;
    for (const WarTower& spot : WarTowersAt(TierOf(place->second.tier), known->pointSlot, s_towers.Rows().size()))
        for (const EncounterInfo& unit :
             Encounters::GetEncounterData(s_towers.Get(static_cast<int>(spot.index)).encounterId, CampaignDifficultyNormal)) {
            BattleHero& tower = towers.emplace_back(
                BattleHero{.memHero = HeroOf(unit), .row = spot.row, .column = unit.Column, .isBoss = unit.IsBoss});
            const std::string type = TowerMgr::TypeOf(unit.UnitId);
            const ShootingTower* told = FindPlaced(*known->defenderInfo, type, counts[type]++);
            if (!told) continue;
            MemHero& who = tower.memHero.Make();
            who.level = told->level;
            if (told->star.Has()) who.star = told->star;
            if (kByHand) PlaceByHand(tower, told);
        }
    return towers;
}

bool AllianceWarMgr::IsPlaced(UnitKind kind, std::string_view id, std::string_view but) const
{
    if (!m_war || id.empty()) return false;
    const auto stands = [&](const DefenderInfo& defence) {
        switch (kind) {
        case UnitKind::Troop:
            return defence.defTroop == id;
        case UnitKind::Tower:
            return Tower::GetUid(defence.tower->type, defence.tower->donatedOwner) == id;
        default:
            return Contains(defence.heros, id, &ProxyDefHero::id);
        }
    };
    const std::string me = Me().UserId();
    return std::ranges::any_of(m_war->nodes, [&](const AllianceWarNode& node) {
        if (node.node != but && node.defenderId == me && stands(*node.defenderInfo)) return true;
        return kind == UnitKind::Hero && std::ranges::any_of(node.defenderInfoRecords, [&](const DefenderInfoRecord& fallen) {
                   return fallen.userId == me && stands(*fallen.defenerInfo);
               });
    });
}

// ---- what the player does there

void AllianceWarMgr::HandleAllianceWarNodeClick(const std::string& node)
{
    if (m_war && !IsOver()) Send<MSG_ALLIANCE_WAR_NODE_DETAIL_REQ>({.node = node});
}

Process AllianceWarMgr::Attack(std::string node)
{
    const auto place = GetNodeDetail(node, false);
    if (!place || !place->CanAttack() || !Afford({GameFoodCurrency, place->foodCost}) ||
        !Afford({GameWarToken, place->warTokenCost}))
        co_return;
    if (!Hours().IsFought(KUtility::NowMilliSec())) {
        Toast("ERROR/ALLIANCE_WAR_NOT_INPROCESS", MessageType::Warning);
        co_return;
    }
    if (kAsksFirst && GetNodeData(node)->ongoingBattle > 0 &&
        !co_await Ask("ALLIANCE/WAR_NODE_ATTACK_TITLE", "ALLIANCE/WAR_NODE_ATTACK_TEXT"))
        co_return;
    m_attackingNode = node;
    BattleEditTeamBasicSnapshot::Expect(place->towers > 0 ? 0 : place->teamPower); // the power of towers is unknown
    if (const auto team = Team()) SwitchIn(ContextNodeType::AllianceWarEditTeam, {key::Snapshot = Passby(team)});
}

void AllianceWarMgr::Deploy(const std::string& node) const
{
    SwitchIn(ContextNodeType::DefendDeploy, {key::Defence = BATTLE_MODE_ALLIANCE_WAR, key::DefendedPlace = node});
}

Process AllianceWarMgr::Retreat(std::string node)
{
    const auto turn = m_deed.Take();
    if (!turn || !co_await Ask("ALLIANCEWAR/RETREAT_NODE_TITLE", "ALLIANCEWAR/RETREAT_NODE_TEXT")) co_return;
    const auto place = GetNodeDetail(node, false);
    if (place && place->CanRetreat()) co_await m_deed.Call<MSG_ALLIANCE_WAR_RETREAT_NODE_REQ>({.node = node});
}

Process AllianceWarMgr::SetCoreNode(std::string node)
{
    constexpr const char* kTitle = "WAR/ALLIANCE_WAR_CORE_NODE_TITLE";
    const AllianceMember* me = AllianceMgr::Instance().OwnMember();
    const AllianceWarAlliance* own = GetOwnAllianceInfo();
    const AllianceWarNode* place = GetNodeData(node);
    if (!me || !own || !place) co_return;
    if (place->coreNode) {
        Notice(kTitle, "WAR/ALLIANCE_WAR_SET_CORE_PROMPT_3");
    } else if (me->position != AlliancePosLeader) {
        Notice(kTitle, "WAR/ALLIANCE_WAR_CORE_NODE_DETAIL_1");
    } else if (own->coreNode < 1) {
        Notice(kTitle, "WAR/ALLIANCE_WAR_CORE_NODE_FULL");
    } else if (const auto turn = m_deed.Take(); turn && co_await Ask(kTitle, "WAR/ALLIANCE_WAR_SET_CORE_PROMPT_2")) {
        co_await m_deed.Call<MSG_ALLIANCE_WAR_SET_CORE_NODE_REQ>({.nodeId = node});
    }
}

Text AllianceWarMgr::FortificationText(const UIAllianceWarNodeDetailInfo& place) const
{
    const AllianceWarNode* node = GetNodeData(place.nodeSlot);
    if (!node || place.guardAbilities.empty()) return {};
    const int level = place.guardAbilities.front().level;
    const std::int64_t period = PeriodOfWalls();
    const std::int64_t since = std::max<std::int64_t>(KUtility::NowMilliSec() - node->capturedTime, 0);
    const auto next = static_cast<int>((period - since % period) / 1000);
    const auto number = [](float value) { return UIUtility::StatsFormat(value); };
    return {"ALLIANCEWAR/FORTIFICATION_DESC",
            {number(kEdge * static_cast<float>(level)), number(kArmour * static_cast<float>(level)),
             std::to_string(place.victoryPointGenerationRate), KUtility::GetFriendlyTimeString(next)}};
}
Text AllianceWarMgr::BountyText() { return {"ALLIANCEWAR/BOUNTY_INFO", {std::to_string(kBounty.Get())}}; }

} // namespace kelmor
