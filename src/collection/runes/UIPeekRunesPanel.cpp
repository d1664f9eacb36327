#include "collection/runes/UIPeekRunesPanel.h"

#include "core/ButtonMgr.h"
#include "engine/Find.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

void UIPeekRunesPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::slotItems, &Self::labelSets, &Self::runeInfoPanel>();
    type.On(OnItemClicked_, &Self::HandleItemSelected);
}

void UIPeekRunesPanel::Created()
{
    slotItems->SetRoom({364, 240});
    slotItems->perLine = 3;
}

void UIPeekRunesPanel::Show(std::vector<Rune> runes)
{
    m_runes = std::move(runes);
    slotItems.Show(UISlotRuneItem::Of(m_runes));
    labelSets->SetText(Text::Ready(SetLines(m_runes)));
    runeInfoPanel->GetObject().SetActive(!m_runes.empty());
    if (!m_runes.empty()) HandleItemSelected({.id = std::to_string(m_runes.front().id)});
}

void UIPeekRunesPanel::HandleItemSelected(const Thing& thing)
{
    const auto* rune = FindIn(m_runes, thing.id, [](const Rune& worn) { return std::to_string(worn.id); });
    if (!rune || !ButtonMgr::NotifyButtonActivate("RuneSlot_" + std::to_string(rune->slot))) return;
    slotItems->Choose("slot" + std::to_string(rune->slot));
    runeInfoPanel->Show({*rune});
}

} // namespace kelmor
