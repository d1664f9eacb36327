#pragma once

#include "collection/heroes/HeroRows.h"
#include "engine/Find.h"
#include "player/Stars.h"
#include "proto/player.pb.h"
#include "server/Sheet.h"
#include "social/quests/Goals.h"

namespace kelmor::practice
{

// A player's progress, for quests and seasons that count states instead of actions.
struct ReachedBy final : Reached
{
    explicit ReachedBy(const Player& player) : player(player) {}
    const MsgPlayerDataRsp& Data() const { return player.Get<MSG_PLAYER_DATA_RSP>(); }

    int Level() const override { return Data().level; }
    int BuildingLevel(BuildingType type) const override
    {
        const auto& buildings = player.Get<MSG_MANOR_ENTER_RSP>().buildings;
        const auto* building = FindIn(buildings, type, &BuildingInfo::type);
        return building ? 1 : 0;
    }
    template <class Test>
    int CountHeroes(Test test) const
    {
        return static_cast<int>(std::ranges::count_if(Data().heroInfo, [&](const MsgHeroInfo& hero) {
            return hero.heroInfo->state == HERO_STATE_READY && test(hero.heroInfo.Get());
        }));
    }
    int Heroes(int stars) const override
    {
        return CountHeroes([&](const MemHero& hero) { return hero.star >= stars; });
    }
    int HeroesOfKind(int stars) const override
    {
        return CountHeroes([&](const MemHero& hero) { return ReachedBy::defs.Get(hero.id).defaultStarRating >= stars; });
    }
    int FirstStarsOf(std::string_view hero) const override
    {
        const HeroDef* def = ReachedBy::defs.Find(hero);
        return def ? def->defaultStarRating : 0;
    }
    int AwakenedHeroes(int stars, std::string_view awakening) const override
    {
        return CountHeroes([&](const MemHero& hero) { return hero.star >= stars && IsAwakened(hero, awakening); });
    }
    int Nodes(int stars, std::string_view partOfName) const override
    {
        return static_cast<int>(std::ranges::count_if(Data().campaignHistory, [&](const CampaignRecord& record) {
            return StarsOf(record.score) >= stars && record.name.Get().find(partOfName) != std::string_view::npos;
        }));
    }

private:
    inline static const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
    const Player& player;
};

} // namespace kelmor::practice
