#include "modes/bosses/GameScreenTenHeroSelect.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/AwakeningMgr.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDialogs.h"
#include "collection/troops/TroopTables.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"

#include <fmt/format.h>

namespace kelmor
{

// ---- whom he has

void TenHeroes::Lead(std::shared_ptr<BattleEditTeamBasicSnapshot> team)
{
    m_team = std::move(team);
    OthersThanBefore();
    Renew();
}

std::vector<UIHeroSelectInfo> TenHeroes::List()
{
    std::vector<UIHeroSelectInfo> rows;
    if (!m_team) return rows;
    for (const UIBattlePlayerHeroInfo& hero : m_team->GetReserveHeros())
        if (hero.status == HeroItemStatus::Common || hero.status == HeroItemStatus::Selected)
            rows.push_back({.id = hero.id,
                            .level = hero.level,
                            .starRating = hero.starRating,
                            .colorRank = hero.colorRank,
                            .icon = hero.heroIcon,
                            .heroState = proto::HERO_STATE_READY,
                            .isTaken = hero.status == HeroItemStatus::Selected,
                            .awakeningType = hero.awakeningType,
                            .power = hero.power});
    return rows;
}

Hero TenHeroes::Load(const std::string& id) const
{
    Player* player = PlayerMgr::GetLocalPlayer();
    const HeroMgr::Entry hero = player ? player->Get<HeroMgr>().Find(id) : nullptr;
    return hero ? *hero : Hero();
}

UnitLook TenHeroes::Look()
{
    const Hero& hero = Current();
    const HeroDef* def = HeroMgr::GetDef(hero.Id());
    if (!def) return {};
    const proto::TroopInfo* troop = PlayerMgr::GetLocalPlayer()->Get<TroopOverrideMgr>().Of(hero.info);
    const std::string soldier = troop ? GetTroopOverrideData(troop->type).TroopMeleeModel : std::string();
    return {.id = def->id,
            .name = def->DisplayName,
            .profession = def->Profession,
            .star = hero.info.star,
            .power = hero.info.power,
            .model = {.name = HeroMgr::GetModel(*def, hero.info.star, hero.SkinSlot()),
                      .awakeningType = AwakeningMgr::GetAwakeningDisplayed(hero.info),
                      .left = soldier,
                      .right = soldier,
                      .greets = true},
            .iconRarity = def->RarityIcon,
            .locTagRarityDesc = def->LocTagRarityDesc,
            .isOwned = true};
}

std::vector<UIHeroAbilityInfo> TenHeroes::Abilities()
{
    std::vector<UIHeroAbilityInfo> abilities;
    for (int slot = 1; slot < HERO_ABILITY_SLOT_NUMBER; ++slot)
        if (auto ability = CreatAbilityInfo(Current(), slot, true)) {
            ability->upgradable = false; // he learns at home
            ability->unupgradableInfo.clear();
            ability->cost = 0;
            abilities.push_back(std::move(*ability));
        }
    return abilities;
}

bool TenHeroes::IsSelected(std::string_view id) const
{
    return m_team && std::ranges::count(m_team->EditTeam(), id, &TeamHeroInfo::HeroId) > 0;
}

bool TenHeroes::SummonHero()
{
    const std::string id = Focused();
    if (!m_team || (!IsSelected(id) && IsComplete())) return false;
    m_team->HeroSelected(id);
    Renew();
    return true;
}

void TenHeroes::AutoSelect()
{
    for (const UIHeroSelectInfo& hero : GetAllHeroInfo())
        if (!hero.isTaken && !IsComplete()) m_team->HeroSelected(hero.id);
    Renew();
}

int TenHeroes::Free() { return static_cast<int>(std::ranges::count(GetAllHeroInfo(), false, &UIHeroSelectInfo::isTaken)); }

// ---- the screen

void GameScreenTenHeroSelect::Describe(Type<Self>& type)
{
    type.Parts<&Self::abilityWindow, &Self::dragSelectPanel, &Self::heroSelectedInfo, &Self::labelTime>();
    type.Parts<&Self::panelAbility, &Self::statMore, &Self::heroAwakening>();
    type.Part<&Self::tabSkill>(IsTab("skill", &Self::panelAbility));
    type.Part<&Self::tabStats>(IsTab("stats", &Self::statMore));
    type.Part<&Self::tabAwakening>(IsTab("awakening", &Self::heroAwakening));
    type.Text<&Self::tabSkill>("HERO/TAB_ABILITIES");
    type.Text<&Self::tabStats>("HERO/TAB_STATS");
    type.Text<&Self::tabAwakening>("TOURNAMENT/AWAKENING");
    type.Button<&Self::btnAutoSelect>(&Self::AutoSelect, "TenHeroFill");
    type.Text<&Self::btnAutoSelect>("TENHERO/FILL");
    type.Button<&Self::btnApply>(&Self::Apply, "TenHeroGo");
    type.Text<&Self::btnApply>("TENHERO/GO");
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnAbilityPress_, &Self::ShowAbility);
    type.On(OnButtonAbilityPreviewClicked_, &Self::PreviewAbility);
    type.On(ShardWanted_, &Self::FindShard);
    type.On(RefreshHeroViewForAwaken_, &Self::ShowOtherLook);
}

void GameScreenTenHeroSelect::SetPassbyObject(const Passby& team)
{
    Heroes().Lead(team.Record<BattleEditTeamBasicSnapshot>());
    UnitScreen::SetPassbyObject(Heroes());
}

void GameScreenTenHeroSelect::Created()
{
    UnitScreen::Created();
    buttonReturn->TakeBackKey();
    heroModel->SetTouchable(false); // a finger leads to his neighbour instead of turning him
    On(dragSelectPanel->OnHeroDragSelect, &Self::Neighbour);
}

void GameScreenTenHeroSelect::Attach(IUnitsProvider& units)
{
    UnitScreen::Attach(units);
    Follow(HeroMgr::Heroes::OnChanged, &Self::ShowOtherLook);
    abilityWindow->Vanish();
}

void GameScreenTenHeroSelect::Fill(IUnitsProvider& units)
{
    UnitScreen::Fill(units);
    TenHeroes& heroes = Heroes();
    const BattleEditTeamBasicSnapshot* team = heroes.Team();
    if (!team) return;
    const Hero& hero = heroes.Current();
    const bool isIn = heroes.IsSelected(hero.Id());
    btnSummon->GetObject().SetActive(isIn || (!hero.Id().empty() && !heroes.IsComplete()));
    btnSummon->SetRole(isIn ? ButtonRole::Quiet : ButtonRole::Usual);
    btnSummon->SetText(Text(isIn ? "TENHERO/LEAVE" : "TENHERO/TAKE"));
    heroSelectedInfo->SetText(
        Text("TENHERO/TITLE", {std::to_string(team->GetSeletedCount()), std::to_string(team->teamSlotLimit())}));
    labelTime->Show(team->Until(), {}, &Self::Leave);
    btnAutoSelect->PaintDisabled(heroes.IsComplete());
    btnApply->GetObject().SetActive(team->GetSeletedCount() > 0);

    const bool canAwaken = AwakeningMgr::CanAwakening(hero.Id(), true);
    tabAwakening->GetObject().SetActive(canAwaken);
    if (!canAwaken && heroAwakening->IsActive()) GetObject().Get<TabManager>()->SwitchToTab("skill");
    if (panelAbility->IsActive()) panelAbility->Show(heroes.Abilities());
    if (statMore->IsActive()) statMore->Show(hero, PlayerMgr::GetLocalPlayer()->Get<TroopOverrideMgr>().Of(hero.info));
    if (heroAwakening->IsActive()) heroAwakening->Show(std::string(hero.Id()));
}

void GameScreenTenHeroSelect::PreviewAbility(const std::string& id)
{
    const StageWish model = Heroes().Look().model;
    if (const UIHeroAbilityInfo* ability = panelAbility->Find(id))
        abilityWindow->Preview(model.name, model.awakeningType, ability->name);
}

void GameScreenTenHeroSelect::ShowAnother()
{
    abilityWindow->Vanish();
    UnitScreen::ShowAnother();
}

void GameScreenTenHeroSelect::FindShard(const std::string& item) { ShowItemInfo(item); }

void GameScreenTenHeroSelect::Leave()
{
    BattleEditTeamBasicSnapshot* team = Heroes().Team();
    team ? static_cast<void>(team->TurnBack()) : SwitchOut();
}

Process GameScreenTenHeroSelect::Apply()
{
    const Ref<BattleEditTeamBasicSnapshot> team(Heroes().Team());
    if (!team) co_return;
    const int left = team->teamSlotLimit() - team->GetSeletedCount();
    if (left > 0 && Heroes().Free() > 0 &&
        !co_await Ask("TENHERO/JOIN_BATTLE_TITLE", Text("TENHERO/NOT_ENOUGH_HERO_CONFIRM", {std::to_string(left)})))
        co_return;
    if (!team) co_return;
    const Price price = team->Cost();
    if (co_await Ask("TENHERO/JOIN_BATTLE_TITLE", "TENHERO/JOIN_BATTLE_CONFIRM",
                     {.costIcon = price.Icon(), .cost = price.amount}) &&
        team)
        team->TurnForward();
}

} // namespace kelmor
