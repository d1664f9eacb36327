#include "battle/team/AuxiliaryItems.h"

#include "battle/team/GameScreenEditTeam.h"
#include "engine/ui/UITrigger.h"
#include "ui/Press.h"

namespace kelmor
{

void UIAuxiliaryDeployItem::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

void UIAuxiliaryDeployItem::Created()
{
    UIBattleHeroItem::Created();
    ShowsTip(&Self::Explain, kLongPress)(*this, *this);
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
static Tip TipOfTroop(const std::string& id)
{
    const auto troop = GetAuxiliaryDetail(id);
    return troop ? Tip(*troop) : Tip();
}
Tip UITroopDeployItem::Explain() { return TipOfTroop(m_item.id); }

bool UITeamTroopItem::Show(const UITroopItemDetailInfo& troop)
{
    m_troop = troop;
    return UIAuxiliaryDeployItem::Show(troop);
}

void UITowerDeployItem::Tapped() { SendUp(TowerDeploySelected_, m_item.id); }
// Some modes lend towers. Only the team's provider knows those.
static Tip TipOfTower(const Component& item, const std::string& id)
{
    const auto* screen = item.GetObject().GetAbove<GameScreenBasicEditTeam>();
    IBattleEditTeamBasicInfoProvider* team = screen ? screen->GetProvider() : nullptr;
    const auto tower = team ? team->GetAuxiliaryDetail(id, proto::TOWER) : std::nullopt;
    return tower ? Tip(*tower) : Tip();
}
Tip UITowerDeployItem::Explain() { return TipOfTower(*this, m_item.id); }

// ---- the chosen troop and tower

void UITroop3DItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::card, &Self::troopIcon3D, &Self::labelName, &Self::stars, &Self::emptyMark>();
}

void UITroop3DItem::Created()
{
    ShowsTip(&Self::Explain, kLongPress)(*this, *card);
    On(card->GetObject().GetOrAdd<UITrigger>().onClick, &Self::Tapped);
}

void UITroop3DItem::Tapped()
{
    SendUp(TroopDeploySelected_, m_id);
    SendUp(ForceSwitch_, "troops");
}
Tip UITroop3DItem::Explain() { return TipOfTroop(m_id); }

void UITower3DItem::Tapped()
{
    SendUp(ForceSwitch_, "towers");
    if (!m_id.empty()) SendUp(TowerDeploySelected_, m_id);
}
Tip UITower3DItem::Explain() { return TipOfTower(*this, m_id); }

void UITroop3DItem::SetContent(const std::optional<UIAuxiliaryItemDetailInfo>& item, bool staysIfEmpty)
{
    GetObject().SetActive(item || staysIfEmpty);
    m_id = item ? item->id : std::string();
    troopIcon3D->GetObject().SetActive(item.has_value());
    labelName->GetObject().SetActive(item.has_value());
    stars->GetObject().SetActive(item.has_value());
    emptyMark->GetObject().SetActive(!item);
    if (!item) return;
    troopIcon3D->Show({.name = item->model});
    labelName->SetText(Text(item->name));
    stars->SetStars(item->starRating);
}

} // namespace kelmor
