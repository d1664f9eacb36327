#pragma once

#include "collection/spells/SpellLevels.h"
#include "collection/spells/SpellTables.h"
#include "config/Deadline.h"
#include "engine/Event.h"
#include "proto/collection.pb.h"

#include <functional>

namespace kelmor
{

// One of the player's spells: ready, being brewed, or waiting for a kettle.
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
    Deadline ready; // when brewing ends
    int level = 0;  // known once it is complete
    SpellLevels levels;
    int index = 0; // counted from 0, first through the inventory, then through the queue
    bool isQueued = false;
    bool isCast = false; // has been cast in a battle

    const ResSpellInfo* Row() const { return MgrResSpellInfo::GetSpellInfo(id); }
    int SecondsLeft() const; // until it is complete
    int CompletePrice() const;
    bool IsReady() const { return state == State::Complete && !isQueued && !isCast; } // can be used in the next battle
    bool IsDone() const { return state == State::Complete || (state == State::Brewing && ready.HasPassed()); }
    std::string Key() const { return std::to_string(index); }
};

// The player's spells, and the one selected for the next battle.
//     SpellInventory& spells = Me().Get<SpellInventory>();
//     if (const UISpellInfo* spell = spells.PreUseSpell()) icon->SetName(spell->Row()->icon);
class SpellInventory
{
public:
    using Spells = std::vector<UISpellInfo>;

    const Spells& All() const { return m_spells; } // the inventory, then the queue
    int Count() const;                             // in the inventory
    int PendingCount() const { return static_cast<int>(m_spells.size()) - Count(); }
    bool IsKnown() const { return m_isKnown; } // whether the server has sent the spells
    bool IsFull() const;                       // whether there is no room for another brew

    void UpdateSpells(const proto::MsgSpellRsp& answer, int deed = 0); // `deed`: the change that this answers
    // The list consists of the server's latest data and the player's changes since. Each change is applied from its start until
    // its answer has arrived.
    int PreBrew(const ResSpellInfo& spell, SpellLevels levels);
    void End(int deed);
    static Event<> OnUpdateRsp;
    bool IsDue() const; // whether a spell should be complete but the server hasn't sent its level yet

    // Brewing time of the spells in the inventory, in seconds. Shown in the city.
    int BrewLeftTime() const;
    int BrewTotalTime() const; // including complete spells

    // ---- the spell for the next battle: the player's choice, otherwise the one shown last, otherwise the first complete one.
    // Some modes only allow certain spells.
    using MayUse = std::function<bool(std::string_view id)>; // empty: all are allowed
    const UISpellInfo* PreUseSpell(const MayUse& mayUse = {}) const;
    void SetPreUseSpell(const UISpellInfo& spell);
    void Keep(const UISpellInfo& shown); // call when the player sees it selected, so that none that gets ready replaces it
    void Use(const MayUse& mayUse = {}); // call when the spell has been cast in a battle. It can't be selected again
    struct Used
    {
        proto::MsgSpellUseReq request;
        int deed = 0;
    };
    std::optional<Used> TakeUsed(); // the next cast spell to report to the server after the battle

private:
    struct Choice
    {
        std::string id;
        int level = 0;
        bool Is(const UISpellInfo& spell) const { return spell.id == id && spell.level == level; }
    };
    struct Deed // a new brew or a used spell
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
    std::vector<Choice> m_cast; // in battles that haven't been reported to the server yet
    bool m_isKnown = false;
    std::optional<Choice> m_choice, m_shown;
};

} // namespace kelmor
