#include "battle/army/Army.h"

#include "assets/characters/CharacterLoader.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/EncounterRows.h"
#include "battle/Modes.h"
#include "battle/Post.h"
#include "battle/abilities/BuffManager.h"
#include "collection/abilities/AbilityData.h"
#include "collection/awakening/AwakeningMgr.h"
#include "collection/heroes/HeroTables.h"
#include "collection/troops/TroopTables.h"
#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Template.h"

#include <algorithm>
#include <cmath>

// The creation of an army, and its queries.
namespace kelmor
{
using namespace proto;

namespace
{
void UpdateArmies()
{
    for (Army* army : CombatObjMgr::GetAllArmies()) army->Step();
}
const BattleWork s_work{BattleStep::Armies, &UpdateArmies};

const Setting<bool> kMovingDontBlock{"PathingIgnoresMovingUnits", false}, kTacit{"EnableTroopTacitSystem", false};

bool IsOwnPassive(AbilitySlot slot) { return slot >= AS_Passive1 && slot <= AS_Passive3; }
bool IsOfTroop(AbilitySlot slot) { return slot == AS_Troop || slot == AS_TroopStar; }
} // namespace

void Army::CreateArmyFrom(const Hero& hero, int id, Team team, int row, int column, const ArmyExtras& extras)
{
    const HeroDef* def = HeroTables::GetDef(hero.Id());
    m_row = row;
    m_column = column;
    ICO_Id = id;
    ICO_Team = team;
    m_unitType = def ? def->type : UNIT_NONE;
    m_isFlankEnabled = def && HeroTables::IsFlankEnable(*def);
    m_activeAbilityOff = extras.activeAbilityOff;
    IgnoresCameraWatcher = m_unitType == TOWER;
    PathAttributes = 1u << (static_cast<unsigned>(id) % 32); // ids count up
    UpdateArmyStats(hero);
    if (extras.maxHp > 0) ICO_Stats.SetMaxHp(extras.maxHp);
    ICO_Stats.SetCurrentHp(std::max(ICO_Stats.MaxHp() - extras.casualty, 1)); // a hero may be weaker than when it was wounded
    TakeAbilities(def, extras);
    MusterSoldiers(def, extras);
}

void Army::UpdateArmyStats(const Hero& hero)
{
    m_hero = hero;
    ICO_Stats = ArmyStats(hero);
    ICO_Stats.onDepleted = &BuffManager::OnDepleted;
}

// ---- abilities

void Army::SetAbility(AbilitySlot slot, std::string_view name, int level)
{
    const AbilityData& data = AbilityData::GetAbilityData(name);
    abilities[static_cast<std::size_t>(slot)] = Ability(*this, data, level);
    if (slot == AS_Default) m_isRanged = data.BehaviorType == ABT_Ranged;
}

void Army::MarkTacticPoint(const AbilityData& ability)
{
    constexpr float kAhead = 20;
    if (ability.BehaviorType != ABT_Placeable || ability.TacticPoint.empty() || m_tacticPoint) return;
    const TemplatePtr mark = FindTemplate(ability.TacticPoint);
    if (!mark) return LogWarning("Unable to create ability deploy point {}.  Resource not found.", ability.TacticPoint);
    m_tacticPoint = mark->Copy();
    m_tacticPoint->SetPosition(Position() + Forward() * kAhead);
    m_tacticPoint->SetActive(ICO_Team != TEAM_ENEMY);
}

void Army::TakeAbilities(const HeroDef* def, const ArmyExtras& extras)
{
    bool isPlaced = false; // there is room for one ability that is placed on the field
    const auto take = [&](AbilitySlot slot, std::string_view name, int level) {
        if (name.empty()) return;
        const AbilityData& data = AbilityData::GetAbilityData(name);
        if (IsOwnPassive(slot) && data.BehaviorType != ABT_Passive && data.BehaviorType != ABT_Placeable)
            return LogWarning("Attempt to create non-passive ability {} in a passive ability slot.  Ability not created.",
                              name);
        if (IsOwnPassive(slot) && data.BehaviorType == ABT_Placeable && std::exchange(isPlaced, true))
            return LogWarning("Attempt to create second placeable ability {}.  Ability not created.", name);
        if (IsOfTroop(slot) && data.BehaviorType != ABT_Passive)
            return LogWarning("Attempt to assign a non-passive ability {} to the troop ability.  Ability not created.", name);
        SetAbility(slot, name, level);
        MarkTacticPoint(data);
    };
    const auto takeNamed = [&](const std::vector<AbilityInfo>& given, int first, int last) {
        for (const AbilityInfo& one : given)
            if (!one.ability.empty() && first <= last) take(static_cast<AbilitySlot>(first++), one.ability, one.level);
    };
    for (const HeroAbility& own : m_hero.abilities) {
        if (IsOwnPassive(own.slot) && m_hero.info.colorRank < HeroTables::GetAbilityUnlockDef(own.slot - AS_Active + 1).color)
            continue;
        if (own.slot == AS_TeamCmd && !extras.isTeamCommander) continue;
        if (own.slot == AS_Profession && !extras.hasProfession) continue;
        take(own.slot, own.name, own.level);
    }
    takeNamed(extras.guards, AS_Guard1, AS_Guard4);
    takeNamed(extras.runes, AS_Rune1, AS_Rune3);
    take(AS_Guinness, extras.guinnessAbility, 1);
    if (extras.troop.empty()) return;
    const TroopOverrideData& troop = GetTroopOverrideData(extras.troop);
    m_troopRace = troop.Race;
    m_tacit = extras.tacit;
    take(AS_Troop, extras.levelAbility, extras.troopLevel);
    take(AS_TroopStar, troop.StarAbility, extras.troopStar);
    if (extras.troopAbility >= 1 && extras.troopAbility <= static_cast<int>(troop.GameAbility.size()))
        take(AS_TroopRamdom, troop.GameAbility[static_cast<std::size_t>(extras.troopAbility) - 1], extras.troopStar);
    const auto people = def ? HeroTables::GetHeroRaceInfo(m_hero.race) : std::nullopt;
    if (people && people->Id == troop.Race) take(AS_TroopSynergy, people->TroopAbility, people->TroopAbilityLevel);
}

void Army::FirePassiveAbilities()
{
    // The order in the log: troop and commander before awakening, guards, synergies, runes and craft.
    static constexpr AbilitySlot kOrder[]{AS_Passive1,    AS_Passive2, AS_Passive3,  AS_Troop,    AS_TroopStar, AS_TroopSynergy,
                                          AS_TroopRamdom, AS_SoloCmd,  AS_TeamCmd,   AS_Guinness, AS_HeroEgg,   AS_Awaken,
                                          AS_Guard1,      AS_Guard2,   AS_Guard3,    AS_Guard4,   AS_Synergy,   AS_Rune1,
                                          AS_Rune2,       AS_Rune3,    AS_Profession};
    for (const AbilitySlot slot : kOrder)
        if (abilities[static_cast<std::size_t>(slot)]) Post::FireAbility(ICO_Id, slot);
}

const Ability* Army::GetDeployAbility() const
{
    for (const AbilitySlot slot : {AS_Passive1, AS_Passive2, AS_Passive3, AS_Awaken}) {
        const Ability& ability = abilities[static_cast<std::size_t>(slot)];
        if (ability && ability.Data().IsDeployAbility()) return &ability;
    }
    return nullptr;
}

int Army::ICO_GetAbilityLevel(std::string_view name) const
{
    const auto* known = FindIn(abilities, [name](const Ability& one) { return one && one.Data().Name == name; });
    return known ? known->Level() : 0;
}

// Other abilities have paid when they began.
void Army::ICO_OnEnergySpent(int amount)
{
    if (ActiveAbility() && amount == ActiveAbility().Data().EnergyCost) ActiveAbility().PayHealth();
}

// ---- soldiers and bodies

void Army::MusterSoldiers(const HeroDef* def, const ArmyExtras& extras)
{
    if (!def || !extras.hasSoldiers || m_hero.info.colorRank < 1) return;
    const TroopOverrideData own, &troop = extras.troop.empty() ? own : GetTroopOverrideData(extras.troop);
    const std::string& ofTroop = m_isRanged ? troop.SoldierRangedAbility : troop.SoldierMeleeAbility;
    // The usual models of soldiers need instancing.
    const bool isFallback = CharacterDef::UseGiaFallback();
    const std::string& model = troop.GetCombatModel(m_isRanged, isFallback);
    Soldiers.Muster(*this, HeroTables::GetTroopCapacity(m_hero.info.colorRank, def->type),
                    model.empty() && !isFallback ? def->SoldierPrefab : model, ofTroop.empty() ? def->soldierAbility : ofTroop);
}

void Army::ShowBodies()
{
    const HeroDef* def = HeroTables::GetDef(m_hero.Id());
    if (!def) return;
    CharacterLoader::BeginLoad(HeroTables::GetModel(*def, m_hero.info.star, m_hero.SkinSlot()), LoadType::Combat,
                               [self = Ref(*this)](const Ref<Object>& model, bool) {
                                   if (!model) return;
                                   if (!self || !self->MyCommander) return CharacterDef::Unload(*model);
                                   Troop::Dye(*model, self->ICO_Team);
                                   self->MyCommander->SetBody(*model);
                               },
                               {.awakeningType = AwakeningMgr::GetAwakeningDisplayed(m_hero.info)});
    Soldiers.ShowBodies();
}

std::vector<Ref<Object>> Army::ICO_Bodies() const
{
    std::vector<Ref<Object>> bodies;
    if (MyCommander && MyCommander->Body()) bodies.emplace_back(MyCommander->Body());
    std::ranges::copy(Soldiers.Bodies(), std::back_inserter(bodies));
    return bodies;
}

AbilityPoints Army::ICO_Commander() const { return MyCommander ? MyCommander->Points() : ICombatObject::ICO_Commander(); }

// So that feet don't slide over the ground: walkers take short steps, and those of bosses are twice as long.
float Army::StepRate() const { return m_unitType == CAVALRY ? 1 : IsBoss ? 1.2f : 2.4f; }

Vec3 Army::ICO_RandomSoldierTargetPoint() const { return Soldiers.TargetPoint().value_or(ICO_Commander().target); }

// ---- answers

Army::HitPoints Army::ShownHitPoints() const
{
    const BattleModeRow* row = Battle::Current().mode;
    const bool isOfTen = row && row->mode == BATTLE_MODE_TEN_HERO;
    const auto isPartner = [&](const Army& other) {
        constexpr auto kOfTen = static_cast<int>(kelmor::PartnerType::TenHeroBossPartner);
        return &other != this && (isOfTen ? other.PartnerType == kOfTen : other.PartnerType && other.ICO_Team != TEAM_FRIEND);
    };
    std::int64_t current = Health(), max = ICO_Stats.MaxHp(), extend = ICO_Stats.ExtendHp(), count = 1;
    if (IsBoss && (isOfTen || (row && row->sharesBar)))
        for (const Army* other : CombatObjMgr::GetAllArmies()) {
            if (!isPartner(*other)) continue;
            current += other->Health();
            max += other->ICO_Stats.MaxHp();
            extend += other->ICO_Stats.ExtendHp();
            ++count;
        }
    return {static_cast<int>(current / count), static_cast<int>(max / count), static_cast<int>(extend / count)};
}

std::string_view Army::ICO_Profession() const
{
    const HeroDef* def = HeroTables::GetDef(m_hero.Id());
    return def ? std::string_view(def->ProfessionId1) : std::string_view();
}

bool Army::IsEnemy(const Army& other) const { return Battlefield::IsEnemy(ICO_Team, other.ICO_Team); }
bool Army::IPBO_ShouldBlock() const { return !(kMovingDontBlock && IsMoving()); }
float Army::ICO_TroopTacitParam() const { return kTacit ? m_tacit : 1; }

bool Army::ICO_TriggersEnemyDeathBuff() const
{
    const HeroDef* def = HeroTables::GetDef(m_hero.Id());
    return !def || def->triggerEnemyDeathBuff;
}

void Army::RelocateArmy(const Vec3& position, const Quat& rotation)
{
    GetObject().SetLocalPosition(position);
    GetObject().SetLocalRotation(rotation);
    if (MyCommander) MyCommander->SetLocation(position, rotation);
    Soldiers.Relocate(rotation);
}

void Army::FaceTarget(const ICombatObject* target)
{
    const Vec3 way = target && !IgnoresFaceTarget ? Direction(target->ICO_Position() - Position()) : Vec3(0);
    if (way != Vec3(0)) GetObject().SetLocalRotation(LookAlong(way));
}

// Releases the clock at once, because armies of the next battle may have the same ids.
void Army::ICO_Remove()
{
    ReleaseClock();
    GetObject().Destroy();
}

void Army::Destroyed()
{
    if (Engine::IsQuitting()) return;
    m_stunFx.Stop();
    if (m_tacticPoint) m_tacticPoint->Destroy();
    if (MyCommander) MyCommander->DestroyCommander();
    Soldiers.Disband();
}

} // namespace kelmor
