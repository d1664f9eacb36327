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

// What whoever watches a battle learns, once it has happened. Also of armies that come, hide and fall.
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
        AbilityHit,     // so many more armies
        AbilityAborted, // before it began
        Said            // a word over its head
    };
    int army = 0;
    What what{};
    int amount = 0;
    int damageType = 0;
    std::string_view ability{}, payload{}, text{}; // while the news is told
    bool isCritical = false;
    proto::FlankBonus flankBonus{};
    int absorbed = 0; // by shields
};

// Who takes part, by battle id and in order: a new army takes the place freed last.
//     if (Army* army = CombatObjMgr::GetArmy(id)) ...
//     for (Army* army : CombatObjMgr::GetAllArmies()) ...      stays as it is until the frame's end, whoever comes or goes
class CombatObjMgr
{
public:
    // The same object twice: as what it is, and as what the kernel knows of it.
    static bool Add(Army& army, ICombatObject& fighter, ArmyAI* mind);
    static void AddAttacker(int id, ICombatObject& fighter); // who stands there already stays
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
