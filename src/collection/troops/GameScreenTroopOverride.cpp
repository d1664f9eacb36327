#include "collection/troops/GameScreenTroopOverride.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/HeroTables.h"
#include "collection/troops/GameDialogReRoll.h"
#include "collection/troops/TroopTables.h"
#include "core/Nodes.h"
#include "platform/Sound.h"

namespace kelmor
{
using namespace proto;

void GameScreenTroopOverride::Describe(Type<Self>& type)
{
    type.Parts<&Self::growth, &Self::labelTroopDesc, &Self::labelAssignTip, &Self::labelEmpty, &Self::heroRelicFromPanel>();
    type.Text<&Self::labelEmpty>("TROOP/NONE");
    type.Button<&Self::btnTroopCouncil>(&Self::HandleOnTroopCouncilClick);
    type.Text<&Self::btnTroopCouncil>("TROOP/LIST");
    type.Button<&Self::btnSellTroop>(&Self::HandleSellTroopClick);
    type.Text<&Self::btnSellTroop>("TROOP/SELL_TROOP");
    type.Button<&Self::btnFavorite>(&Self::HandleBtnFavoriteOnClick);
    type.Button<&Self::btnLevelAbilityRoll>(&Self::HandleOnLevelAbilityRoll);
    type.Text<&Self::btnLevelAbilityRoll>("TROOP/ROLL");
    type.On(OnItemWanted_, &Self::FindItem);
}

void GameScreenTroopOverride::Attach(IUnitsProvider& troops)
{
    UnitScreen::Attach(troops);
    Follow(TroopOverrideMgr::Troops::OnChanged, &Self::CelebrateChange);
    Follow(growth->expItemListView->onReleased, &Self::CelebrateHeld);
    heroRelicFromPanel->CloseDialog();
}

void GameScreenTroopOverride::Fill(IUnitsProvider& troops)
{
    UnitScreen::Fill(troops);
    const UITroopItemDetailInfo& troop = Snapshot().Current();
    TroopOverrideMgr& mine = TroopSnapshot::Troops();
    mine.See(troop.index);
    const bool isThere = !troop.index.empty(), isOwned = isThere && !troop.locked;
    labelEmpty->GetObject().SetActive(!isThere);
    growth->GetObject().SetActive(isThere);
    btnSummon->GetObject().SetActive(troop.canSummon);
    labelTroopDesc->SetText(troop.descTag.empty() ? Text() : Text(troop.descTag));
    const HeroDef* hero = troop.heroId.empty() ? nullptr : HeroTables::GetDef(troop.heroId);
    labelAssignTip->SetText(hero ? Text("TROOP/ASSIGNED_TO", {Text(hero->DisplayName).Shown()}) : Text());
    if (isThere) growth->Show(troop);

    for (UIButton* button : {btnSellTroop.Get(), btnFavorite.Get()}) button->GetObject().SetActive(isOwned);
    btnLevelAbilityRoll->GetObject().SetActive(isOwned && EnableAbilityRoll());
    btnSellTroop->PaintDisabled(!mine.WhyKept(troop.index).IsEmpty());
    const bool isFavorite = FavoriteTroopMgr::HasFavoriteTroop(troop.index);
    btnFavorite->SetSprite(FavoriteTroopMgr::GetFavoriteFrame(isFavorite));
    btnFavorite->SetAlpha(isFavorite ? 1 : 0.35f);
    btnTroopCouncil->SetClickable(mine.GetUnlockedTroops() > 0);
    btnTroopCouncil->PaintDisabled(mine.GetUnlockedTroops() == 0);
}

void GameScreenTroopOverride::ShowAnother()
{
    heroRelicFromPanel->CloseDialog();
    UnitScreen::ShowAnother();
}

void GameScreenTroopOverride::Summon()
{
    if (Snapshot().SummonHero()) PlayUISound("new_hero_summon_statue_break");
}

void GameScreenTroopOverride::HandleBtnFavoriteOnClick()
{
    const std::string index = Snapshot().Focused();
    FavoriteTroopMgr::Mark(index, !FavoriteTroopMgr::HasFavoriteTroop(index));
    Changed();
}

void GameScreenTroopOverride::HandleOnLevelAbilityRoll() { OpenAbilityRollDialog(Snapshot().Focused()); }

void GameScreenTroopOverride::HandleOnTroopCouncilClick()
{
    SwitchIn(ContextNodeType::TroopCouncil, {key::BI = "screen_troopoverride_btn_troopcouncil"});
}

// ---- celebrations: while an elixir is held they wait, and come all at once

void GameScreenTroopOverride::CelebrateChange(const TroopOverrideMgr::Entry& before, const TroopOverrideMgr::Entry& after,
                                              TroopChange why)
{
    if (!before || !after || !IsShown(after->Id())) return;
    if (why == TroopChange::Evolved) return Celebrate(before->info, after->info);
    if (why != TroopChange::LevelUp) return;
    if (!growth->expItemListView->IsHeld()) return Celebrate(before->info, after->info);
    if (!m_before) m_before = before;
    PlayUISound("hero_level_up");
    Rejoice("fx_ui_hero_ability_levelup");
}

void GameScreenTroopOverride::CelebrateHeld()
{
    const TroopOverrideMgr::Entry before = std::exchange(m_before, nullptr);
    const auto now = before && IsActive() ? TroopSnapshot::Troops().Find(before->Id()) : nullptr;
    if (now && IsShown(now->Id())) Celebrate(before->info, now->info);
}

void GameScreenTroopOverride::Celebrate(const TroopInfo& before, const TroopInfo& after)
{
    const bool isStar = after.star > before.star;
    const auto skill = [&](const TroopInfo& troop) {
        const std::string ability = isStar ? GetTroopOverrideData(troop.type).StarAbility : std::string(troop.levelAbility);
        return ability.empty() ? UIHeroAbilityInfo() : CreatAbilityInfo(ability, isStar ? troop.star : troop.level);
    };
    UIHeroStatsChangedInfo changes{.id = std::string(after.index),
                                   .stats = {{.name = Text("HERO/POWER").Shown(),
                                              .oldValue = static_cast<float>(TroopOverrideMgr::PowerOf(before)),
                                              .newValue = static_cast<float>(TroopOverrideMgr::PowerOf(after))}}};
    if (isStar)
        UnitScreen::Celebrate(UIHeroEvolvedInfo{changes, before.star, after.star}, "TROOP/STAR_INCREASED",
                              "fx_ui_hero_summon_stars");
    else
        UnitScreen::Celebrate(UIHeroLevelUpInfo{changes, before.level, after.level}, "TROOP/LEVEL_UP",
                              "fx_ui_hero_ability_levelup");
    if (const UIHeroAbilityInfo now = skill(after); now.stats1 != skill(before).stats1)
        panelEvolveup->ShowSkill(now.icon, Text::Ready(now.stats1));
}

} // namespace kelmor
