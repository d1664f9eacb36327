#include "collection/troops/TroopSnapshot.h"

#include "collection/abilities/AbilityLocalizationParser.h"
#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/heroes/PowerChange.h"
#include "collection/items/ItemDef.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Favourites.h"
#include "collection/units/Performance.h"
#include "collection/units/UnitOrder.h"
#include "config/Configurations.h"
#include "engine/Find.h"
#include "player/Player.h"
#include "player/PlayerTables.h"
#include "player/Price.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kDefaultTacit{"DefaultTroopTacitValue", 50}, kFoodPerStar{"TroopUnassignResourceCount", 5};
const Setting<std::string> kFoodIcon{"TroopUnassignResource", "icon_resfoodcurrency"};
const Setting<bool> kHasTacit{"EnableTroopTacitSystem", false};

int StonesInBag(std::string_view type) { return Me().ItemCount(ItemMgr::GetHeroStoneId(type)); }

// Some troop abilities have their own texts.
UIHeroAbilityInfo RandomSkill(const TroopOverrideData& def, int ability, int star, float bond)
{
    const auto place = static_cast<std::size_t>(ability) - 1;
    if (place >= def.GameAbility.size() || def.GameAbility[place].empty()) return {};
    UIHeroAbilityInfo info = CreatAbilityInfo(def.GameAbility[place], star, bond);
    info.displayName = def.GameAbilityName[place];
    info.stats1 = AbilityLocalizationParser::LocalizeAbilityData(def.GameAbilityDesc[place], star, nullptr, bond);
    return info;
}
} // namespace

// ---- details

UITroopItemDetailInfo GetTroopDetail(const TroopInfo& troop)
{
    const TroopOverrideData& def = GetTroopOverrideData(troop.type);
    UITroopItemDetailInfo info;
    info.type = troop.type;
    info.index = troop.index;
    info.id = info.index.empty() ? info.type : info.index;
    info.level = troop.level;
    info.starRating = troop.star;
    info.colorRank = std::max<int>(troop.colorRank, 1);
    info.abilityId = troop.abilityId;
    info.icon = def.Portrait;
    info.name = def.LocTagName;
    info.descTag = def.LocTagDesc;
    info.model = def.MainPrefab.empty() ? def.TroopMeleeModel : def.MainPrefab;
    info.torsoModel = def.TorsoPrefab;
    info.leftModel = def.TroopRangedModel;
    info.rightModel = def.TroopMeleeModel;
    info.iconRarity = def.RarityIcon;
    info.locTagRarityDesc = def.LocTagRarityDesc;
    info.power = TroopOverrideMgr::PowerOf(troop);
    info.curExp = troop.exp;
    info.maxExp = troop.level < PlayerTables::kMostLevels ? TroopLevels().Need(troop.level) : 0;
    info.heroId = troop.heroId;
    info.unlock = troop.unlock;
    info.locked = !troop.unlock;
    info.evolveCurrent = troop.stoneValue;
    info.evolveMax = info.locked ? GetStarUnlockNeed(def.DefaultStarRating) : GetStarNeed(troop.star + 1);
    info.canSummon = info.locked && !info.index.empty() && info.evolveCurrent >= info.evolveMax;
    info.canEvolve = !info.locked && info.evolveMax > 0 && info.evolveCurrent >= info.evolveMax;
    if (kHasTacit) {
        const bool isBound = !info.heroId.empty() && troop.tacitValue.Has();
        info.tacitValue = isBound ? troop.tacitValue.Get() : kDefaultTacit.Get();
        info.tacitMaxValue = MaxTacitWith(troop, isBound ? info.heroId : std::string());
    }

    const float bond = TroopOverrideMgr::BondFactor(troop);
    const std::string basic = troop.levelAbility.empty() ? def.LevelAbility : std::string(troop.levelAbility);
    if (!basic.empty()) info.basicSkill = CreatAbilityInfo(basic, info.level, bond);
    info.mainStats = info.basicSkill.stats1;
    if (!def.StarAbility.empty()) info.specialSkill = CreatAbilityInfo(def.StarAbility, info.starRating, bond);
    info.randomSkill = RandomSkill(def, info.abilityId, info.starRating, bond);
    if (!basic.empty() && info.maxExp > 0) info.mainStatsNextLevel = CreatAbilityInfo(basic, info.level + 1, bond).stats1;
    if (info.evolveMax > 0 && !info.locked) {
        if (!def.StarAbility.empty())
            info.abilityDescNextStar = CreatAbilityInfo(def.StarAbility, info.starRating + 1, bond).stats1;
        info.randomSkillNextStar = RandomSkill(def, info.abilityId, info.starRating + 1, bond).stats1;
    }
    if (const auto people = HeroTables::GetHeroRaceInfo(def.Race); people && !people->TroopAbility.empty())
        info.synergySkill = CreatAbilityInfo(people->TroopAbility, people->TroopAbilityLevel, bond);
    return info;
}

std::optional<UITroopItemDetailInfo> GetAuxiliaryDetail(std::string_view index)
{
    const TroopInfo* troop = TroopSnapshot::Troops().GetTroopInfo(index);
    if (!troop) {
        const TroopOverrideData& def = GetTroopOverrideData(index);
        if (def.Name.empty()) return {};
        return GetTroopDetail({.type = def.Name, .star = def.DefaultStarRating, .level = 1});
    }
    return GetTroopDetail(*troop);
}

std::vector<UIAuxiliaryItemBaseInfo> GetAuxiliaryList()
{
    std::vector<UIAuxiliaryItemBaseInfo> list;
    for (const auto& entry : TroopSnapshot::Troops().GetAll()) {
        const TroopInfo& troop = entry->info;
        if (troop.index == kDefaultTroopIndex) continue;
        const TroopOverrideData& def = GetTroopOverrideData(troop.type);
        const int needed = troop.unlock ? GetStarNeed(troop.star + 1) : GetStarUnlockNeed(def.DefaultStarRating);
        UIAuxiliaryItemBaseInfo& info = list.emplace_back();
        info.id = info.index = troop.index;
        info.type = troop.type;
        info.icon = def.Portrait;
        info.abilityId = troop.abilityId;
        info.unlock = troop.unlock;
        info.invalid = !troop.unlock;
        info.level = troop.unlock ? troop.level : 1;
        info.colorRank = troop.unlock ? std::max<int>(troop.colorRank, 1) : 1;
        info.starRating = troop.unlock ? troop.star : def.DefaultStarRating;
        info.canUnLock = !troop.unlock && troop.stoneValue >= needed;
        info.dotNotice = needed > 0 && troop.stoneValue + StonesInBag(troop.type) >= needed;
    }
    return Ordered(std::move(list), &OrderOf::Troop);
}

// ---- the troop screen

TroopOverrideMgr& TroopSnapshot::Troops() { return Me().Get<TroopOverrideMgr>(); }

bool TroopSnapshot::HasNews()
{
    return Troops().TroopNotice() || std::ranges::any_of(GetAuxiliaryList(), [](const UIAuxiliaryItemBaseInfo& troop) {
               return troop.invalid && troop.dotNotice;
           });
}

void TroopSnapshot::Created()
{
    On(TroopOverrideMgr::Troops::OnChanged, &Self::RosterChanged);
    On(Player::OnPlayerItemChanged, &Self::Renew);
    On(Player::OnPlayerLevelChanged, &Self::Renew);
}

void TroopSnapshot::RosterChanged(const TroopOverrideMgr::Entry& before, const TroopOverrideMgr::Entry& after, TroopChange)
{
    if (before && !after && before->Id() == Focused()) Step(1); // removed: selects the next one
    if (!before || !after) SomebodyCameOrWent();
    Renew();
}

std::vector<UIHeroSelectInfo> TroopSnapshot::List()
{
    std::vector<UIHeroSelectInfo> rows;
    for (const UIAuxiliaryItemBaseInfo& troop : GetAuxiliaryList())
        rows.push_back({.id = troop.id,
                        .level = troop.level,
                        .starRating = troop.starRating,
                        .colorRank = troop.colorRank,
                        .icon = troop.icon,
                        .heroState = troop.unlock ? HERO_STATE_READY : HERO_STATE_STATUE,
                        .CanBeSummoned = troop.canUnLock,
                        .notice = troop.dotNotice});
    return rows;
}

UnitLook TroopSnapshot::Look()
{
    const UITroopItemDetailInfo& troop = Current();
    return {.id = troop.id,
            .name = troop.name,
            .profession = UIUtility::GetUnitTypeLocKey(GetTroopOverrideData(troop.type).type),
            .star = troop.starRating,
            .power = troop.power,
            .model = Performing({.name = troop.model,
                                 .as = troop.locked ? LoadType::Statue : LoadType::Viewer,
                                 .left = troop.leftModel,
                                 .right = troop.rightModel,
                                 .greets = true},
                                troop.specialSkill.name),
            .iconRarity = troop.iconRarity,
            .locTagRarityDesc = troop.locTagRarityDesc,
            .isOwned = !troop.locked,
            .canSummon = troop.canSummon};
}

// ---- what has to be asked first

Process TroopSnapshot::SellTroops(std::vector<std::string> indices)
{
    const auto whyKept = [&indices] {
        for (const std::string& index : indices)
            if (Text why = Troops().WhyKept(index); !why.IsEmpty()) return why;
        return Text();
    };
    const Text title = "TROOP/SELL_TROOP_TITLE";
    if (const Text why = whyKept(); !why.IsEmpty()) {
        Notice(title, why);
        co_return;
    }
    int stones = 0;
    for (const std::string& index : indices)
        if (const TroopInfo* troop = Troops().GetTroopInfo(index)) stones += TroopOverrideMgr::StonesFor(*troop);
    Text question("TROOP/SELL_MULTI_TROOP_CONTENT", {std::to_string(indices.size()), std::to_string(stones)});
    if (const TroopInfo* one = indices.size() == 1 ? Troops().GetTroopInfo(indices.front()) : nullptr) {
        const ItemDef* stone = ItemMgr::GetInfo(ItemMgr::GetHeroStoneId(one->type));
        question = {"TROOP/SELL_TROOP_CONTEXT",
                    {stone ? Text(stone->name).Shown() : "", std::to_string(TroopOverrideMgr::StonesFor(*one))}};
    }
    if (!co_await Ask(title, question, {.redYes = true}) || Troops().Sell(indices)) co_return;
    if (const Text why = whyKept(); !why.IsEmpty()) Toast(why, MessageType::Warning); // it may have been assigned meanwhile
}

Process TroopSnapshot::PromptTroopAbilityChoose(std::string index)
{
    const TroopInfo* troop = Troops().GetTroopInfo(index);
    if (!troop) co_return;
    const int level = troop->level;
    const CallbackDetail answer =
        co_await Prompt({.title = "ABILITY/TROOP_BUFF_ROLL_TITLE",
                         .content = {"ABILITY/TROOP_BUFF_ROLL_CHECK_MSG",
                                     {GetAbilityStat1LocalWithNoFormat(troop->levelAbility, level),
                                      GetAbilityStat1LocalWithNoFormat(troop->levelAbilityRoll, level),
                                      Text(GetTroopOverrideData(troop->type).LocTagName).Shown()}},
                         .confirmText = "ABILITY/TROOP_BUFF_ROLL_TAKE",
                         .noText = "ABILITY/TROOP_BUFF_ROLL_KEEP"});
    if (answer == CallbackDetail::Yes || answer == CallbackDetail::No)
        Troops().ChooseAbility(index, answer == CallbackDetail::Yes); // else it stays open
}

// ---- the troop of a hero

TroopOverrideMgr::Entry TroopInfoProvider::Own() const
{
    const auto who = Me().Get<HeroMgr>().Find(hero);
    const TroopInfo* troop = who ? TroopSnapshot::Troops().Of(who->info) : nullptr;
    return troop ? TroopSnapshot::Troops().Find(troop->index) : nullptr;
}

TroopOverrideMgr::Entry TroopInfoProvider::SelectTroopInfo() const
{
    const auto chosen = troopId.empty() ? nullptr : TroopSnapshot::Troops().Find(troopId); // it may have been sold
    const auto troop = chosen ? chosen : Own();
    return troop && troop->info.unlock ? troop : nullptr;
}

std::vector<std::string> TroopInfoProvider::FilterTroops() const
{
    const HeroDef* def = HeroTables::GetDef(hero);
    std::vector<TroopOverrideMgr::Entry> fitting;
    for (const auto& troop : TroopSnapshot::Troops().GetAll())
        if (def && troop->info.unlock && troop->Id() != kDefaultTroopIndex &&
            GetTroopOverrideData(troop->info.type).type == def->type)
            fitting.push_back(troop);
    fitting = Ordered(std::move(fitting), [this](const auto& troop) {
        const TroopInfo& info = troop->info;
        return std::tuple(info.heroId != hero, std::string(info.heroId), !FavoriteTroopMgr::HasFavoriteTroop(info.index),
                          -info.star, -info.level);
    });
    std::vector<std::string> ids;
    for (const auto& troop : fitting) ids.emplace_back(troop->Id());
    return ids;
}

bool TroopInfoProvider::IsAssignTroop() const
{
    const auto troop = SelectTroopInfo();
    return troop && troop->info.heroId == hero;
}

bool TroopInfoProvider::ShowFoodCost() const
{
    const auto own = Own(), troop = SelectTroopInfo();
    return own && !(troop && own->info.freeUnassign && (!troop->IsBound() || troop->info.freeUnassign));
}

std::string TroopInfoProvider::FoodIcon() { return kFoodIcon; }

int TroopInfoProvider::FoodCost() const
{
    const auto food = [](const TroopOverrideMgr::Entry& troop) {
        return troop && !troop->info.freeUnassign ? kFoodPerStar * troop->info.star : 0;
    };
    const auto own = Own(), troop = SelectTroopInfo();
    return food(own) + (troop && troop != own && troop->IsBound() ? food(troop) : 0);
}

int TroopInfoProvider::PowerGain() const
{
    const auto leader = Me().Get<HeroMgr>().Find(hero);
    const auto troop = SelectTroopInfo();
    if (!leader || !troop) return 0;
    MemHero then = leader->info;
    TroopInfo follower = troop->info;
    follower.tacitValue.Clear(); // trust begins anew
    then.troopPower = IsAssignTroop() ? 0 : TroopOverrideMgr::PowerOf(follower);
    return EvaluateHeroPower(then) - EvaluateHeroPower(leader->info);
}

Outcome<bool> TroopInfoProvider::MayAssign() const
{
    const auto own = Own(), troop = SelectTroopInfo();
    if (!troop) return false;
    if (troop->IsBound() && troop->info.heroId != hero) {
        Toast(TroopOverrideMgr::WhomItFollows(troop->info), MessageType::Warning);
        return false;
    }
    if (!own) return true;
    const Text title = IsAssignTroop() ? "TROOP/UNASSIGN" : "TROOP/ASSIGN";
    const HeroDef* leader = HeroTables::GetDef(hero);
    const std::string name = leader ? Text(leader->DisplayName).Shown() : "", gain = Signed(PowerGain());
    const char* question = kHasTacit && own->info.tacitValue > kDefaultTacit ? "TROOP/ASSIGN_ASK_TRUST" : "TROOP/ASSIGN_ASK";
    if (own->info.freeUnassign) return Ask(title, Text(question, {"0", name, gain}));
    const Price price{GameFoodCurrency, kFoodPerStar * own->info.star};
    if (!Afford(price)) return false;
    return Ask(title, Text(question, {std::to_string(price.amount), name, gain}),
               {.costIcon = FoodIcon(), .cost = price.amount});
}

Outcome<Answer> TroopInfoProvider::AssignTroop() const
{
    const auto troop = SelectTroopInfo();
    if (!troop) return Answer{};
    return Send<MSG_TROOP_BINDIN_HERO_REQ>({.troopIndex = troop->info.index, .heroId = hero, .assign = !IsAssignTroop()});
}

} // namespace kelmor
