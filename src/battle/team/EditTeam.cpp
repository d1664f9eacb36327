#include "battle/team/EditTeam.h"

#include "battle/Modes.h"
#include "battle/NextFight.h"
#include "battle/team/HireableGuardians.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/troops/TroopIds.h"
#include "collection/troops/TroopSnapshot.h"
#include "collection/units/Ordered.h"
#include "config/Session.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "player/PlayerMgr.h"
#include "proto/event.pb.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
struct Expected
{
    int power = 0; // the enemies'
    std::optional<BattleMode> whose{};
};
Session<Expected> s_expected;

// The value is kept when the player returns to the team.
int ExpectedIn(BattleMode mode)
{
    if (!s_expected->whose) s_expected->whose = mode;
    return *s_expected->whose == mode ? s_expected->power : 0;
}

bool IsHired(std::string_view id)
{
    const std::string_view owner = HeroMgr::GetUserIdFromHeroId(id);
    return !owner.empty() && owner != Me().UserId();
}
} // namespace

BattleEditTeamBasicSnapshot::BattleEditTeamBasicSnapshot(BattlePlan plan, TeamBaseInfo opening)
    : enemiesPower(ExpectedIn(plan.mode)), m_teamInit(std::move(opening)), m_plan(std::move(plan))
{
    BattleEditTeamBasicSnapshot::ResetTeam();
    Resume();
    HireableGuardians::onChanged.Add(*this, &BattleEditTeamBasicSnapshot::UpdateGuradians);
    PlayerMgr::OnPresetTeamChanged.Add(*this, &BattleEditTeamBasicSnapshot::UpdatePresetTeams);
    PlayerMgr::OnTeamPresetUnlocked.Add(*this, &BattleEditTeamBasicSnapshot::UnlockPresetTeams);
}

void BattleEditTeamBasicSnapshot::Expect(int enemiesPower) { *s_expected = {enemiesPower}; }

TeamBaseInfo BattleEditTeamBasicSnapshot::LastTeam(BattleTeamType type, std::string_view secondary)
{
    const HeroMgr& heroes = Me().Get<HeroMgr>();
    const auto team = heroes.GetTeam(type, secondary);
    return team && !team->heroes.empty() ? *team : heroes.GetTeam(BattleTeam_Campaign).value_or(TeamBaseInfo());
}

std::shared_ptr<BattleEditTeamBasicSnapshot> BattleEditTeamBasicSnapshot::Make(BattlePlan plan)
{
    TeamBaseInfo team = LastTeam(plan.team, plan.secondary);
    return std::make_shared<BattleEditTeamBasicSnapshot>(std::move(plan), std::move(team));
}

bool BattleEditTeamBasicSnapshot::HasCandidates(const BattlePlan& plan, bool canHire)
{
    return plan.heroes || (canHire && Me().allianceId > 0) ||
           std::ranges::any_of(Me().Get<HeroMgr>().ReadyHeroes(),
                               [&](const HeroMgr::Entry& hero) { return !plan.Bars(UnitKind::Hero, hero->info.id); });
}

// ---- the heroes

std::vector<std::string> BattleEditTeamBasicSnapshot::HeroIdList() const
{
    std::vector<std::string> ids;
    for (const TeamHeroInfo& hero : m_team) ids.push_back(hero.HeroId);
    return ids;
}

bool BattleEditTeamBasicSnapshot::HasSpell() const { return ModeOf(m_plan.mode).hasSpell; }

std::function<bool(std::string_view)> BattleEditTeamBasicSnapshot::SpellRule() const
{
    if (!m_plan.mayFight) return {};
    return [mayFight = m_plan.mayFight](std::string_view spell) { return mayFight(UnitKind::Spell, spell); };
}

bool BattleEditTeamBasicSnapshot::IsIn(std::string_view id) const { return Contains(m_team, id, &TeamHeroInfo::HeroId); }

int BattleEditTeamBasicSnapshot::Power() const
{
    const TroopInfo* troop = TroopSnapshot::Troops().GetTroopInfo(m_deployTroopId);
    int lent = 0;
    if (m_plan.heroes)
        for (const TeamHeroInfo& hero : m_team)
            if (const auto copy = m_plan.Hero(hero.HeroId)) lent += copy->power;
    return (m_plan.heroes ? lent : CalcLocalTeamPower(m_team)) + (troop ? TroopOverrideMgr::PowerOf(*troop) : 0);
}

bool BattleEditTeamBasicSnapshot::HeroSelected(const std::string& id)
{
    const bool cancel = IsIn(id);
    if (!cancel && IsHired(id)) {
        if (m_plan.heroes) return false; // the mode lends heroes: no others can be hired
        if (std::ranges::any_of(m_team, [](const TeamHeroInfo& hero) { return IsHired(hero.HeroId); })) {
            Toast("ERROR/EDIT_TEAM_SELECT_ONE_GURADIAN_ONLY", MessageType::Warning);
            return false;
        }
        if (GetSeletedCount() < teamSlotLimit()) Notice({}, "TEAM_SELECT_GUARDIAN_HINT");
    }
    if (!UpdateTeam(id, cancel)) return false;
    onHeroSelectedChanged(id, !cancel);
    return true;
}

bool BattleEditTeamBasicSnapshot::UpdateTeam(const std::string& id, bool cancel)
{
    if (cancel)
        std::erase_if(m_team, [&](const TeamHeroInfo& hero) { return hero.HeroId == id; });
    else if (GetSeletedCount() >= teamSlotLimit() || HpRate(id) < 0 || m_plan.Bars(UnitKind::Hero, id))
        return false;
    else
        m_team.push_back({.HeroId = id});
    Keep();
    OnHeroActiveAbilityUpdate();
    return true;
}

bool BattleEditTeamBasicSnapshot::SwapHero(const std::string& dragged, const std::string& other)
{
    if (other.empty()) {
        UpdateTeam(dragged, true);
        onHeroSelectedChanged(dragged, false);
        return true;
    }
    const auto from = std::ranges::find(m_team, dragged, &TeamHeroInfo::HeroId);
    const auto to = std::ranges::find(m_team, other, &TeamHeroInfo::HeroId);
    if (from != m_team.end() && to != m_team.end()) std::iter_swap(from, to);
    Keep();
    onHeroSelectedChanged(dragged, IsIn(dragged));
    return true;
}

bool BattleEditTeamBasicSnapshot::HeroActiveAbility(int slot)
{
    if (slot < 0 || slot >= GetSeletedCount()) return false;
    bool& isOff = m_team[static_cast<std::size_t>(slot)].activeAbilityOff;
    isOff = !isOff;
    OnHeroActiveAbilityUpdate();
    return true;
}

void BattleEditTeamBasicSnapshot::SelectTeamCmdHero(const std::string& id)
{
    m_teamCmdHeroId = id;
    Keep();
}

std::vector<bool> BattleEditTeamBasicSnapshot::GetActiveAbilityList() const
{
    std::vector<bool> isOn;
    for (const TeamHeroInfo& hero : m_team) isOn.push_back(!hero.activeAbilityOff);
    return isOn;
}

// Removes hired heroes, which are available for one battle only, and heroes that no longer exist.
void BattleEditTeamBasicSnapshot::ResetTeam()
{
    m_team.clear();
    for (const TeamHeroInfo& hero : m_teamInit.heroes)
        if (m_plan.Hero(hero.HeroId) && !m_plan.Bars(UnitKind::Hero, hero.HeroId) && GetSeletedCount() < teamSlotLimit())
            m_team.push_back({.HeroId = hero.HeroId, .activeAbilityOff = hero.activeAbilityOff});
    m_teamCmdHeroId = m_teamInit.teamCmdHeroId;
    m_deployTroopId = MayLead(m_teamInit.troopId) ? m_teamInit.troopId : std::string();
}

void BattleEditTeamBasicSnapshot::Keep() const { NextFight::KeepTeam(m_plan, Team()); }

// Continues with the team that the player has begun to choose, without heroes that can't go any more.
void BattleEditTeamBasicSnapshot::Resume()
{
    const TeamBaseInfo* known = NextFight::TeamFor(m_plan);
    if (!known) return;
    const TeamBaseInfo kept = *known;
    const std::vector<TeamHeroInfo> opening = std::exchange(m_team, {});
    for (const TeamHeroInfo& hero : kept.heroes)
        if (CardOf(hero.HeroId, HeroItemStatus::Selected)) UpdateTeam(hero.HeroId, false);
    if (m_team.empty()) {
        m_team = opening;
        return;
    }
    m_teamCmdHeroId = kept.teamCmdHeroId;
    m_deployTroopId = MayLead(kept.troopId) ? kept.troopId : std::string();
    NextFight::KeepTeam(m_plan, kept); // all of it, because the next place may have room for more
}

void BattleEditTeamBasicSnapshot::AddHeroState(const std::vector<CrusaderHero>& states)
{
    for (const CrusaderHero& state : states)
        m_heroState[state.id] = state.defeat ? -1 : static_cast<float>(state.hpRate) / 10000;
}

float BattleEditTeamBasicSnapshot::HpRate(std::string_view id) const
{
    const auto state = m_heroState.find(id);
    return state == m_heroState.end() ? 1 : state->second;
}

// ---- their cards

std::optional<UIBattlePlayerHeroInfo> BattleEditTeamBasicSnapshot::CardOf(const std::string& id, HeroItemStatus status) const
{
    const float hpRate = HpRate(id);
    if (hpRate < 0) status = HeroItemStatus::Dead;
    if (!IsHired(id)) {
        auto hero = m_plan.Hero(id);
        if (!hero) return {};
        NextFight::Awaken(m_plan.mode, *hero);
        return CreateUIBattlePvePlayerHeroInfo(status, *hero, true, hpRate);
    }
    const HeroInfo* hired = HireableGuardians::Find(id);
    if (!hired) return {};
    auto card = LentHeroCardOf(HireableGuardians::CapHeroHired(*hired), status, hpRate);
    if (card) card->power = HireableGuardians::PowerOfHired(*hired);
    return card;
}

std::vector<UIBattlePlayerHeroInfo> BattleEditTeamBasicSnapshot::GetReserveHeros(UnitType type) const
{
    std::vector<UIBattlePlayerHeroInfo> cards;
    std::vector<std::string> ids;
    if (m_plan.heroes)
        for (const MemHero& lent : m_plan.heroes()) ids.emplace_back(lent.id);
    else
        for (const HeroMgr::Entry& hero : Me().Get<HeroMgr>().ReadyHeroes()) ids.emplace_back(hero->info.id);
    for (const std::string& id : ids) {
        auto card = CardOf(id, IsIn(id) ? HeroItemStatus::Selected : HeroItemStatus::Common);
        if (!card || (type != UNIT_NONE && card->unitType != type)) continue;
        if (card->status != HeroItemStatus::Dead && m_plan.Bars(UnitKind::Hero, id)) card->status = HeroItemStatus::Invalid;
        cards.push_back(std::move(*card));
    }
    return Ordered(std::move(cards), [](const UIBattlePlayerHeroInfo& card) {
        const bool stays = card.status == HeroItemStatus::Invalid || card.status == HeroItemStatus::Dead;
        return std::tuple(stays, -card.power, Folded(card.id));
    });
}

std::vector<UIBattlePlayerHeroInfo> BattleEditTeamBasicSnapshot::GetGuardianHeros() const
{
    std::vector<UIBattlePlayerHeroInfo> cards;
    if (m_plan.heroes) return cards;
    for (const AllianceGuardianInfo& guardian : HireableGuardians::All()) {
        const std::string id = guardian.hero->id;
        auto card =
            LentHeroCardOf(guardian.hero, IsIn(id) ? HeroItemStatus::Selected : HeroItemStatus::Common, std::abs(HpRate(id)));
        if (!card) continue;
        if (m_plan.Bars(UnitKind::Hero, id)) card->status = HeroItemStatus::Invalid;
        if (HpRate(id) < 0) card->status = HeroItemStatus::Dead;
        cards.push_back(std::move(*card));
    }
    return cards;
}

std::vector<UIBattlePlayerHeroInfo> BattleEditTeamBasicSnapshot::GetSelectedHeros()
{
    std::vector<UIBattlePlayerHeroInfo> cards;
    std::erase_if(m_team, [&](const TeamHeroInfo& hero) {
        auto card = CardOf(hero.HeroId, HeroItemStatus::Selected);
        if (card) cards.push_back(std::move(*card));
        return !card;
    });
    if (!ModeOf(m_plan.mode).hasLeader) {
        for (UIBattlePlayerHeroInfo& card : cards) card.commander = {};
        return cards;
    }
    // If the chosen leader is missing, the first hero that is able to lead is chosen.
    auto leader = std::ranges::find(cards, m_teamCmdHeroId, &UIBattlePlayerHeroInfo::id);
    if (leader == cards.end()) leader = std::ranges::find_if(cards, &UIBattlePlayerHeroInfo::unlockTeamCmd);
    if (leader != cards.end()) {
        leader->isTeamCmd = true;
        m_teamCmdHeroId = leader->id;
    }
    return cards;
}

void BattleEditTeamBasicSnapshot::SendAllianceGuardianHeroesReq() const { HireableGuardians::Ask(m_plan.mode); }

// ---- the troop

bool BattleEditTeamBasicSnapshot::MayLead(const std::string& troop) const
{
    return !troop.empty() && !m_plan.Bars(UnitKind::Troop, troop) && CanLead(TroopSnapshot::Troops().GetTroopInfo(troop));
}

bool BattleEditTeamBasicSnapshot::DeployTroop(const std::string& id)
{
    const bool isNone = id.empty() || id == m_deployTroopId;
    if (!isNone && !MayLead(id)) return false;
    m_deployTroopId = isNone ? std::string() : id;
    Keep();
    return true;
}

std::vector<UIAuxiliaryItemBaseInfo> BattleEditTeamBasicSnapshot::GetAuxiliaryList(UnitType type) const
{
    if (type != TROOP || !TroopOverrideMgr::EnableTroopSystem()) return {};
    std::vector<UIAuxiliaryItemBaseInfo> troops = kelmor::GetAuxiliaryList();
    for (UIAuxiliaryItemBaseInfo& troop : troops) {
        troop.deployed = troop.id == m_deployTroopId;
        troop.invalid |= m_plan.Bars(UnitKind::Troop, troop.id);
    }
    std::ranges::stable_partition(troops, [](const UIAuxiliaryItemBaseInfo& troop) { return !troop.invalid; });
    return troops;
}

std::optional<UIAuxiliaryItemDetailInfo> BattleEditTeamBasicSnapshot::GetAuxiliaryDetail(const std::string& id,
                                                                                         UnitType type) const
{
    return type == TROOP && !id.empty() ? kelmor::GetAuxiliaryDetail(id) : std::nullopt;
}

// ---- on, or back

TeamBaseInfo BattleEditTeamBasicSnapshot::Team() const
{
    return {.heroes = m_team, .troopId = m_deployTroopId, .teamCmdHeroId = m_teamCmdHeroId};
}

bool BattleEditTeamBasicSnapshot::TurnForward() { return StartBattle(m_plan, Team()); }

bool BattleEditTeamBasicSnapshot::TurnBack()
{
    SwitchBack(m_plan.back);
    return true;
}

bool BattleEditTeamBasicSnapshot::LeaveIfGone()
{
    const Text why = KUtility::InRealtimeUpdateProgress() ? Text() : m_plan.WhyGone();
    if (why.IsEmpty()) return false;
    Toast(why, MessageType::Warning);
    return TurnBack();
}

} // namespace kelmor
