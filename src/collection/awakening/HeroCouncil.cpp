#include "collection/awakening/HeroCouncil.h"

#include "collection/awakening/AwakeningMgr.h"
#include "collection/items/ItemDef.h"
#include "player/Player.h"

namespace kelmor
{
using namespace proto;

namespace
{
// Shows the most advanced state: a trial, a scroll, shards, or the hero's awakening.
void TellOfAwakening(UIHeroCouncilInfo& info, const MemHero& hero)
{
    info.canAwaken = AwakeningMgr::CanShowAwakening(hero.colorRank, hero.star);
    const auto tell = [&](UIHeroAwakenState state, std::string_view type, int shards = 0) {
        info.awakenState = state;
        info.awakens = type;
        info.shardCount = shards;
    };
    if (const AwakeningTrial* trial = AwakeningMgr::GetAwakeningTrial(info.id);
        trial && info.canAwaken && info.awakenInProgress) {
        const ResAwakening* row = FindAwakening(&ResAwakening::awakeningId, trial->awakeningId);
        return tell(UIHeroAwakenState::InProgress, row ? row->awakeningType : "");
    }
    if (const ResAwakening* row = FindAwakening(&ResAwakening::awakeningScroll, AwakeningMgr::GetBestScroll(info.id));
        row && info.canAwaken && info.canAwakening)
        return tell(UIHeroAwakenState::HasScroll, row->awakeningType);
    auto shards = AwakeningMgr::GetScrollShardStats(info.id, false);
    std::erase_if(shards, [&](const auto& one) { return AwakeningMgr::IsCompleteAwakeningTrial(info.id, one.type); });
    if (const auto most = std::ranges::max_element(shards, {}, &AwakeningMgr::ShardStat::count); most != shards.end())
        return tell(UIHeroAwakenState::HasShard, most->type, most->count);
    if (info.canAwaken && !info.awakeningType.empty()) tell(UIHeroAwakenState::Ability, info.awakeningType);
}

void Describe(UIHeroCouncilInfo& info, const HeroDef& def)
{
    info.name = def.DisplayName;
    info.preamble = def.Preamble;
    info.unitType = def.type;
    info.iconRarity = def.RarityIcon;
    if (const auto people = HeroMgr::GetHeroRaceInfo(def.Race)) info.iconRace = people->Icon;
}
} // namespace

std::vector<UIHeroCouncilInfo> PlayerCouncilSnapshot::GetUnlockedHeroes()
{
    std::vector<UIHeroCouncilInfo> heroes;
    for (const HeroMgr::Entry& hero : HeroSnapshot::Heroes().ReadyHeroes()) {
        const HeroDef* def = HeroMgr::GetDef(hero->Id());
        auto known = def && (def->inCitadel || MaySee(*def)) ? HeroSnapshot::GetHeroSelectInfo(hero->Id()) : std::nullopt;
        if (!known) continue;
        UIHeroCouncilInfo& info = heroes.emplace_back(UIHeroCouncilInfo{std::move(*known)});
        Describe(info, *def);
        info.expShare = HeroMgr::GetLevelShare(hero->info.level, hero->info.exp);
        info.equipments = EquipmentOf(*hero);
        TellOfAwakening(info, hero->info);
    }
    return heroes;
}

std::optional<UIHeroCouncilInfo> PlayerCouncilSnapshot::GetLockHeroInfo(std::string_view heroId)
{
    const HeroDef* def = HeroMgr::GetDef(heroId);
    const HeroMgr::Entry statue = HeroSnapshot::Heroes().Find(heroId);
    if (!def || (statue && statue->info.state != HERO_STATE_STATUE)) return {};
    const Player& player = Me();
    UIHeroCouncilInfo info;
    Describe(info, *def);
    info.id = def->id;
    info.level = 1;
    info.starRating = def->defaultStarRating;
    info.icon = HeroMgr::GetPortrait(*def, 0);
    info.hasRaceStone = !def->Race.empty() && player.ItemCount(HeroMgr::GetItemByHeroId(def->Race)) > 0;
    if (!statue) {
        info.stoneCurrent = player.ItemCount(ItemMgr::GetHeroStoneId(def->id));
        info.stoneRequired = HeroMgr::GetStarUnlockNeed(info.starRating);
    }
    info.CanBeSummoned = HeroSnapshot::CanBeCalled(def->id);
    info.heroState = info.CanBeSummoned ? HERO_STATE_STATUE : HERO_STATE_INACTIVE;
    return info;
}

std::vector<UIHeroCouncilInfo> PlayerCouncilSnapshot::GetLockedHeroes()
{
    std::vector<UIHeroCouncilInfo> heroes;
    for (const HeroDef& def : HeroMgr::AllHeroDef())
        if (def.tag == "HEROES" && MaySee(def))
            if (auto info = GetLockHeroInfo(def.id)) heroes.push_back(std::move(*info));
    return heroes;
}

// ---- in which order

const std::vector<UIHeroCouncilSorter>& HeroSorters()
{
    static const std::vector<UIHeroCouncilSorter> all{
        {"Level Descending", HeroOrder::Level, false, "COUNCIL/STRONGEST"},
        {"Level Ascending", HeroOrder::Level, true, "COUNCIL/WEAKEST"},
        {"Stars Descending", HeroOrder::Stars, false, "COUNCIL/MOST_STARS"},
        {"Stars Ascending", HeroOrder::Stars, true, "COUNCIL/FEWEST_STARS"},
        {"Quality Descending", HeroOrder::Quality, false, "COUNCIL/HIGHEST_RANK"},
        {"Quality Ascending", HeroOrder::Quality, true, "COUNCIL/LOWEST_RANK"},
    };
    return all;
}

std::vector<UIHeroCouncilInfo> Ordered(std::vector<UIHeroCouncilInfo> heroes, const UIHeroCouncilSorter& sorter)
{
    const int sign = sorter.asc ? 1 : -1;
    return Ordered(std::move(heroes), [&](const UIHeroCouncilInfo& hero) {
        const bool isLocked = hero.IsLocked(), isByLevel = sorter.by == HeroOrder::Level;
        const int value = sorter.by == HeroOrder::Stars ? hero.starRating : hero.colorRank;
        const int group = !isLocked ? 1 : hero.CanBeSummoned ? 0 : 2;
        return std::tuple(isByLevel ? 0 : int{isLocked}, isByLevel ? 0 : sign * value, group, isLocked ? -hero.stoneCurrent : 0,
                          sign * hero.power, Folded(hero.id));
    });
}

} // namespace kelmor
