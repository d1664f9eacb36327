#include "collection/heroes/HeroMgr.h"

#include "collection/items/ItemDef.h"
#include "collection/units/Commanders.h"
#include "config/Session.h"
#include "core/Happenings.h"
#include "core/WorldNotice.h"
#include "engine/Find.h"
#include "net/Pending.h"
#include "platform/Trace.h"
#include "player/Price.h"

#include <algorithm>

// Upgrades of heroes. Each is applied here at once, and the server does the same when it receives the request.
namespace kelmor
{
using namespace proto;

static Session<Pending> s_office;

static Price StonesOf(std::string_view hero, int count) { return {GameItem, count, ItemMgr::GetHeroStoneId(hero)}; }

static void TellTheWorld(const Hero& hero, int star, const Player& player)
{
    std::vector<std::string> fields{hero.info.id, std::to_string(star), player.Name(), "MSG_HERO_EVOLVE"};
    for (std::size_t slot = 1; slot < HERO_ABILITY_SLOT_NUMBER; ++slot)
        fields.push_back(std::to_string(slot < hero.info.abilityLevels.size() ? hero.info.abilityLevels[slot] : -1));
    fields.push_back(std::to_string(player.Level()));
    SendWorldNotify("hero", fields);
}

bool HeroMgr::Evolve(std::string_view id)
{
    const Entry hero = Find(id);
    if (!hero || hero->info.star >= HERO_MAX_STAR || !Spend(StonesOf(id, GetStarNeed(hero->info.star + 1)))) return false;
    Hero better = *hero;
    const int star = ++better.info.star;
    m_heroes.Put(std::move(better), HeroChange::ImproveRarity);
    Happened({.kind = GAME_EVENT_TYPE_EVOLVEHEROES, .level = star});
    if (star > 3) TellTheWorld(*hero, star, *m_player);
    Send<MSG_HERO_IMPROVE_STAR_REQ>({.hero = std::string(id)}, Ahead);
    return true;
}

bool HeroMgr::Equip(std::string_view id, int slot)
{
    const Entry hero = Find(id);
    if (!hero || slot < 1 || slot > SlotNumber()) return false;
    const std::vector<std::string>& items = GetHeroColorRank(*hero).items;
    const bool isFilled = Contains(hero->info.ingredients, slot, &HeroIngredient::slot);
    if (isFilled || slot > static_cast<int>(items.size())) return false;
    const std::string& item = items[static_cast<std::size_t>(slot) - 1];
    if (item.empty() || !Spend({GameItem, 1, item})) return false;
    Hero better = *hero;
    better.info.ingredients.push_back({.slot = slot, .item = item});
    m_heroes.Put(std::move(better), HeroChange::UseEquip);
    Trace("hero_equipped", {{"hero_id", std::string(id)},
                            {"item_id", item},
                            {"slot_index", std::to_string(slot)},
                            {"promotion_rank", std::to_string(hero->info.colorRank)}});
    Send<MSG_HERO_COLORRANK_REQ>({.heroDefId = std::string(id), .item = item, .slot = slot}, Ahead);
    return true;
}

bool HeroMgr::Promote(std::string_view id)
{
    const Entry hero = Find(id);
    if (!hero || hero->info.colorRank >= HERO_MAX_COLOR || !IsEquipped(hero->info, GetHeroColorRank(*hero), SlotNumber()))
        return false;
    Hero better = *hero;
    PromoteHero(better.info);
    const int rank = better.info.colorRank;
    m_heroes.Put(std::move(better), HeroChange::ImproveQuality);
    Happened({.kind = GAME_EVENT_TYPE_PROMOTEHEROES, .level = rank});
    Send<MSG_HERO_IMPROVE_COLORRANK_REQ>({.hero = std::string(id)}, Ahead);
    return true;
}

bool HeroMgr::Summon(std::string_view id)
{
    const Entry known = Find(id);
    if (known && known->IsReady()) return false;
    if (known) {
        Hero awake = *known;
        awake.info.state = HERO_STATE_READY;
        m_heroes.Put(std::move(awake), HeroChange::NewHero);
    } else {
        const HeroDef* def = GetDef(id);
        if (!def || def->type == TOWER || !Spend(StonesOf(id, GetStarUnlockNeed(def->defaultStarRating)))) return false;
        m_heroes.Put({.info = GetSummonedHeroInfo(id)}, HeroChange::NewHero);
    }
    Happened({.kind = GAME_EVENT_TYPE_ACQUIREHEROES, .id = std::string(id)});
    Send<MSG_HERO_SUMMON_REQ>({.summoned = std::string(id), .existHeroUnlock = known != nullptr}, Ahead);
    return true;
}

std::optional<Price> HeroMgr::GetAbilityPrice(const Hero& hero, int slot)
{
    if (!hero.IsReady() || slot < 1 || slot >= static_cast<int>(hero.info.abilityLevels.size())) return {};
    const int level = hero.info.abilityLevels[static_cast<std::size_t>(slot)];
    const HeroAbilityLevelingDef* row = GetAbilityLeveling(level + 1);
    if (level < 1 || level >= hero.info.level || !row) return {};
    return Price{GameAbilityCurrency, row->GetApCost(slot)};
}

bool HeroMgr::UpgradeAbility(std::string_view id, int slot)
{
    const Entry hero = Find(id);
    const auto mana = hero ? GetAbilityPrice(*hero, slot) : std::nullopt;
    if (!mana || !Afford(*mana) || !Spend(*mana)) return false;
    Hero better = *hero;
    const int level = better.info.abilityLevels[static_cast<std::size_t>(slot)]++;
    m_heroes.Put(std::move(better), HeroChange::AbilityLeveling);
    Trace(
        "hero_ability",
        {{"hero_id", std::string(id)}, {"ability_id", std::to_string(slot)}, {"ability_new_level", std::to_string(level + 1)}});
    Send<MSG_HERO_LEVEL_ABILITY_REQ>({.hero = std::string(id), .slot = slot}, Ahead);
    return true;
}

void HeroMgr::ChangeSkin(std::string_view id, int slot)
{
    const Entry hero = Find(id);
    if (!hero || (hero->info.skinSlot.Has() && hero->info.skinSlot == slot)) return;
    Hero dressed = *hero;
    dressed.info.skinSlot = slot;
    m_heroes.Put(std::move(dressed), HeroChange::Other);
    Send<MSG_HERO_CHANGE_SKIN_REQ>({.hero = std::string(id), .skinSlot = slot}, Ahead);
}

bool HeroMgr::UnlockCommander(std::string_view id, bool isSolo)
{
    const Entry hero = Find(id);
    const ResCommander* office = (isSolo ? MgrResSoloCommander : MgrResTeamCommander).GetResCmdByHeroId(id);
    if (!hero || !hero->IsReady() || !office) return false;
    const CommanderData& has = *hero->info.commander;
    const bool isTaken = isSolo ? !has.soloCmdId.empty() : !has.teamCmdId.empty();
    if (isTaken || (isSolo ? hero->info.star : hero->info.level) < office->unlockLevel ||
        !Price{GameItem, office->unlockCount, office->itemId}.IsHeld())
        return false;
    if (isSolo)
        s_office->Join<MSG_UNLOCK_SOLO_CMD_REQ>({.heroId = std::string(id)});
    else
        s_office->Join<MSG_UNLOCK_TEAM_CMD_REQ>({.heroId = std::string(id)});
    return true;
}

int HeroMgr::RoomForExp(std::string_view id) const
{
    const Entry hero = Find(id);
    return hero ? std::max(GetXpCap(m_player->Level()) - hero->info.exp, 0) : 0;
}

void HeroMgr::AddExp(std::string_view id, int exp)
{
    const Entry hero = Find(id);
    if (!hero) return;
    Hero better = *hero;
    better.info.exp += std::min(exp, RoomForExp(id));
    better.info.level = GetLevelFromTotalXp(better.info.exp);
    const bool isHigher = better.info.level > hero->info.level;
    m_heroes.Put(std::move(better), isHigher ? HeroChange::LevelUp : HeroChange::Other);
}

} // namespace kelmor
