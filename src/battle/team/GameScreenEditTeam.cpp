#include "battle/team/GameScreenEditTeam.h"

#include "battle/team/HireableGuardians.h"
#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Ask.h"
#include "core/ButtonMgr.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Preferences.h"
#include "engine/draw/Theme.h"
#include "player/Player.h"
#include "ui/Prompts.h"
#include "ui/ScreenAdapter.h"
#include "ui/UIThingCell.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace kelmor
{
using namespace proto;

// Whether the player knows the tab of hired heroes, from its lesson or from a look at it.
static std::string SeenKey() { return "GuardiansSeen_" + Me().UserId(); }
static bool KnowsGuardians() { return Lessons::IsDone("GuardiansIntroA") || Preferences::Has(SeenKey()); }

void GameScreenBasicEditTeam::Describe(Type<Self>& type)
{
    type.Parts<&Self::titleValue, &Self::labelPower, &Self::labelEnemiesPower, &Self::grideSelected, &Self::grideReserveHeros,
               &Self::troopRoot, &Self::towerRoot, &Self::presetRoot, &Self::hint, &Self::presetItemGemUnlock,
               &Self::troopDeployedItem, &Self::towerDeployedItem>();
    type.Part<&Self::btnCommanderAbility>(ShowsTip(&Self::ExplainLeader));
    type.Part<&Self::tabHeroes>(IsTab("heroes"));
    type.Part<&Self::tabGuardian>(IsTab("guardian"));
    type.Part<&Self::tabTroops>(IsTab("troops"));
    type.Part<&Self::tabTowers>(IsTab("towers"));
    type.Part<&Self::tabPreset>(IsTab("preset"));
    type.Text<&Self::tabHeroes>("EDITTEAM/TAB_HEROES");
    type.Text<&Self::tabGuardian>("EDITTEAM/TAB_GUARDIANS");
    type.Text<&Self::tabTroops>("EDITTEAM/TAB_TROOPS");
    type.Text<&Self::tabTowers>("EDITTEAM/TAB_TOWERS");
    type.Text<&Self::tabPreset>("EDITTEAM/TAB_PRESETS");
    type.Parts<&Self::labelTime, &Self::spell, &Self::lineUp, &Self::choice, &Self::tray>();
    type.Button<&Self::btnBack>(&Self::TurnBack, "EditTeamBack");
    type.Button<&Self::btnFight>(&Self::TurnForward, "EditTeamConfirm");
    type.Text<&Self::btnFight>("EDITTEAM/FIGHT");
    type.On(UnlockRequest_, &Self::UnlockPreset);
    type.On(OnHeroReserveClicked_, &Self::ReserveClicked);
    type.On(OnHeroSelectedClicked_, &Self::SelectedClicked);
    type.On(OnHeroDragSwap_, &Self::HeroDropped);
    type.On(HandleOnSelectHeroItem_, &Self::SetLeader);
    type.On(OnTabFilterChanged_, &Self::OnTabFilterChanged);
    type.On(ForceSwitch_, &Self::ForceSwitch);
    type.On(TroopDeploySelected_, &Self::TroopDeploySelected);
    type.On(TowerDeploySelected_, &Self::TowerDeploySelected);
    type.On(OnTeamActiveAbilityStateChange_, &Self::SwitchAbility);
    type.On(HandleLoadSelected_, &Self::LoadPreset);
    type.On(HandleSaveSelected_, &Self::SavePreset);
    type.On(HandleSaveName_, &Self::RenamePreset);
}

void GameScreenBasicEditTeam::Created()
{
    btnBack->TakeBackKey();
    On(UIRoot::OnScreenResized(), &Self::Fit);
    Fit();
}

// The team and its soldiers are in the middle, larger if there is room; the parts beside them follow the edges of the screen.
// Below is room for two lines of heroes, on wide phones for one: it is long enough for all.
void GameScreenBasicEditTeam::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    constexpr float kTop = 422, kCard = 352, kFive = 1296, kSoldiers = 216, kFoot = -424, kLine = -472, kPhone = 2200;
    const float half = root->ActiveWidth() / 2;
    const float hero = UIBattlePlayerHeroItem().Width() + grideReserveHeros->gap;
    const float list = std::floor((2 * half - 64 + grideReserveHeros->gap) / hero) * hero - grideReserveHeros->gap;
    const float troop = troopDeployedItem->GetObject().IsActiveSelf() ? kSoldiers : 0,
                soldiers = troop + (towerDeployedItem->GetObject().IsActiveSelf() ? kSoldiers : 0);
    const int slots = GetProvider() ? std::clamp(GetProvider()->teamSlotLimit(), 1, 5) : 5; // more than five scroll
    const float team = (kFive + grideSelected->gap) * static_cast<float>(slots) / 5 - grideSelected->gap;
    const float most = 2 * half < UIOnWide::kWide ? 1 : 2 * half < kPhone ? 1.1f : 1.3f;
    const float scale = std::min(most, (2 * half - 32) / (team + soldiers));
    grideSelected->SetRoom({team, kCard});
    troopDeployedItem->GetObject().SetLocalPosition({(team + kSoldiers) / 2, 0, 0});
    towerDeployedItem->GetObject().SetLocalPosition({(team + kSoldiers) / 2 + troop, 0, 0});
    lineUp->GetObject().SetLocalScale(Vec3(scale));
    lineUp->GetObject().SetLocalPosition({-scale * soldiers / 2, kTop - scale * kCard / 2, 0});
    m_tabsAt = kTop - scale * kCard - theme::kThumb / 2 - 4;
    const float top = m_tabsAt - theme::kThumb / 2 - 16, high = top - kFoot;
    tray->SetSize({2 * half - 16, top + root->ActiveHeight() / 2 + 40}); // its lower edge can't be seen
    tray->GetObject().SetLocalPosition({0, top + 14 - tray->Height() / 2, 0});
    choice->GetObject().SetLocalPosition({0, top - high / 2, 0});
    grideReserveHeros->SetRoom({list, high});
    troopRoot->SetRoom({list, high});
    towerRoot->SetRoom({list, high});
    presetRoot->SetRoom({std::min(2 * half - 64, 1376.0f), high});
    const float fight = half - 32 - btnFight->Width() / 2;
    btnFight->GetObject().SetLocalPosition({fight, kLine, 0});
    spell->GetObject().SetLocalPosition({fight - btnFight->Width() / 2 - 76, kLine, 0});
    hint->GetObject().SetLocalPosition({hint->Width() / 2 - list / 2, kLine, 0});
    presetItemGemUnlock->GetObject().SetLocalPosition({210 - list / 2, kLine, 0});
}

void GameScreenBasicEditTeam::Attach(IBattleEditTeamBasicInfoProvider& team)
{
    Follow(team.onHeroSelectedChanged, &Self::HeroChanged);
    Follow(team.onHeroListUpdate, &Self::UpdateGuardianNotice);
    Follow(team.onSavePresetTeamUpdate, &Self::Changed);
    Follow(team.onUnlockPresetTeamUpdate, &Self::ShowNewPreset);
    Follow(HeroMgr::heroListChanged, &Self::Changed);
    Follow(HeroMgr::heroPowerChanged, &Self::Changed);
    team.SendAllianceGuardianHeroesReq();
    spell->Admit(team.SpellRule());
    m_filterStr = "heroes";
    GetObject().GetOrAdd<TabManager>().SwitchToTab(m_filterStr, false);
    Cancel(&Self::CheckPlace);
    Later(0, &Self::CheckPlace);
}

void GameScreenBasicEditTeam::Fill(IBattleEditTeamBasicInfoProvider& team)
{
    titleValue->SetText(Text(team.titleValue));
    labelTime->Show(team.Until(), "TIME_LEFT");
    spell->GetObject().SetActive(team.HasSpell());
    tabGuardian->GetObject().SetActive(!team.GetGuardianHeros().empty());
    ButtonMgr::RegisterUI("BattleTab_Guardians_Off", *tabGuardian); // lessons can point at it
    tabTowers->GetObject().SetActive(team.HasTowers());
    troopDeployedItem->SetContent(team.GetAuxiliaryDetail(team.DeployTroopId(), TROOP));
    const auto towers = team.GetAuxiliaryList(TOWER);
    towerDeployedItem->SetContent(team.GetAuxiliaryDetail(team.DeployTowerId(), TOWER),
                                  !std::ranges::all_of(towers, &UIAuxiliaryItemBaseInfo::invalid));
    Fit();
    const auto troops = team.GetAuxiliaryList(TROOP);
    tabTroops->GetObject().SetActive(!std::ranges::all_of(troops, &UIAuxiliaryItemBaseInfo::invalid)); // locked, or barred here
    const std::array tabs{tabHeroes, tabGuardian, tabTroops, tabTowers, tabPreset};
    const auto isOffered = [](const Ref<UIToggle>& tab) { return tab->GetObject().IsActiveSelf(); };
    constexpr float kApart = 255;
    for (float place = -kApart / 2 * static_cast<float>(std::ranges::count_if(tabs, isOffered) - 1); const auto& tab : tabs) {
        if (!isOffered(tab)) continue;
        tab->GetObject().SetLocalPosition({place, m_tabsAt, 0});
        place += kApart;
    }
    ShowTeam(team);
    ShowList(team);
}

void GameScreenBasicEditTeam::ShowTeam(IBattleEditTeamBasicInfoProvider& team)
{
    std::vector<UIBattlePlayerHeroInfo> heroes = team.GetSelectedHeros();
    btnCommanderAbility->GetObject().SetActive(std::ranges::any_of(heroes, &UIBattleHeroInfo::unlockTeamCmd));
    btnFight->PaintDisabled(heroes.empty());
    const bool hasRoom = std::cmp_less(heroes.size(), team.teamSlotLimit()) &&
                         Contains(team.GetReserveHeros(), HeroItemStatus::Common, &UIBattlePlayerHeroInfo::status);
    const Text& advice = team.Advice();
    hint->SetText(hasRoom            ? Text("EDITTEAM/ROOM_LEFT", {(advice.IsEmpty() ? Text("EDITTEAM/TAP") : advice).Shown()})
                  : advice.IsEmpty() ? Text("EDITTEAM/HINT")
                                     : advice);
    if (team.HasAbilitySwitches()) {
        const std::vector<bool> isOn = team.GetActiveAbilityList();
        for (std::size_t i = 0; i < heroes.size(); ++i) heroes[i].activeAbility = isOn[i] ? AbilityUse::On : AbilityUse::Off;
    }
    grideSelected.Show(std::move(heroes), {.fillTo = team.teamSlotLimit(), .keepPlace = true});
    const auto bonus = LeaderAbility();
    btnCommanderAbility->SetName(bonus ? bonus->icon : "icon_team_cmd_crown");
    labelPower->SetText(UIUtility::NumFormat(team.Power()));
    labelEnemiesPower->SetText(team.enemiesPower > 0 ? Text("EDITTEAM/AGAINST", {UIUtility::NumFormat(team.enemiesPower)})
                                                     : Text());
}

void GameScreenBasicEditTeam::ShowList(IBattleEditTeamBasicInfoProvider& team)
{
    const bool isGuardians = m_filterStr == "guardian", isHeroes = isGuardians || m_filterStr == "heroes";
    const bool isPresets = m_filterStr == "preset", isTroops = m_filterStr == "troops", isTowers = m_filterStr == "towers";
    grideReserveHeros->GetObject().SetActive(isHeroes);
    troopRoot->GetObject().SetActive(isTroops);
    towerRoot->GetObject().SetActive(isTowers);
    presetRoot->GetObject().SetActive(isPresets);
    hint->GetObject().SetActive(!isPresets);
    presetItemGemUnlock->GetObject().SetActive(isPresets && team.CanUnlockPreset());
    if (isHeroes)
        grideReserveHeros.Show(isGuardians ? team.GetGuardianHeros() : team.GetReserveHeros(),
                               {.fillLine = true, .keepPlace = true});
    else if (isTroops)
        troopRoot.Show(team.GetAuxiliaryList(TROOP), {.keepPlace = true});
    else if (isTowers)
        towerRoot.Show(team.GetAuxiliaryList(TOWER), {.keepPlace = true});
    else if (isPresets) {
        std::vector<UITeamListItemBaseInfo> teams = team.GetTeamList();
        for (UITeamListItemBaseInfo& saved : teams) saved.canSave = !grideSelected->Records().empty();
        presetRoot.Show(std::move(teams), {.keepPlace = true});
        presetItemGemUnlock->btnUnlock->SetText(Text("EDITTEAM/UNLOCK_PRESET", {std::to_string(team.PresetCost())}));
    }
}

void GameScreenBasicEditTeam::TurnBack()
{
    IBattleEditTeamBasicInfoProvider* team = GetProvider();
    team ? static_cast<void>(team->TurnBack()) : SwitchOut();
}
// Once a second, until the screen is left.
void GameScreenBasicEditTeam::CheckPlace()
{
    IBattleEditTeamBasicInfoProvider* team = IsActive() ? GetProvider() : nullptr;
    if (team && !team->LeaveIfGone()) Later(1, &Self::CheckPlace);
}
void GameScreenBasicEditTeam::TurnForward()
{
    if (IBattleEditTeamBasicInfoProvider* team = GetProvider()) team->TurnForward();
}
void GameScreenBasicEditTeam::AppPaused()
{
    if (IBattleEditTeamBasicInfoProvider* team = GetProvider()) team->AppPaused();
}

// ---- heroes

void GameScreenBasicEditTeam::ReserveClicked(const std::string& id)
{
    if (GetProvider() && ButtonMgr::NotifyButtonActivate("EditTeamSelect_" + id)) GetProvider()->HeroSelected(id);
}

void GameScreenBasicEditTeam::SelectedClicked(const std::string& id)
{
    if (GetProvider() && ButtonMgr::NotifyButtonActivate("EditTeamRelease_" + id)) GetProvider()->HeroSelected(id);
}

void GameScreenBasicEditTeam::HeroDropped(const HeroDrop& drop)
{
    if (IBattleEditTeamBasicInfoProvider* team = GetProvider()) team->SwapHero(drop.dragged, drop.other);
}

// Updates only the hero's card and the row.
void GameScreenBasicEditTeam::HeroChanged(const std::string& id, const bool& isIn)
{
    const auto& cards = grideReserveHeros->Records();
    const auto card = std::ranges::find(cards, id, &UIBattlePlayerHeroInfo::id);
    if (card != cards.end()) {
        UIBattlePlayerHeroInfo changed = *card;
        changed.status = isIn ? HeroItemStatus::Selected : HeroItemStatus::Common;
        grideReserveHeros->Replace(static_cast<int>(card - cards.begin()), std::move(changed));
    }
    ShowTeam(*GetProvider());
}

void GameScreenBasicEditTeam::SetLeader(const std::string& id)
{
    GetProvider()->SelectTeamCmdHero(id);
    ShowTeam(*GetProvider());
}

void GameScreenBasicEditTeam::SwitchAbility(const std::string& id)
{
    const std::vector<std::string> ids = GetProvider()->HeroIdList();
    GetProvider()->HeroActiveAbility(static_cast<int>(std::ranges::find(ids, id) - ids.begin()));
    ShowTeam(*GetProvider());
}

// The leader's bonus for the whole team.
std::optional<UIHeroAbilityInfo> GameScreenBasicEditTeam::LeaderAbility() const
{
    for (const UIBattlePlayerHeroInfo& hero : grideSelected->Records())
        if (const auto leader = hero.isTeamCmd ? Me().Get<HeroMgr>().Find(hero.id) : nullptr)
            return CreateTeamCmdAbilityInfo(leader->info);
    return {};
}

Tip GameScreenBasicEditTeam::ExplainLeader()
{
    const auto ability = LeaderAbility();
    return ability ? Tip(UIResTipsInfo{Text::Ready(ability->stats1)}) : Tip();
}

// Shows a dot on the tab of hired heroes if the player hasn't seen them yet and one would make the team stronger.
void GameScreenBasicEditTeam::UpdateGuardianNotice()
{
    const std::vector<UIBattlePlayerHeroInfo> own = GetProvider()->GetReserveHeros();
    const std::vector<UIBattlePlayerHeroInfo> others = GetProvider()->GetGuardianHeros();
    GetObject().Get<TabManager>()->SetNoticActive(!KnowsGuardians() && !own.empty() && !others.empty() &&
                                                  std::ranges::max(others, {}, &UIBattleHeroInfo::power).power >
                                                      std::ranges::min(own, {}, &UIBattleHeroInfo::power).power);
    Changed();
}

// ---- tabs

void GameScreenBasicEditTeam::OnTabFilterChanged(const std::string& filter)
{
    if (!GetProvider()) return;
    m_filterStr = filter;
    if (filter == "towers") GetProvider()->NoticeTowerLock();
    if (filter == "guardian" && !KnowsGuardians()) { // the dot on this tab has served its purpose
        Preferences::SetInt(SeenKey(), 1);
        Preferences::Save();
        UpdateGuardianNotice();
    }
    ShowList(*GetProvider());
}

void GameScreenBasicEditTeam::ForceSwitch(const std::string& filter)
{
    const bool isThere = filter == m_filterStr || (m_filterStr == "guardian" && filter == "heroes");
    if (!isThere) GetObject().Get<TabManager>()->SwitchToTab(filter);
}

// ---- troops

void GameScreenBasicEditTeam::TroopDeploySelected(const std::string& id)
{
    if (GetProvider() && GetProvider()->DeployTroop(id)) Changed();
}

void GameScreenBasicEditTeam::TowerDeploySelected(const std::string& id)
{
    if (GetProvider() && GetProvider()->DeployTower(id)) Changed();
}

// ---- saved teams

void GameScreenBasicEditTeam::ShowNewPreset()
{
    ShowList(*GetProvider());
    presetRoot->ScrollTo(static_cast<int>(presetRoot->Records().size()) - 1);
}

void GameScreenBasicEditTeam::LoadPreset(const int& index)
{
    if (GetProvider() && GetProvider()->GetFilteredTeam(index)) Changed();
}

Process GameScreenBasicEditTeam::SaveAt(int index)
{
    const auto& teams = presetRoot->Records();
    const auto* team = FindIn(teams, index, &UITeamListItemBaseInfo::index);
    if (!GetProvider() || !team) co_return;
    const std::string name = team->name;
    if (GetProvider()->WouldReplacePreset(index) &&
        !co_await Ask("EDITTEAM/PRESET_OVERWRITE_TITLE", "EDITTEAM/PRESET_OVERWRITE_TEXT"))
        co_return;
    if (GetProvider() && !GetProvider()->SendSavePresetTeamReq(index, name, GetProvider()->DeployTroopId()))
        Toast("ERROR/EMPTY_HERO_TEAM", MessageType::Warning);
}

void GameScreenBasicEditTeam::RenamePreset(const PresetName& named)
{
    if (GetProvider()) GetProvider()->SendSavePresetTeamReq(named.index, named.name);
}

Process GameScreenBasicEditTeam::UnlockPreset()
{
    const auto turn = m_unlock.Take(); // the next one costs more
    if (!turn) co_return;
    const int cost = IBattleEditTeamBasicInfoProvider::PresetCost();
    const bool isSure = co_await PromptGemCost({.title = "TEAM/UNLOCK_MORE_TITLE",
                                                .content = "TEAM/UNLOCK_MORE_CONTENT",
                                                .cost = cost,
                                                .costIcon = "icon_resgemcurrency",
                                                .canOffer = Me().GemCurrency() >= cost});
    if (isSure) co_await IBattleEditTeamBasicInfoProvider::SendUnlockPresetTeams();
}

} // namespace kelmor
