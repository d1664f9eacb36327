#pragma once

#include "battle/EncounterRows.h"
#include "battle/army/Army.h"
#include "battle/flow/OwnRules.h"
#include "engine/Vector.h"
#include "modes/dungeons/RealmRows.h"

#include <map>
#include <memory>

namespace kelmor
{

struct Battle;

// The base of the rules for the dungeons' realms. Each kind of realm derives from it; the enemies are in the realm's row.
class RealmBase : public OwnRules
{
public:
    Standing Update(float step) final;
    float BarStays() const final;

protected:
    RealmBase(const RealmRow& row, float seconds) : m_row(row), m_left(seconds) {}
    virtual void Judge(float step) = 0; // called until the fight is decided; updates m_now

    void Decide(proto::CombatResult result);
    bool IsTimeUp() const; // always false if the setting turns the time limit off
    // Adds the quarters of the progress that have been reached since the last call to the score. Returns their number.
    int CountQuarters();
    // Plays the sound and effects of dropped loot, at the prey or at another place.
    void Drop(int count);
    void Drop(const Vec3& at) const;
    static float LossOf(const Army* army); // lost share of health, 0 to 1; 1 for a fallen army
    static void MakeImmune(Army& army);

    Standing m_now;
    const RealmRow m_row;
    float m_left;     // seconds
    Ref<Army> m_prey; // the realm's main enemy

private:
    void ShowHits();
    float m_goal = 0.25f;        // the next quarter
    std::map<int, int> m_health; // of each enemy, as last seen
};

struct RealmMgr
{
    static const RealmRow* GetInfo(std::string_view realmId); // null: there is none
    static Vec3 GetPositionForGrid(const RealmCell& cell);
    static std::vector<EncounterInfo> GetUIEncounterInfo(std::string_view realmId); // as shown before the fight

    // For battle modes that use a realm's rules.
    static std::shared_ptr<OwnRules> RulesOf(const Battle& battle);
    static std::vector<proto::BattleHero> EnemiesOf(const Battle& battle);
    static void ClearEncounterSlotChoices(std::string_view realmId); // forgets the cells of its goblins
};

} // namespace kelmor
