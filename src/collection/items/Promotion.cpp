#include "collection/items/Promotion.h"

#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemDef.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "player/Price.h"

#include <algorithm>

namespace kelmor
{

namespace
{
int Held(std::string_view item) { return Price{proto::GameItem, 1, std::string(item)}.Held(); }

// The items for the hero's empty slots; empty if one of them doesn't exist.
std::optional<std::vector<std::string>> OpenSlots(const Hero& hero)
{
    const std::vector<std::string>& items = HeroTables::GetHeroColorRank(hero).items;
    std::vector<std::string> open;
    for (int slot = 1; slot <= HeroTables::SlotNumber(); ++slot) {
        if (slot > static_cast<int>(items.size()) || items[static_cast<std::size_t>(slot) - 1].empty()) return {};
        if (!Contains(hero.info.ingredients, slot, &proto::HeroIngredient::slot))
            open.push_back(items[static_cast<std::size_t>(slot) - 1]);
    }
    return open;
}
} // namespace

std::string IsItemShardCanCraftFinal(std::string_view item, int count)
{
    const ItemDef* made = ItemMgr::GetCrafted(item);
    return made && made->IsCraftable() && count + Held(item) >= made->shardReq ? made->id : std::string(item);
}

bool IsItemCanApplyCurrentHero(std::string_view item, int count, const Hero& hero)
{
    const auto open = OpenSlots(hero);
    const std::string made = IsItemShardCanCraftFinal(item, count);
    return open && std::ranges::any_of(*open, [&](const std::string& one) { return one == item || one == made; });
}

bool IsItemCanPromoteHero(std::string_view item, const Hero& hero)
{
    const auto open = OpenSlots(hero);
    if (!open) return false;
    std::vector<std::string> ready, missing;
    for (const std::string& needed : *open) {
        const ItemDef* def = ItemMgr::GetInfo(needed);
        if (!def) {
            LogError("hero promotion check slot req meet null item info :{}", needed);
            return false;
        }
        const bool isReady = Held(needed) > 0 || (def->IsCraftable() && Held(def->shard) >= def->shardReq);
        (isReady ? ready : missing).push_back(needed);
    }
    const std::string made = IsItemShardCanCraftFinal(item, 0);
    const auto has = [&](const std::vector<std::string>& items) {
        return std::ranges::any_of(items, [&](const std::string& one) { return one == item || one == made; });
    };
    return missing.empty() ? has(ready) : missing.size() == 1 && has(missing);
}

} // namespace kelmor
