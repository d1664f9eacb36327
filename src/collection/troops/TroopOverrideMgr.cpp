#include "collection/troops/TroopOverrideMgr.h"

#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemDef.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Favourites.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Happenings.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "net/Send.h"
#include "player/Player.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kDefaultTacit{"DefaultTroopTacitValue", 50}, kDefaultMaxTacit{"DefaultTroopTacitMaxValue", 50},
    kHighestTacit{"TroopTacitMaxValue", 150};
const Setting<bool> kEnabled{"EnableTroopSystem", true}, kHasTacit{"EnableTroopTacitSystem", false};
const Setting<bool> kReturnsStones{"TroopSellReturnsStones", false}; // whether the server returns those for the next star
const Setting<std::string> kQuest{"TroopAchievementQuestId", "Achievement_0051"}, kDefaultType{"DefaultTroopType", "Atlantean"};

int HighestLevel() { return std::min(Me().Level(), TROOP_MAX_LEVEL); }
} // namespace

void OwnedTroop::Settle(const OwnedTroop*)
{
    if (const std::string& usual = GetTroopOverrideData(info.type).LevelAbility; info.levelAbility.empty() && !usual.empty())
        info.levelAbility = usual;
    if (IsBound()) info.tacitMaxValue = MaxTacitWith(info, info.heroId); // the server may leave it out
}

int MaxTacitWith(const TroopInfo& troop, std::string_view hero)
{
    if (!hero.empty() && troop.heroId == hero && troop.tacitMaxValue > 0) return troop.tacitMaxValue;
    const auto* known = FindIn(troop.tacitInfos, hero, [](const TroopTacitInfo& bond) { return bond.heroId.Get(); });
    return known && known->tacitMaxValue > 0 ? known->tacitMaxValue : kDefaultMaxTacit.Get();
}

// ---- the troops

const TroopInfo* TroopOverrideMgr::GetTroopInfo(std::string_view index) const
{
    const Entry troop = Find(index);
    return troop ? &troop->info : nullptr;
}

const TroopInfo* TroopOverrideMgr::FindType(std::string_view type) const
{
    const auto* known = FindIn(GetAll(), type, [](const Entry& troop) { return troop->info.type.Get(); });
    return known ? &(*known)->info : nullptr;
}

const TroopInfo* TroopOverrideMgr::Of(const MemHero& hero) const
{
    return hero.troopId != 0 ? GetTroopInfo(std::to_string(hero.troopId)) : nullptr;
}

int TroopOverrideMgr::GetUnlockedTroops() const
{
    return static_cast<int>(std::ranges::count_if(
        GetAll(), [](const Entry& troop) { return troop->info.unlock && troop->Id() != kDefaultTroopIndex; }));
}

int TroopOverrideMgr::PowerOf(const TroopInfo& troop)
{
    if (!troop.type.empty() && troop.type == kDefaultType.Get()) return 0;
    return TroopPowerCalc(troop.level, troop.star, 3, troop.tacitValue.Has() ? troop.tacitValue.Get() : kDefaultTacit.Get());
}

float TroopOverrideMgr::BondFactor(float tacitValue)
{
    return 1 + std::max(tacitValue - static_cast<float>(kDefaultTacit), 0.0f) / 100;
}
float TroopOverrideMgr::BondFactor(const TroopInfo& troop)
{
    return kHasTacit ? BondFactor(static_cast<float>(troop.tacitValue)) : 1;
}
float TroopOverrideMgr::BondFactor(const MemHero& hero) const
{
    const TroopInfo* troop = Of(hero);
    return troop && troop->unlock ? BondFactor(*troop) : 1;
}

const std::string& TroopOverrideMgr::UsualType() { return *kDefaultType; }
bool TroopOverrideMgr::EnableTroopSystem() { return kEnabled && (!s_isAchieved || s_isAchieved(*kQuest)); }

void TroopOverrideMgr::FollowHero(BattleHero& hero) const
{
    const TroopInfo* troop = GetTroopInfo(std::to_string(hero.memHero->troopId));
    if (!troop || !troop->unlock) {
        const bool isUsual = hero.memHero->troopId == 0 && !GetTroopOverrideData(*kDefaultType).Name.empty();
        hero.troopOverrideData = isUsual ? *kDefaultType : std::string();
        hero.troopTacitParam = 0;
        return;
    }
    if (hero.troopOverrideData.empty()) hero.troopOverrideData = troop->type;
    if (hero.troopOverrideLevel == 0) hero.troopOverrideLevel = troop->level;
    if (hero.troopOverrideStar == 0) hero.troopOverrideStar = troop->star;
    if (hero.troopRandomAbility == 0) hero.troopRandomAbility = troop->abilityId;
    if (troop->levelAbility.Has()) hero.troopLevelAbility = troop->levelAbility;
    hero.troopTacitParam = static_cast<float>(troop->tacitValue);
    hero.memHero.Make().troopPower = PowerOf(*troop);
}

// ---- deeds

template <class Change>
void TroopOverrideMgr::Alter(std::string_view index, TroopChange why, Change change)
{
    const Entry known = Find(index);
    if (!known) return;
    OwnedTroop troop = *known;
    change(troop.info);
    m_troops.Put(std::move(troop), why);
}

bool TroopOverrideMgr::SummonTroop(std::string_view index)
{
    const Entry troop = Find(index);
    // The price of its kind, as the screens tell it; the server may know the troop with more stars.
    const int needed = troop ? GetStarUnlockNeed(GetTroopOverrideData(troop->info.type).DefaultStarRating) : 0;
    if (!troop || troop->info.unlock || troop->info.stoneValue < needed) return false;
    Alter(index, TroopChange::Summoned, [&](TroopInfo& info) {
        Join(info);
        info.stoneValue -= needed;
    });
    Send<MSG_TROOP_SUMMON_REQ>({.index = troop->info.index, .type = troop->info.type, .existTroopUnlock = false}, Ahead);
    return true;
}

bool TroopOverrideMgr::ImproveStar(std::string_view index)
{
    const Entry troop = Find(index);
    if (!troop || !troop->info.unlock || troop->info.star >= TROOP_MAX_STAR) return false;
    const int needed = GetStarNeed(troop->info.star + 1);
    if (needed < 1 || troop->info.stoneValue < needed) return false;
    Alter(index, TroopChange::Evolved, [&](TroopInfo& info) {
        ++info.star;
        info.stoneValue -= needed;
    });
    Happened({.kind = GAME_EVENT_TYPE_EVOLVETROOPS, .level = troop->info.star + 1});
    Send<MSG_TROOP_IMPROVE_STAR_REQ>({.troopId = troop->info.index}, Ahead);
    return true;
}

Text TroopOverrideMgr::WhomItFollows(const TroopInfo& troop)
{
    const HeroDef* hero = HeroTables::GetDef(troop.heroId);
    return {"TROOP/TROOP_ASSIGNED",
            {Text(GetTroopOverrideData(troop.type).LocTagName).Shown(), hero ? Text(hero->DisplayName).Shown() : ""}};
}

Text TroopOverrideMgr::WhyKept(std::string_view index) const
{
    if (FavoriteTroopMgr::HasFavoriteTroop(index)) return "TROOP/FAVORITE_TROOP_CONTENT";
    const Entry troop = Find(index);
    return troop && troop->IsBound() ? WhomItFollows(troop->info) : Text();
}

int TroopOverrideMgr::StonesFor(const TroopInfo& troop)
{
    return GetSellValue(troop.star) + (kReturnsStones ? troop.stoneValue.Get() : 0);
}

bool TroopOverrideMgr::Sell(std::span<const std::string> indices)
{
    const auto mayGo = [this](const std::string& index) {
        const Entry troop = Find(index);
        return troop && troop->info.unlock && index != kDefaultTroopIndex && WhyKept(index).IsEmpty();
    };
    if (indices.empty() || !std::ranges::all_of(indices, mayGo)) return false;
    for (const std::string& index : indices) {
        const Entry troop = Find(index);
        Me().ModItem(ItemMgr::GetHeroStoneId(troop->info.type), StonesFor(troop->info));
        m_troops.Remove(index, TroopChange::Sold);
    }
    if (indices.size() == 1)
        Send<MSG_SELL_TROOP_REQ>({.sellIndex = indices.front()}, Ahead);
    else
        Send<MSG_SELL_MULTI_TROOP_REQ>({.sellIndex = {indices.begin(), indices.end()}}, Ahead);
    return true;
}

int TroopOverrideMgr::RoomForExp(std::string_view index) const
{
    const Entry troop = Find(index);
    return troop ? TroopLevels().Room({troop->info.level, troop->info.exp}, HighestLevel(), Ladder::OneShort) : 0;
}

void TroopOverrideMgr::AddExp(std::string_view index, int exp)
{
    const Entry troop = Find(index);
    if (!troop) return;
    const Height now = TroopLevels().Climb({troop->info.level, troop->info.exp}, exp, HighestLevel(), Ladder::OneShort);
    Alter(index, now.step > troop->info.level ? TroopChange::LevelUp : TroopChange::Other, [&](TroopInfo& info) {
        info.level = now.step;
        info.exp = now.exp;
    });
}

int TroopOverrideMgr::RoomForStones(std::string_view index) const
{
    const TroopInfo* troop = GetTroopInfo(index);
    if (!troop) return 0;
    return std::max((troop->unlock ? GetStarNeed(troop->star + 1) : GetStarUnlockNeed(troop->star)) - troop->stoneValue, 0);
}

void TroopOverrideMgr::AddStones(std::string_view index, int count)
{
    Alter(index, TroopChange::Other, [&](TroopInfo& info) { info.stoneValue += count; });
}

int TroopOverrideMgr::RoomForTacit(std::string_view index, bool isCap) const
{
    const TroopInfo* troop = GetTroopInfo(index);
    return troop && !troop->heroId.empty() ? kelmor::RoomForTacit(*troop, isCap, kHighestTacit) : 0;
}

void TroopOverrideMgr::AddTacit(std::string_view index, bool isCap, int points)
{
    Alter(index, TroopChange::Other, [&](TroopInfo& info) { kelmor::AddTacit(info, isCap, points, kHighestTacit); });
}

void TroopOverrideMgr::ChooseAbility(std::string_view index, bool takesNew)
{
    const Entry troop = Find(index);
    if (!troop || troop->info.levelAbilityRoll.empty()) return;
    const Opt<std::string> chosen = takesNew ? troop->info.levelAbilityRoll : troop->info.levelAbility;
    Alter(index, TroopChange::Other, [&](TroopInfo& info) {
        info.levelAbility = chosen;
        info.levelAbilityRoll.Clear();
    });
    Send<MSG_TROOP_ABILITY_ROLL_CHOOSE_REQ>({.troopId = troop->info.index, .abilityChoose = chosen}, Ahead);
}

// ---- what others have changed

void TroopOverrideMgr::Load(std::vector<TroopInfo> troops)
{
    std::vector<OwnedTroop> all;
    for (TroopInfo& troop : troops) {
        if (troop.index.empty())
            LogWarning("Missing one");
        else
            all.push_back({std::move(troop)});
    }
    m_troops.Replace(std::move(all), TroopChange::Loaded);
}

void TroopOverrideMgr::UpdateTroops(const std::vector<TroopInfo>& troops)
{
    for (const TroopInfo& troop : troops) {
        if (troop.index.empty())
            LogWarning("Missing one");
        else
            m_troops.Put({troop}, TroopChange::Other);
        if (!troop.unlock) m_troops.See(troop.index); // no soldiers have arrived
    }
}

void TroopOverrideMgr::BindTroops(const std::vector<TroopInfo>& troops)
{
    for (const TroopInfo& told : troops)
        Alter(told.index, TroopChange::Bound, [&](TroopInfo& info) {
            info.heroId = told.heroId;
            info.unassignTime = told.unassignTime;
            info.freeUnassign = told.freeUnassign;
            info.tacitValue = told.tacitValue;
            info.tacitMaxValue = told.tacitMaxValue;
            info.lastTacitValue = told.lastTacitValue;
            info.tacitInfos = told.tacitInfos;
        });
}

bool TroopOverrideMgr::Rolled(std::string_view index, std::string_view ability)
{
    if (!Find(index)) return false;
    Alter(index, TroopChange::Other, [&](TroopInfo& info) { info.levelAbilityRoll = ability; });
    return true;
}

} // namespace kelmor
