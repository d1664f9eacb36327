#include "collection/runes/RuneAttributes.h"

#include "collection/heroes/HeroStats.h"
#include "collection/runes/RuneViews.h"
#include "engine/Find.h"

namespace kelmor
{

bool UIRuneAttributeItem::Show(const ItemRuneAttribute& attribute)
{
    m_name = attribute.name;
    SetText(Text(SnapshotUtility::GetLocalizationAttr(attribute.name)));
    SetSilently(attribute.selectval);
    return true;
}

void GameDialogRuneAttribute::Describe(Type<Self>& type)
{
    type.Parts<&Self::grid>();
    type.Text<&Self::titleLabel>("RUNE/SLOT_BY_ATTRIBUTE_TITLE");
    type.Button<&Self::btnClose>(&Self::Apply);
    type.Text<&Self::btnClose>("OKAY");
    type.On(OnItemSelect_, &Self::Select);
}

void GameDialogRuneAttribute::Created()
{
    grid->SetRoom({620, 360});
    grid->perLine = 2;
}

void GameDialogRuneAttribute::Fill(const UIRuneAttributesInfo& info)
{
    m_selectedValues = info.chosen;
    std::vector<ItemRuneAttribute> rows;
    for (const std::string& stat : GetAttributeValues()) rows.push_back({stat, Contains(info.chosen, stat)});
    grid.Show(std::move(rows));
}

void GameDialogRuneAttribute::Select(const ItemRuneAttribute& attribute)
{
    std::erase(m_selectedValues, attribute.name);
    if (attribute.selectval) m_selectedValues.push_back(attribute.name);
}

} // namespace kelmor
