#include "collection/troops/TroopPanels.h"

#include "collection/heroes/HeroTables.h"
#include "collection/troops/GameDialogReRoll.h"
#include "core/Nodes.h"
#include "ui/UIUtility.h"

namespace kelmor
{

// ---- growth

void UITroopGrowth::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelLevel, &Self::labelXP, &Self::labelEvolve, &Self::labelTacit, &Self::iconTacit, &Self::progressBarXP,
               &Self::progressBarEvolve, &Self::expItemListView, &Self::skills>();
    type.Button<&Self::buttonEvolve>(&Self::Evolve);
    type.Text<&Self::buttonEvolve>("HERO/EVOLVE");
    type.Button<&Self::buttonAddStone>(&Self::FindStones);
}

static std::vector<UIHeroGift> SkillsOf(const UITroopItemDetailInfo& troop)
{
    std::vector<UIHeroGift> gifts;
    for (const auto* skill : {&troop.basicSkill, &troop.specialSkill, &troop.randomSkill, &troop.synergySkill})
        if (!skill->name.empty())
            gifts.push_back(
                {.icon = skill->icon, .name = Text(skill->displayName).Shown(), .text = skill->stats1, .ability = *skill});
    return gifts;
}

void UITroopGrowth::Show(const UITroopItemDetailInfo& troop)
{
    labelLevel->SetText(std::to_string(troop.level));
    ShowProgress(*progressBarXP, *labelXP, troop.curExp, troop.maxExp);
    ShowProgress(*progressBarEvolve, *labelEvolve, troop.evolveCurrent, troop.evolveMax);
    if (m_index == troop.index && m_stones < troop.evolveCurrent && !m_glow.IsPlaying())
        m_glow = PlayEffect("fx_ui_hero_craft", progressBarEvolve->GetObject());
    m_index = troop.index;
    m_type = troop.type;
    m_stones = troop.evolveCurrent;
    const bool hasBond = troop.tacitMaxValue > 0 && !troop.heroId.empty();
    iconTacit->GetObject().SetActive(hasBond);
    labelTacit->GetObject().SetActive(hasBond);
    labelTacit->SetText(Text("TROOP/TACIT", {std::to_string(troop.tacitValue), std::to_string(troop.tacitMaxValue)}));
    buttonEvolve->GetObject().SetActive(troop.canEvolve);
    buttonAddStone->GetObject().SetActive(!troop.canEvolve && troop.evolveMax > 0);
    expItemListView->Show("", UnitKind::Troop, troop.index);
    skills.Show(SkillsOf(troop), {.keepPlace = true});
}

void UITroopGrowth::FindStones() { SendUp(OnItemWanted_, ItemMgr::GetHeroStoneId(m_type)); }

// ---- a hero's soldiers

void UITroopSelectItem::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

bool UITroopSelectItem::Show(const UITroopItemDetailInfo& troop)
{
    m_index = troop.index;
    return UIThingCell::Show({.thing = proto::GameTroop,
                              .id = troop.index,
                              .icon = troop.icon,
                              .colorRank = troop.colorRank,
                              .heroStar = troop.starRating});
}

void UITroopStatLess::Describe(Type<Self>& type)
{
    type.Parts<&Self::troopGrid, &Self::tip, &Self::troopName, &Self::main, &Self::foodCost>();
    type.Button<&Self::btnAssign>(&Self::Assign, "TroopAssign");
    type.Button<&Self::btnFavorite>(&Self::Favorite);
    type.Button<&Self::btnAblilityRoll>(&Self::Roll);
    type.Button<&Self::btnTroop>(&Self::ShowAll, "HeroTroop");
    type.Text<&Self::btnTroop>("TROOP/ALL");
    type.On(HandleSelectTroopItem_, &Self::Select);
}

void UITroopStatLess::Created()
{
    troopGrid->movement = UIScrollView::Movement::Horizontal;
    troopGrid->SetRoom({844, 116});
}

void UITroopStatLess::Enabled() { On(TroopOverrideMgr::Troops::OnChanged, &Self::Fill); }

void UITroopStatLess::Show(const std::string& hero)
{
    if (m_troops.hero != hero) m_troops = TroopInfoProvider(hero);
    Fill();
}

void UITroopStatLess::Fill()
{
    std::vector<UITroopItemDetailInfo> rows;
    for (const std::string& index : m_troops.FilterTroops()) rows.push_back(*GetAuxiliaryDetail(index));
    const auto chosen = m_troops.SelectTroopInfo();
    const std::string index(chosen ? chosen->Id() : "");
    troopGrid.Show(std::move(rows), {.keepPlace = true});
    troopGrid->Choose(index);

    for (UIWidget* part : std::initializer_list<UIWidget*>{troopName.Get(), btnAssign.Get(), btnFavorite.Get(), foodCost.Get()})
        part->GetObject().SetActive(chosen != nullptr);
    main->GetObject().SetActive(chosen != nullptr);
    btnAblilityRoll->GetObject().SetActive(chosen && EnableAbilityRoll());
    tip->GetObject().SetActive(!chosen);
    const HeroDef* hero = HeroTables::GetDef(m_troops.hero);
    tip->SetText(Text("TROOP/ASSIGN_TIP", {hero ? Text(hero->DisplayName).Shown() : ""}));
    if (!chosen) return SendUp(OnTroopTried_, std::string());

    TroopSnapshot::Troops().See(index);
    const UITroopItemDetailInfo troop = *GetAuxiliaryDetail(index);
    troopName->SetText(Text(troop.name));
    main->Show(troop);
    btnAssign->SetText(Text(m_troops.IsAssignTroop() ? "TROOP/UNASSIGN" : "TROOP/ASSIGN"));
    foodCost->GetObject().SetActive(m_troops.ShowFoodCost());
    foodCost->Show(Price{proto::GameFoodCurrency, m_troops.FoodCost()});
    const bool isFavorite = FavoriteTroopMgr::HasFavoriteTroop(index);
    btnFavorite->SetSprite(FavoriteTroopMgr::GetFavoriteFrame(isFavorite));
    btnFavorite->SetAlpha(isFavorite ? 1 : 0.35f);
    SendUp(OnTroopTried_, troop.model);
}

void UITroopStatLess::Select(const std::string& index)
{
    m_troops.troopId = index;
    Fill();
}

Process UITroopStatLess::Assign()
{
    const TroopInfoProvider asked = m_troops; // somebody else may be chosen meanwhile
    if (co_await asked.MayAssign()) asked.AssignTroop();
}

void UITroopStatLess::Favorite()
{
    const auto troop = m_troops.SelectTroopInfo();
    if (!troop) return;
    FavoriteTroopMgr::Mark(troop->Id(), !FavoriteTroopMgr::HasFavoriteTroop(troop->Id()));
    Fill();
}

void UITroopStatLess::Roll()
{
    if (const auto troop = m_troops.SelectTroopInfo()) OpenAbilityRollDialog(troop->Id());
}

void UITroopStatLess::ShowAll()
{
    std::string shown(m_troops.SelectTroopInfo() ? m_troops.SelectTroopInfo()->Id() : "");
    for (const UIAuxiliaryItemBaseInfo& troop : GetAuxiliaryList()) // or who can be called
        if (shown.empty() && troop.invalid && troop.dotNotice) shown = troop.id;
    TroopSnapshot::Instance().SwitchToHero(shown);
    HeroSnapshot::Instance().forceToTab = HeroSnapshot::kTroopTab; // back here
    SwitchIn(ContextNodeType::TroopOverride, {key::BI = "screen_herocouncil_btn_troop"});
}

} // namespace kelmor
