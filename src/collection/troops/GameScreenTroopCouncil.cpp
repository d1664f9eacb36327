#include "collection/troops/GameScreenTroopCouncil.h"

#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemDialogs.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Favourites.h"
#include "config/Configurations.h"
#include "engine/Find.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

static const Setting<bool> kSellsMany{"EnableMultiTroopSell", false};

void GameScreenTroopCouncil::Describe(Type<Self>& type)
{
    type.Parts<&Self::troopGrid, &Self::troopModel, &Self::screenName, &Self::troopName, &Self::abilityDes, &Self::level,
               &Self::labelAssignTip, &Self::star>();
    type.Text<&Self::screenName>("BUILDING/TROOP_MANAGE");
    type.Button<&Self::buttonReturn>(&Self::Back);
    type.Button<&Self::btnTroopInfo>(&Self::HandleTroopInfoClick);
    type.Text<&Self::btnTroopInfo>("INVENTORY/FOUND_AT");
    type.Button<&Self::btnSellTroop>(&Self::HandleSellTroopClick);
    type.Text<&Self::btnSellTroop>("TROOP/SELL_TROOP");
    type.Button<&Self::btnMultiSelect>(&Self::HandleMultiSelectClick);
    type.On(SelectItem_, &Self::SelectItem);
}

void GameScreenTroopCouncil::Created() { troopGrid->SetRoom({860, 860}); }

void GameScreenTroopCouncil::Attach(TroopSnapshot&)
{
    Follow(TroopOverrideMgr::Troops::OnChanged, &Self::Changed);
    m_picks = false;
    m_picked.clear();
}

// Free troops first, beginning with favourites, then assigned ones, sorted by hero.
static std::vector<TroopOverrideMgr::Entry> GetUnlockedTroops()
{
    std::vector<TroopOverrideMgr::Entry> troops;
    for (const auto& troop : TroopSnapshot::Troops().GetAll())
        if (troop->info.unlock && troop->Id() != kDefaultTroopIndex) troops.push_back(troop);
    return Ordered(std::move(troops), [](const auto& troop) {
        const TroopInfo& info = troop->info;
        return std::tuple(std::string(info.heroId), !FavoriteTroopMgr::HasFavoriteTroop(info.index), -info.star, -info.level);
    });
}

void GameScreenTroopCouncil::Fill(TroopSnapshot&)
{
    std::erase_if(m_picked, [](const std::string& id) { return !TroopSnapshot::Troops().Find(id); });
    std::vector<UITroopCouncilItemInfo> rows;
    for (const auto& troop : GetUnlockedTroops()) {
        rows.push_back(TroopRow(troop->info));
        rows.back().isChecked = Contains(m_picked, troop->Id());
        rows.back().isPickable = m_picks;
    }
    if (rows.empty()) return Back();
    if (!Contains(rows, m_selected, &UITroopCouncilItemInfo::id)) { // selects what is now in the same place
        const auto& before = troopGrid->Records();
        const auto place = std::ranges::find(before, m_selected, &UITroopCouncilItemInfo::id) - before.begin();
        m_selected = m_selected.empty() ? rows.front().id : rows[std::min(static_cast<std::size_t>(place), rows.size() - 1)].id;
    }
    troopGrid.Show(std::move(rows), {.keepPlace = true});
    btnMultiSelect->GetObject().SetActive(kSellsMany);
    btnMultiSelect->SetText(Text(m_picks ? "INVENTORY_ITEM_DESELECT" : "INVENTORY_ITEM_SELECT"));
    ShowSelected();
}

void GameScreenTroopCouncil::ShowSelected()
{
    troopGrid->Choose(m_selected);
    const auto troop = GetAuxiliaryDetail(m_selected);
    if (!troop) return;
    troopModel->Show({.name = troop->model, .left = troop->leftModel, .right = troop->rightModel});
    troopName->SetText(Text(troop->name));
    level->SetText(Text("TROOP/AT_LEVEL", {std::to_string(troop->level)}));
    star->SetStars(troop->starRating);
    abilityDes->SetText((troop->randomSkill.name.empty() ? troop->basicSkill : troop->randomSkill).stats1);
    const HeroDef* hero = troop->heroId.empty() ? nullptr : HeroTables::GetDef(troop->heroId);
    labelAssignTip->SetText(hero ? Text("TROOP/ASSIGNED_TO", {Text(hero->DisplayName).Shown()}) : Text());
    btnSellTroop->PaintDisabled(m_picked.empty() && !TroopSnapshot::Troops().WhyKept(m_selected).IsEmpty());
}

void GameScreenTroopCouncil::SelectItem(const std::string& id)
{
    m_selected = id;
    if (m_picks) {
        if (const Text why = TroopSnapshot::Troops().WhyKept(id); !why.IsEmpty())
            Notice("TROOP/SELL_TROOP_TITLE", why);
        else if (std::erase(m_picked, id) == 0)
            m_picked.push_back(id);
    }
    Changed();
}

void GameScreenTroopCouncil::HandleTroopInfoClick()
{
    if (const TroopInfo* troop = TroopSnapshot::Troops().GetTroopInfo(m_selected))
        ShowItemInfo(ItemMgr::GetHeroStoneId(troop->type), "dialog_inventory_btn_info");
}

void GameScreenTroopCouncil::HandleSellTroopClick()
{
    GetProvider()->SellTroops(m_picked.empty() ? std::vector{m_selected} : m_picked);
}

void GameScreenTroopCouncil::HandleMultiSelectClick()
{
    m_picks = !m_picks;
    m_picked.clear();
    Changed();
}

} // namespace kelmor
