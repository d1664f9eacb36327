#include "modes/bosses/GameScreenTenHeroSelect.h"

#include "collection/awakening/AwakeningMgr.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDialogs.h"
#include "collection/troops/TroopTables.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "player/Player.h"

namespace kelmor
{

// ---- the player's heroes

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
    const HeroMgr::Entry hero = Me().Get<HeroMgr>().Find(id);
    return hero ? *hero : Hero();
}

UnitLook TenHeroes::Look()
{
    const Hero& hero = Current();
    UnitLook look = LookOf(hero, AwakeningMgr::GetAwakeningDisplayed(hero.info));
    if (const proto::TroopInfo* troop = Me().Get<TroopOverrideMgr>().Of(hero.info))
        look.model.left = look.model.right = GetTroopOverrideData(troop->type).TroopMeleeModel;
    return look;
}

bool TenHeroes::IsSelected(std::string_view id) const
{
    return m_team && Contains(m_team->EditTeam(), id, &TeamHeroInfo::HeroId);
}

int TenHeroes::Free() { return static_cast<int>(std::ranges::count(GetAllHeroInfo(), false, &UIHeroSelectInfo::isTaken)); }

// ---- the screen

void GameScreenTenHeroSelect::Describe(Type<Self>& type)
{
    type.Parts<&Self::heroAwakening>();
    type.Part<&Self::tabAwakening>(IsTab("awakening", &Self::heroAwakening));
    type.Text<&Self::tabAwakening>("TOURNAMENT/AWAKENING");
    type.On(ShardWanted_, &Self::FindShard);
    type.On(RefreshHeroViewForAwaken_, &Self::ShowOtherLook);
}

void GameScreenTenHeroSelect::SetPassbyObject(const Passby& team)
{
    Heroes().Lead(team.Record<BattleEditTeamBasicSnapshot>());
    HeroChoiceScreen::SetPassbyObject(Heroes());
}

void GameScreenTenHeroSelect::Attach(IUnitsProvider& units)
{
    HeroChoiceScreen::Attach(units);
    Follow(HeroMgr::Heroes::OnChanged, &Self::ShowOtherLook);
    Cancel(&Self::CheckPlace);
    Later(0, &Self::CheckPlace);
}

void GameScreenTenHeroSelect::Fill(IUnitsProvider& units)
{
    HeroChoiceScreen::Fill(units);
    TenHeroes& heroes = Heroes();
    const BattleEditTeamBasicSnapshot* team = heroes.Team();
    if (!team) return;
    const Hero& hero = heroes.Current();
    labelTime->Show(team->Until(), "TIME_LEFT");
    btnApply->GetObject().SetActive(heroes.Count() > 0);
    btnApply->SetText(Text("TENHERO/GO"));
    const bool isFull = team->GetSeletedCount() >= team->teamSlotLimit() || heroes.Free() < 1;
    btnApply->SetRole(isFull ? ButtonRole::Main : ButtonRole::Usual);
    btnAutoSelect->SetRole(isFull ? ButtonRole::Usual : ButtonRole::Main);

    const bool canAwaken = AwakeningMgr::CanAwakening(hero.Id(), true);
    tabAwakening->GetObject().SetActive(canAwaken);
    if (!canAwaken && heroAwakening->IsActive()) GetObject().Get<TabManager>()->SwitchToTab("skill");
    if (statMore->IsActive()) statMore->Show(hero, Me().Get<TroopOverrideMgr>().Of(hero.info));
    if (heroAwakening->IsActive()) heroAwakening->Show(std::string(hero.Id()));
}

void GameScreenTenHeroSelect::FindShard(const std::string& item) { ShowItemInfo(item); }

void GameScreenTenHeroSelect::Leave()
{
    BattleEditTeamBasicSnapshot* team = Heroes().Team();
    team ? static_cast<void>(team->TurnBack()) : SwitchOut();
}

// Once a second, until the screen is left.
void GameScreenTenHeroSelect::CheckPlace()
{
    BattleEditTeamBasicSnapshot* team = IsActive() ? Heroes().Team() : nullptr;
    if (team && !team->LeaveIfGone()) Later(1, &Self::CheckPlace);
}

Process GameScreenTenHeroSelect::Go()
{
    const Ref<BattleEditTeamBasicSnapshot> team(Heroes().Team());
    if (!team) co_return;
    const int left = team->teamSlotLimit() - team->GetSeletedCount();
    if (left > 0 && Heroes().Free() > 0 &&
        !co_await Ask("TENHERO/JOIN_BATTLE_TITLE", Text("TENHERO/NOT_ENOUGH_HERO_CONFIRM", {std::to_string(left)})))
        co_return;
    if (!team) co_return;
    const Price price = team->Cost();
    if (co_await Ask("TENHERO/JOIN_BATTLE_TITLE", Text("TENHERO/JOIN_BATTLE_CONFIRM", {std::to_string(price.amount)}),
                     {.costIcon = price.Icon(), .cost = price.amount}) &&
        team)
        team->TurnForward();
}

} // namespace kelmor
