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
inline const NodeKey<int> CrusadeRound{"CrusadeRound"}; // 0: the one to be fought
}

// One tier in the list where a run begins.
struct UITocTierItemInfo
{
    int tier = 0, gemCost = 0;    // 0: it is free now
    bool enable = false;          // the one before has been cleared
    bool firstLootEnable = false; // the player hasn't won this tier yet, so the reward for the first victory is available
    bool isSpecial = false;
    std::vector<Thing> lootList;
    std::string Key() const { return std::to_string(tier); }
};

// The crusade: one road of fights in a row. What the server says of the run is all that is known of it.
class CrusaderMgr : public Singleton<CrusaderMgr>, public IClientState
{
    PLAIN_COMPONENT(CrusaderMgr)
public:
    const proto::Crusader* State() const { return m_state ? &*m_state : nullptr; } // null: not received yet
    void UpdateState(std::optional<proto::Crusader> state);                        // none: what is known stays
    Event<> onCrusaderUpdate;

    bool IsOpponentEmpty() const { return !m_state || m_state->allLevels.empty(); } // no run is under way
    int Round() const { return m_state ? m_state->level : 0; }                      // the one to be fought
    const proto::CrusaderLevel* Opponent(int round) const;
    bool HasChest() const { return m_state && m_state->chestToOpen.Has(); }
    const proto::Rune* FindRuneInChest(int id) const; // null: it has none of this number
    void TakeRuneFromChest(int id);                   // it has been sold
    bool IsRaid() const;                              // a sweep is left for today
    static bool IsCrusaderEnable();

    static const CrusaderRoundDef* GetRoundDef(int tier, int round);
    static int GetMaxRound(int tier);
    std::vector<UITocTierItemInfo> Tiers() const;
    Outcome<Answer> SelectTier(int tier);
    Outcome<Answer> OpenChest();
    Outcome<Answer> Raid(int tier);

    // IClientState: its world
    void OnEnterState() override;
    void OnExitState() override {}
    void Request(const std::string& customTag) override;

private:
    Process OnTocLoaded(bool failed);
    std::optional<proto::Crusader> m_state;
    Pending m_asking;
};

} // namespace kelmor
