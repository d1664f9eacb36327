#include "collection/heroes/HeroRows.h"
#include "collection/units/CommanderRows.h"
#include "engine/Find.h"
#include "proto/player.pb.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/features/Heroes.h"

// Hero eggs are made of stones and improve a hero permanently. The answers contain the change, not the new total, so the items
// are changed here without a further message.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResHeroEgg> eggs{"HeroEgg", &DescribeEgg};
const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
const ServerSetting<int> kUnlockLevel{"HeroEggUnlockLevel", 50};

bool Has(const Player& player, const std::string& item, int count)
{
    return player.Has({{.thing = GameItem, .count = count, .key = item}});
}

void Change(Player& player, const std::string& item, int by)
{
    auto& items = player.Change<MSG_PLAYER_DATA_RSP>().items;
    auto* known = FindIn(items, item, &PropertyItem::name);
    (known ? *known : items.emplace_back(PropertyItem{.name = item})).number += by;
}

const Handler<MSG_UNLOCK_HERO_EGG_REQ> unlock = [](Player& player, const MsgUnlockHeroEggReq& request) {
    const auto* egg = FindIn(eggs.Rows(), request.eggStoneId, &ResHeroEgg::stoneId);
    if (!egg) return player.Refuse(HERO_EGG_RES_NOT_EXIST);
    if (!Has(player, egg->stoneId, egg->count)) return player.Refuse(HERO_EGG_COST_STONE_FAILED);
    Change(player, egg->stoneId, -egg->count);
    Change(player, egg->id, 1);
    player.Send<MSG_UNLOCK_HERO_EGG_RSP>(
        {.items = {{.name = egg->id, .number = 1}, {.name = egg->stoneId, .number = -egg->count}}});
};

// The answer leaves out `eggId`, because the client would remove that egg from the player's items.
const Handler<MSG_SELECT_HERO_EGG_REQ> select = [](Player& player, const MsgSetHeroEggReq& request) {
    MemHero* hero = FindReady(player, request.heroId);
    if (!hero) return;
    if (!Contains(hero->egg->infos, request.eggId, &HeroEggInfo::eggId)) return player.Refuse(HERO_EGG_RES_NOT_EXIST);
    hero->egg.Make().selectId = request.eggId;
    player.Send<MSG_SELECT_HERO_EGG_RSP>({.hero = *hero});
};

const Handler<MSG_COST_HERO_EGG_REQ> attach = [](Player& player, const MsgSetHeroEggReq& request) {
    MemHero* hero = FindReady(player, request.heroId);
    if (!hero) return;
    const ResHeroEgg* egg = eggs.Find(request.eggId);
    if (!egg || !Has(player, egg->id, 1) || hero->level < kUnlockLevel ||
        !Contains(egg->professions, defs.Get(hero->id).RoleEggName))
        return player.Refuse(HERO_EGG_RES_NOT_EXIST);
    HeroEggData& his = hero->egg.Make();
    auto known = std::ranges::find(his.infos, egg->id, &HeroEggInfo::eggId);
    if (known != his.infos.end() && known->eggLevel >= egg->maxAbilityLevel) return player.Refuse(HERO_EGG_IS_MAX_LEVEL);
    if (known == his.infos.end()) known = his.infos.insert(known, {.eggId = egg->id});
    known->eggLevel += 1;
    if (his.selectId.empty()) his.selectId = egg->id;
    Change(player, egg->id, -1);
    player.Send<MSG_COST_HERO_EGG_RSP>({.eggId = egg->id, .hero = *hero});
};

} // namespace

} // namespace kelmor::practice
