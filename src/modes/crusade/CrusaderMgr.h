#pragma once

#include "core/GameModes.h"
#include "core/NodeParameters.h"
#include "engine/Singleton.h"
#include "modes/crusade/CrusaderRows.h"
#include "net/Pending.h"
#include "proto/event.pb.h"
#include "ui/Things.h"

#include <optional>

namespace kelmor
{

namespace key
{
inline const NodeKey<int> CrusadeRound{"CrusadeRound"}; // 0: the current one
}

// A tier in the list from which a run is started.
struct UITocTierItemInfo
{
    int tier = 0, gemCost = 0;    // 0: free
    bool enable = false;          // the previous tier is cleared
    bool firstLootEnable = false; // the player hasn't won this tier yet, so the reward for the first victory is available
    bool isSpecial = false;
    bool showLootHeroes = false; // the reward for the first victory is a hero
    std::vector<Thing> lootList;
    std::string Key() const { return std::to_string(tier); }
};

// The crusade, a run of fights. It keeps the state that the server has sent.
class CrusaderMgr : public Singleton<CrusaderMgr>, public IClientState
{
    PLAIN_COMPONENT(CrusaderMgr)
public:
    const proto::Crusader* State() const { return m_state ? &*m_state : nullptr; } // null: not received yet
    void UpdateState(std::optional<proto::Crusader> state);                        // empty: no change
    Event<> onCrusaderUpdate;

    bool IsOpponentEmpty() const { return !m_state || m_state->allLevels.empty(); } // whether there is no run
    int Round() const { return m_state ? m_state->level : 0; }                      // the current one
    const proto::CrusaderLevel* Opponent(int round) const;
    bool HasChest() const { return m_state && m_state->chestToOpen->round > 0; }
    const proto::Rune* FindRuneInChest(int id) const; // null: the chest doesn't contain it
    void TakeRuneFromChest(int id);                   // after it has been sold
    bool IsRaid() const;                              // whether a sweep is left for today
    bool EndsFreeSweep() const;                       // whether a new run would use up what makes the day's sweep free
    static bool IsCrusaderEnable();

    static const CrusaderRoundDef* GetRoundDef(int tier, int round);
    static int GetMaxRound(int tier);
    std::vector<UITocTierItemInfo> Tiers() const;
    Outcome<Answer> SelectTier(int tier);
    Process OpenChest(); // takes its rewards; without the server's confirmation the chest remains
    Outcome<Answer> Raid(int tier);

    // IClientState: the crusade's world
    void OnEnterState() override;
    void OnExitState() override {}
    void Request(const std::string& customTag) override;

private:
    int Cleared() const;  // the highest tier that the player has reached the end of
    int FreeRuns() const; // sweeps are free as long as there is one
    Process OnTocLoaded(bool failed);
    static void Receive(std::vector<proto::GameThingInfo> rewards, int gemsBefore);
    std::optional<proto::Crusader> m_state;
    Pending m_asking;
};

} // namespace kelmor
