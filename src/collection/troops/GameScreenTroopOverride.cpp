#include "collection/troops/GameScreenTroopOverride.h"

#include "collection/heroes/HeroTables.h"
#include "collection/troops/GameDialogReRoll.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Favourites.h"
#include "core/Nodes.h"
#include "platform/Sound.h"

namespace kelmor
{
using namespace proto;

void GameScreenTroopOverride::Describe(Type<Self>& type)
{
    type.Parts<&Self::growth, &Self::labelTroopDesc, &Self::labelAssignTip, &Self::labelEmpty, &Self::heroRelicFromPanel>();
    type.Part<&Self::resPanel>(ShowsResources({GameFoodCurrency, GameGoldCurrency}));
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
    Follow(TroopOverrideMgr::Troops::OnChanged, &Self::RejoiceWith);
    Follow(FavoriteTroopMgr::All.onChanged, &Self::Changed);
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
    if (isThere) growth->Show(troop, !troop.heroId.empty());

    for (UIButton* button : {btnSellTroop.Get(), btnFavorite.Get()}) button->GetObject().SetActive(isOwned);
    btnLevelAbilityRoll->GetObject().SetActive(isOwned && EnableAbilityRoll());
    btnSellTroop->PaintDisabled(!mine.WhyKept(troop.index).IsEmpty());
    FavoriteTroopMgr::All.ShowOn(*btnFavorite, troop.index);
    btnTroopCouncil->SetClickable(mine.GetUnlockedTroops() > 0);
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

void GameScreenTroopOverride::HandleBtnFavoriteOnClick() { FavoriteTroopMgr::All.Toggle(Snapshot().Focused()); }

void GameScreenTroopOverride::HandleOnLevelAbilityRoll() { OpenAbilityRollDialog(Snapshot().Focused()); }

void GameScreenTroopOverride::HandleOnTroopCouncilClick()
{
    SwitchIn(ContextNodeType::TroopCouncil, {key::BI = "screen_troopoverride_btn_troopcouncil"});
}

void GameScreenTroopOverride::RejoiceWith(const TroopOverrideMgr::Entry&, const TroopOverrideMgr::Entry& after, TroopChange why)
{
    if (!after || !IsShown(after->Id())) return;
    if (why == TroopChange::LevelUp) Rejoice("fx_ui_hero_ability_levelup");
    if (why == TroopChange::Evolved) Rejoice("fx_ui_hero_summon_stars");
}

} // namespace kelmor
