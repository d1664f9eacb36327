#include "modes/dungeons/Realms.h"

#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Encounters.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/ai/minds/MageLeaps.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/army/ArmySounds.h"
#include "battle/flow/DeployArea.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "engine/Json.h"
#include "engine/Preferences.h"
#include "engine/Random.h"
#include "modes/dungeons/GoblinMinds.h"
#include "modes/dungeons/PillarMind.h"
#include "modes/dungeons/RealmProps.h"

#include <algorithm>
#include <limits>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kIsTimed{"EnableROLRemainingTimer", true};
const Setting<float> kSeconds{"PvpTimer", 300};
constexpr int kMostScore = 4;
constexpr int kAlways = -1; // the id of permanent buffs

std::vector<Army*> ArmiesOf(Team team)
{
    std::vector<Army*> armies = CombatObjMgr::GetAllArmies();
    std::erase_if(armies, [team](const Army* army) { return army->ICO_Team != team || !army->IsAlive(); });
    return armies;
}

void Cheer(Team team)
{
    for (const Army* army : ArmiesOf(team))
        if (ArmyAI* mind = CombatObjMgr::GetAI(army->ICO_Id)) mind->Victory();
}

ArmyAI& MindOf(const Army& army) { return *CombatObjMgr::GetAI(army.ICO_Id); }

// Gives the army an AI of its own instead of the usual target search. In a replay the log controls the army.
template <class Mind>
std::shared_ptr<Mind> Think(Army& army)
{
    army.IgnoresFaceTarget = true;
    ArmyAI& ai = MindOf(army);
    ai.IgnoresMarch = ai.HideIndicators = true;
    if (Battle::Current().isReplay) return nullptr;
    auto mind = std::make_shared<Mind>();
    ai.Initialize(mind, army);
    return mind;
}
} // namespace

// ---- what they share

OwnRules::Standing RealmBase::Update(float step)
{
    ShowHits();
    if (m_now.result != CombatResult_Unknown) return m_now;
    m_left -= step;
    Judge(step);
    m_now.value = kIsTimed || m_row.IsGathering() ? std::max(m_left, 0.0f) : -1;
    return m_now;
}

void RealmBase::Decide(CombatResult result)
{
    m_now.result = result;
    if (result != CombatResult_Victory) return;
    m_now.score = kMostScore;
    m_now.progress = 1;
}

// Goblins whose time is up have already left.
float RealmBase::BarStays() const
{
    return m_row.IsGathering() && m_now.result == CombatResult_Defeat ? 1 : OwnRules::BarStays();
}

bool RealmBase::IsTimeUp() const { return kIsTimed && m_left <= 0; }

int RealmBase::CountQuarters()
{
    int quarters = 0;
    for (; m_now.progress >= m_goal; m_goal += 0.25f) ++quarters;
    m_now.score = std::min(m_now.score + quarters, kMostScore);
    return quarters;
}

void RealmBase::Drop(int count)
{
    if (count < 1 || !m_prey) return;
    ArmySounds::Play(*m_prey, m_row.dropSound);
    for (int i = 0; i < count; ++i)
        if (!m_row.dropFx.empty()) PlayEffect(m_row.dropFx, m_prey->GetObject());
}
void RealmBase::Drop(const Vec3& at) const
{
    if (m_prey) ArmySounds::Play(*m_prey, m_row.dropSound);
    if (EffectPlayer::s_current && !m_row.dropFx.empty()) FXMgr::PlayFX(m_row.dropFx, nullptr, at);
}

float RealmBase::LossOf(const Army* army)
{
    const int most = army ? army->ICO_Stats.MaxHp() : 0;
    return most < 1 ? 1 : std::clamp(1 - static_cast<float>(army->Health()) / static_cast<float>(most), 0.0f, 1.0f);
}

void RealmBase::MakeImmune(Army& army)
{
    for (const AbilityBuffStat stat : {ABU_ImmuneToStun, ABU_ImmuneToSilence})
        army.ICO_Stats.RegisterBuff(kAlways, {.type = APBT_Invalid}, stat, 1); // counts as no buff
}

void RealmBase::ShowHits()
{
    if (m_row.hitFx.empty() && m_row.hitSound.empty()) return;
    for (Army* army : CombatObjMgr::GetAllArmies()) { // also the one that has just fallen
        if (army->ICO_Team != TEAM_ENEMY || army->Health() >= std::exchange(m_health[army->ICO_Id], army->Health())) continue;
        if (EffectPlayer::s_current) FXMgr::PlayFX(m_row.hitFx, nullptr, army->ICO_Commander().target);
        ArmySounds::Play(*army, m_row.hitSound);
    }
}

namespace
{
// ---- a goblin gathers, moves on twice, and escapes

class RealmGather : public RealmBase
{
public:
    RealmGather(const RealmRow& row, Army& goblin) : RealmBase(row, row.initialDuration + row.duration * 3)
    {
        m_prey = goblin;
        m_mind = Think<RealmGatherSM>(goblin);
        MakeImmune(goblin);
        RealmPropMgr::ClearDecorPositions();
        const Vec3 behind = goblin.Position() - goblin.Forward();
        auto mark = [&, id = 0](const Vec3& place) mutable {
            RealmPropMgr::AddDecorPosition(place + glm::normalize(place - behind) * kBeyond, id++);
        };
        mark(goblin.Position());
        for (const RealmCell& cell : row.locations) {
            m_places.push_back(RealmMgr::GetPositionForGrid(cell));
            mark(m_places.back());
        }
        m_places.push_back(RealmMgr::GetPositionForGrid(row.end));
        m_untilMove = row.initialDuration + row.duration - kAhead;
    }

protected:
    void Judge(float step) override
    {
        m_now.progress = LossOf(m_prey.Get());
        Drop(CountQuarters());
        if (!m_prey || !m_prey->IsAlive()) return Decide(CombatResult_Victory);
        if (m_left <= 0 && m_mind && m_mind->IsShutDown()) {
            Cheer(TEAM_FRIEND); // the player's armies stay
            return Decide(CombatResult_Defeat);
        }
        m_untilMove -= step;
        if (m_untilMove <= 0) MoveOn();
    }
    bool Counts(const Army& army) const override { return army.ICO_Team != TEAM_ENEMY || &army == m_prey.Get(); }
    void Retreat() override
    {
        if (!m_mind || !m_prey || !m_prey->IsAlive()) return;
        if (!m_places.empty()) m_mind->RetreatToPosition(m_places.back());
        MindOf(*m_prey).HasRetreat(); // the battle doesn't wait for its arrival
    }

private:
    void MoveOn()
    {
        if (const RealmPropDecor* left = RealmPropMgr::GetRealmPropDecor(m_marked++)) left->BeginFade();
        m_untilMove = std::numeric_limits<float>::max();
        if (m_places.empty()) return;
        const Vec3 next = m_places.front();
        m_places.erase(m_places.begin());
        if (m_mind) m_mind->ActivateMoveSequence(next, m_places.empty());
        if (!m_places.empty()) m_untilMove = (m_places.size() == 1 ? m_left : m_row.duration) - kAhead;
    }

    static constexpr float kAhead = 1;  // seconds before the goblin's time is over
    static constexpr float kBeyond = 2; // the crystal is behind the goblin's place
    std::shared_ptr<RealmGatherSM> m_mind;
    std::vector<Vec3> m_places;
    float m_untilMove = 0;
    int m_marked = 0;
};

// ---- several goblins gather until their time is up

class RealmRandomGather : public RealmBase
{
public:
    RealmRandomGather(const RealmRow& row, const std::vector<Army*>& goblins) : RealmBase(row, row.duration)
    {
        m_prey = *goblins.front();
        for (Army* goblin : goblins) {
            MakeImmune(*goblin);
            m_goblins.push_back({*goblin, Think<RealmRandomGatherSM>(*goblin)});
            m_most += goblin->ICO_Stats.MaxHp();
        }
    }

protected:
    void Judge(float) override
    {
        int health = 0;
        for (const Goblin& goblin : m_goblins)
            if (goblin.army) health += goblin.army->Health();
        if (health == 0) {
            Decide(CombatResult_Victory);
            m_now.score = 0; // no chests here
            return;
        }
        m_now.progress = m_most < 1 ? 0 : std::clamp(1 - static_cast<float>(health) / static_cast<float>(m_most), 0.0f, 1.0f);
        if (m_left > 0) return;
        Escape();
        Cheer(TEAM_FRIEND);
        Decide(CombatResult_Defeat);
    }
    void Retreat() override { Escape(); }

private:
    struct Goblin
    {
        Ref<Army> army;
        std::shared_ptr<RealmRandomGatherSM> mind;
    };
    void Escape()
    {
        const auto ways = RealmPropMgr::FindRealmDecors("Escape");
        for (const Goblin& goblin : m_goblins) {
            if (!goblin.mind || !goblin.army || !goblin.army->IsAlive()) continue;
            MindOf(*goblin.army).HasRetreat(); // the battle doesn't wait for their arrival
            if (ways.empty()) continue;
            goblin.mind->Escape((*std::ranges::min_element(ways, {},
                                                           [&](const RealmPropDecor* way) {
                                                               return glm::distance(way->GetObject().Position(),
                                                                                    goblin.army->Position());
                                                           }))
                                    ->GetObject()
                                    .Position());
        }
    }
    std::vector<Goblin> m_goblins;
    int m_most = 0;
};

// ---- a lord and the pillars that guard it

class RealmHealing : public RealmBase
{
public:
    RealmHealing(const RealmRow& row, const std::vector<Army*>& enemies) : RealmBase(row, kSeconds)
    {
        constexpr float kEach = 0.5f; // seconds between two that hide
        m_prey = *enemies.front();
        MakeImmune(*enemies.front());
        MindOf(*enemies.front()).HideIndicators = true;
        for (std::size_t i = 1; i < enemies.size(); ++i) {
            Army& army = *enemies[i];
            MakeImmune(army);
            m_pillars.push_back({army, Think<RealmPillarSM>(army)});
            ArmyAI& ai = MindOf(army);
            ai.MarchInPlace = ai.DisableSearch = true;
            army.DisableTargeting = true;
            if (!m_pillars.back().mind) continue;
            m_pillars.back().mind->SetTarget(MindOf(*enemies.front()));
            m_pillars.back().mind->CombatBeginWaitTime = static_cast<float>(i) * kEach;
        }
    }

protected:
    void Judge(float) override
    {
        // Shares of the bar: a whole pillar, and the most that a surviving one counts.
        constexpr float kPart = 0.25f, kUnbroken = 0.23f;
        int fallen = 0;
        m_now.progress = 0;
        const Pillar* first = nullptr;
        for (const Pillar& pillar : m_pillars) {
            if (!pillar.IsAlive()) {
                ++fallen;
                m_now.progress += kPart;
            } else if (!first) {
                first = &pillar;
                m_now.progress += std::min(kPart * LossOf(pillar.army.Get()), kUnbroken);
            }
        }
        const bool lordLives = m_prey && m_prey->IsAlive();
        if (!first) m_now.progress += kPart * LossOf(m_prey.Get());
        m_now.score = fallen + (lordLives ? 0 : 1);
        if (!lordLives && !first) {
            if (m_prey) Drop(m_prey->Position());
            return Decide(CombatResult_Victory);
        }
        if (!Battlefield::HasEnemies(TEAM_ENEMY) || IsTimeUp()) return Decide(CombatResult_Defeat);
        if (m_active != first) Activate(first);
    }

private:
    struct Pillar
    {
        Ref<Army> army;
        std::shared_ptr<RealmPillarSM> mind;
        bool IsAlive() const { return army && army->IsAlive(); }
    };
    void Activate(const Pillar* next)
    {
        if (m_active && m_active->army) Drop(m_active->army->Position());
        m_active = next;
        if (next && next->mind) next->mind->PillarActive = true;
    }
    std::vector<Pillar> m_pillars;
    const Pillar* m_active = nullptr;
};

// ---- a teleporting mage with guards

class RealmTeleport : public RealmBase
{
public:
    RealmTeleport(const RealmRow& row, const std::vector<Army*>& enemies) : RealmBase(row, kSeconds)
    {
        Army& mage = *enemies.front();
        m_prey = mage;
        if (mage.IsBoss) MakeImmune(mage);
        RealmPropMgr::OnPropReset();
        RealmPropMgr::ClearDecorPositions();
        std::vector<Vec3> places;
        for (const RealmCell& cell : row.locations) places.push_back(RealmMgr::GetPositionForGrid(cell));
        places.push_back(mage.Position());
        for (int id = 0; const Vec3& place : places) RealmPropMgr::AddDecorPosition(place, id++);
        Await(static_cast<int>(places.size()) - 1);
        *MageLeaps::s_current = {.TeleportLocations = std::move(places),
                                 .durationMin = row.durationMin,
                                 .durationMax = row.durationMax,
                                 .SetCurrentLocationIndex = [this](int id) { Await(id); },
                                 .TeleportComplete = [this] { m_untilCast = std::max(m_row.activeDelay, 0.1f); }};
        ArmyAI& ai = MindOf(mage);
        ai.IgnoresMarch = ai.HideIndicators = true;
        ai.Initialize("trees/Teleport AI", mage);
        ai.DisableWatchdog(); // the mage waits before the next leap
        for (std::size_t i = 1; i < enemies.size(); ++i) {
            ArmyAI& guard = MindOf(*enemies[i]);
            guard.MarchInPlace = guard.HideIndicators = true;
        }
    }
    ~RealmTeleport() override { MageLeaps::s_current->reset(); }

protected:
    void Judge(float step) override
    {
        m_now.progress = LossOf(m_prey.Get());
        if (const int quarters = CountQuarters()) {
            m_now.progress < 1 ? RealmPropMgr::OnPropAdvance() : RealmPropMgr::OnPropContinuous(true);
            Drop(quarters);
        }
        if (!m_prey || !m_prey->IsAlive()) return Decide(CombatResult_Victory);
        if (!Battlefield::HasEnemies(TEAM_ENEMY) || IsTimeUp()) {
            RealmPropMgr::OnPropContinuous(true);
            return Decide(CombatResult_Defeat);
        }
        MayCast(step);
    }
    bool Counts(const Army& army) const override { return army.ICO_Team != TEAM_ENEMY || &army == m_prey.Get(); }
    void Retreat() override { RealmPropMgr::OnPropContinuous(true); }

private:
    // Lets the emblem at the mage's next position pulse.
    void Await(int id)
    {
        if (const RealmPropDecor* last = m_awaited < 0 ? nullptr : RealmPropMgr::GetRealmPropDecor(m_awaited))
            last->Pulse(false);
        m_awaited = id;
        if (const RealmPropDecor* next = RealmPropMgr::GetRealmPropDecor(id)) next->Pulse(true);
    }
    // The mage may cast some time after each teleport.
    void MayCast(float step)
    {
        if (m_untilCast <= 0 || TargetMgr::MarchEnabled() || Battle::Current().isReplay) return;
        m_untilCast -= step;
        if (m_untilCast > 0) return;
        const bool casts = m_mustCast || m_row.activeChance >= Random::Whole(0, 100);
        m_mustCast = !casts;
        if (casts) TriggerCommanderAbility(m_prey->ICO_Id);
    }
    int m_awaited = -1;
    float m_untilCast = 0;
    bool m_mustCast = false;
};

// ---- a convoy, wave behind wave

class RealmEscort : public RealmBase
{
public:
    RealmEscort(const RealmRow& row, const std::vector<Army*>& enemies) : RealmBase(row, kSeconds)
    {
        for (Army* army : enemies) {
            if (army->IsBoss) MakeImmune(*army);
            m_most += army->ICO_Stats.MaxHp();
        }
    }

protected:
    void Judge(float) override
    {
        int health = 0;
        const std::vector<Army*> left = ArmiesOf(TEAM_ENEMY);
        for (const Army* army : left) health += army->Health();
        m_now.progress = m_most < 1 ? 0 : static_cast<float>(m_most - health) / static_cast<float>(m_most);
        const bool haveFallen = !Battlefield::HasEnemies(TEAM_ENEMY);
        if (!haveFallen && left.empty()) return Decide(CombatResult_Victory);
        if (!haveFallen && !IsTimeUp()) return;
        if (haveFallen) {
            const std::size_t all = CombatObjMgr::GetAllAIs().size();
            m_now.score = all == 0 ? 0 : static_cast<int>((all - left.size()) * m_row.encounters.size() / all);
        }
        RealmPropMgr::OnPropContinuous(true);
        Decide(CombatResult_Defeat);
    }
    void Retreat() override { RealmPropMgr::OnPropContinuous(true); }

private:
    int m_most = 0;
};

// ---- the cells of several goblins. They are stored, so that they are the same if the game is closed and the fight repeated.

struct Choice
{
    int slot = 0, direction = -1; // among those that are still free, and among the slot's; -1: it has none
};

std::string KeyOf(std::string_view realmId) { return "RandomGatherSlotChoices_" + std::string(realmId); }

std::vector<Choice> LoadChoices(const std::string& key)
{
    const std::string text = Preferences::GetText(key);
    if (text.empty()) return {};
    std::vector<Choice> choices;
    const Json saved = Json::Read(text);
    for (const Json& one : saved.Items()) {
        const auto slot = one["slot"].Whole(), direction = one["direction"].Whole();
        if (slot && direction) {
            choices.push_back({static_cast<int>(*slot), static_cast<int>(*direction)});
            continue;
        }
        LogError("Failed to parse random gather slot choices: {}", one.Write());
        Preferences::Delete(key);
        return {};
    }
    if (saved.IsBroken()) {
        LogError("Failed to parse random gather slot choices: {}", saved.Problem());
        Preferences::Delete(key);
    }
    return choices;
}

void SaveChoices(const std::string& key, const std::vector<Choice>& choices)
{
    std::vector<Json> items;
    for (const Choice& one : choices) items.push_back(Json::Object({{"slot", one.slot}, {"direction", one.direction}}));
    choices.empty() ? Preferences::Delete(key) : Preferences::SetText(key, Json::List(std::move(items)).Write());
    Preferences::Save();
}

int Choose(const int* saved, std::size_t count)
{
    return saved && *saved >= 0 && *saved < static_cast<int>(count) ? *saved : Random::Whole(0, static_cast<int>(count));
}

// The neighbouring cell from the enemy's point of view.
RealmCell Beside(const RealmSlot& slot, AbilityDeployTargetLoc direction)
{
    return {slot.row + (direction == ADTL_Left) - (direction == ADTL_Right),
            slot.column + (direction == ADTL_Back) - (direction == ADTL_Forward)};
}

void Place(const RealmRow& realm, std::vector<BattleHero>& goblins)
{
    const std::string key = KeyOf(realm.id);
    std::vector<Choice> saved = LoadChoices(key), made;
    if (saved.size() != goblins.size()) saved.clear();
    std::vector<RealmSlot> free = realm.slots;
    for (std::size_t i = 0; i < goblins.size(); ++i) {
        const Choice* known = i < saved.size() && saved[i].slot >= 0 && saved[i].slot < std::ssize(free) ? &saved[i] : nullptr;
        const Choice choice{.slot = Choose(known ? &known->slot : nullptr, free.size())};
        const RealmSlot slot = free[static_cast<std::size_t>(choice.slot)];
        free.erase(free.begin() + choice.slot);
        goblins[i].row = slot.row;
        goblins[i].column = slot.column;
        made.push_back(choice);
        if (slot.directions.empty()) continue;
        made.back().direction = Choose(known ? &known->direction : nullptr, slot.directions.size());
        const RealmCell facing = Beside(slot, slot.directions[static_cast<std::size_t>(made.back().direction)]);
        goblins[i].facingRow = facing.row;
        goblins[i].facingColumn = facing.column;
    }
    if (saved.empty()) SaveChoices(key, made);
}

std::vector<BattleHero> UnitsOf(const std::string& encounter)
{
    std::vector<BattleHero> units;
    for (const EncounterInfo& unit : Encounters::GetEncounterData(encounter, CampaignDifficultyUnknown, true)) {
        units.push_back({.memHero = HeroOf(unit), .row = unit.Row, .column = unit.Column});
        units.back().enableProfession = unit.EnableProfession;
        if (unit.IsBoss) units.back().isBoss = true;
    }
    return units;
}
} // namespace

// ---- by id

const RealmRow* RealmMgr::GetInfo(std::string_view realmId) { return FindRealm<SheetTable>(realmId); }

Vec3 RealmMgr::GetPositionForGrid(const RealmCell& cell) { return DeployArea::GridToWorld({.x = -cell.column, .y = cell.row}); }

std::vector<EncounterInfo> RealmMgr::GetUIEncounterInfo(std::string_view realmId)
{
    const RealmRow* realm = GetInfo(realmId);
    if (!realm) return {};
    std::vector<EncounterInfo> units = Encounters::GetEncounterData(realm->shown, CampaignDifficultyUnknown, true);
    if (realm->mode != REALM_MODE_RANDOM_GATHER || units.empty()) return units;
    units.assign(static_cast<std::size_t>(std::max(realm->count, 0)), EncounterInfo(units.front()));
    for (int row = 0; EncounterInfo & unit : units) (unit.HasPreviewLayout ? unit.PreviewRow : unit.Row) = row++;
    return units;
}

std::vector<BattleHero> RealmMgr::EnemiesOf(const Battle& battle)
{
    const RealmRow* realm = GetInfo(battle.realm);
    if (!realm) return {};
    std::vector<BattleHero> enemies = EnemiesIn(*realm, &UnitsOf);
    if (realm->mode == REALM_MODE_RANDOM_GATHER) Place(*realm, enemies);
    return enemies;
}

void RealmMgr::ClearEncounterSlotChoices(std::string_view realmId) { Preferences::Delete(KeyOf(realmId)); }

std::shared_ptr<OwnRules> RealmMgr::RulesOf(const Battle& battle)
{
    const RealmRow* realm = GetInfo(battle.realm);
    if (!realm) {
        LogError("RealmMgr - Realm does not exist: {}", battle.realm);
        return nullptr;
    }
    std::vector<Army*> enemies; // in the order of the sheet, not of the field
    for (const BattleHero& hero : battle.enemyHeroes)
        if (Army* army = CombatObjMgr::GetArmy(hero.heroId); army && army->ICO_Team == TEAM_ENEMY) enemies.push_back(army);
    const std::size_t least = realm->mode == REALM_MODE_HEALING ? 2 : 1;
    if (enemies.size() < least || enemies.front()->GetHero().Id() != battle.enemyHeroes.front().memHero->id) {
        LogError("{} - encounter is not valid: {}", realm->id, realm->shown);
        return nullptr;
    }
    EnemyBot::EnableCombat(TEAM_ENEMY, realm->mode == REALM_MODE_HEALING);
    switch (realm->mode) {
    case REALM_MODE_GATHER:
        return std::make_shared<RealmGather>(*realm, *enemies.front());
    case REALM_MODE_TELEPORT:
        return std::make_shared<RealmTeleport>(*realm, enemies);
    case REALM_MODE_ESCORT:
        return std::make_shared<RealmEscort>(*realm, enemies);
    case REALM_MODE_HEALING:
        return std::make_shared<RealmHealing>(*realm, enemies);
    case REALM_MODE_RANDOM_GATHER:
        return std::make_shared<RealmRandomGather>(*realm, enemies);
    default:
        return nullptr; // an ambush has no rules yet
    }
}

} // namespace kelmor
