#include "modes/siege/GameScreenSiege.h"

#include "battle/abilities/BuffManager.h"
#include "collection/abilities/AbilityData.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/draw/Markup.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIBackButton.h"
#include "player/PlayerMgr.h"
#include "ui/Prompts.h"
#include "ui/ScreenAdapter.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

void GameScreenSiege::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelHint, &Self::labelLoot, &Self::labelTime, &Self::menu, &Self::menuTitle,
               &Self::menuDesc, &Self::menuFacts, &Self::menuBuff, &Self::menuHelp, &Self::menuEmpty, &Self::guards,
               &Self::troopItem, &Self::storeValue, &Self::owner, &Self::portrait, &Self::labelOwner>();
    type.Part<&Self::resPanel>(ShowsResources({GameSiegeCurrency, GameGoldCurrency, GameGemCurrency}));
    type.Text<&Self::menuEmpty>("SIEGE/EMPTY");
    type.Button<&Self::btnBack>(&Self::Leave, "SiegeMapBack");
    type.Button<&Self::btnRule>([] { ShowRule({.title = "RULE/SIEGE_TITLE", .content = "RULE/SIEGE_CONTENT"}); });
    type.Button<&Self::btnRetreat>(&Self::Retreat, "SiegeRetreat");
    type.Button<&Self::btnCloseMenu>(&Self::CloseMenu);
    type.Button<&Self::btnGuard>(&Self::Guard, "SiegeDefTeam");
    type.Button<&Self::btnCollect>(&Self::Collect, "SiegeCollect");
    type.Button<&Self::btnUpgrade>(&Self::Upgrade, "SiegeUpgrade");
    type.Button<&Self::btnFight>(&Self::Fight, "SiegeFight");
    type.Text<&Self::btnRetreat>("SIEGE/RETREAT");
    type.Text<&Self::btnGuard>("SIEGE/GUARDS");
    type.Text<&Self::btnCollect>("SIEGE/COLLECT");
    type.Text<&Self::btnUpgrade>("SIEGE/UPGRADE");
    type.Text<&Self::btnFight>("SETUP/TO_TEAM");
}

void GameScreenSiege::Created()
{
    btnBack->TakeBackKey();
    On(menu->GetObject().GetOrAdd<UIBackButton>().onBack, &Self::CloseMenu);
    btnRetreat->SetRole(ButtonRole::Danger);
    guards->SetRoom({560, 124});
    guards->centered = true;
}

void GameScreenSiege::Attach(SiegeMgr& siege)
{
    Follow(siege.OnSiegeUpdate, &Self::Changed);
    Follow(siege.OnSiegeFortressSelected, &Self::Open);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    m_slot = siege.SelectedSlot();
    if (!siege.isOwnerView() || !siege.UnderAttack()) return;
    Toast("SIEGE/UNDER_ATTACK_NOTICE_1", MessageType::Warning);
    Toast("SIEGE/UNDER_ATTACK_NOTICE_2", MessageType::Warning);
}

void GameScreenSiege::Enabled()
{
    ProviderScreen::Enabled();
    Lessons::Add(TutorialEventCondition::In_Siege);
}

void GameScreenSiege::Disabled()
{
    ProviderScreen::Disabled();
    Lessons::Leave(TutorialEventCondition::In_Siege);
    m_slot = -1;
}

// Builds a fortress in an empty slot, or tells why that isn't possible.
void GameScreenSiege::Open(int slot)
{
    SiegeMgr* siege = GetProvider();
    const auto city = siege ? siege->curPlayerDefenseInfo() : std::nullopt;
    if (!city || slot < 0) return;
    const UISiegeFortressBaseInfo& place = city->fortresseDefenses.at(static_cast<std::size_t>(slot));
    if (place.locked) {
        if (!siege->isOwnerView()) return;
        if (!place.canBuild) return Toast("SIEGE/FORTRESS_CAN_NOT_LOCK", MessageType::Warning);
        siege->UpgradeFortress(slot);
        return;
    }
    m_slot = slot;
    Changed();
}

// The report of a retreat closes with the map.
void GameScreenSiege::Leave()
{
    if (!SiegeMgr::Instance().IsRetreating()) SwitchOut();
}

void GameScreenSiege::CloseMenu()
{
    m_slot = -1;
    Changed();
}

void GameScreenSiege::Fill(SiegeMgr& siege)
{
    const auto city = siege.curPlayerDefenseInfo();
    const SiegeAttack* raid = siege.isOwnerView() ? nullptr : siege.Attack();
    if (!city) return CloseMenu();
    labelTitle->SetText(siege.isOwnerView() ? Text("SIEGE/YOUR_CITY") : Text::Plain(city->name));
    owner->GetObject().SetActive(!siege.isOwnerView());
    portrait->Show(city->playerIcon, city->playerFrameIcon, city->level);
    labelOwner->SetText(Text::Ready(StripMarkup(city->guildShortName) + "   " +
                                    Text("REPORT/RATING", {UIUtility::NumFormat(city->rating)}).Shown()));
    labelTime->Show(raid ? siege.RaidEnd() : Deadline(), "SIEGE/TIME_LEFT");
    labelLoot->SetText(raid ? Text("SIEGE/RAID_LOOT", {UIUtility::NumFormat(raid->lootRes)})
                            : Text("SIEGE/AT_RISK", {UIUtility::NumFormat(siege.ProcessLootResources())}));
    btnRetreat->GetObject().SetActive(raid);
    const bool isOpen = m_slot >= 0 && !city->fortresseDefenses.at(static_cast<std::size_t>(m_slot)).locked;
    labelHint->GetObject().SetActive(!isOpen);
    labelHint->SetText(Text(raid ? "SIEGE/CHOOSE_AIM" : "SIEGE/CHOOSE_BUILDING"));
    menu->GetObject().SetActive(isOpen);
    if (!isOpen) return;
    constexpr float kAside = 320;
    auto* edge = menu->GetObject().Get<UIAtEdge>(); // the second and the fourth fortress are on the right
    const bool isOnRight = m_slot > 0 && m_slot % 2 == 0;
    edge->fromLeft = isOnRight ? kAside + 100 : 0;
    edge->fromRight = isOnRight ? 0 : kAside;
    edge->Fit();
    const UISiegeFortressBaseInfo& place = city->fortresseDefenses[static_cast<std::size_t>(m_slot)];
    menuTitle->SetText(
        Text("SIEGE/MENU_TITLE", {std::to_string(place.level), SiegeMgr::NameOf(SiegeMgr::GetSiegeFortressType(m_slot))}));
    const int places = siege.isOwnerView() ? place.heroSlotMax + place.towerSlotMax : 0;
    guards.Show(place.heroes, {.fillTo = places});
    troopItem->GetObject().SetActive(place.troopInfo && !place.IsEmpty());
    if (place.troopInfo) troopItem->Show(*place.troopInfo);
    menuEmpty->GetObject().SetActive(place.IsEmpty() && places == 0);
    siege.isOwnerView() ? ShowOwn(siege, place) : ShowOther(place, raid);
}

// How a building helps the defenders, with the amount and the stat of its ability's first effect. Empty: it doesn't.
static Text HelpText(const std::string& key, const SiegeBuildingInfo& row)
{
    const AbilityData& ability = AbilityData::GetAbilityData(row.defaultAbility);
    if (ability.Payloads.empty() || ability.Payloads.front()->Behaviors.empty()) return {};
    const AbilityDataBehavior& effect = *ability.Payloads.front()->Behaviors.front();
    const std::string amount =
        effect.PercentAddValue != 0 ? fmt::format("{}%", effect.PercentAddValue) : fmt::format("{}", effect.AddValue);
    return Text(key, {amount, Buff::LocalizeBuffStatForHud(effect.BuffStat)});
}

void GameScreenSiege::ShowOwn(SiegeMgr& siege, const UISiegeFortressBaseInfo& place)
{
    const SiegeBuildingInfo* row = SiegeMgr::GetBuildingInfo(SiegeMgr::GetSiegeFortressType(m_slot), place.level);
    const bool isFull = static_cast<int>(place.heroes.size()) >= place.heroSlotMax + place.towerSlotMax;
    menuDesc->SetText(Text(m_slot == 0 ? "SIEGE/CITADEL_MENU_DESC"
                           : isFull    ? "SIEGE/FORTRESS_MENU_GUARD_FULL"
                                       : "SIEGE/FORTRESS_MENU_GUARD_UNFULL"));
    menuFacts->GetObject().SetActive(m_slot > 0);
    const auto inAnHour = [](int seconds) { return seconds > 0 ? 3600 / seconds : 0; };
    const int rate = inAnHour(place.rate), most = row ? inAnHour(row->obsidianRate) : 0;
    menuFacts->SetText(Text("SIEGE/PER_HOUR", {std::to_string(rate)}));
    menuFacts->SetColor(most < 1 ? theme::kText : rate == most ? theme::kGood : theme::kGold);
    menuBuff->SetText(row && !place.IsEmpty() ? HelpText(row->towerDesc, *row) : Text()); // only guards help the citadel
    menuHelp->SetText(Text());
    storeValue->GetObject().SetActive(true);
    storeValue->Show(Price{GameSiegeCurrency, 0}.Icon(),
                     UIUtility::NumFormat(place.storeCurrency) + " / " + UIUtility::NumFormat(place.storeMax),
                     place.storeMax > 0 && place.storeCurrency >= place.storeMax);
    btnGuard->GetObject().SetActive(true);
    btnCollect->GetObject().SetActive(m_slot > 0);
    btnCollect->PaintDisabled(place.storeCurrency < 1);
    btnUpgrade->GetObject().SetActive(siege.CanUpgrade(m_slot));
    btnFight->GetObject().SetActive(false);
}

void GameScreenSiege::Collect()
{
    SiegeMgr& siege = SiegeMgr::Instance();
    const UISiegeFortressBaseInfo& place = siege.GetOwnDefense().fortresseDefenses.at(static_cast<std::size_t>(m_slot));
    if (place.storeCurrency < 1) return Toast(place.IsEmpty() ? "SIEGE/NOBODY_DIGS" : "SIEGE/NOTHING_DUG");
    siege.Collect(m_slot);
}

// The abilities that help the defenders: a fortress has its own, the citadel those of all buildings that still stand.
static Text HelpOf(int slot, const SiegeBuildingInfo* row)
{
    if (slot > 0) return row ? HelpText(row->towerFightDesc, *row) : Text();
    std::string lines;
    for (const SiegeBuilding& building : SiegeMgr::Instance().GetSelectedValidOpponentBuildingInfo()) {
        const SiegeBuildingInfo* helper = SiegeMgr::GetBuildingInfo(building.type, building.level);
        const std::string help = helper ? HelpText(helper->viewDesc, *helper).Shown() : std::string();
        if (!help.empty()) lines += (lines.empty() ? "" : "\n") + help;
    }
    return Text::Ready(lines);
}

void GameScreenSiege::ShowOther(const UISiegeFortressBaseInfo& place, const SiegeAttack* raid)
{
    const SiegeBuildingInfo* row = SiegeMgr::GetBuildingInfo(SiegeMgr::GetSiegeFortressType(m_slot), place.level);
    menuDesc->SetText(place.defeated ? Text("SIEGE/DEFEATED")
                                     : Text("SIEGE/MAY_ATTACK", {std::to_string(row ? row->attackHeroes : 0)}));
    menuFacts->GetObject().SetActive(true);
    menuFacts->SetText(Text("REPORT/POWER", {UIUtility::NumFormat(place.Power())}));
    menuFacts->SetColor(theme::kText);
    menuHelp->SetText(place.defeated ? Text() : HelpOf(m_slot, row));
    menuBuff->SetText(Text());
    storeValue->GetObject().SetActive(!place.defeated);
    storeValue->Show(Price{GameSiegeCurrency, 0}.Icon(), UIUtility::NumFormat(place.lootRes));
    for (const auto& button : {btnGuard, btnCollect, btnUpgrade}) button->GetObject().SetActive(false);
    btnFight->GetObject().SetActive(raid && !place.defeated && !place.IsEmpty());
    btnFight->PaintDisabled(m_slot == 0 && !SiegeMgr::Instance().CanAttackCitadel());
}

} // namespace kelmor
