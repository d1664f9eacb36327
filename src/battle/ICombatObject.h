#pragma once

#include "battle/ArmyStats.h"
#include "battle/ArmyStatsCombat.h"
#include "engine/Event.h"
#include "engine/Object.h"
#include "engine/Vector.h"
#include "proto/shared.pb.h"

#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

class Ability;
struct AbilityData;
struct UICombatBuffInfo;

// The points of an ability's user. If a model has no such points, its position is used.
struct AbilityPoints
{
    Vec3 launch{0}, target{0};
    Ref<Object> body;
    bool isCommander = false;
};

// A fighter, as abilities, payloads and buffs use it. The default functions describe a bot, which never moves or dies. Armies
// override them.
class ICombatObject
{
public:
    int ICO_Id = -1;
    proto::Team ICO_Team{};
    ArmyStats ICO_Stats;
    ArmyStatsCombat ICO_CombatStats;

    Event<ICombatObject&> ICO_OnDeath;
    Event<> ICO_OnEndCombat, ICO_OnBasicAbilityFired, ICO_OnActiveAbilityExecuted, ICO_OnCrit;
    Event<std::string_view> ICO_OnActiveAbilityFired; // the ability's name

    int ICO_LastAttacker = -1;
    const AbilityData* ICO_LastAttackData = nullptr;

    virtual std::string ICO_Name() const { return {}; }
    virtual Object* ICO_SceneObject() const { return nullptr; }
    virtual std::vector<Ref<Object>> ICO_Bodies() const { return {}; } // all visible objects of the fighter
    virtual Vec3 ICO_Position() const { return Vec3(0); }
    virtual Vec3 ICO_Center() const { return ICO_Position(); }
    virtual Vec3 ICO_Forward() const { return {0, 0, 1}; }
    virtual float ICO_ArmyWidth() const { return 0; }
    virtual AbilityPoints ICO_Commander() const
    {
        const Vec3 center = ICO_Center();
        return {center, center};
    }
    virtual Vec3 ICO_RandomSoldierTargetPoint() const { return ICO_Center(); }

    virtual bool ICO_IsAlive() const { return true; }
    virtual bool ICO_IsRanged() const { return true; }
    virtual bool ICO_IsHidden() const { return false; }
    virtual bool ICO_IsTower() const { return false; }
    virtual bool ICO_IsTargetable() const { return true; } // whether the AI can choose it as target
    virtual int ICO_DeployRow() const { return 0; }
    virtual int ICO_DeployCol() const { return 0; }
    virtual proto::FlankBonus ICO_FlankBonusClear() { return proto::FLANK_BONUS_NONE; } // once for each bonus
    virtual int ICO_GetAbilityLevel(std::string_view) const { return 1; }
    virtual Ability* ICO_ActiveAbility() { return nullptr; }
    virtual bool ICO_IsActiveAbilityOff() const { return false; } // whether the active ability is only cast by a tap
    virtual void ICO_OnEnergySpent(int /*amount*/) {}             // called after the energy of its ability was paid
    virtual float ICO_TroopTacitParam() const { return 1; }
    virtual std::string_view ICO_HeroId() const { return {}; }
    virtual std::string_view ICO_Profession() const { return {}; }   // "Supporter"
    virtual bool ICO_TriggersEnemyDeathBuff() const { return true; } // whether its death triggers buffs of enemies
    virtual std::string ICO_RaceId() const { return {}; }
    virtual std::string ICO_TroopRaceId() const { return {}; }

    virtual void ICO_AddBuffText(std::string_view) {}
    virtual void ICO_ApplyReflectionDamage(ICombatObject&, int, proto::AbilityDamageType, std::string_view) {}
    virtual void ICO_Remove() {} // CombatObjMgr takes it off the field

protected:
    virtual ~ICombatObject() = default;
};

} // namespace kelmor
