#pragma once

#include "collection/awakening/AwakeningRows.h"
#include "collection/heroes/HeroRows.h"
#include "collection/towers/TowerRows.h"
#include "proto/pvp.pb.h"
#include "social/quests/QuestRows.h"

// The tournament's sheets and the heroes and towers that it lends, shared by client and server.
namespace kelmor
{

// A prize for a number of won matches: the sheet "TournamentRewards".
struct ResTournamentReward
{
    proto::TournamentTitle title{};
    std::string name;
    std::vector<SheetThing> rewards;
    int people = 0; // the number of players that receive it
};
inline void DescribeTournamentReward(Columns<ResTournamentReward>& column)
{
    column("Title", &ResTournamentReward::title).Key();
    column("Name", &ResTournamentReward::name);
    column("People", &ResTournamentReward::people);
    column.Numbered(1, 3, &ResTournamentReward::rewards, [](Columns<SheetThing>& part) {
        part("Reward{}", &SheetThing::thing).Needed();
        part("Reward ID{}", &SheetThing::id);
        part("Reward Count{}", &SheetThing::count);
    });
}

// The sheet "TournamentCosts".
struct ResTournamentCost
{
    proto::TournamentTitle title{};
    std::vector<SheetThing> things;
};
inline void DescribeTournamentCost(Columns<ResTournamentCost>& column)
{
    column("Title", &ResTournamentCost::title).Key();
    column.Numbered(1, 3, &ResTournamentCost::things, [](Columns<SheetThing>& part) {
        part("Thing Type{}", &SheetThing::thing).Needed();
        part("Thing ID{}", &SheetThing::id);
        part("Thing Count{}", &SheetThing::count);
    });
}

inline constexpr int kTournamentLevel = 50;

// All heroes of the tournament, equally strong. They have every awakening that is allowed, and show the best one. Each hero has
// two abilities of its own; abilities that all heroes share only make fights longer (./bench tournament).
inline std::vector<proto::MemHero> StandardHeroes(const std::vector<HeroDef>& defs, const std::vector<ResAwakening>& awakenings,
                                                  const std::vector<ResAwakeningInfo>& kinds)
{
    std::vector<proto::MemHero> heroes;
    for (const HeroDef& def : defs) {
        if (!def.inTournament) continue;
        constexpr int level = kTournamentLevel;
        proto::MemHero& hero = heroes.emplace_back(proto::MemHero{.id = def.id,
                                                                  .level = level,
                                                                  .colorRank = HERO_MAX_COLOR,
                                                                  .star = HERO_MAX_STAR,
                                                                  .exp = 0,
                                                                  .abilityLevels = {level, level, level, -1, -1},
                                                                  .state = proto::HERO_STATE_READY});
        int best = 0;
        for (const ResAwakeningInfo& kind : kinds) {
            const auto isHis = [&](const ResAwakening& row) {
                return row.heroId == def.id && row.awakeningType == kind.awakeningType;
            };
            if (kind.tournamentLock || std::ranges::none_of(awakenings, isHis)) continue;
            proto::AwakeningData& own = hero.awakening.Make();
            own.awakenings.push_back(kind.awakeningType);
            if (kind.rank > best) {
                best = kind.rank;
                own.selected = kind.awakeningType;
            }
        }
    }
    return heroes;
}

inline std::vector<proto::TowerBlueprint> StandardTowers(const std::vector<ShootingTowerDef>& defs)
{
    std::vector<proto::TowerBlueprint> towers;
    for (const ShootingTowerDef& def : defs)
        towers.push_back(
            {.type = def.type, .star = HERO_MAX_STAR, .level = kTournamentLevel, .exp = 0, .colorRank = def.colorRank});
    return towers;
}

} // namespace kelmor
