#include "collection/heroscreen/GameScreenHero.h"

#include "collection/awakening/AwakeningMgr.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/awakening/HeroEggs.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "collection/items/GameDialogInventoryCraft.h"
#include "collection/items/Shortage.h"
#include "collection/units/Reveals.h"
#include "config/Configurations.h"
#include "core/ButtonMgr.h"
#include "core/GameCore.h"
#include "core/Nodes.h"
#include "core/OpenPage.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/ui/UIBackButton.h"
#include "platform/Sound.h"
#include "player/Lock.h"
#include "player/Player.h"
#include "proto/error_code.pb.h"
#include "ui/ButtonHabits.h"
#include "ui/Notices.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

static const Setting<std::string> kAbilityTab{"HeroTabAbilityOff", "HeroTab_Ability_Off"}; // its name for lessons
static constexpr Lock kEquipment{.nodeSetting = "PromotionUnlockPveId", .text = "TUTORIAL/EQUIPMENTS_MASK_MESSAGE"};

// ---- looks

void UIHeroSkinItem::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

void UIHeroSkinItem::Created()
{
    UIThingCell::Created();
    GetObject().Get<UITipTrigger>()->SetEnabled(false); // a look is tried on, however long the touch
}

bool UIHeroSkinItem::Show(const UIHeroSkinInfo& skin)
{
    m_slot = skin.slot;
    SetAlpha(skin.unlock ? 1 : 0.5f);
    return UIThingCell::Show({.thing = GameHero, .id = std::to_string(skin.slot), .icon = skin.icon, .colorRank = 1});
}

// ---- the screen

void GameScreenHero::Describe(Type<Self>& type)
{
    type.Parts<&Self::statLess, &Self::statMore, &Self::panelAbility, &Self::panelStory, &Self::panelRunes,
               &Self::heroAwakening, &Self::troopOverride, &Self::abilityWindow, &Self::heroRelicFromPanel, &Self::iconUnitType,
               &Self::labelUnitType, &Self::heroSkinGrid, &Self::labelChangeSkin>();
    type.Part<&Self::iconRace>(ShowsTip(&Self::ExplainRace));
    type.Part<&Self::resPanel>(ShowsResources({GameAbilityCurrency}));
    type.Part<&Self::tabMain>(IsTab("main", &Self::statLess));
    type.Part<&Self::tabSkill>(IsTab("skill", &Self::panelAbility));
    type.Part<&Self::tabStats>(IsTab("stats", &Self::statMore));
    type.Part<&Self::tabStory>(IsTab("story", &Self::panelStory));
    type.Part<&Self::tabRunes>(IsTab("runes", &Self::panelRunes));
    type.Part<&Self::tabTroops>(IsTab("troop", &Self::troopOverride));
    type.Part<&Self::tabAwakening>(IsTab("awakening", &Self::heroAwakening));
    type.Text<&Self::tabMain>("HERO/TAB_GROWTH");
    type.Text<&Self::tabSkill>("HERO/TAB_ABILITIES");
    type.Text<&Self::tabStats>("HERO/TAB_STATS");
    type.Text<&Self::tabStory>("HERO/TAB_STORY");
    type.Button<&Self::lockTroops>(&Self::TellTroopsLocked);
    type.Button<&Self::lockRunes>(&Self::TellRunesLocked);
    type.Button<&Self::lockAwakening>(&Self::TellAwakeningLocked);
    type.Button<&Self::lockEquipments>(&Self::TellEquipmentLocked);
    type.Button<&Self::btnLockEgg>(&Self::TellEggLocked);
    type.Button<&Self::btnEgg>(&Self::OpenEggs);
    type.Button<&Self::buttonEvolve>(&Self::Evolve);
    type.Button<&Self::buttonAddStone>(&Self::FindStones);
    type.Button<&Self::buttonPromote>(&Self::Promote, "HeroPromote");
    type.Button<&Self::buttonHeroSkin>(&Self::SwitchSkins);
    type.Button<&Self::buttonSkinConfirm>(&Self::WearSkin);
    type.Button<&Self::buttonInventory>(&Self::OpenBag, "HeroInventory");
    type.Button<&Self::btnList>(&Self::OpenList, "HeroList");
    type.Button<&Self::btnCommunity>(&Self::OpenCommunity);
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnHeroEquipButtonClicked_, &Self::Equip);
    type.On(HandleBtnUnlockCmdOnClicked_, &Self::TakeOffice);
    type.On(OnItemWanted_, &Self::FindItem);
    type.On(ShardWanted_, &Self::FindItem);
    type.On(RefreshHeroViewForAwaken_, &Self::ShowOtherLook);
    type.On(OnAbilityPress_, &Self::ShowAbility);
    type.On(OnButtonAbilityUpgradeClicked_, &Self::UpgradeAbility);
    type.On(OnButtonAbilityPreviewClicked_, &Self::PreviewAbility);
    type.On(HeroSkinSlotSelected_, &Self::TrySkin);
    type.On(OnTroopTried_, &Self::TryTroop);
    type.On(OnRunesChanged_, &Self::ShowRunesChange);
}

void GameScreenHero::Created()
{
    UnitScreen::Created();
    ShowsNotice::On(*tabSkill, "HeroAbility");
    ShowsNotice::On(*tabRunes, "HeroRunes");
    ShowsNotice::On(*btnEgg, "HeroEgg");
    ShowsNotice::On(*tabAwakening, "HeroAwakening");
    ShowsNotice::On(*tabTroops, "Troops");
    tabMain->SetName("HeroTab_Main_Off");
    tabSkill->SetName(*kAbilityTab);
    tabRunes->SetName("HeroTab_Rune_Off");
    tabTroops->SetName("HeroTab__Off"); // the tutorial has no name for this tab
    tabStats->SetName("HeroTab_Stats_Off");
    tabStory->SetName("HeroTab_Story_Off");
    tabAwakening->SetName("HeroTab_Awakening_Off");
    heroSkinGrid->movement = UIScrollView::Movement::Horizontal;
    heroSkinGrid->SetRoom({800, 150});
    On(statLess->expItemListView->onReleased, &Self::CelebrateHeld);
    On(heroSkinGrid->GetObject().GetOrAdd<UIBackButton>().onBack, &Self::SwitchSkins);
}

void GameScreenHero::Attach(IUnitsProvider& heroes)
{
    UnitScreen::Attach(heroes);
    Follow(HeroMgr::getNewHero, &Self::Greet);
    Follow(HeroMgr::heroLevelUp, &Self::LevelUp);
    Follow(HeroMgr::heroEvolved, &Self::CelebrateStar);
    Follow(HeroMgr::heroPromoted, &Self::CelebrateRank);
    Follow(HeroMgr::heroCmdUnlocked, &Self::CelebrateOffice);
    heroRelicFromPanel->CloseDialog();
    abilityWindow->Vanish();
    ShowSkins(false);
    GetObject().GetOrAdd<TabManager>().SwitchToTab(std::exchange(Snapshot().forceToTab, 0));
}

// From a place that was entered here, the player returns to the same tab.
void GameScreenHero::Disabled()
{
    if (GetProvider()) { // none if the game ends or restarts
        const bool isOpen = ClientContext::Instance().HasNodeInStack(ContextNodeType::HeroTempleSelect);
        Snapshot().forceToTab = Snapshot().turnsToList || isOpen ? GetObject().Get<TabManager>()->CurrentIndex() : 0;
    }
    UnitScreen::Disabled();
}

// The hero's topic at the help desk. Empty: there is no page.
static std::string TopicOf(const std::string& heroId)
{
    const HeroDef* hero = HeroTables::GetDef(heroId);
    return hero ? hero->ZendeskTopic : "";
}

void GameScreenHero::Fill(IUnitsProvider& heroes)
{
    UnitScreen::Fill(heroes);
    const UIHeroInfo& hero = Snapshot().CurrentHero();
    const bool isOwned = hero.IsOwned();
    if (isOwned) HeroSnapshot::Heroes().See(hero.id);
    UIUtility::SetImage(*iconRace, hero.raceInfo.icon);
    UIUtility::SetImage(*iconUnitType, hero.roleIcon);
    labelUnitType->SetText(Text(UIUtility::GetUnitTypeLocKey(hero.unitType)));

    buttonEvolve->GetObject().SetActive(hero.canEvolve);
    buttonAddStone->GetObject().SetActive(hero.evolveCurrent < hero.evolveMax);
    buttonPromote->GetObject().SetActive(hero.CanPromote());
    btnCommunity->GetObject().SetActive(!TopicOf(hero.id).empty());
    buttonHeroSkin->GetObject().SetActive(isOwned && Snapshot().GetCurHeroSkinList().size() > 1);
    tabStats->GetObject().SetActive(isOwned);
    const Vec3 first = tabMain->GetObject().LocalPosition(); // the story moves up where the stats are missing
    constexpr float kApart = 151;
    tabStory->GetObject().SetLocalPosition(first + Vec3((isOwned ? 3 : 2) * kApart, 0, 0));
    btnLockEgg->GetObject().SetActive(hero.levelCurrent < HeroEggUnlockLevel());
    btnEgg->GetObject().SetActive(hero.levelCurrent >= HeroEggUnlockLevel());
    for (const char* notice : {"HeroAbility", "HeroEgg", "HeroAwakening"})
        Notices::Touch(notice); // another hero, or the same one has changed
    const bool hasRunes = CheckRequirement(RuneUnlock) == NONE;
    lockRunes->GetObject().SetActive(!hasRunes);
    tabRunes->GetObject().SetActive(hasRunes && isOwned);
    const bool canAwaken = isOwned && AwakeningMgr::CanAwakening(hero.id, true);
    tabAwakening->GetObject().SetActive(canAwaken);
    lockAwakening->GetObject().SetActive(isOwned && !canAwaken && !AwakeningsOf(hero.id).empty());
    if (!canAwaken && heroAwakening->IsActive()) GetObject().Get<TabManager>()->SwitchToTab("main");
    const bool hasTroops = TroopOverrideMgr::EnableTroopSystem();
    lockTroops->GetObject().SetActive(!hasTroops);
    tabTroops->GetObject().SetActive(hasTroops && isOwned);
    if (!isOwned && (statMore->IsActive() || panelRunes->IsActive() || troopOverride->IsActive()))
        GetObject().Get<TabManager>()->SwitchToTab("main");
    if (!hasRunes && panelRunes->IsActive()) GetObject().Get<TabManager>()->SwitchToTab("main");
    FillTab();
    if (heroSkinGrid->IsActive()) TrySkin(m_triedSkin);
}

void GameScreenHero::FillTab()
{
    const UIHeroInfo& hero = Snapshot().CurrentHero();
    const GameThing paysHere = panelRunes->IsActive() ? GameGoldCurrency : GameAbilityCurrency;
    if (std::exchange(m_paysHere, paysHere) != paysHere) resPanel->SetResources({paysHere});
    resPanel->GetObject().SetActive(panelAbility->IsActive() || panelRunes->IsActive());
    lockEquipments->GetObject().SetActive(statLess->IsActive() && hero.IsOwned() && !kEquipment.IsOpen());
    if (statLess->IsActive()) statLess->Show(hero);
    if (panelAbility->IsActive()) panelAbility->Show(Snapshot().Abilities());
    if (panelStory->IsActive()) panelStory->Show(hero);
    if (panelRunes->IsActive()) panelRunes->Show(hero.id);
    if (heroAwakening->IsActive()) heroAwakening->Show(hero.id);
    if (troopOverride->IsActive()) troopOverride->Show(hero.id);
    if (const auto own = Snapshot().GetCurrentSelectedHero(); own && statMore->IsActive())
        statMore->Show(*own, Me().Get<TroopOverrideMgr>().Of(own->info));
}

void GameScreenHero::ShowTab(const std::string& tab)
{
    if (!GetProvider()) return;
    if (tab != "main" && heroSkinGrid->IsActive()) ShowOtherLook();
    panelEvolveup->HandleClosePanel();
    heroRelicFromPanel->CloseDialog();
    abilityWindow->Vanish();
    FillTab();
}

// While the player tries looks, Fill shows the model.
void GameScreenHero::ShowWho(const UnitLook& who)
{
    if (!heroSkinGrid->IsActive()) UnitScreen::ShowWho(who);
}

// Ends the touch that holds a "+".
static void StopUpgrades(const UIHeroAbilityPanel& abilities)
{
    for (UIButtonPresser* held : abilities.GetObject().GetAllBelow<UIButtonPresser>()) held->Stop();
}

void GameScreenHero::ShowAnother()
{
    heroRelicFromPanel->CloseDialog();
    abilityWindow->Vanish();
    ShowSkins(false);
    StopUpgrades(*panelAbility);
    UnitScreen::ShowAnother();
}

Tip GameScreenHero::ExplainRace()
{
    const std::string& desc = Snapshot().CurrentHero().raceInfo.desc;
    return desc.empty() ? Tip() : Tip(UIResTipsInfo{desc});
}

void GameScreenHero::TellAwakeningLocked()
{
    TellLock(Text("AWAKENING/CAN_NOT_TRIGGER_AWAKEN", {Text(Snapshot().CurrentHero().name).Shown()}));
}

void GameScreenHero::TellEquipmentLocked() { kEquipment.Explain(); }

void GameScreenHero::TellEggLocked() { TellLock({"TUTORIAL/EGG_MASK_MESSAGE", {std::to_string(HeroEggUnlockLevel())}}); }

void GameScreenHero::OpenEggs()
{
    Snapshot().hasSeenEggs = true;
    SwitchIn(ContextNodeType::HeroEgg);
}

void GameScreenHero::OpenBag() { SwitchIn(ContextNodeType::ItemManage); }

void GameScreenHero::OpenCommunity() { OpenPage(GameCore::GenerateZendeskUrl("communityUrl", TopicOf(Snapshot().Focused()))); }

// ---- deeds

void GameScreenHero::Equip(const UIHeroEquipSlotInfo& slot)
{
    if (slot.itemId.empty() || !ButtonMgr::NotifyButtonActivate("HeroPromotionSlot_" + std::to_string(slot.slot))) return;
    if (slot.status == HeroEquipItemStatus::Equiped) {
        kelmor::Show(
            UIHeroEquipInfo{.heroId = Snapshot().Focused(), .itemId = slot.itemId, .slot = slot.slot, .equiped = true});
        return;
    }
    if (Snapshot().Equip(slot.slot)) return PlayUISound("hero_equip");
    if (const ItemDef* item = ItemMgr::GetInfo(slot.itemId); item && item->IsCraftable())
        kelmor::Show(UIHeroEquipInfo{.heroId = Snapshot().Focused(), .itemId = slot.itemId, .slot = slot.slot});
    else
        FindItem(slot.itemId);
}

void GameScreenHero::Summon()
{
    const UIHeroInfo& hero = Snapshot().CurrentHero();
    if (!hero.canSummon) return ShowHeroPreview(hero.id, hero.star, HeroMgr::maxAbilityLevel);
    if (Snapshot().SummonHero()) PlayUISound("new_hero_summon_statue_break");
}

// A hero who was a statue first breaks out of it, in the player's view. If the player leaves meanwhile, the dialog opens at
// once.
Process GameScreenHero::Greet(Hero, UIHeroSummonedInfo info)
{
    constexpr double kBegins = 0.2, kStands = 0.6; // seconds until the statue is surely bursting, and for a look at the hero
    const Guard reveal = [&info] { Reveal(std::move(info), "screen_hero_summon"); };
    co_await Seconds(kBegins);
    co_await Until([this] { return !heroModel->IsLoading() && !heroModel->IsBursting(); });
    co_await Seconds(kStands);
}

// Some missing items for awakenings and offices can be bought directly on this screen.
static std::optional<ItemShortage> ShortageOf(const std::string& item, const UIHeroInfo& hero)
{
    const auto sold = [&](int needed, proto::GameThing currency, int price, const char* title) -> std::optional<ItemShortage> {
        const int missing = needed - Price{proto::GameItem, 1, item}.Held();
        if (missing < 1 || price < 1) return {};
        return ItemShortage{item, missing, {currency, price}, title};
    };
    if (const ResAwakening* row = FindAwakening(&ResAwakening::awakeninScrollShard, item)) {
        const ResAwakeningInfo* type = GetAwakeningInfo(row->awakeningType);
        return sold(type ? type->count : 0, row->buyShardCurrency, row->buyShardPrice, "ITEM/BUY_AWAKEN_SHARD_TITLE");
    }
    for (const auto& office : {hero.soloCmdInfo, hero.teamCmdInfo})
        if (office && office->itemName == item)
            return sold(office->unlockCount, office->buyShardCurrency, office->buyShardPrice, "STORE/BUY");
    return {};
}

void GameScreenHero::FindItem(const std::string& item)
{
    const auto shortage = ShortageOf(item, Snapshot().CurrentHero());
    if (shortage && OnItemShort.HasHandlers())
        OnItemShort(*shortage);
    else
        heroRelicFromPanel->Show(item);
}

void GameScreenHero::FindStones() { FindItem(ItemMgr::GetHeroStoneId(Snapshot().Focused())); }

void GameScreenHero::UpgradeAbility(const std::string& id)
{
    ShowAbility(id);
    if (Snapshot().UpgradeAbility(Parse<int>(id).value_or(0)))
        panelAbility->PlayLevelUpFX(id);
    else
        StopUpgrades(*panelAbility); // the player has been asked or told once
}

void GameScreenHero::PreviewAbility(const std::string& id)
{
    const UIHeroInfo& hero = Snapshot().CurrentHero();
    if (const UIHeroAbilityInfo* ability = panelAbility->Find(id))
        abilityWindow->Preview(hero.model, hero.awakeningType, ability->name);
}

// ---- looks

void GameScreenHero::ShowSkins(bool areShown)
{
    selectItemListView->GetObject().SetActive(!areShown);
    for (UIWidget* part : std::initializer_list<UIWidget*>{heroSkinGrid.Get(), buttonSkinConfirm.Get(), labelChangeSkin.Get()})
        part->GetObject().SetActive(areShown);
}

void GameScreenHero::ShowOtherLook()
{
    ShowSkins(false);
    Snapshot().Renew();
}

void GameScreenHero::SwitchSkins()
{
    const bool opens = !heroSkinGrid->IsActive();
    ShowSkins(opens);
    if (opens) heroSkinGrid.Show(Snapshot().GetCurHeroSkinList());
    TrySkin(Snapshot().CurrentHero().skinSlot); // also undoes a look that was only tried
}

void GameScreenHero::TrySkin(const int& slot)
{
    const std::vector<UIHeroSkinInfo> skins = Snapshot().GetCurHeroSkinList();
    const auto* skin = FindIn(skins, slot, &UIHeroSkinInfo::slot);
    if (!skin) return;
    m_triedSkin = slot;
    heroSkinGrid->Choose(std::to_string(slot));
    StageWish wish = Snapshot().Look().model; // with the troop
    wish.name = skin->model;
    wish.awakeningType = skin->awakeningType;
    wish.greets = true;
    heroModel->Show(std::move(wish));
    const bool isAnother = slot != Snapshot().CurrentHero().skinSlot && heroSkinGrid->IsActive();
    const char* question = !isAnother     ? "HERO/SKIN_WORN"
                           : skin->unlock ? "HERO/SKIN_CHANGE_CONTENT"
                                          : "HERO/SKIN_CHANGE_LOCK_CONTENT";
    labelChangeSkin->SetText(Text(question, {skin->name.Shown()}));
    buttonSkinConfirm->GetObject().SetActive(isAnother);
    buttonSkinConfirm->SetText(Text(skin->unlock ? "CONFIRM" : "OKAY"));
}

// A look that isn't the player's yet is put back.
void GameScreenHero::WearSkin()
{
    const std::vector<UIHeroSkinInfo> skins = Snapshot().GetCurHeroSkinList();
    const auto* skin = FindIn(skins, m_triedSkin, &UIHeroSkinInfo::slot);
    if (!skin || !skin->unlock) return TrySkin(Snapshot().CurrentHero().skinSlot);
    Snapshot().ChangeHeroSkin(m_triedSkin);
    ShowSkins(false);
}

// ---- the troop: its selected soldiers are shown beside the hero

void GameScreenHero::TryTroop(const std::string& model)
{
    StageWish wish = Snapshot().Look().model;
    wish.left = wish.right = HeroSnapshot::SoldiersBeside(model);
    heroModel->Show(std::move(wish));
}

// ---- celebrations

void GameScreenHero::LevelUp(const Hero& hero, const UIHeroLevelUpInfo& info)
{
    if (IsShown(hero.Id())) CelebrateLevel(info, statLess->expItemListView->IsHeld());
}
void GameScreenHero::CelebrateStar(const Hero& hero, const UIHeroEvolvedInfo& info)
{
    if (IsShown(hero.Id())) Celebrate(info, "HERO/STAR_INCREASED", "fx_ui_hero_summon_stars");
}
void GameScreenHero::CelebrateRank(const Hero& hero, const UIHeroPromotedInfo& info)
{
    if (IsShown(hero.Id())) Celebrate(info, "HERO/RANK_INCREASED", "fx_ui_hero_summon");
}
void GameScreenHero::CelebrateOffice(const Hero& hero, const UIHeroPromotedInfo& info)
{
    if (IsShown(hero.Id())) Celebrate(info, "ABILITY/NEW_ABILITY_UNLOCKED", "fx_ui_hero_summon");
}

} // namespace kelmor
