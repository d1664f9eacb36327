#include "collection/heroes/HeroRows.h"
#include "collection/units/Ladder.h"
#include "engine/Find.h"
#include "engine/Random.h"
#include "player/GemCost.h"
#include "proto/player.pb.h"
#include "server/Challenges.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/features/Heroes.h"
#include "server/features/Quests.h"
#include "social/quests/QuestRows.h"

// Missions: heroes are away for a while, and the rewards are drawn when they return.
namespace kelmor::practice
{

namespace
{

constexpr std::size_t kAtOnce = 4;
constexpr const char* kSpecial = "From_Mission_Special";

const ServerSheet<ResMissionInfo> missions{"QuestMissionInfo", &DescribeMission, {.repeated = Repeated::First}};
const ServerSheet<HeroDef> heroes{"HeroDef", &DescribeHero};
const ServerSetting<std::string> kUnlock{"QuestMissionUnlock", ""};
const ServerSetting<int> kPowerMeasure{"MissionSpecialCalParam", 1};

std::vector<MissionNode>& MissionsOf(Player& player) { return player.Change<MSG_PLAYER_DATA_RSP>().missions; }

bool Bears(std::string_view hero, MissionHeroTagType tag)
{
    const auto& tags = heroes.Get(hero).TagTypeList;
    return Contains(tags, tag);
}

bool IsOpen(const Player& player) { return HasWon(player, kUnlock); }

bool HasBearer(const Player& player, const ResMissionInfo& mission)
{
    return std::ranges::any_of(player.Get<MSG_PLAYER_DATA_RSP>().heroInfo, [&](const MsgHeroInfo& hero) {
        return hero.heroInfo->state == HERO_STATE_READY && Bears(hero.heroInfo->id, mission.requireType);
    });
}

void Finish(MissionNode& mission)
{
    if (mission.state == MISSION_STATE_TYPE_INPROGRESS && mission.endTime <= NowMilliseconds())
        mission.state = MISSION_STATE_TYPE_COMPLETE;
}

// The result depends only on the claim's number, so that a repeated request gives the same reward.
int Between(int least, int most, float share)
{
    return least + static_cast<int>(share * static_cast<float>(most - least) + 0.5f);
}

std::vector<GameThingInfo> RewardsOf(Player& player, const MissionNode& mission, const ResMissionInfo& info)
{
    int bearers = 0, power = 0;
    for (const std::string& id : mission.heroIds) {
        bearers += Bears(id, info.requireType);
        if (const MemHero* hero = FindHero(player, id)) power += ShownPowerOf(*hero); // the chance that was shown
    }
    const int seed = static_cast<int>(mission.endTime / 1000);
    const float share = static_cast<float>(bearers) / static_cast<float>(std::max(info.requireHeroSlot, 1));
    std::vector<GameThingInfo> things;
    for (const MissionReward& reward : info.rewards) {
        const float luck = Chance(seed, static_cast<int>(things.size()) + 1);
        things.push_back(
            {.thing = reward.thing, .count = Between(reward.least, reward.most, (share + luck) / 2), .key = reward.id});
    }
    if (!info.rewardSpecial.empty() && Chance(seed, 0) < SpecialChance(info.requireHeroSlot, bearers, power, kPowerMeasure)) {
        Loot loot(static_cast<std::uint64_t>(seed));
        loot.Roll(info.rewardSpecial);
        for (GameThingInfo& thing : loot.things) {
            thing.note = kSpecial;
            things.push_back(std::move(thing));
        }
    }
    return things;
}

void Claim(Player& player, std::vector<MissionNode>::iterator mission, const ResMissionInfo& info,
           MissionOperationType operation)
{
    MissionNode done = *mission;
    done.rewards = RewardsOf(player, done, info);
    MissionsOf(player).erase(mission);
    std::vector<GameThingInfo> things = done.rewards;
    for (const GameThingInfo& thing : things)
        if (thing.thing == GameHeroExp)
            for (const std::string& id : done.heroIds)
                if (MemHero* hero = FindHero(player, id)) Teach(player, *hero, thing.count);
    std::erase_if(things, [](const GameThingInfo& thing) { return thing.thing == GameHeroExp; });
    OfferMissions(player);
    player.Send<MSG_MISSION_OPERATION_RSP>({.op = operation, .mission = std::move(done), .curList = MissionsOf(player)});
    player.Give(std::move(things));
}

ErrorCode Start(Player& player, MissionNode& mission, const ResMissionInfo& info, const std::vector<std::string>& team)
{
    if (mission.state != MISSION_STATE_TYPE_OPEN || static_cast<int>(team.size()) != info.requireHeroSlot) return SYSTEM;
    for (std::size_t i = 0; i < team.size(); ++i) {
        const MemHero* hero = FindHero(player, team[i]);
        const bool isTwice = std::find(team.begin(), team.begin() + static_cast<std::ptrdiff_t>(i), team[i]) !=
                             team.begin() + static_cast<std::ptrdiff_t>(i);
        const bool isAway =
            std::ranges::any_of(MissionsOf(player), [&](const MissionNode& other) { return Contains(other.heroIds, team[i]); });
        if (!hero || hero->state != HERO_STATE_READY || isTwice || isAway) return HERO_NOT_FOUND;
    }
    mission.state = MISSION_STATE_TYPE_INPROGRESS;
    mission.heroIds = team;
    mission.endTime = NowMilliseconds() + static_cast<std::int64_t>(info.needHourTime * 3'600'000);
    return NONE;
}

const Handler<MSG_MISSION_OPERATION_REQ> operate = [](Player& player, const MsgMissionOperationReq& request) {
    auto& all = MissionsOf(player);
    const auto mission = std::ranges::find(all, request.missionId, &MissionNode::id);
    const ResMissionInfo* info = missions.Find(std::string_view(request.missionId));
    if (mission == all.end() || !info) return player.Refuse(QUEST_NOT_INPROGRESS);
    Finish(*mission);
    switch (request.op) {
    case Mission_Operation_Start:
        if (const ErrorCode trouble = Start(player, *mission, *info, request.heroIds); trouble != NONE)
            return player.Refuse(trouble);
        break;
    case Mission_Operation_Abandon:
        if (mission->state != MISSION_STATE_TYPE_INPROGRESS) return player.Refuse(QUEST_NOT_INPROGRESS);
        *mission = {.id = mission->id, .state = MISSION_STATE_TYPE_OPEN, .endTime = 0, .power = 0};
        break;
    case Mission_Operation_Claim_By_Gem:
        if (mission->state == MISSION_STATE_TYPE_INPROGRESS) {
            const auto seconds = static_cast<int>((mission->endTime - NowMilliseconds()) / 1000);
            if (!player.Take({{.thing = GameGemCurrency, .count = GemCostOf(seconds)}}))
                return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
            mission->state = MISSION_STATE_TYPE_COMPLETE;
        }
        [[fallthrough]];
    case Mission_Operation_Claim:
        if (mission->state != MISSION_STATE_TYPE_COMPLETE) return player.Refuse(MISSION_NOT_COMPLETE);
        return Claim(player, mission, *info, request.op);
    }
    player.Send<MSG_MISSION_OPERATION_RSP>({.op = request.op, .mission = *mission, .curList = all});
};

} // namespace

// The shortest mission comes first, so that a new player sees its result soon.
void OfferMissions(Player& player)
{
    if (!IsOpen(player)) return;
    auto& all = MissionsOf(player);
    std::erase_if(all, [](const MissionNode& mission) { return !missions.Find(std::string_view(mission.id)); });
    for (MissionNode& mission : all) Finish(mission);
    std::vector<const ResMissionInfo*> free;
    for (const ResMissionInfo& info : missions.Rows())
        if (!Contains(all, info.questID, &MissionNode::id) && HasBearer(player, info)) free.push_back(&info);
    const bool isFirst = all.empty();
    while (all.size() < kAtOnce && !free.empty()) {
        const float luck = Chance(Now(), static_cast<int>(free.size()));
        const auto shortest = std::ranges::min_element(free, {}, &ResMissionInfo::needHourTime);
        const auto chosen = isFirst && all.empty()
                                ? shortest
                                : free.begin() + static_cast<std::ptrdiff_t>(luck * static_cast<float>(free.size())) %
                                                     static_cast<std::ptrdiff_t>(free.size());
        all.push_back({.id = (*chosen)->questID, .state = MISSION_STATE_TYPE_OPEN, .endTime = 0, .power = 0});
        free.erase(chosen);
    }
}

} // namespace kelmor::practice
