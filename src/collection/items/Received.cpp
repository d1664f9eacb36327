#include "collection/items/Received.h"

#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "collection/items/ItemDef.h"
#include "collection/spells/SpellTables.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/HeroCards.h"
#include "collection/units/ProgressTables.h"
#include "collection/units/Reveals.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Happenings.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "player/Player.h"
#include "ui/Dialog.h"

#include <map>

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<std::string> kHeroStone{"WildCardHeroStone", ""}, kTroopStone{"WildCardTroopStone", ""},
    kUnitStone{"WildCardUnitStone", ""};
constexpr const char* kContext = "screen_chest_reward";

struct State
{
    std::map<std::string, ReceivedThings::TowerUpdate> towers; // by their id and their place in the last list
};
Session<State> s;

std::string KeyOf(std::string_view tower, int place) { return std::string(tower) + "_" + std::to_string(place); }

// The state of towers while processing a list: the second tower of a kind improves the first.
struct Growing
{
    int star = 1, rank = 1, exp = 0;

    ReceivedThings::TowerUpdate Take(int newStar)
    {
        using enum ReceivedThings::TowerOutcome;
        if (newStar > star) {
            star = newStar;
            return {.outcome = TOWER_STAR_UP};
        }
        const ReceivedThings::TowerUpdate update{
            .outcome = TOWER_RANK_EXP, .oldExp = exp, .oldExpMax = TowerRankExpToNext(rank), .addExp = 1, .oldRank = rank};
        if (++exp >= update.oldExpMax && update.oldExpMax > 0) {
            exp -= update.oldExpMax;
            ++rank;
        }
        return update;
    }
};

void AddStones(UIHeroSummonedInfo& info, bool shows, int count, const std::string& stone)
{
    info.chestRelic = shows;
    if (shows) info.itemStone = ThingOf(GameItem, count, stone);
}

// The rarity of a tower is its colour's.
void AddRarity(UIHeroSummonedInfo& info, const ShootingTowerDef& tower)
{
    const ResUnitColorInfo* color = GetUnitColor(tower.colorRank);
    if (!color) return;
    info.iconRarity = color->Icon;
    info.locTagRarityDesc = color->Desc;
}
} // namespace

// ---- lists of rewards

void ReceivedThings::TriggerChestReceived(const std::vector<GameThingInfo>& rewards)
{
    LogSummonItemReceived(rewards);
    onChestOpenReceived(rewards);
}

void ReceivedThings::LogSummonItemReceived(const std::vector<GameThingInfo>& rewards)
{
    s->towers.clear();
    std::map<std::string, Growing> growing;
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        const GameThingInfo& reward = rewards[i];
        if (reward.thing == GameHero) {
            Me().Get<HeroMgr>().AddHero({.info = HeroMgr::GetSummonedHeroInfo(reward.key)});
            Happened({.kind = GAME_EVENT_TYPE_ACQUIREHEROES, .id = std::string(reward.key)});
        }
        if (reward.thing != GameTower || reward.key.empty()) continue;
        const std::string uid = Tower::GetUid(reward.key, {});
        const auto owned = Me().Get<TowerMgr>().Find(uid);
        auto known = growing.find(uid);
        TowerUpdate update{.outcome = TowerOutcome::TOWER_NEW};
        if (known == growing.end() && !owned) {
            growing[uid];
        } else {
            const auto star = Parse<int>(reward.note);
            if (!star) continue;
            if (known == growing.end())
                known = growing.emplace(uid, Growing{owned->info.star, owned->info.colorRank, owned->info.colorRankExp}).first;
            update = known->second.Take(*star);
        }
        s->towers[KeyOf(uid, static_cast<int>(i))] = update;
    }
}

std::optional<ReceivedThings::TowerUpdate> ReceivedThings::UpdateOf(std::string_view tower, int place)
{
    const auto found = s->towers.find(KeyOf(tower, place));
    return found == s->towers.end() ? std::nullopt : std::optional(found->second);
}

// ---- in person

Outcome<bool> ReceivedThings::NotifyNewHeroGet(std::string_view hero, bool isRelic, int count, bool showsStones)
{
    const HeroDef* def = HeroMgr::GetDef(hero);
    if (!def || (isRelic && !showsStones)) return false;
    UIHeroSummonedInfo info{.id = std::string(hero),
                            .name = def->DisplayName,
                            .quality = 1,
                            .unitType = def->type,
                            .model = HeroMgr::GetModel(*def, def->defaultStarRating, 0),
                            .star = def->defaultStarRating,
                            .iconRarity = def->RarityIcon,
                            .locTagRarityDesc = def->LocTagRarityDesc};
    AddStones(info, showsStones, count, kHeroStone);
    return Reveal(std::move(info), kContext);
}

Outcome<bool> ReceivedThings::ChestGetNewTroop(std::string_view troop, bool, int count, bool showsStones)
{
    const TroopOverrideData& def = GetTroopOverrideData(troop);
    if (def.Name.empty()) return false;
    UIHeroSummonedInfo info{.id = std::string(troop),
                            .name = def.LocTagName,
                            .quality = 1,
                            .unitType = TROOP,
                            .model = def.MainPrefab,
                            .leftModel = def.TroopMeleeModel,
                            .rightModel = def.TroopRangedModel,
                            .star = def.DefaultStarRating,
                            .iconRarity = def.RarityIcon,
                            .locTagRarityDesc = def.LocTagRarityDesc};
    AddStones(info, showsStones, count, kTroopStone);
    return Reveal(std::move(info), kContext);
}

Outcome<bool> ReceivedThings::ChestGetNewUnit(std::string_view tower, bool, int count, bool showsStones)
{
    const ShootingTowerDef* def = TowerMgr::GetDef(tower);
    const HeroDef* hero = def ? HeroMgr::GetDef(def->heroDef) : nullptr;
    if (!hero) return false;
    UIHeroSummonedInfo info{.id = std::string(tower),
                            .name = hero->DisplayName,
                            .quality = 1,
                            .unitType = TOWER,
                            .spellType = SUT_TOWER,
                            .model = HeroMgr::GetModel(*hero, hero->defaultStarRating, 0),
                            .star = hero->defaultStarRating};
    AddRarity(info, *def);
    AddStones(info, showsStones, count, kUnitStone);
    return Reveal(std::move(info), kContext);
}

Outcome<bool> ReceivedThings::ChestGetNewTower(const Thing& tower, const std::optional<TowerUpdate>& update)
{
    const ShootingTowerDef* def = TowerMgr::GetDef(tower.id);
    const HeroDef* hero = def ? HeroMgr::GetDef(def->heroDef) : nullptr;
    if (!hero) return false;
    UIHeroSummonedInfo info{.id = hero->id,
                            .name = hero->DisplayName,
                            .quality = 1,
                            .unitType = TOWER,
                            .spellType = SUT_TOWER,
                            .model = HeroMgr::GetModel(*hero, 1, 0),
                            .star = tower.heroStar};
    AddRarity(info, *def);
    info.towerUpgraded = update && update->outcome == TowerOutcome::TOWER_STAR_UP;
    info.chestRelic = update && update->outcome == TowerOutcome::TOWER_RANK_EXP;
    if (info.chestRelic) {
        UIRankUpExpInfo exp{.oldExp = update->oldExp,
                            .oldExpMax = update->oldExpMax,
                            .newExp = update->oldExp + update->addExp,
                            .newExpMax = update->oldExpMax};
        if (exp.newExp >= exp.oldExpMax && exp.oldExpMax > 0) {
            exp.newExp -= exp.oldExpMax;
            exp.newExpMax = TowerRankExpToNext(update->oldRank + 1);
            info.towerRankUpInfo = Me().Get<TowerMgr>().TakeRankUpTip(tower.id, update->oldRank + 1);
        }
        if (const auto own = CreatAuxiliaryTipsInfo(tower.id, TOWER)) exp.auxiliaryInfo = *own;
        info.towerExpInfo = exp;
        info.itemStone = tower;
    }
    return Reveal(std::move(info), "chest_open");
}

Outcome<bool> ReceivedThings::ChestGetSpellBook(const std::string& spellBook)
{
    const ResSpellInfo* spell = MgrResSpellInfo::GetSpellInfo(spellBook);
    if (!spell) return false;
    const ItemDef* item = ItemMgr::GetInfo(spellBook);
    return ShowDialog("ChestSpellBook", UIChestSpellBookInfo{.id = spellBook,
                                                             .name = spell->name,
                                                             .spell = {.thing = GameItem,
                                                                       .id = spellBook,
                                                                       .name = spell->name,
                                                                       .icon = spell->icon,
                                                                       .frameIcon = spell->spellFrame,
                                                                       .itemType = UIItemType::Spell,
                                                                       .colorRank = item ? item->colorRank : 0}});
}

Outcome<bool> ReceivedThings::ChestGetAwakeningScroll(const std::string& scroll)
{
    const ResAwakening* row = FindAwakening(&ResAwakening::awakeningScroll, scroll);
    if (!row) {
        LogWarning("Find awakening resource failed!");
        return false;
    }
    return ShowDialog("UnlockScroll", UIUnlockScroll{.scroll = scroll, .awakeningType = row->awakeningType});
}

} // namespace kelmor
