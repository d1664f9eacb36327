#include "collection/awakening/HeroEggs.h"

#include "collection/abilities/AbilityRecords.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemsSnapshot.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "net/Pending.h"
#include "player/Player.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

static const Setting<int> kUnlockLevel{"HeroEggUnlockLevel", 50};
static Session<Pending> s_deed; // ignores a repeated tap until the server has answered

int HeroEggUnlockLevel() { return kUnlockLevel; }

std::vector<HeroEggStoneProgress> GetHeroEggStoneProgress(std::string_view profession)
{
    std::vector<HeroEggStoneProgress> all;
    for (const ResHeroEgg& egg : MgrResHeroEgg::GetAllRes()) {
        const ItemDef* stone = ItemMgr::GetInfo(egg.stoneId);
        if (stone && MgrResHeroEgg::IncludeProfession(egg.id, profession))
            all.push_back({.id = egg.id,
                           .icon = stone->icon,
                           .stoneId = egg.stoneId,
                           .count = Me().ItemCount(egg.stoneId),
                           .unlockCount = egg.count});
    }
    return all;
}

std::vector<Thing> GetHeroEggs(std::string_view profession)
{
    std::vector<Thing> eggs = ItemsSnapshot::GetInventoryItems("Egg");
    std::erase_if(eggs, [&](const Thing& egg) { return !MgrResHeroEgg::IncludeProfession(egg.id, profession); });
    return eggs;
}

bool IsMaxLevel(std::string_view eggId, const HeroEggData& eggs)
{
    const ResHeroEgg* egg = MgrResHeroEgg::GetResHeroEggById(eggId);
    return egg && std::ranges::any_of(eggs.infos, [&](const HeroEggInfo& own) {
               return own.eggId == eggId && own.eggLevel >= egg->maxAbilityLevel;
           });
}

static std::string DescAtLevel(const ResHeroEgg& egg, int level)
{
    return "[A7B2C8]" + Text("HERO/LEVEL", {std::to_string(level)}).Shown() + "[-]  " +
           GetAbilityStat1Local(egg.ability, level);
}

std::string GetHeroEggAbilityDesc(std::string_view eggId)
{
    const ResHeroEgg* egg = MgrResHeroEgg::GetResHeroEggById(eggId);
    if (!egg || egg->ability.empty()) return {};
    return DescAtLevel(*egg, egg->maxAbilityLevel);
}

std::string GetHeroEggNextDesc(std::string_view eggId, const HeroEggData& eggs)
{
    const ResHeroEgg* egg = MgrResHeroEgg::GetResHeroEggById(eggId);
    if (!egg || egg->ability.empty() || IsMaxLevel(eggId, eggs)) return {};
    return DescAtLevel(*egg, GetEggLevel(eggId, eggs.infos) + 1);
}

void UnlockHeroEgg(const std::string& stoneId) { s_deed->Join<MSG_UNLOCK_HERO_EGG_REQ>({.eggStoneId = stoneId}); }

void AttachHeroEgg(const std::string& eggId, const std::string& heroId)
{
    const HeroMgr::Entry hero = Me().Get<HeroMgr>().Find(heroId);
    if (!hero || eggId.empty()) return;
    if (IsMaxLevel(eggId, *hero->info.egg))
        Notice("EGG/LEVEL_UP_TIP_TITLE", "EGG/LEVEL_UP_TIP_CONTENT");
    else
        s_deed->Join<MSG_COST_HERO_EGG_REQ>({.eggId = eggId, .heroId = heroId});
}

void SelectHeroEgg(const std::string& eggId, const std::string& heroId)
{
    s_deed->Join<MSG_SELECT_HERO_EGG_REQ>({.eggId = eggId, .heroId = heroId});
}

void HeroEggMgr::UpdateItem(const MsgUnlockHeroEggRsp& answer)
{
    for (const PropertyItem& change : answer.items) {
        const ItemDef* item = ItemMgr::GetInfo(change.name);
        if (change.number > 0 && !item) continue;
        if (change.number > 0)
            Toast({"STORE/ITEM_PURCHASED_MSG", {Text(item->name).Shown(), std::to_string(change.number)}},
                  MessageType::Success);
        Me().ModItem(change.name, change.number);
    }
}

void HeroEggMgr::UpdateHero(const MsgSetHeroEggRsp& answer)
{
    if (!answer.hero.Has()) return;
    Me().Get<HeroMgr>().UpdateHero(*answer.hero, HeroChange::Other, &MemHero::egg);
    if (Me().ItemCount(answer.eggId) > 0) Me().ModItem(answer.eggId, -1);
}

} // namespace kelmor
