#pragma once

#include "config/GlobalConfig.h"
#include "core/Happenings.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "player/Stars.h"
#include "proto/city.pb.h"
#include "proto/collection.pb.h"

#include <algorithm>
#include <array>
#include <optional>

// The goals of quests and their progress. The client counts to show it, the practice server to grant the rewards:
//     if (const auto now = Count(goal, node.progress, deed, reached)) { node.progress = now->progress; … now->isReached … }
// Most kinds add up what is done; some are counted anew from what the player has.
namespace kelmor
{

struct Goal
{
    proto::GameEventType kind{};
    int count = 0, level = 0;
    std::string_view id{};  // of what is counted; empty: any
    std::string_view way{}; // "free" or "cost", of the fortune teller
    bool isDaily = false;   // what was done before doesn't count
};

struct GoalProgress
{
    int progress = 0;
    bool isReached = false;
};

// The player's progress. Client and server each implement it with their own data.
class Reached
{
public:
    virtual int Level() const = 0;
    virtual int BuildingLevel(proto::BuildingType type) const = 0; // 0 if there is none
    virtual int Heroes(int stars) const = 0;                       // with at least so many
    virtual int HeroesOfKind(int stars) const = 0;                 // heroes whose initial stars are at least this number
    virtual int FirstStarsOf(std::string_view hero) const = 0;     // that this hero begins with; 0: unknown
    virtual int AwakenedHeroes(int stars, std::string_view awakening) const = 0; // empty: any
    virtual int Nodes(int stars, std::string_view partOfName) const = 0;         // of the campaign

protected:
    ~Reached() = default;
};

inline bool IsAwakened(const proto::MemHero& hero, std::string_view awakening) // empty: in any way
{
    const auto& all = hero.awakening->awakenings;
    return awakening.empty() ? !all.empty() : Contains(all, awakening);
}

namespace goals
{
using namespace proto;

// Ignores upper and lower case. Called very often, so it doesn't copy the texts.
inline bool Holds(std::string_view text, std::string_view part)
{
    const auto lower = [](char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + ('a' - 'A')) : letter; };
    return part.empty() || !std::ranges::search(text, part, {}, lower, lower).empty();
}
inline bool AtLeast(const Goal& goal, int level) { return goal.level <= 0 || level >= goal.level; }
inline GoalProgress Of(int progress, int target) { return {std::min(progress, target), progress >= target}; }

struct Rule
{
    GameEventType kind;
    bool (*matches)(const Goal&, const Happening&) = nullptr; // none: always
    int (*adds)(const Happening&) = nullptr;                  // none: one
};

inline int Amount(const Happening& deed) { return deed.count; }

constexpr std::array kRules = std::to_array<Rule>({
    {GAME_EVENT_TYPE_GATHER, [](const Goal& goal, const Happening& deed) { return goal.id == deed.id; }, &Amount},
    {GAME_EVENT_TYPE_GETITEM, [](const Goal& goal, const Happening& deed) { return EqualsIgnoringCase(goal.id, deed.id); },
     &Amount},
    {GAME_EVENT_TYPE_USEITEM, [](const Goal& goal, const Happening& deed) { return Holds(deed.id, goal.id); }, &Amount},
    {GAME_EVENT_TYPE_UPGRADERUNE, [](const Goal& goal, const Happening& deed) { return AtLeast(goal, deed.level); }},
    {GAME_EVENT_TYPE_GETRUNE,
     [](const Goal& goal, const Happening& deed) {
         return (goal.id.empty() || EqualsIgnoringCase(goal.id, deed.id)) && (goal.level <= 0 || deed.level <= goal.level);
     }},
    {GAME_EVENT_TYPE_SETPLAYERNAME},
    {GAME_EVENT_TYPE_FORTUNETELLER,
     [](const Goal& goal, const Happening& deed) { return !EqualsIgnoringCase(goal.way, deed.won ? "cost" : "free"); }},
    {GAME_EVENT_TYPE_PVPMATCH,
     [](const Goal& goal, const Happening& deed) {
         const bool isWanted = goal.level == 1 ? deed.won : goal.level != 0 || !deed.won;
         return isWanted && EqualsIgnoringCase(goal.id, deed.id);
     }},
    {GAME_EVENT_TYPE_HEROSKILL},
    {GAME_EVENT_TYPE_EVOLVEHEROES,
     [](const Goal& goal, const Happening& deed) { return goal.level < 1 || goal.level == deed.level; }},
    {GAME_EVENT_TYPE_PROMOTEHEROES,
     [](const Goal& goal, const Happening& deed) { return goal.level < 1 || goal.level == deed.level; }},
    {GAME_EVENT_TYPE_ACQUIREHEROES},
    {GAME_EVENT_TYPE_EQUIPHEROITEM},
    {GAME_EVENT_TYPE_EQUIPRUNE,
     [](const Goal& goal, const Happening& deed) {
         return AtLeast(goal, deed.level) && (goal.id.empty() || (deed.won && EqualsIgnoringCase(goal.id, deed.id)));
     }},
    {GAME_EVENT_TYPE_TRAIN, nullptr, &Amount},
    {GAME_EVENT_TYPE_TOC,
     [](const Goal& goal, const Happening& deed) { // tier and level of the fight
         const int tier = Parse<int>(goal.id).value_or(0);
         return (deed.won || goal.level < 0) && tier <= deed.level && (tier < deed.level || goal.level >= deed.count);
     }},
    {GAME_EVENT_TYPE_CAMPAIGN,
     [](const Goal& goal, const Happening& deed) {
         return StarsOf(deed.count) >= std::max(goal.level, 1) && Holds(deed.id, goal.id);
     }},
    {GAME_EVENT_TYPE_AWAKENINGHEROS,
     [](const Goal& goal, const Happening& deed) {
         return !deed.id.empty() && (goal.id.empty() || goal.id == deed.detail);
     }},
});
} // namespace goals

// The progress from the player's present state; none for goals that can only be counted by events.
inline std::optional<GoalProgress> Recount(const Goal& goal, const Reached& player)
{
    using namespace proto;
    switch (goal.kind) {
    case GAME_EVENT_TYPE_UPGRADEBUILDING: {
        const int level = player.BuildingLevel(GlobalConfig::ParseContainEnum<BuildingType>(goal.id));
        return level > 0 ? std::optional(goals::Of(level, goal.level)) : std::nullopt;
    }
    case GAME_EVENT_TYPE_PLAYERLEVEL:
        return goals::Of(player.Level(), goal.level);
    case GAME_EVENT_TYPE_ACQUIREHEROES:
        return goal.level < 1 ? std::nullopt : std::optional(goals::Of(player.Heroes(goal.level), goal.count));
    case GAME_EVENT_TYPE_CAMPAIGN:
        return goal.isDaily ? std::nullopt : std::optional(goals::Of(player.Nodes(goal.level, goal.id), goal.count));
    case GAME_EVENT_TYPE_AWAKENINGHEROS:
        return goals::Of(player.AwakenedHeroes(goal.level, goal.id), goal.count);
    default:
        return {};
    }
}

// The progress after an event; none if the event doesn't concern the goal.
inline std::optional<GoalProgress> Count(const Goal& goal, int progress, const Happening& deed, const Reached& player)
{
    using namespace proto;
    const GameEventType kind = deed.kind == GAME_EVENT_TYPE_CAMPAIGN_RAID ? GAME_EVENT_TYPE_CAMPAIGN : deed.kind;
    if (kind != goal.kind) return {};
    const auto* rule = FindIn(goals::kRules, kind, &goals::Rule::kind);
    if (rule && rule->matches && !rule->matches(goal, deed)) return {};
    if (const auto now = Recount(goal, player)) return now;
    if (!rule) return {};
    return goals::Of(progress + (rule->adds ? rule->adds(deed) : 1), goal.count);
}

} // namespace kelmor
