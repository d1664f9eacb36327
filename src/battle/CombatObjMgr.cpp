#include "battle/CombatObjMgr.h"

#include "battle/Battle.h"
#include "battle/ICombatObject.h"
#include "config/Session.h"
#include "engine/Find.h"
#include "engine/Log.h"

#include <algorithm>
#include <deque>
#include <unordered_map>

namespace kelmor
{
namespace
{
struct Entry
{
    int id = -1; // -1: free
    Army* army = nullptr;
    ArmyAI* mind = nullptr;
    Ref<ICombatObject> fighter;
};
struct Lists
{
    std::vector<Army*> armies;
    std::vector<ArmyAI*> minds;
    std::vector<ICombatObject*> fighters;
};
struct State
{
    std::vector<Entry> entries;
    std::vector<std::size_t> freed; // the last one is taken first
    std::unordered_map<int, Ref<ICombatObject>> attackers;
    std::deque<Lists> lists{1}; // the last one is valid; loops may still use the previous ones
    bool isDirty = false;
    Event<const CombatNews&> onNews;
};
Session<State> s;

void Forget() { s->lists.erase(s->lists.begin(), s->lists.end() - 1); }
void ForgetDeeds()
{
    for (ICombatObject* fighter : CombatObjMgr::GetFighters()) fighter->ICO_CombatStats = {};
}
const BattleWork s_work{BattleStep::News, &Forget, &CombatObjMgr::Clear, &ForgetDeeds};

const Lists& Current()
{
    for (Entry& entry : s->entries) // some go with their scene
        if (entry.id != -1 && !entry.fighter) {
            entry = {};
            s->freed.push_back(static_cast<std::size_t>(&entry - s->entries.data()));
            s->isDirty = true;
        }
    if (std::exchange(s->isDirty, false)) {
        Lists& lists = s->lists.emplace_back();
        for (const Entry& entry : s->entries) {
            if (entry.id == -1) continue;
            lists.armies.push_back(entry.army);
            lists.fighters.push_back(entry.fighter.Get());
            if (entry.mind) lists.minds.push_back(entry.mind);
        }
    }
    return s->lists.back();
}

const Entry* Find(int id)
{
    const auto* found = FindIn(s->entries, id, &Entry::id);
    return id != -1 && found && found->fighter ? found : nullptr;
}
} // namespace

bool CombatObjMgr::Add(Army& army, ICombatObject& fighter, ArmyAI* mind)
{
    if (Find(fighter.ICO_Id)) {
        LogError("CombatObjMgr.Add: Attempt to add duplicate Id ({})", fighter.ICO_Id);
        return false;
    }
    const Entry entry{fighter.ICO_Id, &army, mind, fighter};
    if (s->freed.empty())
        s->entries.push_back(entry);
    else {
        s->entries[s->freed.back()] = entry;
        s->freed.pop_back();
    }
    s->isDirty = true;
    AddAttacker(fighter.ICO_Id, fighter);
    return true;
}

void CombatObjMgr::AddAttacker(int id, ICombatObject& fighter)
{
    Ref<ICombatObject>& place = s->attackers[id];
    if (!place) place = fighter;
}

void CombatObjMgr::Remove(int id)
{
    for (std::size_t i = 0; i < s->entries.size(); ++i) {
        Entry& entry = s->entries[i];
        if (entry.id != id || id == -1) continue;
        const Ref<ICombatObject> fighter = entry.fighter;
        entry = {};
        s->freed.push_back(i);
        if (fighter) fighter->ICO_Remove();
    }
    s->attackers.erase(id);
    s->isDirty = true;
}

void CombatObjMgr::Clear()
{
    const std::vector<Entry> gone = std::exchange(s->entries, {});
    s->freed.clear();
    s->attackers.clear();
    s->isDirty = true;
    for (const Entry& entry : gone)
        if (entry.fighter) entry.fighter->ICO_Remove();
}

void CombatObjMgr::ClearEnemy()
{
    std::vector<int> enemies;
    for (const Entry& entry : s->entries)
        if (entry.fighter && entry.fighter->ICO_Team == proto::TEAM_ENEMY) enemies.push_back(entry.id);
    for (const int id : enemies) Remove(id);
}

Army* CombatObjMgr::GetArmy(int id)
{
    const Entry* entry = Find(id);
    return entry ? entry->army : nullptr;
}

ArmyAI* CombatObjMgr::GetAI(int id)
{
    const Entry* entry = Find(id);
    return entry ? entry->mind : nullptr;
}

ICombatObject* CombatObjMgr::GetCalcAttacker(int id)
{
    const auto found = s->attackers.find(id);
    return found == s->attackers.end() ? nullptr : found->second.Get();
}

void CombatObjMgr::Swap(std::string_view heroId1, std::string_view heroId2)
{
    const auto find = [](std::string_view hero) { // the last one of that name
        return std::ranges::find_if(s->entries.rbegin(), s->entries.rend(), [hero](const Entry& entry) {
            return entry.fighter && entry.fighter->ICO_HeroId() == hero;
        });
    };
    const auto one = find(heroId1), other = find(heroId2);
    if (one == s->entries.rend() || other == s->entries.rend()) return;
    std::swap(*one, *other);
    s->isDirty = true;
}

const std::vector<Army*>& CombatObjMgr::GetAllArmies() { return Current().armies; }
const std::vector<ArmyAI*>& CombatObjMgr::GetAllAIs() { return Current().minds; }
const std::vector<ICombatObject*>& CombatObjMgr::GetFighters() { return Current().fighters; }

int CombatObjMgr::GetTeamCount(proto::Team team)
{
    return static_cast<int>(std::ranges::count(GetFighters(), team, &ICombatObject::ICO_Team));
}

Event<const CombatNews&>& CombatObjMgr::onNews() { return s->onNews; }

} // namespace kelmor
