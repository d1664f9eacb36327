#include "collection/heroscreen/HeroSnapshot.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/AwakeningMgr.h"
#include "collection/awakening/HeroCouncil.h"
#include "collection/awakening/HeroEggs.h"
#include "collection/heroes/HeroStats.h"
#include "collection/items/ItemsSnapshot.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Commanders.h"
#include "config/Configurations.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "player/Player.h"
#include "player/PlayerTables.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

bool UIHeroInfo::CanPromote() const
{
    return IsOwned() && colorRank < HERO_MAX_COLOR &&
           std::ranges::all_of(equipments, [](const auto& slot) { return slot.status == HeroEquipItemStatus::Equiped; });
}

HeroMgr& HeroSnapshot::Heroes() { return Me().Get<HeroMgr>(); }

void HeroSnapshot::Created()
{
    On(HeroMgr::Heroes::OnChanged, &Self::RosterChanged);
    On(Player::OnPlayerItemChanged, &Self::ItemChanged);
    On(Player::OnPlayerLevelChanged, &Self::Renew);
}

void HeroSnapshot::RosterChanged(const HeroMgr::Entry& before, const HeroMgr::Entry& after, HeroChange)
{
    if (!before || !after) SomebodyCameOrWent();
    Renew();
}

// If the player can now call a hero, the hero screen opens with this hero next time.
void HeroSnapshot::ItemChanged(std::string_view item, Player::ItemEvent)
{
    const ItemDef* stone = GameUI::CurrentScreen() == "Hero" ? nullptr : ItemMgr::GetInfo(item);
    if (stone && CanBeCalled(stone->HeroId())) {
        if (!Contains(m_given, stone->HeroId())) m_given.clear(); // the player had chosen a list without this hero
        OthersThanBefore();
        LookAt(std::string(stone->HeroId()));
    }
    Renew();
}

// ---- where they are shown

HeroSnapshot& HeroSnapshot::Enter(NodeParameters& parameters)
{
    HeroSnapshot& heroes = Instance();
    heroes.SetHeroes({});
    if (heroes.turnsToList) heroes.forceToTab = 0; // the player hasn't come back from the list
    if (parameters.Has(key::forceToTab)) heroes.forceToTab = parameters.Get(key::forceToTab);
    const std::vector<HeroMgr::Entry> own = Heroes().ReadyHeroes();
    if (parameters.Get(key::forceToTab) > 0 && !own.empty() && !heroes.CurrentHero().IsOwned())
        heroes.SwitchToHero(own.front()->Id()); // the wanted tab only exists for the player's own heroes
    parameters.Remove(key::forceToTab);
    heroes.turnsToList = heroes.m_isListBelow = false;
    return heroes;
}

bool HeroSnapshot::HasOverview()
{
    constexpr std::size_t kTeam = 5;
    return !Lessons::IsTeaching() && Heroes().ReadyHeroes().size() > kTeam; // a lesson points at the hero
}

// Opens a place instead of the current one, so that the back key skips the latter.
static void Replace(ContextNodeType by, NodeParameters parameters)
{
    SwitchOut(ContextNodeType::None, {key::Ignore = true});
    SwitchIn(by, std::move(parameters));
}

bool HeroSnapshot::OpenHero(std::string_view id, std::vector<std::string> ids)
{
    if (!Contains(ids, id)) return false;
    SetHeroes(std::move(ids));
    SwitchToHero(id);
    m_isListBelow = !std::exchange(turnsToList, false);
    NodeParameters him{key::Snapshot = Passby(*this), key::BI = "screen_herocouncil_heroselect", key::IgnoreIdle = true};
    if (m_isListBelow)
        SwitchIn(ContextNodeType::HeroTempleSelect, std::move(him));
    else
        Replace(ContextNodeType::HeroTempleSelect, std::move(him));
    return true;
}

void HeroSnapshot::SwitchListView()
{
    if (std::exchange(m_isListBelow, false)) return SwitchOut();
    turnsToList = true;
    Replace(ContextNodeType::HeroTemple, {key::BI = "screen_hero_btn_list", key::IgnoreIdle = true});
}

// ---- the list

static int Stones(std::string_view hero) { return Me().ItemCount(ItemMgr::GetHeroStoneId(hero)); }

// Whether all equipment for the next rank is available or can be made.
static bool CanEquipAll(const Hero& hero)
{
    return std::ranges::all_of(EquipmentOf(hero), [](const UIHeroEquipSlotInfo& slot) {
        using enum HeroEquipItemStatus;
        return slot.status == Equiped || slot.status == Available || slot.status == Craft;
    });
}

bool HeroSnapshot::CanBeCalled(std::string_view id)
{
    const HeroDef* def = HeroMgr::GetDef(id);
    if (!def || def->type == TOWER) return false;
    const HeroMgr::Entry hero = Heroes().Find(id);
    if (hero && (hero->IsReady() || hero->info.state == HERO_STATE_STATUE)) return !hero->IsReady();
    return Stones(id) >= HeroMgr::GetStarUnlockNeed(def->defaultStarRating);
}

bool HeroSnapshot::CanCallSomebody()
{
    return std::ranges::any_of(HeroMgr::AllHeroDef(), [](const HeroDef& def) { return CanBeCalled(def.id); });
}

std::optional<UIHeroSelectInfo> HeroSnapshot::GetHeroSelectInfo(std::string_view id)
{
    const HeroDef* def = HeroMgr::GetDef(id);
    if (!def || def->type == TOWER) return {};
    const int stones = Stones(id);
    UIHeroSelectInfo info{.id = std::string(id),
                          .stoneCurrent = stones,
                          .CanBeSummoned = CanBeCalled(id),
                          .profession = def->ProfessionId,
                          .roleEggName = def->RoleEggName};
    const HeroMgr::Entry hero = Heroes().Find(id);
    if (!hero) {
        const std::string peoples =
            PlayerCouncilSnapshot::MaySee(*def) && !def->Race.empty() ? HeroMgr::GetItemByHeroId(def->Race) : std::string();
        if (stones == 0 && AwakeningMgr::GetBestScroll(id).empty() && (peoples.empty() || Me().ItemCount(peoples) < 1))
            return {};
        info.level = 1;
        info.colorRank = 1;
        info.starRating = def->defaultStarRating;
        info.icon = HeroMgr::GetPortrait(*def, 0);
        info.heroState = info.CanBeSummoned ? HERO_STATE_STATUE : HERO_STATE_INACTIVE;
        return info;
    }
    const MemHero& known = hero->info;
    if (known.state == HERO_STATE_INACTIVE) return {};
    info.level = known.level;
    info.starRating = known.star;
    info.colorRank = known.colorRank;
    info.icon = HeroMgr::GetPortrait(*def, hero->SkinSlot());
    info.heroState = known.state;
    info.notice = hero->IsReady() && known.colorRank < HERO_MAX_COLOR && CanEquipAll(*hero);
    info.awakeningType = SelectedAwakening(known);
    if (AwakeningMgr::CanShowAwakening(known.colorRank, known.star)) {
        const ResAwakening* scroll = FindAwakening(&ResAwakening::awakeningScroll, AwakeningMgr::GetBestScroll(id));
        info.canAwakening = scroll && !AwakeningMgr::IsCompleteAwakeningTrial(id, scroll->awakeningType);
        info.notice |= info.canAwakening;
        info.awakenInProgress = AwakeningMgr::IsInAwakeningTrialProgress(id);
    }
    info.power = known.power;
    info.egg = known.egg;
    return info;
}

// First heroes that can be summoned, then the player's own, then those with some stones.
static auto OrderOf(const UIHeroSelectInfo& hero)
{
    const bool isOwned = hero.heroState == HERO_STATE_READY;
    const int group = isOwned ? 1 : hero.CanBeSummoned ? 0 : 2;
    return std::tuple(group, isOwned ? 0 : -hero.stoneCurrent, !hero.isFree, !hero.awakenInProgress, -hero.power,
                      Folded(hero.id));
}

std::vector<UIHeroSelectInfo> HeroSnapshot::List()
{
    std::vector<UIHeroSelectInfo> rows;
    for (const std::string& id : m_given)
        if (auto row = GetHeroSelectInfo(id)) rows.push_back(std::move(*row));
    if (!m_given.empty()) return rows;
    for (const HeroDef& def : HeroMgr::AllHeroDef())
        if (auto row = GetHeroSelectInfo(def.id)) rows.push_back(std::move(*row));
    return Ordered(std::move(rows), &OrderOf);
}

void HeroSnapshot::SetHeroes(std::vector<std::string> ids)
{
    m_given = std::move(ids);
    OthersThanBefore();
}

// ---- the selected hero

void HeroSnapshot::FocusHero(std::string_view id) { Instance().SwitchToHero(HeroMgr::GetDefIdFromHeroId(id)); }

HeroMgr::Entry HeroSnapshot::GetCurrentSelectedHero() { return Me().Get<HeroMgr>().Find(Focused()); }

// The item that a rank asks for in a slot, counted from 1. Null if there is none.
static const ItemDef* ItemIn(const HeroColorNeeds& rank, int slot)
{
    return slot <= std::ssize(rank.items) ? ItemMgr::GetInfo(rank.items[static_cast<std::size_t>(slot) - 1]) : nullptr;
}

std::vector<UIHeroEquipSlotInfo> EquipmentOf(const Hero& hero)
{
    const HeroColorNeeds& rank = HeroMgr::GetHeroColorRank(hero);
    const HeroDef* def = HeroMgr::GetDef(hero.Id());
    const HeroColorNeeds* firstRank = def ? HeroMgr::GetColorRank(def->heroColorPromotionID, 1) : nullptr;
    std::vector<UIHeroEquipSlotInfo> slots;
    for (int slot = 1; slot <= HeroMgr::SlotNumber(); ++slot) {
        UIHeroEquipSlotInfo& info = slots.emplace_back(UIHeroEquipSlotInfo{.slot = slot});
        const ItemDef* item = ItemIn(rank, slot);
        const ItemDef* framed = item || !firstRank ? item : ItemIn(*firstRank, slot);
        if (framed) info.promotionItemFrame = framed->emptyframeIcon;
        if (!item) continue;
        info.itemId = item->id;
        info.icon = item->icon;
        info.colorRank = item->colorRank;
        if (Contains(hero.info.ingredients, slot, &HeroIngredient::slot))
            info.status = HeroEquipItemStatus::Equiped;
        else if (!hero.IsReady())
            info.status = HeroEquipItemStatus::CantEquip;
        else if (Me().ItemCount(item->id) > 0)
            info.status = HeroEquipItemStatus::Available;
        else if (ItemsSnapshot::CanCraft(item->id) > 0)
            info.status = HeroEquipItemStatus::Craft;
    }
    return slots;
}

// The hero's office, or the requirements for it.
static std::optional<CmdProgressInfo> WayToOffice(const ResCommander* office, bool isSolo)
{
    if (!office) return {};
    return CmdProgressInfo{.itemName = office->itemId,
                           .itemCount = Me().ItemCount(office->itemId),
                           .ability = office->ability,
                           .icon = office->icon,
                           .abilityLevel = office->abilityLevel,
                           .unlockCount = office->unlockCount,
                           .unlockCondition = office->unlockLevel,
                           .buyShardCurrency = office->buyShardCurrency,
                           .buyShardPrice = office->buyShardPrice,
                           .isSolo = isSolo};
}

// The power that the hero would gain.
template <class Change>
static int GainBy(const MemHero& hero, Change change)
{
    MemHero then = hero;
    change(then);
    return EvaluateHeroPower(then) - EvaluateHeroPower(hero);
}

UIHeroInfo HeroSnapshot::Load(const std::string& id) const
{
    const HeroDef* def = id.empty() ? nullptr : HeroMgr::GetDef(id);
    const HeroMgr::Entry hero = def ? Heroes().GetHero(id, true) : nullptr;
    if (!hero) return {};
    const MemHero& known = hero->info;
    const int skin = hero->SkinSlot(), level = known.level;
    const int stones = Stones(id), nextStar = HeroMgr::GetStarNeed(known.star + 1);
    const bool hasNext = HeroMgr::IsHeroLevelToNextExist(level) && level < PlayerTables::kMostLevels;
    UIHeroInfo info{.id = std::string(id),
                    .name = def->DisplayName,
                    .model = HeroMgr::GetModel(*def, known.star, skin),
                    .awakeningType = AwakeningMgr::GetAwakeningDisplayed(known),
                    .icon = HeroMgr::GetPortrait(*def, skin),
                    .roleIcon = def->RoleIcon,
                    .preamble = def->Preamble,
                    .story = def->Story,
                    .profession = def->Profession,
                    .description = def->Description,
                    .unitType = def->type,
                    .colorRank = known.colorRank,
                    .skinSlot = skin,
                    .star = known.star,
                    .levelCurrent = level,
                    .expCurrent = std::max(known.exp - HeroMgr::GetTotalXpFromLevel(level), 0),
                    .expMax = hasNext ? HeroMgr::GetLevelXpToNext(level) : 0,
                    .evolveCurrent = stones,
                    .evolveMax = hero->IsReady() ? nextStar : HeroMgr::GetStarUnlockNeed(known.star),
                    .powerValue = known.power,
                    .canEvolve = hero->IsReady() && nextStar > 0 && stones >= nextStar,
                    .canSummon = CanBeCalled(id),
                    .heroState = known.state,
                    .iconRarity = def->RarityIcon,
                    .locTagRarityDesc = def->LocTagRarityDesc,
                    .equipments = EquipmentOf(*hero),
                    .troopId = known.troopId};
    if (hero->IsReady()) {
        if (hasNext) info.nextLevelGives = GainBy(known, [](MemHero& then) { then.level += 1; });
        if (nextStar > 0) info.nextStarGives = GainBy(known, [](MemHero& then) { then.star += 1; });
        if (known.colorRank < HERO_MAX_COLOR) info.nextRankGives = GainBy(known, &HeroMgr::PromoteHero);
    }
    const TroopOverrideMgr& troops = Me().Get<TroopOverrideMgr>();
    const float bond = troops.BondFactor(known);
    if (const auto people = HeroMgr::GetHeroRaceInfo(def->Race))
        info.raceInfo = {.id = people->Id,
                         .name = people->LocalName,
                         .desc = people->LocalDesc,
                         .icon = people->Icon,
                         .abilityInfo = CreateSynerAbilityInfo(*hero, bond)};
    info.professionAbilityInfo = CreateProfessionAbilityInfo(*hero, bond);
    if (const auto troop = troops.Of(known))
        info.bindTroopModel = SoldiersBeside(GetTroopOverrideData(troop->type).TroopMeleeModel);
    info.soloCmdInfo = WayToOffice(MgrResSoloCommander.GetResCmdByHeroId(def->id), true);
    info.teamCmdInfo = WayToOffice(MgrResTeamCommander.GetResCmdByHeroId(def->id), false);
    info.cmdSoloAbilityInfo = CreateSoloCmdAbilityInfo(known);
    info.cmdTeamAbilityInfo = CreateTeamCmdAbilityInfo(known);
    return info;
}

std::string HeroSnapshot::SoldiersBeside(std::string model)
{
    static const Setting<std::string> kDefaultTroop{"DefaultTroopModel", "RIG_INS_InfantryCommander"};
    return !kDefaultTroop->empty() && model.find(*kDefaultTroop) != std::string::npos ? std::string() : model;
}

UnitLook HeroSnapshot::Look()
{
    const UIHeroInfo& hero = CurrentHero();
    return {.id = hero.id,
            .name = hero.name,
            .profession = hero.profession,
            .star = hero.star,
            .power = hero.powerValue,
            .model = {.name = hero.model,
                      .as = hero.IsOwned() ? LoadType::Viewer : LoadType::Statue,
                      .awakeningType = hero.awakeningType,
                      .left = hero.bindTroopModel,
                      .right = hero.bindTroopModel,
                      .greets = true},
            .iconRarity = hero.iconRarity,
            .locTagRarityDesc = hero.locTagRarityDesc,
            .isOwned = hero.IsOwned(),
            .canSummon = hero.canSummon};
}

std::vector<UIHeroAbilityInfo> HeroSnapshot::Abilities()
{
    std::vector<UIHeroAbilityInfo> abilities;
    const HeroMgr::Entry hero = Heroes().GetHero(Focused(), true);
    const float bond = hero ? Me().Get<TroopOverrideMgr>().BondFactor(hero->info) : 1;
    for (int slot = 1; hero && slot < HERO_ABILITY_SLOT_NUMBER; ++slot)
        if (auto ability = CreatAbilityInfo(*hero, slot, true, bond)) abilities.push_back(std::move(*ability));
    return abilities;
}

static const Setting<bool> kTellsOfAbilities{"HeroAbilityTipEnable", false};

bool HeroSnapshot::CanUpgradeAbility()
{
    const HeroMgr::Entry hero = kTellsOfAbilities ? GetCurrentSelectedHero() : nullptr;
    for (int slot = 1; hero && slot < HERO_ABILITY_SLOT_NUMBER; ++slot)
        if (const auto mana = HeroMgr::GetAbilityPrice(*hero, slot); mana && mana->IsHeld()) return true;
    return false;
}

bool HeroSnapshot::HasNewEggs() { return !hasSeenEggs && CurrentHero().levelCurrent >= HeroEggUnlockLevel(); }

std::vector<UIHeroSkinInfo> HeroSnapshot::GetCurHeroSkinList()
{
    const HeroMgr::Entry hero = GetCurrentSelectedHero();
    const HeroDef* def = hero ? HeroMgr::GetDef(hero->Id()) : nullptr;
    const auto skins = def ? HeroMgr::GetHeroSkinDefList(def->id) : std::vector<const HeroSkinDef*>();
    if (skins.empty()) return {};
    const std::string awakening = CurrentHero().awakeningType;
    std::vector<UIHeroSkinInfo> list{{.slot = 0,
                                      .name = "HERO/USUAL_LOOK",
                                      .icon = HeroMgr::GetPortrait(*def, 0),
                                      .model = HeroMgr::GetModel(*def, 1, 0),
                                      .awakeningType = awakening,
                                      .unlock = true}};
    for (const HeroSkinDef* skin : skins)
        list.push_back({.slot = skin->skinSlot,
                        .name = ItemMgr::GetInfo(skin->id) ? Text(ItemMgr::GetInfo(skin->id)->name) : Text(),
                        .icon = skin->icon,
                        .model = skin->prefab,
                        .awakeningType = awakening,
                        .unlock = skin->skinSlot == 0 || Me().ItemCount(skin->id) > 0});
    return list;
}

} // namespace kelmor
