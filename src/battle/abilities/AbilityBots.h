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

// Casts, but is no army: it never moves, never falls, and nobody can strike it. As a fighter it answers what ICombatObject
// does.
class BaseAbilityBot : public Component, public ICombatObject
{
public:
    Vec3 ICO_Position() const override { return GetObject().Position(); }
    Object* ICO_SceneObject() const override { return &GetObject(); }

protected:
    void Register(int id, proto::Team team = proto::TEAM_FRIEND); // below 1: a new one
    void Disabled() override;
};

// A building of a raided city. It helps those who defend the citadel with its own ability, at its own level.
//     SiegeTowerAbilityBot::Stand({fortress1, fortress2});       when the fight begins: each casts once; a replay casts again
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
    float cooldown = 0;                                              // seconds before it can be cast
    Color color = kWhite;                                            // of its rank
    static std::optional<BroughtSpell> Of(const Battle& battle);     // none in a replay, and where spells don't count
    inline static std::optional<BroughtSpell> (*chosen)() = nullptr; // the player's spells set it; none: he has none
    inline static void (*fired)() = nullptr;                         // it was cast
};

// Casts it. It is there from the beginning, for the log's header names it, and a replay brings it back.
//     SpellAbilityBot& bot = SpellAbilityBot::Create(-1);
//     bot.InitSpell("Spell_Rain", 4);
//     bot.Fire();                      a command: a replay casts it again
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

// Stands in a scene and casts when it is told: a trap, a helper in a lesson. Waits until no army is being shown.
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
    bool m_firePending = false, m_isActive = false;
};

} // namespace kelmor
