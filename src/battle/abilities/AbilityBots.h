#pragma once

#include "battle/SiegeRows.h"
#include "battle/abilities/Ability.h"
#include "engine/Color.h"
#include "engine/Component.h"

#include <optional>

namespace kelmor
{

namespace proto
{
struct CombatCommandSiegeTowerBuff;
struct MsgCombatCommandSetHeader;
} // namespace proto
struct Battle;
struct CommandBase;

// A caster that isn't an army: it never moves or dies and can't be attacked. Uses the default functions of ICombatObject.
class BaseAbilityBot : public Component, public ICombatObject
{
public:
    Vec3 ICO_Position() const override { return GetObject().Position(); }
    Object* ICO_SceneObject() const override { return &GetObject(); }

protected:
    void Register(int id, proto::Team team = proto::TEAM_FRIEND); // below 1: a new one
    void Disabled() override;
};

// A building of a raided city. It supports the citadel's defenders with an ability of the building's level.
//     SiegeTowerAbilityBot::Stand({fortress1, fortress2});       when the fight begins. Each casts once; replays repeat it
class SiegeTowerAbilityBot : public BaseAbilityBot
{
    PLAIN_COMPONENT(SiegeTowerAbilityBot)
    static void Stand(const std::vector<proto::SiegeBuilding>& buildings);
    static const SiegeBuildingInfo* RowOf(proto::SiegeBuildingType type, int level); // null: there is none
    static std::vector<proto::BattleSiegeTower> Standing();                          // for the log

    int ICO_GetAbilityLevel(std::string_view) const override { return m_tower.level; }
    void Execute();

private:
    static SiegeTowerAbilityBot& Make(const proto::BattleSiegeTower& tower);
    static void Cast(const CommandBase& command, const proto::CombatCommandSiegeTowerBuff& buff);
    friend struct SiegeTowerKind;
    void Fire();
    proto::BattleSiegeTower m_tower;
    Ability m_ability;
};

// The spell that the player has brought along.
struct BroughtSpell
{
    std::string id, icon;
    int level = 1;
    float cooldown = 0;                                          // seconds before it can be cast
    Color color = kWhite;                                        // of its rank
    static std::optional<BroughtSpell> Of(const Battle& battle); // none in a replay, and where spells don't count
    // Set by the spells feature; returns the player's spell, or empty.
    inline static std::optional<BroughtSpell> (*chosen)() = nullptr;
    inline static void (*fired)() = nullptr; // called when the spell is cast
};

// Casts the player's spell. Created at the beginning, because the log's header contains it and replays need it.
//     SpellAbilityBot& bot = SpellAbilityBot::Create(-1);
//     bot.InitSpell("Spell_Rain", 4);
//     bot.Fire();                      runs as a command, so replays repeat it
class SpellAbilityBot : public BaseAbilityBot
{
    PLAIN_COMPONENT(SpellAbilityBot)

    static SpellAbilityBot& Create(int id);
    static SpellAbilityBot* Current();
    static void Bring(const Battle& battle, proto::MsgCombatCommandSetHeader& header); // with the fight
    static void Bring(const proto::MsgCombatCommandSetHeader& header);                 // with its replay

    void InitSpell(std::string spell, int level);
    void Fire();
    void Execute(std::string_view spell);

    int ICO_GetAbilityLevel(std::string_view) const override { return m_spellLevel; }

private:
    Ability m_ability;
    std::string m_spellBook;
    int m_spellLevel = 1;
};

// Casts on request, for traps and tutorials. Add it to a scene. Waits until no close-up is running.
class AbilityBot : public BaseAbilityBot
{
    COMPONENT(AbilityBot)

    std::string abilityName;
    float executeDelay = 0; // seconds from the cast to the blow

    void StartAbility() { m_firePending = true; }

private:
    void Created() override;
    void Update() override;
    void Disabled() override;
    void Finish();

    Ability m_ability;
    float m_executeIn = 0;
    bool m_isShown = false; // in a close-up, which stops the battle's clock
    bool m_firePending = false, m_isActive = false;
};

} // namespace kelmor
