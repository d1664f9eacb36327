#pragma once

#include "collection/spells/SpellLevels.h"
#include "collection/spells/SpellTables.h"
#include "config/Deadline.h"
#include "engine/Event.h"
#include "proto/collection.pb.h"

#include <functional>
#include <set>

namespace kelmor
{

// One spell of the player's: ready, being brewed, or waiting until others are done.
struct UISpellInfo
{
    enum class State
    {
        Complete,
        Brewing,
        Waiting
    };
    std::string id; // of the spell book
    State state = State::Waiting;
    Deadline ready; // while it is brewed
    int level = 0;  // once it is complete
    SpellLevels levels;
    int index = 0; // from 0, over the inventory and then the queue
    bool isQueued = false;

    const ResSpellInfo* Row() const { return MgrResSpellInfo::GetSpellInfo(id); }
    int SecondsLeft() const; // of its own brewing
    int CompletePrice() const;
    bool IsDone() const { return state == State::Complete || (state == State::Brewing && ready.HasPassed()); }
    std::string Key() const { return std::to_string(index); }
};

// The player's spells, and the one that goes into the next battle.
//     SpellInventory& spells = PlayerMgr::GetLocalPlayer()->Get<SpellInventory>();
//     if (const UISpellInfo* spell = spells.PreUseSpell()) icon->SetName(spell->Row()->icon);
class SpellInventory
{
public:
    using Spells = std::vector<UISpellInfo>;

    const Spells& All() const { return m_spells; } // the inventory, then the queue
    int Count() const;                             // in the inventory
    int PendingCount() const { return static_cast<int>(m_spells.size()) - Count(); }
    bool IsKnown() const { return m_isKnown; } // the server has told it
    bool IsFull() const;                       // no room for another brew

    void UpdateSpells(const proto::MsgSpellRsp& answer);
    // Shows a brew before the server knows of it.
    void PreBrew(const ResSpellInfo& spell, SpellLevels levels);
    static Event<> OnUpdateRsp;

    // Seconds of what is in the inventory, as the city shows it.
    int BrewLeftTime() const;
    int BrewTotalTime() const; // with what is complete

    // ---- the one for the next battle: the player's choice, else the first that is complete. Some places admit only some.
    using MayUse = std::function<bool(std::string_view id)>; // none: all
    const UISpellInfo* PreUseSpell(const MayUse& mayUse = {}) const;
    void SetPreUseSpell(const UISpellInfo& spell);
    void Use(const MayUse& mayUse = {});             // it was cast in the battle: nobody can choose it again
    std::optional<proto::MsgSpellUseReq> TakeUsed(); // what the server has to be told once the battle is over

    // ---- favourites stand first
    std::set<std::string, std::less<>> favorites;

private:
    struct Choice
    {
        std::string id;
        int level = 0;
        bool Is(const UISpellInfo& spell) const { return spell.id == id && spell.level == level; }
    };
    const UISpellInfo* Find(const Choice& choice) const;

    Spells m_spells;
    bool m_isKnown = false;
    std::optional<Choice> m_choice, m_used;
};

} // namespace kelmor
