#pragma once

#include "engine/Event.h"
#include "proto/shared.pb.h"

#include <string_view>
#include <vector>

namespace kelmor
{

class Army;
class ArmyAI;
class ICombatObject;

// Events of a battle for displays, sent after they have happened. Also reports armies that appear, hide and die.
struct CombatNews
{
    enum What : std::uint8_t
    {
        Came,
        Hid,
        Fell,
        Damage,
        Heal,
        Buff,
        BuffEnded,
        Ability,
        AbilityExecuted,
        AbilityHit,     // number of further armies that were hit
        AbilityAborted, // before it began
        Said            // a text above the army
    };
    int army = 0;
    What what{};
    int amount = 0;
    int damageType = 0;
    std::string_view ability{}, payload{}, text{}; // only valid during the event
    bool isCritical = false;
    proto::FlankBonus flankBonus{};
    int absorbed = 0; // by shields
};

// The participants, by battle id and in order. A new army gets the place that was freed last.
//     if (Army* army = CombatObjMgr::GetArmy(id)) ...
//     for (Army* army : CombatObjMgr::GetAllArmies()) ...      doesn't change until the end of the frame
class CombatObjMgr
{
public:
    // `army` and `fighter` are the same object.
    static bool Add(Army& army, ICombatObject& fighter, ArmyAI* mind);
    static void AddAttacker(int id, ICombatObject& fighter); // ignored if the id is already in use
    static void Remove(int id);
    static void Clear();
    static void ClearEnemy();
    static void Swap(std::string_view heroId1, std::string_view heroId2); // their places in the order

    static Army* GetArmy(int id);
    static ArmyAI* GetAI(int id);
    static ICombatObject* GetCalcAttacker(int id);
    static const std::vector<Army*>& GetAllArmies();
    static const std::vector<ArmyAI*>& GetAllAIs();
    static const std::vector<ICombatObject*>& GetFighters(); // the armies, as the kernel knows them
    static int GetTeamCount(proto::Team team);

    static Event<const CombatNews&>& onNews();
};

} // namespace kelmor
