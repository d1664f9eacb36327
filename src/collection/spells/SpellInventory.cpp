#include "collection/spells/SpellInventory.h"

#include "engine/Find.h"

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

void SpellInventory::UpdateSpells(const MsgSpellRsp& answer, int deed)
{
    std::erase_if(m_open, [=](const Deed& open) { return open.number == deed; });
    m_told.clear();
    for (const auto* list : {&answer.spellInventory, &answer.spellPending})
        for (const SpellItemNetwork& spell : *list) {
            const int left = spell.leftTime;
            m_told.push_back({.id = spell.spellBookId,
                              .state = spell.isComplete ? State::Complete
                                       : left >= 1      ? State::Brewing
                                                        : State::Waiting,
                              .ready = Deadline::After(left),
                              .level = spell.level,
                              .levels = {spell.minLevel, spell.maxLevel},
                              .isQueued = list == &answer.spellPending});
        }
    m_isKnown = true;
    Show();
}

bool SpellInventory::IsDue() const
{
    return std::ranges::any_of(m_told, [](const UISpellInfo& one) { return one.state == State::Brewing && one.IsDone(); });
}

int SpellInventory::Begin(Deed deed)
{
    static int s_last = 0;
    deed.number = ++s_last;
    m_open.push_back(std::move(deed));
    Show();
    return s_last;
}

void SpellInventory::End(int deed)
{
    if (std::erase_if(m_open, [=](const Deed& open) { return open.number == deed; }) > 0) Show();
}

void SpellInventory::Show()
{
    m_spells = m_told;
    for (const Deed& deed : m_open) {
        if (deed.brew)
            Add(*deed.brew);
        else if (const auto used = FindReady(m_spells, deed.used); used != m_spells.end())
            m_spells.erase(used);
    }
    for (const Choice& cast : m_cast)
        if (const auto spell = FindReady(m_spells, cast); spell != m_spells.end()) spell->isCast = true;
    for (std::size_t i = 0; i < m_spells.size(); ++i) m_spells[i].index = static_cast<int>(i);
    OnUpdateRsp();
}

void SpellInventory::Add(UISpellInfo brew)
{
    brew.isQueued = Count() >= MgrResSpellInfo::InventorySlotCount();
    if (brew.isQueued) brew.state = State::Waiting;
    m_spells.insert(brew.isQueued ? m_spells.end() : m_spells.begin() + Count(), std::move(brew));
}

int SpellInventory::PreBrew(const ResSpellInfo& spell, SpellLevels levels)
{
    if (IsFull()) return 0;
    const bool isBusy =
        std::ranges::any_of(m_spells, [](const UISpellInfo& one) { return one.state != State::Complete && !one.IsDone(); });
    UISpellInfo brew{.id = spell.id, .levels = levels};
    if (!isBusy) {
        brew.state = State::Brewing;
        brew.ready = Deadline::After(spell.brewTime);
    }
    return Begin({.brew = std::move(brew)});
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

// ---- the spell for the next battle

SpellInventory::Spells::iterator SpellInventory::FindReady(Spells& spells, const Choice& choice)
{
    return std::ranges::find_if(spells, [&](const UISpellInfo& spell) { return spell.IsReady() && choice.Is(spell); });
}

const UISpellInfo* SpellInventory::PreUseSpell(const MayUse& mayUse) const
{
    const auto isFree = [&](const UISpellInfo& spell) { return spell.IsReady() && (!mayUse || mayUse(spell.id)); };
    for (const auto& wanted : {m_choice, m_shown})
        for (const UISpellInfo& spell : m_spells)
            if (wanted && wanted->Is(spell) && isFree(spell)) return &spell;
    return FindIn(m_spells, isFree);
}

void SpellInventory::SetPreUseSpell(const UISpellInfo& spell) { m_choice = Choice{spell.id, spell.level}; }
void SpellInventory::Keep(const UISpellInfo& shown) { m_shown = Choice{shown.id, shown.level}; }

void SpellInventory::Use(const MayUse& mayUse)
{
    const UISpellInfo* spell = PreUseSpell(mayUse);
    if (!spell) return;
    m_cast.push_back({spell->id, spell->level});
    m_choice.reset();
    m_shown.reset();
    Show();
}

std::optional<SpellInventory::Used> SpellInventory::TakeUsed()
{
    while (!m_cast.empty()) {
        const Choice used = m_cast.front();
        m_cast.erase(m_cast.begin());
        const auto* spell = FindIn(m_spells, [&](const UISpellInfo& one) { return one.isCast && used.Is(one); });
        if (!spell) continue; // the server has already removed it
        MsgSpellUseReq request{.index = spell->index, .spellbook = spell->id};
        return Used{std::move(request), Begin({.used = used})};
    }
    return {};
}

} // namespace kelmor
