#pragma once

#include "engine/Find.h"
#include "social/quests/Goals.h"

// Progress of the season's goals. Most of them count like quests; this file contains the differences and goals that only exist
// in seasons. Used by the client and by the practice server.
namespace kelmor
{

struct SeasonRule
{
    proto::GameEventType kind;
    const char* trace = "";                                             // counted under this name
    bool (*matches)(const Goal& goal, const Happening& deed) = nullptr; // none: as a quest does
    int (*adds)(const Happening& deed) = nullptr;                       // none: likewise
    bool onlyFirst = false;                                             // the first one that it matches
};

namespace goals
{
inline bool IsExactly(const Goal& goal, const Happening& deed) { return !deed.id.empty() && goal.id == deed.id; }
inline int One(const Happening&) { return 1; }

constexpr std::array kSeasonRules = std::to_array<SeasonRule>({
    {GAME_EVENT_TYPE_UPGRADEBUILDING},
    {GAME_EVENT_TYPE_GATHER},
    {GAME_EVENT_TYPE_GETITEM},
    {GAME_EVENT_TYPE_USEITEM},
    {GAME_EVENT_TYPE_UPGRADERUNE, "upgrade_rune"},
    {GAME_EVENT_TYPE_GETRUNE},
    {GAME_EVENT_TYPE_SETPLAYERNAME},
    {GAME_EVENT_TYPE_FORTUNETELLER},
    {GAME_EVENT_TYPE_PVPMATCH},
    {GAME_EVENT_TYPE_HEROSKILL},
    {GAME_EVENT_TYPE_EVOLVEHEROES, "", [](const Goal& goal, const Happening& deed) { return AtLeast(goal, deed.level); }},
    {GAME_EVENT_TYPE_PROMOTEHEROES, "", [](const Goal& goal, const Happening& deed) { return AtLeast(goal, deed.level); }},
    {.kind = GAME_EVENT_TYPE_ACQUIREHEROES, .onlyFirst = true},
    {GAME_EVENT_TYPE_PLAYERLEVEL, "", nullptr, &One},
    {GAME_EVENT_TYPE_CAMPAIGN},
    {GAME_EVENT_TYPE_EQUIPHEROITEM, "heroe_infos"},
    {GAME_EVENT_TYPE_EQUIPRUNE, "heroe_infos"},
    {GAME_EVENT_TYPE_TOC},
    {GAME_EVENT_TYPE_TRAIN},
    {.kind = GAME_EVENT_TYPE_QUESTIONNAIRE, .matches = &IsExactly, .adds = &One, .onlyFirst = true},
    {GAME_EVENT_TYPE_CAMPAIGN_RAID, "", [](const Goal& goal, const Happening& deed) { return Holds(deed.id, goal.id); },
     &Amount},
    {GAME_EVENT_TYPE_DUNGEON_END_BATTLE, "dungeon_battle_",
     [](const Goal& goal, const Happening& deed) {
         return deed.level >= 1 && IsExactly(goal, deed) && deed.level >= goal.level;
     },
     &One},
    {GAME_EVENT_TYPE_AWAKENINGHEROS, "heroe_infos",
     [](const Goal& goal, const Happening& deed) {
         return !deed.id.empty() && !deed.detail.empty() && goal.id == deed.detail;
     }},
    {GAME_EVENT_TYPE_BUYRESOURCE, "buy_resource",
     [](const Goal& goal, const Happening& deed) {
         return deed.count >= 1 && IsExactly(goal, deed) && deed.count >= goal.level;
     },
     &Amount},
    {GAME_EVENT_TYPE_BUYPACKAGE, "buy_package", [](const Goal&, const Happening& deed) { return !deed.id.empty(); }, &One},
    {GAME_EVENT_TYPE_DAILYCHALLENGE, "", [](const Goal&, const Happening& deed) { return !deed.id.empty(); }, &One},
    {GAME_EVENT_TYPE_EVOLVETROOPS, "evolve_troops",
     [](const Goal& goal, const Happening& deed) { return deed.level >= 2 && deed.level >= goal.level; }, &One},
});
} // namespace goals

inline const SeasonRule* FindSeasonRule(proto::GameEventType kind)
{
    return FindIn(goals::kSeasonRules, kind, &SeasonRule::kind);
}

// The progress of a task after an action; empty if the action doesn't count for it.
inline std::optional<GoalProgress> CountForSeason(const SeasonRule& rule, const Goal& goal, int progress, const Happening& deed,
                                                  const Reached& player)
{
    using namespace proto;
    if (goal.kind != rule.kind || (rule.matches && !rule.matches(goal, deed))) return {};
    if (rule.kind == GAME_EVENT_TYPE_QUESTIONNAIRE) return GoalProgress{progress + 1, true}; // however many it asks for
    if (rule.adds) return goals::Of(progress + rule.adds(deed), goal.count);
    if (rule.kind == GAME_EVENT_TYPE_UPGRADEBUILDING) { // the level decides, but it shows as done so often
        const auto now = Recount(goal, player);
        return now && now->isReached ? std::optional(GoalProgress{goal.count, true}) : now;
    }
    if (rule.kind == GAME_EVENT_TYPE_ACQUIREHEROES) {
        const int stars = player.FirstStarsOf(deed.id);
        return stars > 0 && goals::AtLeast(goal, stars) ? std::optional(goals::Of(player.HeroesOfKind(goal.level), goal.count))
                                                        : std::nullopt;
    }
    if (rule.matches) return Recount(goal, player).value_or(goals::Of(progress + 1, goal.count));
    return Count(goal, progress, deed, player);
}

} // namespace kelmor
