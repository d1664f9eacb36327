#include "collection/troops/TroopPanels.h"

#include "collection/heroes/HeroTables.h"
#include "collection/heroes/PowerChange.h"
#include "collection/troops/GameDialogReRoll.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Favourites.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/ui/UIView.h"
#include "platform/Sound.h"
#include "ui/Notices.h"
#include "ui/UIUtility.h"

namespace kelmor
{

// ---- a tip

void UITroopTipsPanel::Describe(Type<Self>& type) { type.Parts<&Self::subStats, &Self::subSynergyStats>(); }

void UITroopTipsPanel::Show(const UITroopItemDetailInfo& troop)
{
    UIPopTowerInfoPanel::Show(troop);
    towerItem->Show({.thing = GameTroop,
                     .id = troop.id,
                     .icon = troop.icon,
                     .itemType = UIItemType::Hero,
                     .colorRank = troop.starRating + 1,
                     .heroStar = troop.starRating,
                     .unitType = TROOP});
    UIUtility::SetImage(*qualityIcon, troop.iconRarity);
    qualityIcon->GetObject().SetActive(!troop.iconRarity.empty());
    labelPower->GetObject().SetActive(troop.power > 0);
    subStats->SetText(Text(troop.randomSkill.displayName));
    subSynergyStats->SetText(troop.synergySkill.stats1);
}

Tip UITroopTipsPanel::Explain(const Thing& troop)
{
    if (const auto told = troop.detail.Record<TroopDetail>()) return GetTroopDetail(told->troop);
    const auto detail = GetAuxiliaryDetail(troop.id);
    return detail ? Tip(*detail) : Tip(troop);
}

// ---- growth

void UITroopGrowth::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelLevel, &Self::labelXP, &Self::labelEvolve, &Self::labelTacit, &Self::iconTacit, &Self::labelLocked,
               &Self::progressBarXP, &Self::progressBarEvolve, &Self::expItemListView, &Self::stones, &Self::bonds,
               &Self::skills>();
    type.Text<&Self::labelLocked>("TROOP/LOCKED_TIP");
    type.Button<&Self::buttonEvolve>(&Self::Evolve);
    type.Text<&Self::buttonEvolve>("HERO/EVOLVE");
    type.Button<&Self::buttonAddStone>(&Self::FindStones);
}

void UITroopGrowth::Created()
{
    skills->perLine = 2;
    skills->gap = 6;
    skills->SetRoom({844, 216});
    On(expItemListView->onReleased, &Self::Celebrate);
}

void UITroopGrowth::Enabled() { On(TroopOverrideMgr::Troops::OnChanged, &Self::Rise); }

// "3% more health" and "4% more health" are "3% › 4% more health".
static std::string WithNext(const std::string& now, const std::string& next)
{
    const std::vector<std::string> words = Split(now, ' '), then = Split(next, ' ');
    if (words.size() != then.size()) return now;
    std::string text;
    for (std::size_t i = 0; i < words.size(); ++i)
        text += (i > 0 ? " " : "") + words[i] + (words[i] == then[i] ? "" : " › " + then[i]);
    return text;
}

// The soldiers' abilities, with their values after the next level and the next star.
static std::vector<UIHeroGift> SkillsOf(const UITroopItemDetailInfo& troop)
{
    std::vector<UIHeroGift> gifts;
    for (const auto& [skill, next] : {std::pair{&troop.basicSkill, &troop.mainStatsNextLevel},
                                      {&troop.specialSkill, &troop.abilityDescNextStar},
                                      {&troop.randomSkill, &troop.randomSkillNextStar},
                                      {&troop.synergySkill, nullptr}}) {
        if (skill->name.empty()) continue;
        gifts.push_back({.icon = skill->icon,
                         .name = Text(skill->displayName).Shown(),
                         .text = next ? WithNext(skill->stats1, *next) : skill->stats1,
                         .ability = *skill});
    }
    return gifts;
}

void UITroopGrowth::Show(const UITroopItemDetailInfo& troop, bool tellsBond)
{
    if (Object* levels = GetObject().Child("levels")) levels->SetActive(!troop.locked);
    labelLocked->GetObject().SetActive(troop.locked);
    labelLevel->SetText(std::to_string(troop.level));
    ShowProgress(*progressBarXP, *labelXP, troop.curExp, troop.maxExp);
    ShowProgress(*progressBarEvolve, *labelEvolve, troop.evolveCurrent, troop.evolveMax);
    if (m_index == troop.index && m_stones < troop.evolveCurrent && !m_glow.IsPlaying())
        m_glow = PlayEffect("fx_ui_hero_craft", progressBarEvolve->GetObject());
    m_index = troop.index;
    m_type = troop.type;
    m_stones = troop.evolveCurrent;
    const bool hasBond = troop.tacitMaxValue > 0 && tellsBond;
    iconTacit->GetObject().SetActive(hasBond);
    labelTacit->GetObject().SetActive(hasBond);
    bonds->GetObject().SetActive(hasBond && !troop.heroId.empty());
    expItemListView->GetObject().SetActive(!troop.locked);
    labelTacit->SetText(Text("TROOP/TACIT").Shown() + " " + std::to_string(troop.tacitValue) + "/" +
                        std::to_string(troop.tacitMaxValue));
    buttonEvolve->GetObject().SetActive(troop.canEvolve);
    buttonAddStone->GetObject().SetActive(!troop.canEvolve && troop.evolveMax > 0);
    expItemListView->Show("XP", UnitKind::Troop, troop.index);
    stones->Show("Stone;Wildcard", UnitKind::Troop, troop.index);
    if (!troop.heroId.empty()) bonds->Show("TACIT", UnitKind::Troop, troop.index);
    skills.Show(SkillsOf(troop), {.keepPlace = true});
}

void UITroopGrowth::Rise(const TroopOverrideMgr::Entry& before, const TroopOverrideMgr::Entry& after, TroopChange why)
{
    if (!after || after->Id() != m_index || (why != TroopChange::LevelUp && why != TroopChange::Evolved)) return;
    if (!m_before || m_before->Id() != m_index) m_before = before;
    if (expItemListView->IsHeld())
        PlayUISound("hero_add_xp_item_press");
    else
        Celebrate();
}

void UITroopGrowth::Celebrate()
{
    const TroopOverrideMgr::Entry before = std::exchange(m_before, nullptr);
    const auto now = before && IsActive() ? TroopSnapshot::Troops().Find(before->Id()) : nullptr;
    if (!now) return;
    const proto::TroopInfo &was = before->info, &is = now->info;
    const bool isStar = is.star > was.star;
    const auto skillOf = [isStar](const proto::TroopInfo& troop) {
        const UITroopItemDetailInfo detail = GetTroopDetail(troop);
        return isStar ? detail.specialSkill : detail.basicSkill;
    };
    const auto row = [](const char* name, int old, int next) {
        return UIHeroStatChangedEntry{
            .name = Text(name).Shown(), .oldValue = static_cast<float>(old), .newValue = static_cast<float>(next)};
    };
    UIHeroPromotedInfo info;
    info.name = isStar ? "TROOP/STAR_INCREASED" : "TROOP/LEVEL_UP";
    info.stats = {isStar ? row("STATS/STAR", was.star, is.star) : row("STATS/LEVEL", was.level, is.level),
                  row("HERO/POWER", TroopOverrideMgr::PowerOf(was), TroopOverrideMgr::PowerOf(is))};
    info.hide = true;
    info.newSkill = skillOf(is);
    info.oldSkillStats = skillOf(was).stats1;
    SendUp(OnRisen_, info);
}

void UITroopGrowth::FindStones() { SendUp(OnItemWanted_, ItemMgr::GetHeroStoneId(m_type)); }

// ---- lists

void UITroopCouncilListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::checkMark>();
    type.On(OnClick_, &Self::Click);
}

bool UITroopCouncilListItem::Show(const UITroopCouncilItemInfo& troop)
{
    checkMark->GetObject().SetActive(troop.isChecked || troop.isPickable);
    checkMark->SetAlpha(troop.isChecked ? 1 : 0.3f);
    SetAlpha(troop.isTaken ? 0.45f : 1);
    return UIThingCell::Show({.thing = proto::GameTroop,
                              .id = troop.id,
                              .count = troop.level,
                              .icon = troop.iconString,
                              .colorRank = 1,
                              .heroStar = troop.star});
}

UITroopCouncilItemInfo TroopRow(const proto::TroopInfo& troop)
{
    return {.id = std::string(troop.index),
            .iconString = GetTroopOverrideData(troop.type).Portrait,
            .level = troop.level,
            .star = troop.star};
}

// ---- a hero's soldiers

void UITroopStatLess::Describe(Type<Self>& type)
{
    type.Parts<&Self::troopGrid, &Self::tip, &Self::troopName, &Self::powerChange, &Self::main, &Self::foodCost>();
    type.Part<&Self::iconRarity>(ShowsTip(&Self::ExplainRarity));
    type.Button<&Self::btnAssign>(&Self::Assign, "TroopAssign");
    type.Button<&Self::btnFavorite>(&Self::Favorite);
    type.Button<&Self::btnAblilityRoll>(&Self::Roll);
    type.Button<&Self::btnTroop>(&Self::ShowAll, "HeroTroop");
    type.Text<&Self::btnTroop>("TROOP/ALL");
    type.On(SelectItem_, &Self::Select);
}

void UITroopStatLess::Created()
{
    ShowsNotice::On(*btnTroop, "Troops"); // as on the panel's tab: the news may be about troops that aren't listed here
    troopGrid->movement = UIScrollView::Movement::Horizontal;
    troopGrid->SetRoom({844, 116});
}

void UITroopStatLess::Enabled()
{
    m_troops.troopId.clear();
    On(TroopOverrideMgr::Troops::OnChanged, &Self::Changed);
    On(FavoriteTroopMgr::All.onChanged, &Self::Changed);
}

// Updates once each frame, even if several elixirs are used.
void UITroopStatLess::Changed()
{
    if (!std::exchange(m_isAsked, true)) UIView::BeforeDrawing(*this, &Self::Fill);
}

void UITroopStatLess::Show(const std::string& hero)
{
    if (m_troops.hero != hero) m_troops = TroopInfoProvider(hero);
    Fill();
}

void UITroopStatLess::Fill()
{
    m_isAsked = false;
    if (!IsActive()) return;
    std::vector<UITroopCouncilItemInfo> rows;
    for (const std::string& index : m_troops.FilterTroops()) {
        const proto::TroopInfo& troop = *TroopSnapshot::Troops().GetTroopInfo(index);
        rows.push_back(TroopRow(troop));
        rows.back().isChecked = troop.heroId == m_troops.hero;
        rows.back().isTaken = !troop.heroId.empty() && !rows.back().isChecked;
    }
    const auto chosen = m_troops.SelectTroopInfo();
    const std::string index(chosen ? chosen->Id() : "");
    const bool isAlone = rows.empty(); // there are no troops to assign
    troopGrid.Show(std::move(rows), {.keepPlace = true});
    troopGrid->Choose(index);

    for (UIWidget* part : std::initializer_list<UIWidget*>{troopName.Get(), powerChange.Get(), btnAssign.Get(),
                                                           btnFavorite.Get(), foodCost.Get(), iconRarity.Get()})
        part->GetObject().SetActive(chosen != nullptr);
    main->GetObject().SetActive(chosen != nullptr);
    btnAblilityRoll->GetObject().SetActive(chosen && EnableAbilityRoll());
    tip->GetObject().SetActive(!chosen);
    const HeroDef* hero = HeroTables::GetDef(m_troops.hero);
    tip->SetText(Text(isAlone ? "TROOP/ASSIGN_TIP_ALONE" : "TROOP/ASSIGN_TIP", {hero ? Text(hero->DisplayName).Shown() : ""}));
    if (!chosen) return SendUp(OnTroopTried_, std::string());

    TroopSnapshot::Troops().See(index);
    UITroopItemDetailInfo troop = *GetAuxiliaryDetail(index);
    if (troop.heroId.empty() && troop.tacitMaxValue > 0) troop.tacitMaxValue = MaxTacitWith(chosen->info, m_troops.hero);
    troopName->SetText(Text(troop.name));
    UIUtility::SetImage(*iconRarity, troop.iconRarity);
    if (troop.iconRarity.empty()) iconRarity->GetObject().SetActive(false);
    powerChange->SetText(Text("HERO/POWER_IS", {UIUtility::NumFormat(troop.power)}).Shown() + "\n" +
                         PowerChange(m_troops.PowerGain(), hero ? hero->DisplayName.c_str() : "HERO/POWER"));
    main->Show(troop, true);
    btnAssign->SetText(Text(m_troops.IsAssignTroop() ? "TROOP/UNASSIGN" : "TROOP/ASSIGN"));
    btnAssign->SetRole(m_troops.IsAssignTroop() ? ButtonRole::Quiet : ButtonRole::Main);
    foodCost->GetObject().SetActive(m_troops.ShowFoodCost());
    const Price food{proto::GameFoodCurrency, m_troops.FoodCost()};
    foodCost->Show(TroopInfoProvider::FoodIcon(), std::to_string(food.amount), !food.IsHeld());
    FavoriteTroopMgr::All.ShowOn(*btnFavorite, index);
    SendUp(OnTroopTried_, troop.model);
}

void UITroopStatLess::Select(const std::string& index)
{
    m_troops.troopId = index;
    Fill();
}

Process UITroopStatLess::Assign()
{
    const auto turn = m_binding.Take();
    const TroopInfoProvider asked = m_troops; // a copy, because the selection may change meanwhile
    if (!turn || !co_await asked.MayAssign() || !co_await asked.AssignTroop()) co_return;
    if (m_troops.troopId == asked.troopId) m_troops.troopId.clear(); // shows the hero's troop, or that there is none
    Fill();
}

void UITroopStatLess::Favorite()
{
    if (const auto troop = m_troops.SelectTroopInfo()) FavoriteTroopMgr::All.Toggle(std::string(troop->Id()));
}

void UITroopStatLess::Roll()
{
    if (const auto troop = m_troops.SelectTroopInfo()) OpenAbilityRollDialog(troop->Id());
}

Tip UITroopStatLess::ExplainRarity()
{
    const auto troop = m_troops.SelectTroopInfo();
    const std::string text = troop ? GetTroopOverrideData(troop->info.type).LocTagRarityDesc : std::string();
    return text.empty() ? Tip() : Tip(UIResTipsInfo{text});
}

void UITroopStatLess::ShowAll()
{
    // First those that can be summoned, because the button's notice is about them.
    const auto all = GetAuxiliaryList();
    const auto* arriving = FindIn(all, [](const auto& troop) { return troop.invalid && troop.dotNotice; });
    const auto own = m_troops.SelectTroopInfo();
    const std::string shown(arriving ? arriving->id : own ? own->Id() : "");
    TroopSnapshot::Instance().SwitchToHero(shown);
    SwitchIn(ContextNodeType::TroopOverride, {key::BI = "screen_herocouncil_btn_troop"});
}

} // namespace kelmor
