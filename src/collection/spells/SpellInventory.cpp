#include "collection/spells/SpellInventory.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;
using State = UISpellInfo::State;

Event<> SpellInventory::OnUpdateRsp;

// ---- a spell

int UISpellInfo::SecondsLeft() const
{
    if (state == State::Complete) return 0;
    if (state == State::Brewing) return static_cast<int>(std::ceil(ready.Remaining()));
    const ResSpellInfo* row = Row();
    return row ? row->brewTime : 0;
}

int UISpellInfo::CompletePrice() const
{
    const ResSpellInfo* row = Row();
    return row ? row->GetCompletePrice(SecondsLeft()) : 0;
}

// ---- all of them

int SpellInventory::Count() const { return static_cast<int>(std::ranges::count(m_spells, false, &UISpellInfo::isQueued)); }

bool SpellInventory::IsFull() const
{
    return Count() >= MgrResSpellInfo::InventorySlotCount() && PendingCount() >= MgrResSpellInfo::PendingSlotCount();
}

void SpellInventory::UpdateSpells(const MsgSpellRsp& answer)
{
    m_spells.clear();
    for (const auto* list : {&answer.spellInventory, &answer.spellPending})
        for (const SpellItemNetwork& spell : *list) {
            const int left = spell.leftTime;
            m_spells.push_back({.id = spell.spellBookId,
                                .state = spell.isComplete ? State::Complete
                                         : left >= 1      ? State::Brewing
                                                          : State::Waiting,
                                .ready = Deadline::After(left),
                                .level = spell.level,
                                .levels = {spell.minLevel, spell.maxLevel},
                                .index = static_cast<int>(m_spells.size()),
                                .isQueued = list == &answer.spellPending});
        }
    m_isKnown = true;
    OnUpdateRsp();
}

void SpellInventory::PreBrew(const ResSpellInfo& spell, SpellLevels levels)
{
    if (IsFull()) return;
    const bool isQueued = Count() >= MgrResSpellInfo::InventorySlotCount();
    const bool isBusy =
        std::ranges::any_of(m_spells, [](const UISpellInfo& one) { return one.state != State::Complete && !one.IsDone(); });
    UISpellInfo brew{.id = spell.id, .levels = levels, .isQueued = isQueued};
    if (!isQueued && !isBusy) {
        brew.state = State::Brewing;
        brew.ready = Deadline::After(spell.brewTime);
    }
    m_spells.insert(isQueued ? m_spells.end() : m_spells.begin() + Count(), std::move(brew));
    for (std::size_t i = 0; i < m_spells.size(); ++i) m_spells[i].index = static_cast<int>(i);
    OnUpdateRsp();
}

int SpellInventory::BrewLeftTime() const
{
    int seconds = 0;
    for (const UISpellInfo& spell : m_spells)
        if (!spell.isQueued) seconds += spell.SecondsLeft();
    return seconds;
}

int SpellInventory::BrewTotalTime() const
{
    int seconds = 0;
    for (const UISpellInfo& spell : m_spells)
        if (const ResSpellInfo* row = spell.isQueued ? nullptr : spell.Row()) seconds += row->brewTime;
    return seconds;
}

// ---- the one for the battle

const UISpellInfo* SpellInventory::Find(const Choice& choice) const
{
    const auto found = std::ranges::find_if(m_spells, [&](const UISpellInfo& spell) {
        return spell.state == State::Complete && !spell.isQueued && choice.Is(spell);
    });
    return found == m_spells.end() ? nullptr : &*found;
}

const UISpellInfo* SpellInventory::PreUseSpell(const MayUse& mayUse) const
{
    const auto isAdmitted = [&](const UISpellInfo& spell) { return !mayUse || mayUse(spell.id); };
    if (const UISpellInfo* chosen = m_choice ? Find(*m_choice) : nullptr; chosen && isAdmitted(*chosen)) return chosen;
    const UISpellInfo* used = m_used ? Find(*m_used) : nullptr;
    for (const UISpellInfo& spell : m_spells)
        if (spell.state == State::Complete && !spell.isQueued && &spell != used && isAdmitted(spell)) return &spell;
    return nullptr;
}

void SpellInventory::SetPreUseSpell(const UISpellInfo& spell) { m_choice = Choice{spell.id, spell.level}; }

void SpellInventory::Use(const MayUse& mayUse)
{
    const UISpellInfo* spell = PreUseSpell(mayUse);
    if (!spell) return;
    m_used = Choice{spell->id, spell->level};
    m_choice.reset();
}

std::optional<MsgSpellUseReq> SpellInventory::TakeUsed()
{
    const auto used = std::exchange(m_used, {});
    const UISpellInfo* spell = used ? Find(*used) : nullptr;
    if (!spell) return {};
    return MsgSpellUseReq{.index = spell->index, .spellbook = spell->id};
}

} // namespace kelmor
