#pragma once

#include "collection/spells/SpellLevels.h"
#include "collection/spells/SpellTables.h"
#include "config/Deadline.h"
#include "engine/Event.h"
#include "proto/collection.pb.h"

#include <functional>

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
    bool isCast = false; // in a battle

    const ResSpellInfo* Row() const { return MgrResSpellInfo::GetSpellInfo(id); }
    int SecondsLeft() const; // of its own brewing
    int CompletePrice() const;
    bool IsReady() const { return state == State::Complete && !isQueued && !isCast; } // for the next battle
    bool IsDone() const { return state == State::Complete || (state == State::Brewing && ready.HasPassed()); }
    std::string Key() const { return std::to_string(index); }
};

// The player's spells, and the one that goes into the next battle.
//     SpellInventory& spells = Me().Get<SpellInventory>();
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

    void UpdateSpells(const proto::MsgSpellRsp& answer, int deed = 0); // the deed that it answers
    // What is shown is the server's last word, and what has been done since: each deed counts from its beginning, and until its
    // answer has come.
    int PreBrew(const ResSpellInfo& spell, SpellLevels levels);
    void End(int deed);
    static Event<> OnUpdateRsp;
    bool IsDue() const; // one has been ready for a while, and the server hasn't told its level yet

    // Seconds of what is in the inventory, as the city shows it.
    int BrewLeftTime() const;
    int BrewTotalTime() const; // with what is complete

    // ---- the one for the next battle: the player's choice, else the first that is complete. Some places admit only some.
    using MayUse = std::function<bool(std::string_view id)>; // none: all
    const UISpellInfo* PreUseSpell(const MayUse& mayUse = {}) const;
    void SetPreUseSpell(const UISpellInfo& spell);
    void Use(const MayUse& mayUse = {}); // it was cast in the battle: nobody can choose it again
    struct Used
    {
        proto::MsgSpellUseReq request;
        int deed = 0;
    };
    std::optional<Used> TakeUsed(); // what the server has to be told once the battle is over; one after the other

private:
    struct Choice
    {
        std::string id;
        int level = 0;
        bool Is(const UISpellInfo& spell) const { return spell.id == id && spell.level == level; }
    };
    struct Deed // a brew, or a spell that was used up
    {
        int number = 0;
        std::optional<UISpellInfo> brew;
        Choice used{};
    };
    static Spells::iterator FindReady(Spells& spells, const Choice& choice);
    int Begin(Deed deed);
    void Show();
    void Add(UISpellInfo brew);

    Spells m_told, m_spells;
    std::vector<Deed> m_open;
    std::vector<Choice> m_cast; // in battles whose end the server doesn't know yet
    bool m_isKnown = false;
    std::optional<Choice> m_choice;
};

} // namespace kelmor
