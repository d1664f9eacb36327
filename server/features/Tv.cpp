#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Challenges.h"
#include "server/Chat.h"
#include "server/Codes.h"
#include "server/Deeds.h"
#include "server/Fights.h"
#include "server/Handler.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <algorithm>

// The arena's TV. The first channel shows fights between residents, the second one players' victories. All viewers of a channel
// get the same fight and its current time. Fights are only calculated for requests.
namespace kelmor::practice
{

namespace
{

constexpr int kArena = 1, kOwn = 2;
constexpr int kAround = 25; // seconds for the announcement and the result
constexpr int kNotice = 120, kNoticesApart = 3600;
constexpr int kLongest = 600; // seconds; a player's log may claim any length, and would block the channel that long
constexpr std::size_t kMostOwn = 10;
constexpr int kGemsADay = 10; // one for each fight
const ServerSetting<std::string> kUnlock{"TVUnlock", ""};

struct NodeRow
{
    std::string name, text;
};
const ServerSheet<NodeRow> nodes{"CampaignInfo", [](Columns<NodeRow>& column) {
                                     column("Name", &NodeRow::name).Key();
                                     column("LocTagName", &NodeRow::text);
                                 }};
struct FaceRow
{
    std::string hero, portrait;
};
const ServerSheet<FaceRow> faces{"HeroDef", [](Columns<FaceRow>& column) {
                                     column("Identifier", &FaceRow::hero).Key();
                                     column("Portrait", &FaceRow::portrait);
                                 }};

// ---- the schedule

int LengthOf(const TvChannel& channel) { return channel.fights.front().duration + kAround; }
bool IsOn(const TvChannel& channel)
{
    return channel.start > 0 && !channel.fights.empty() && Now() < channel.start + LengthOf(channel);
}

void Begin(TvChannel& channel, int start)
{
    channel.number += 1;
    channel.start = start;
}

// Players of similar power, so that the result is open. Ysolde has the first fight.
TvFight PairOf(World& world, int number)
{
    std::vector<std::pair<int, const Player*>> people;
    for (const Player* one : world.Everybody())
        if (FindResident(*one)) people.emplace_back(TeamPowerOf(*one), one);
    if (people.size() < 2) return {};
    std::ranges::sort(people, {}, [](const auto& one) { return std::pair(one.first, one.second->Id()); });
    const auto ysolde = std::ranges::find(people, world.FindByName("Ysolde"), &std::pair<int, const Player*>::second);
    const std::size_t chosen =
        number == 1 && ysolde != people.end()
            ? static_cast<std::size_t>(ysolde - people.begin())
            : static_cast<std::size_t>(Chance(number) * static_cast<float>(people.size())) % people.size();
    return {.userId = people[chosen].second->Id(), .opponentId = people[chosen > 0 ? chosen - 1 : 1].second->Id()};
}

bool Fight(World& world, TvFight& fight)
{
    Player* one = world.Find(fight.userId);
    const Player* other = world.Find(fight.opponentId);
    const auto end = one && other ? FightOut(*one, *other) : std::nullopt;
    if (!end) return false;
    fight.battleId = end->battleId;
    fight.isWon = end->result == CombatResult_Victory;
    fight.duration = end->duration;
    return true;
}

void TurnArena(World& world, TvChannel& channel)
{
    if (IsOn(channel)) return;
    auto& fights = channel.fights;
    if (channel.start > 0 && !fights.empty()) {
        if (const Player* one = world.Find(fights.front().userId)) DropLog(*one, fights.front().battleId);
        fights.erase(fights.begin());
    }
    channel.start = 0;
    // Also calculates the next fight, because its teams are announced in advance.
    while (fights.size() < 2) fights.push_back(PairOf(world, channel.number + 1 + static_cast<int>(fights.size())));
    for (TvFight& fight : fights)
        if (fight.battleId < 1 && !Fight(world, fight)) return fights.clear();
    Begin(channel, Now());
    const std::string room = Chat::Tv(world, kArena); // others watch as well
    Chat::LetTalk(room, world.Everybody(), "TvBegins", 14);
    Chat::LetTalk(room, world.Everybody(), "TvEnds", fights.front().duration + 14);
}

// Shows the players' fights in turn. An announced fight starts at its time, or waits for the next viewer.
void TurnOwn(TvChannel& channel)
{
    auto& fights = channel.fights;
    const auto due = std::ranges::find_if(fights, [](const TvFight& fight) { return fight.due > 0 && fight.due <= Now(); });
    if (due != fights.end()) {
        std::rotate(fights.begin(), due, due + 1);
        const int start = fights.front().due;
        fights.front().due = 0;
        return Begin(channel, Now() < start + fights.front().duration ? start : Now());
    }
    if (IsOn(channel)) return;
    if (channel.start > 0 && !fights.empty()) std::rotate(fights.begin(), fights.begin() + 1, fights.end());
    channel.start = 0;
    const auto next = std::ranges::find_if(fights, [](const TvFight& fight) { return fight.due == 0; });
    if (next == fights.end()) return;
    std::rotate(fights.begin(), next, next + 1);
    Begin(channel, Now());
}

// ---- what a client asks

template <class Name, class Tier>
void TellNode(const std::string& node, Name& name, Tier& tier)
{
    name = nodes.Get(node.substr(0, node.rfind('_'))).text;
    if (node.ends_with("_Elite")) tier = 2;
    if (node.ends_with("_Hell")) tier = 3;
}

std::string FaceOf(const std::vector<BattleHero>& enemies)
{
    const auto* boss = FindIn(enemies, [](const BattleHero& enemy) { return enemy.isBoss.Get(); });
    if (enemies.empty()) return {};
    return faces.Get((boss ? *boss : enemies.front()).memHero->id).portrait;
}

const Handler<MSG_TV_CHANNEL_MATCH_REQ> match = [](Player& player, const MsgTVMatchReq& request) {
    World& world = player.World();
    const int id = request.channelId == kOwn ? kOwn : kArena;
    TvChannel& channel = world.Change<TvChannel>(std::to_string(id));
    id == kOwn ? TurnOwn(channel) : TurnArena(world, channel);
    MsgTVMatchRsp& answer = player.Send<MSG_TV_CHANNEL_MATCH_RSP>({.channelStatus = TVS_ChannelEmpty});
    const auto wait = [&](int seconds) {
        answer.channelStatus = TVS_WaitForNextMatch;
        answer.timeToNextMatchMs = std::max(seconds, 1) * 1000;
    };
    if (channel.fights.empty()) return;
    const TvFight& fight = channel.fights.front();
    if (!IsOn(channel)) return wait(fight.due - Now());
    const int passed = Now() - channel.start;
    if (!request.isFirstReq && request.currentSeqNum == channel.number) return wait(LengthOf(channel) - passed);
    const Player* one = world.Find(fight.userId);
    auto log = one ? ReadLog(*one, fight.battleId) : std::nullopt;
    if (!log) { // the log has been replaced by later fights
        channel.start = 0;
        channel.fights.erase(channel.fights.begin());
        return;
    }
    const MsgCombatCommandSetHeader& header = *log->replayData->header;
    answer.channelStatus = TVS_MatchAvailable;
    answer.matchSeqNum = channel.number;
    answer.currentMatchTime = passed * 1000;
    answer.totalMatchTime = LengthOf(channel) * 1000;
    answer.combatMatchTime = fight.duration * 1000;
    answer.winnerId = fight.isWon ? fight.userId : fight.opponentId;
    answer.playerInfo = SideOf(*one, PowerOf(header.playerHeroes));
    if (const Player* other = world.Find(fight.opponentId)) {
        answer.enemyInfo = SideOf(*other, PowerOf(header.enemyHeroes));
    } else {
        TellNode(fight.node, answer.campaignName, answer.campaignTier);
        answer.pveIcon = FaceOf(header.enemyHeroes);
    }
    answer.replayData = std::move(log->replayData);
    const std::string code = "TV-" + std::to_string(id) + "-" + std::to_string(channel.number);
    if (GemsToday(player) < kGemsADay && OfferGems(player, code, 1))
        answer.rewardInfos.push_back(
            {.userId = player.Id(), .displayTime = std::min(25, 8 + fight.duration / 2), .code = code, .canCalim = true});
    if (channel.fights.size() < 2) return;
    const TvFight& next = channel.fights[1];
    if (const Player* whose = world.Find(next.userId)) {
        answer.nextPlayerInfo = SideOf(*whose, 0);
        if (const auto coming = ReadLog(*whose, next.battleId)) answer.nextBattleInfo = *coming->replayData->header;
    }
    if (const Player* other = world.Find(next.opponentId))
        answer.nextEnemyInfo = SideOf(*other, 0);
    else
        TellNode(next.node, answer.nextCampaignName, answer.nextCampaignTier);
};

const Handler<MSG_TV_CHANGE_CHANNEL_REQ> change = [](Player& player, const MsgTVChangeChannelReq& request) {
    const int channel = request.channel == kOwn ? kArena : kOwn;
    player.Change<MSG_PLAYER_DATA_RSP>().tvChannel = channel;
    player.Send<MSG_TV_CHANGE_CHANNEL_RSP>({.channel = channel});
};

// ---- the players' own

const Counter victories{[](Player& player, const Happening& deed) {
    if (deed.kind != GAME_EVENT_TYPE_CAMPAIGN || !HasWon(player, kUnlock)) return;
    World& world = player.World();
    if (deed.id == kUnlock.Get()) { // the player has unlocked TV; Ysolde's fight comes first
        if (world.Get<TvChannel>(std::to_string(kArena)).number == 0)
            Chat::LetTalk(Chat::To(player), world.Everybody(), "TvOpens", 3);
        return;
    }
    const MsgCombatInitRsp& battle = player.Get<MSG_COMBAT_INIT_RSP>();
    const bool isFought = battle.campaignName == deed.id && player.Get<MSG_COMBAT_END_RSP>().result == CombatResult_Unknown;
    TvChannel& channel = world.Change<TvChannel>(std::to_string(kOwn));
    if (deed.count < 90 || !isFought || Now() - channel.announced < kNoticesApart) return;
    const auto log = ReadLog(player, battle.battleId);
    if (!log || log->replayData->commands.empty()) return;
    channel.announced = Now();
    channel.fights.push_back({.userId = player.Id(),
                              .node = deed.id,
                              .battleId = battle.battleId,
                              .isWon = true,
                              .duration = std::clamp(RoundUp(log->replayData->commands.back().header->timestamp), 0, kLongest),
                              .due = Now() + kNotice});
    if (channel.fights.size() > kMostOwn) channel.fights.erase(channel.fights.begin() + 1);
    player.Send<MSG_TV_STREAMER_PERSPECTIVE_RSP>({.state = true, .time = kNotice, .channel = kOwn});
}};

} // namespace

} // namespace kelmor::practice
