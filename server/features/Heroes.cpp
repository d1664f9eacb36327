#include "server/features/Heroes.h"

#include "collection/heroes/HeroRows.h"
#include "collection/items/ItemRows.h"
#include "collection/units/CommanderRows.h"
#include "collection/units/Ladder.h"
#include "engine/Find.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/features/Towers.h"
#include "server/features/Troops.h"

// Development of heroes. The client has already applied the change; the server checks it with the same rules.
namespace kelmor::practice
{

MemHero* FindHero(Player& player, std::string_view id)
{
    for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo)
        if (hero.heroInfo->id == id) return &hero.heroInfo.Make();
    return nullptr;
}
const MemHero* FindHero(const Player& player, std::string_view id)
{
    for (const MsgHeroInfo& hero : player.Get<MSG_PLAYER_DATA_RSP>().heroInfo)
        if (hero.heroInfo->id == id) return &*hero.heroInfo;
    return nullptr;
}

MemHero* FindReady(Player& player, std::string_view id)
{
    MemHero* hero = FindHero(player, id);
    if (hero && hero->state == HERO_STATE_READY) return hero;
    player.Refuse(HERO_NOT_FOUND);
    return nullptr;
}

namespace
{

const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
const ServerSheet<HeroSkinDef> skins{"HeroSkinDef", &DescribeSkin};
const ServerSheet<HeroStarInfo> stars{"HeroStarInfo", &DescribeHeroStar};
const ServerSheet<HeroColorNeeds> ranks{"HeroColorDef", &DescribeColorNeeds<HeroColorNeeds>};
const ServerSheet<HeroXpRow> levels{"HeroXpInfo", &DescribeHeroXp, {.tab = "Default"}};
const ServerSheet<HeroAbilityLevelingDef> abilities{"AbilityLeveling", &DescribeAbilityLeveling};
const ServerSheet<HeroAbilityUnlockDef> slots{"AbilityUnlock", &DescribeAbilityUnlock};
const ServerSheet<ItemDef> items{"ItemDef", &DescribeItem};
const ServerSheet<HeroProprietaryStoneInfo> peoplesStones{"HeroProprietaryStone", &DescribeProprietaryStone};
const ServerSheet<ResCommander> soloOffices{"SoloCommanderInfo", &DescribeCommander},
    teamOffices{"TeamCommanderInfo", &DescribeCommander};
const ServerSetting<int> kSlotNumber{"HeroSlotNumber", 0};
const ServerSetting<std::string> kHeroWildcard{"WildCardHeroStone", ""};

const Ladder ladder{[](int level) {
    const auto& rows = levels.Rows();
    return level >= 1 && level <= static_cast<int>(rows.size()) ? rows[static_cast<std::size_t>(level) - 1].exp : 0;
}};

bool TakeStones(Player& player, std::string_view hero, int count)
{
    return player.Take({{.thing = GameItem, .count = count, .key = "Stone_" + std::string(hero)}});
}

} // namespace

void Teach(const Player& player, MemHero& hero, int exp)
{
    const int highest = std::min<int>(player.Get<MSG_PLAYER_DATA_RSP>().level, HERO_MAX_LEVEL);
    const Height now = ladder.Climb(ladder.At(hero.exp), exp, highest, Ladder::OneShort);
    hero.exp = ladder.Total(now);
    hero.level = now.step;
}

void RaiseRank(Player& player, std::string_view id, int count)
{
    MemHero* hero = FindHero(player, id);
    for (; hero && count > 0 && hero->colorRank < HERO_MAX_COLOR; --count) {
        // The rank is a gift: the equipment that the hero already wears for it isn't used up.
        std::vector<GameThingInfo> worn;
        for (const HeroIngredient& piece : hero->ingredients)
            worn.push_back({.thing = GameItem, .count = 1, .key = piece.item});
        if (!worn.empty()) player.Surprise(std::move(worn));
        Promote(*hero, slots);
        Did(player, {.kind = GAME_EVENT_TYPE_PROMOTEHEROES, .level = hero->colorRank});
    }
    if (hero) player.Send<MSG_HERO_COLORRANK_UPDATE_NTY>({.memHero = *hero});
}

namespace
{

const Handler<MSG_HERO_IMPROVE_STAR_REQ> improveStar = [](Player& player, const MsgHeroImproveStarReq& request) {
    MemHero* hero = FindReady(player, request.hero);
    if (!hero) return;
    if (hero->star >= HERO_MAX_STAR) return player.Refuse(HERO_ALREADY_MAX_STAR);
    if (!TakeStones(player, hero->id, stars.Get(hero->star + 1).cost)) return player.Refuse(HERO_NOT_ENOUGH_STONE);
    ++hero->star;
    Did(player, {.kind = GAME_EVENT_TYPE_EVOLVEHEROES, .level = hero->star});
};

const HeroColorNeeds& RankOf(const MemHero& hero) { return ranks.Get(defs.Get(hero.id).heroColorPromotionID, hero.colorRank); }

const Handler<MSG_HERO_COLORRANK_REQ> equip = [](Player& player, const MsgHeroColorRankReq& request) {
    MemHero* hero = FindReady(player, request.heroDefId);
    if (!hero) return;
    const auto& needed = RankOf(*hero).items;
    const int slot = request.slot;
    const bool isFilled = Contains(hero->ingredients, slot, &HeroIngredient::slot);
    if (isFilled || slot < 1 || slot > std::min<int>(kSlotNumber, static_cast<int>(needed.size())) ||
        needed[static_cast<std::size_t>(slot) - 1] != request.item)
        return player.Refuse(HERO_INGREDIENT_GET_ERROR);
    if (!player.Take({{.thing = GameItem, .count = 1, .key = request.item}})) return player.Refuse(NOT_ENOUGH_ITEM);
    hero->ingredients.push_back({.slot = slot, .item = request.item});
    Did(player, {.kind = GAME_EVENT_TYPE_EQUIPHEROITEM});
};

const Handler<MSG_HERO_IMPROVE_COLORRANK_REQ> improveRank = [](Player& player, const MsgHeroImproveColorRankReq& request) {
    MemHero* hero = FindReady(player, request.hero);
    if (!hero) return;
    if (hero->colorRank >= HERO_MAX_COLOR || !IsEquipped(*hero, RankOf(*hero), kSlotNumber))
        return player.Refuse(HERO_NOT_INGREDIENTS_LEVELED);
    Promote(*hero, slots);
    Did(player, {.kind = GAME_EVENT_TYPE_PROMOTEHEROES, .level = hero->colorRank});
};

const Handler<MSG_HERO_LEVEL_ABILITY_REQ> improveAbility = [](Player& player, const MsgHeroLevelAbilityReq& request) {
    MemHero* hero = FindReady(player, request.hero);
    if (!hero) return;
    const int slot = request.slot;
    if (slot < 1 || slot >= static_cast<int>(hero->abilityLevels.size())) return player.Refuse(HERO_NOT_FOUND);
    std::int32_t& level = hero->abilityLevels[static_cast<std::size_t>(slot)];
    const HeroAbilityLevelingDef* next = abilities.Find(level + 1);
    if (level < 1 || !next) return player.Refuse(HERO_NOT_FOUND);
    if (level >= hero->level) return player.Refuse(HERO_ABILITY_LEVEL_CANT_BEYOND_HERO_LEVEL);
    if (!player.Take({{.thing = GameAbilityCurrency, .count = next->GetApCost(slot)}}))
        return player.Refuse(NOT_ENOUGH_ABILITY_CURRENCY);
    ++level;
    Did(player, {.kind = GAME_EVENT_TYPE_HEROSKILL});
};

const Handler<MSG_HERO_SUMMON_REQ> summon = [](Player& player, const MsgHeroSummonReq& request) {
    if (MemHero* statue = FindHero(player, request.summoned)) {
        if (statue->state == HERO_STATE_READY) return player.Refuse(HERO_NOT_FOUND); // the player already has the hero
        statue->state = HERO_STATE_READY;
        return Did(player, {.kind = GAME_EVENT_TYPE_ACQUIREHEROES, .id = request.summoned});
    }
    const HeroDef* def = defs.Find(request.summoned);
    if (!def || def->type == TOWER) return player.Refuse(HERO_NOT_FOUND);
    if (!TakeStones(player, def->id, stars.Get(def->defaultStarRating).unlockCost)) return player.Refuse(HERO_NOT_ENOUGH_STONE);
    player.Change<MSG_PLAYER_DATA_RSP>().heroInfo.push_back({.heroInfo = NewHero(def->id, def->defaultStarRating)});
    Did(player, {.kind = GAME_EVENT_TYPE_ACQUIREHEROES, .id = def->id});
};

const Handler<MSG_HERO_CHANGE_SKIN_REQ> dress = [](Player& player, const MsgHeroChangeSkinReq& request) {
    MemHero* hero = FindReady(player, request.hero);
    if (!hero) return;
    const int slot = request.skinSlot;
    const HeroSkinDef* skin = skins.Find(hero->id, slot);
    if (slot != 0 && (!skin || !player.Has({{.thing = GameItem, .count = 1, .key = skin->id}})))
        return player.Refuse(NOT_ENOUGH_ITEM);
    hero->skinSlot = slot;
};

const Handler<MSG_HERO_EXP_REQ> drink = [](Player& player, const MsgHeroGetExpReq& request) {
    MemHero* hero = FindReady(player, request.hero);
    if (!hero) return;
    for (const HeroExpSource& source : request.sources) {
        const int count = source.itemCount;
        const ItemDef& item = items.Get(source.itemId);
        if (source.type != ExpSourceItem || count < 1 || item.exp < 1) return player.Refuse(HERO_GET_EXP_CHECK_FAILED);
        if (!player.Take({{.thing = GameItem, .count = count, .key = item.id}})) return player.Refuse(NOT_ENOUGH_ITEM);
        Teach(player, *hero, static_cast<int>(std::min<std::int64_t>(std::int64_t{item.exp} * count, 1'000'000'000)));
    }
};

// ---- wildcard stones

int StonesNeeded(Player& player, const HeroDef& def)
{
    const MemHero* hero = FindHero(player, def.id);
    return hero && hero->state == HERO_STATE_READY ? stars.Get(hero->star + 1).cost
                                                   : stars.Get(def.defaultStarRating).unlockCost;
}

void TurnIntoStones(Player& player, std::string_view hero, const ItemDef& item, int count)
{
    const HeroDef* def = defs.Find(hero);
    const std::string stone = "Stone_" + std::string(hero);
    if (!def || def->type == TOWER || count < 1) return player.Refuse(HERO_NOT_FOUND);
    const int room = StonesNeeded(player, *def) - count;
    if (room < 0 || player.Has({{.thing = GameItem, .count = room + 1, .key = stone}}))
        return player.Refuse(HERO_NOT_ENOUGH_STONE); // more stones than needed
    if (!player.Take({{.thing = GameItem, .count = count, .key = item.id}})) return player.Refuse(NOT_ENOUGH_ITEM);
    player.Give({{.thing = GameItem, .count = count, .key = stone}});
}

const Handler<MSG_USE_WILDCARD_STONE_REQ> anybodysStone = [](Player& player, const MsgUseWildcardStoneReq& request) {
    if (request.isTroop) return GiveStones(player, request);
    if (TurnIntoTowerStones(player, request)) return;
    const ItemDef& item = items.Get(request.item);
    if (item.id != kHeroWildcard.Get()) return player.Refuse(NOT_ENOUGH_ITEM);
    TurnIntoStones(player, request.heroDefId, item, request.count);
};

const Handler<MSG_USE_PROPRIETARY_WILDCARD_STONE_REQ> peoplesStone = [](Player& player,
                                                                        const MsgUseProprietaryWildcardStoneReq& request) {
    const HeroDef* def = defs.Find(request.heroDefId);
    const HeroProprietaryStoneInfo* people = peoplesStones.Find(request.item);
    if (!def || !people || people->raceId != def->Race) return player.Refuse(NOT_ENOUGH_ITEM);
    TurnIntoStones(player, request.heroDefId, items.Get(request.item), request.count);
};

// ---- offices

void GiveOffice(Player& player, std::string_view id, bool isSolo)
{
    MemHero* hero = FindReady(player, id);
    if (!hero) return;
    const auto& rows = (isSolo ? soloOffices : teamOffices).Rows();
    const auto* office = FindIn(rows, hero->id, &ResCommander::heroId);
    const bool isTaken = isSolo ? !hero->commander->soloCmdId.empty() : !hero->commander->teamCmdId.empty();
    if (!office || isTaken || (isSolo ? hero->star : hero->level) < office->unlockLevel) return player.Refuse(HERO_NOT_FOUND);
    if (!player.Take({{.thing = GameItem, .count = office->unlockCount, .key = office->itemId}}))
        return player.Refuse(NOT_ENOUGH_ITEM);
    CommanderData& offices = hero->commander.Make();
    (isSolo ? offices.soloCmdId : offices.teamCmdId) = office->id;
    player.Send<MSG_UNLOCK_CMD_RSP>({.hero = *hero});
}

const Handler<MSG_UNLOCK_SOLO_CMD_REQ> soloOffice = [](Player& player, const MsgUnlockSoloCmdReq& request) {
    GiveOffice(player, request.heroId, true);
};
const Handler<MSG_UNLOCK_TEAM_CMD_REQ> teamOffice = [](Player& player, const MsgUnlockTeamCmdReq& request) {
    GiveOffice(player, request.heroId, false);
};

} // namespace

} // namespace kelmor::practice
