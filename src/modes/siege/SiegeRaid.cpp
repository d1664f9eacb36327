#include "modes/siege/SiegeMgr.h"

#include "battle/flow/CombatMgr.h"
#include "battle/team/EditTeam.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/items/LootMgr.h"
#include "collection/troops/TroopSnapshot.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "net/CombatMessage.h"
#include "player/Player.h"
#include "player/Price.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/Waiting.h"

// The cities of others, and what the player does there.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kRefreshCost{"SiegeRefreshCost", 999'999};
const Setting<std::string> kLootPrefix{"SiegeVictoryLootPrefix", ""}, kLootRatings{"SiegeVictoryLootSuffix", ""};
} // namespace

// ---- others

UISiegePlayerDetailInfo SiegeMgr::CreateOpponent(const SiegeOpponentInfo& opponent) const
{
    UISiegePlayerDetailInfo city{.playerID = opponent.userId,
                                 .name = opponent.name,
                                 .guildShortName = opponent.allianceName,
                                 .playerIcon = opponent.portrait,
                                 .playerFrameIcon = opponent.portraitFrame,
                                 .level = opponent.level,
                                 .rating = opponent.rating,
                                 .fightCost = opponent.cost,
                                 .resGet = opponent.resource};
    const bool isLast = m_info && m_info->attack.Has() && m_info->attack->opponentId == opponent.userId;
    const SiegeAttack* raid = isLast ? Attack() : nullptr;
    if (isLast && m_info->attack->state == SIEGE_ATTACK_END) city.progress = SiegePlayerStatues::Win;
    if (isLast && m_info->attack->state == SIEGE_ATTACK_FAILED) city.progress = SiegePlayerStatues::Loss;
    if (raid) {
        city.progress = SiegePlayerStatues::In_progress;
        city.resGet = 0;
        for (const SiegeBuilding& building : raid->opponentBuildings) city.resGet += building.lootRes;
    }
    for (std::size_t slot = 0; slot < city.fortresseDefenses.size(); ++slot)
        city.fortresseDefenses[slot].fortressSlot = static_cast<int>(slot);
    for (const SiegeBuilding& building : raid ? raid->opponentBuildings : opponent.buildings) {
        const int slot = building.type - SIEGE_BUILDING_CITADEL;
        if (slot < 0 || slot >= static_cast<int>(city.fortresseDefenses.size())) continue;
        UISiegeFortressBaseInfo& place = city.fortresseDefenses[static_cast<std::size_t>(slot)];
        place = UISiegeFortressBaseInfo::Of(slot, building);
        place.storeCurrency = building.resource;
        place.lootRes = building.lootRes;
        place.defeated = raid && Contains(raid->capturedBuildings, building.type);
        for (const ProxyDefHero& guard : building.defender->heros) {
            const auto* hero = FindIn(opponent.heros, guard.id, &HeroInfo::id);
            if (!hero) continue;
            auto card = LentHeroCardOf(*hero);
            if (!card) continue;
            card->row = guard.row;
            card->column = guard.column;
            place.heroes.push_back(std::move(*card));
        }
        const auto* troop = FindIn(opponent.troops, building.defender->defTroop, &TroopInfo::type);
        if (troop) place.troopInfo = GetTroopDetail(*troop);
    }
    return city;
}

std::vector<UISiegePlayerDetailInfo> SiegeMgr::GetMatchList() const
{
    std::vector<UISiegePlayerDetailInfo> cities;
    for (const SiegeOpponentInfo& opponent : m_opponents) cities.push_back(CreateOpponent(opponent));
    return cities;
}

std::optional<UISiegePlayerDetailInfo> SiegeMgr::GetOppDetail(std::string_view playerId) const
{
    const auto* found = FindIn(m_opponents, playerId, &SiegeOpponentInfo::userId);
    if (found) return CreateOpponent(*found);
    return m_revenge && m_revenge->userId == playerId ? std::optional(CreateOpponent(*m_revenge)) : std::nullopt;
}

void SiegeMgr::UpdateOpponents(MsgSiegeOpponentListRsp& answer)
{
    m_opponents = std::move(answer.opponents);
    Changed();
}

int SiegeMgr::RefreshCost() { return kRefreshCost; }
bool SiegeMgr::Refresh()
{
    if (m_refresh.IsBusy() || !Afford({GameGoldCurrency, kRefreshCost})) return false; // the server takes it
    Covered(m_refresh.Call<MSG_SIEGE_OPPONENT_LIST_REQ>({.refresh = true}));
    return true;
}

std::vector<Thing> SiegeMgr::GetChanceToLoot(int rating)
{
    const int best = LootRatingFor(*kLootRatings, rating);
    return best > 0 ? LootMgr::GetCombatRewardsFromLoots(*kLootPrefix + std::to_string(best), true) : std::vector<Thing>();
}

Process SiegeMgr::RequestRevenge(std::string raider, std::int64_t battleId)
{
    if (Attack()) {
        Toast(ErrorText(SIEGE_ATTACK_IN_PROCESS), MessageType::Warning);
        co_return;
    }
    const std::string screen = GameUI::CurrentScreen();
    const auto* known = FindIn(m_opponents, raider, &SiegeOpponentInfo::userId);
    if (known)
        m_revenge = *known;
    else if (const Answer answer = co_await Send<MSG_SIEGE_REVENGE_REQ>({.battleId = battleId}))
        m_revenge = *answer.Get<MSG_SIEGE_REVENGE_RSP>().opponent;
    else
        co_return;
    m_revengeBattle = battleId;
    if (GameUI::CurrentScreen() != screen) co_return Changed();
    const bool hasCome = ClientContext::Instance().HasNodeInStack(ContextNodeType::SiegeSetup);
    SwitchOut(hasCome ? ContextNodeType::SiegeSetup : ContextNodeType::None);
    Changed();
}

std::string SiegeMgr::RevengeOpponent() const
{
    return m_revenge && m_revengeBattle > 0 ? std::string(m_revenge->userId) : std::string();
}

void SiegeMgr::ClearRevengeInfo()
{
    if (!Attack()) m_revenge.reset(); // the raided player may not be in the list of opponents
    m_revengeBattle = 0;
}

// ---- the city on the screen

std::optional<UISiegePlayerDetailInfo> SiegeMgr::curPlayerDefenseInfo()
{
    return isOwnerView() ? std::optional(GetOwnDefense()) : GetOppDetail(m_viewed);
}

void SiegeMgr::EnterOwnerView()
{
    m_viewed.clear();
    SwitchIn(ContextNodeType::Siege);
}

// The prompt and the request use the id, because the list may change meanwhile.
Process SiegeMgr::EnterOpponentView(std::string playerId)
{
    const auto turn = m_deed.Take();
    const auto city = GetOppDetail(playerId);
    if (!turn || !city) co_return;
    if (city->progress != SiegePlayerStatues::In_progress) {
        const Price stock{GameSiegeCurrency};
        if (!co_await AskToPay({GameFoodCurrency, city->fightCost}, "SIEGE/COST_SIEGE_RATION_TITLE",
                               stock.Held() < stock.Limit() ? "SIEGE/COST_SIEGE_RATION_CONTENT"
                                                            : "SIEGE/COST_SIEGE_RATION_FULL"))
            co_return;
        MsgSiegeAttackReq request{.opponentId = playerId};
        if (m_revenge && m_revenge->userId == playerId && m_revengeBattle > 0) request.revengeBattleId = m_revengeBattle;
        if (!co_await m_deed.Call<MSG_SIEGE_ATTACK_REQ>(std::move(request))) co_return;
    }
    m_viewed = playerId;
    SwitchIn(ContextNodeType::Siege, {key::IgnoreIdle = true});
}

// ---- the raid

const SiegeAttack* SiegeMgr::Attack() const
{
    const bool isOn = m_info && m_info->attack.Has() && m_info->attack->state == SIEGE_ATTACK_INPROCESS;
    return isOn && !m_raidEnd.HasPassed() ? &*m_info->attack : nullptr;
}

void SiegeMgr::UpdateAttack(const Opt<SiegeAttack>& attack)
{
    if (!m_info) return;
    m_info->attack = attack;
    m_raidEnd = {};
    if (attack.Has() && attack->state == SIEGE_ATTACK_INPROCESS) {
        m_revengeBattle = 0;                  // only one raid is a revenge for it
        constexpr std::int64_t kEarly = 1000; // ms: from then on it is over, for good
        if (attack->endTime > 0) m_raidEnd = Deadline::At(std::max<std::int64_t>((attack->endTime - kEarly) / 1000, 1));
        if (!m_watch.IsRunning()) m_watch = WatchRaid();
    }
    Changed();
}

// Ends the raid when its time is up: on the siege's own pages, otherwise as soon as the player is in the city or on the road.
// Waits for the end of a fight, of its report and of loading, and for open dialogs.
Process SiegeMgr::WatchRaid()
{
    const auto mayEnd = [this] {
        if (!m_raidEnd || !m_raidEnd.HasPassed()) return !m_raidEnd;
        constexpr std::array kOwnPages{ContextNodeType::SiegeSetup, ContextNodeType::Siege, ContextNodeType::SiegeEditTeam};
        const ContextNodeType place = ClientContext::Instance().GetStackTopType();
        const bool interrupts = !Contains(kOwnPages, place) && !GameUI::IsRootScreen();
        return place != ContextNodeType::Battle && !interrupts && CombatMgr::Instance().IsIdle() && GameUI::IsIdle() &&
               !GameUI::IsAnyDialogOpened() && GameUI::CurrentScreen() != "Loading";
    };
    do {
        co_await Until(mayEnd);
        co_await Seconds(0.5); // a place that the player has just entered opens its screen a moment later
    } while (!mayEnd());
    if (m_raidEnd) EndRaid();
}

void SiegeMgr::EndRaid()
{
    m_raidEnd = {};
    if (!m_info || !m_info->attack.Has() || m_info->attack->state != SIEGE_ATTACK_INPROCESS) return;
    m_info->attack.Make().state = SIEGE_ATTACK_FAILED;
    m_viewed.clear();
    m_retreat.Call<MSG_SIEGE_RETREAT_REQ>(); // the answer is shown as a report
}

Process SiegeMgr::Retreat()
{
    if (Attack() && co_await Ask("SIEGE/RETERAT_TITLE", "SIEGE/RETREAT_CONTENT", {.redYes = true})) EndRaid();
}

bool SiegeMgr::CanAttackCitadel()
{
    const SiegeAttack* raid = Attack();
    return raid && IsCitadelOpen(*raid);
}

bool SiegeMgr::Fight(int slot)
{
    const SiegeAttack* raid = Attack();
    if (!raid) return false;
    if (slot == 0 && !CanAttackCitadel()) {
        Toast("ERROR/SIEGE_ATTACK_FORTRESS_FIRST", MessageType::Warning);
        return false;
    }
    const SiegeBuildingType type = GetSiegeFortressType(slot);
    const auto* building = FindIn(raid->opponentBuildings, type, &SiegeBuilding::type);
    if (!building) return false;
    const SiegeBuildingInfo* row = GetBuildingInfo(type, building->level);
    m_attacked = slot;
    const BattlePlan plan{
        .mode = BATTLE_MODE_CITY_SIEGE,
        .team = BattleTeam_Siege,
        .slots = row ? row->attackHeroes : 0,
        .ifEmpty = "ERROR/EMPTY_SIEGE_HERO_TEAM",
        .mayFight =
            [this](UnitKind kind, std::string_view id) { // each can only be used once
                const SiegeAttack* now = Attack();
                if (!now) return false;
                const auto& used = kind == UnitKind::Troop ? now->usedTroops : now->usedHeroes;
                return !Contains(used, id);
            },
        .advice = "EDITTEAM/EACH_ONCE",
        .until = m_raidEnd,
        .send = [opponent = std::string(raid->opponentId),
                 type](std::string_view commander) { CombatMessage::SendSiegeCombatInitReq(opponent, type, commander); }};
    if (!BattleEditTeamBasicSnapshot::HasCandidates(plan)) {
        Toast("SIEGE/ALL_HERO_USED", MessageType::Warning);
        return false;
    }
    const auto city = curPlayerDefenseInfo();
    BattleEditTeamBasicSnapshot::Expect(city ? city->fortresseDefenses.at(static_cast<std::size_t>(slot)).Power() : 0);
    return SwitchIn(ContextNodeType::SiegeEditTeam,
                    {key::Snapshot = Passby(std::make_shared<BattleEditTeamBasicSnapshot>(plan))});
}

std::vector<SiegeBuilding> SiegeMgr::GetSelectedValidOpponentBuildingInfo() const
{
    std::vector<SiegeBuilding> standing;
    if (!m_info || !m_info->attack.Has()) return standing;
    const SiegeAttack& raid = *m_info->attack; // the last fight may begin after the raid's end
    std::ranges::copy_if(raid.opponentBuildings, std::back_inserter(standing), [&](const SiegeBuilding& building) {
        return !building.defender->heros.empty() && !Contains(raid.capturedBuildings, building.type);
    });
    return standing;
}

// The server sends the raid's data before or after this answer. The map is right in both cases.
void SiegeMgr::HandleResult(const MsgCombatEndRsp& end)
{
    if (end.siegeOpponent->name == Me().Name()) return; // a test of the player's own fortress
    if (end.siegeSelf.Has() && end.siegeOpponent.Has())
        Me().siegeRating = end.siegeSelf->orgRating + end.siegeSelf->ratingOffset;
    if (end.result == CombatResult_Victory && m_info && m_info->attack.Has()) {
        SiegeAttack& raid = m_info->attack.Make();
        const SiegeBuildingType fallen = end.siegeBuilding.Has() ? end.siegeBuilding.Get() : GetSiegeFortressType(m_attacked);
        if (!Contains(raid.capturedBuildings, fallen)) {
            raid.capturedBuildings.push_back(fallen);
            for (const GameThingInfo& reward : end.rewards)
                if (reward.thing == GameSiegeCurrency) raid.lootRes = raid.lootRes + reward.count;
        }
        if (fallen == SIEGE_BUILDING_CITADEL) {
            raid.state = SIEGE_ATTACK_END;
            m_raidEnd = {};
        }
    }
    Changed();
}

} // namespace kelmor
