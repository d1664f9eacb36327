#include "battle/team/AuxiliaryItems.h"

#include "ui/Press.h"

namespace kelmor
{

void UIAuxiliaryDeployItem::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

void UIAuxiliaryDeployItem::Created()
{
    UIBattleHeroItem::Created();
    ShowsTip(&Self::Explain, 0.5)(*this, *this);
}

bool UIAuxiliaryDeployItem::Show(const UIAuxiliaryItemBaseInfo& item)
{
    m_item = item;
    UIBattleHeroInfo look;
    look.heroIcon = item.icon;
    look.colorRank = item.colorRank;
    look.starRating = item.starRating;
    look.level = item.level;
    look.unitKey = item.type; // a troop's type names no tower
    SetInfo(look, item.invalid ? HeroItemStatus::Invalid : item.deployed ? HeroItemStatus::Selected : HeroItemStatus::Common);
    return true;
}

void UIAuxiliaryDeployItem::Click()
{
    if (!m_isEmpty && !m_item.invalid) Tapped();
}

void UITroopDeployItem::Tapped() { SendUp(TroopDeploySelected_, m_item.id); }
Tip UITroopDeployItem::Explain() { return CreateTroopTipsInfo(m_item.type); }

void UITowerDeployItem::Tapped() { SendUp(TowerDeploySelected_, m_item.id); }
Tip UITowerDeployItem::Explain()
{
    const auto tower = CreatAuxiliaryTipsInfo(m_item.id, proto::TOWER);
    return tower ? Tip(*tower) : Tip();
}

void UITroop3DItem::Describe(Type<Self>& type) { type.Parts<&Self::troopIcon3D, &Self::labelName, &Self::stars>(); }

void UITroop3DItem::SetContent(const std::optional<UIAuxiliaryItemDetailInfo>& item)
{
    GetObject().SetActive(item.has_value());
    if (!item) return;
    troopIcon3D->Show({.name = item->model});
    labelName->SetText(Text(item->name));
    stars->SetStars(item->starRating);
}

} // namespace kelmor
