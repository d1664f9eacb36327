#include "engine/Files.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "proto/Record.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Battles.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"
#include "server/features/Heroes.h"

#include <filesystem>
#include <map>

// The common parts of all battles. The account stores the current battle's answer, MSG_COMBAT_INIT_RSP; the world stores
// whether the fight is running.
namespace kelmor::practice
{

namespace
{

const ServerSetting<int> kTimeLimit{"PvpTimer", 0};

constexpr std::int64_t kBattlesOfAPlayer = 1'000'000, kKeptLogs = 300; // of a week: so far back go the lists of fights
constexpr std::size_t kLargestLog = 4 << 20; // a usual one has some 50,000 bytes, and no client reads answers above 16 MB

std::map<BattleMode, BattleRules>& Kinds()
{
    static std::map<BattleMode, BattleRules> kinds;
    return kinds;
}

std::vector<void (*)(Player&, const MsgCombatInitRsp&, std::vector<GameThingInfo>&)>& Besides()
{
    static std::vector<void (*)(Player&, const MsgCombatInitRsp&, std::vector<GameThingInfo>&)> besides;
    return besides;
}

StartedFight& FightOf(Player& player) { return player.World().Change<StartedFight>(player.Id()); }

void End(Player& player, MsgCombatEndReq report, bool isLeft = false);

void Leave(Player& player)
{
    const std::int64_t battle = player.Get<MSG_COMBAT_INIT_RSP>().battleId;
    if (IsFighting(player, battle)) End(player, {.battleId = battle, .result = CombatResult_Defeat}, true);
}
const BeforeEntry closed{[](Player& player) { // the game was closed; after a soft restart the fight continues
    if (!player.Plays()) Leave(player);
}};

// Some reports let the player choose one of several prizes. If the game was closed before, the first one comes by letter.
const BeforeEntry unchosen{[](Player& player) {
    if (player.Plays()) return; // the report may still be open
    for (const auto kind : {&MsgCombatEndRsp::worldBossCampaignResult, &MsgCombatEndRsp::tenHeroCampaignResult,
                            &MsgCombatEndRsp::allianceMiniBossResult, &MsgCombatEndRsp::randomChallengeCampaignResult}) {
        const std::vector<GameThingInfo> drops = (player.Get<MSG_COMBAT_END_RSP>().*kind)->lootDrops;
        if (drops.empty()) continue;
        (player.Change<MSG_COMBAT_END_RSP>().*kind).Make().lootDrops.clear();
        Post(player, {.title = "MAIL/UNCHOSEN", .text = "MAIL/UNCHOSEN_TEXT", .attachments = {drops.front()}});
    }
}};

// ---- begin

// The name under which the player shares the fight: its place, or the opponent.
std::string SharedAs(const Player& player, const MsgCombatInitRsp& battle)
{
    if (const Player* other = battle.opponentUserId.Get().empty() ? nullptr : player.Other(battle.opponentUserId))
        return std::string(other->Get<MSG_PLAYER_DATA_RSP>().name);
    for (const auto& place : {battle.realmId, battle.challengeId, battle.awakeningId, battle.campaignName})
        if (!place.Get().empty()) return std::string(place);
    return {};
}

ErrorCode WhyGone(const BattleRules& kind, Player& player, const MsgCombatInitReq& request)
{
    return kind.gone ? kind.gone(player, request) : NONE;
}

const Handler<MSG_COMBAT_INIT_REQ> begin = [](Player& player, const MsgCombatInitReq& request) {
    const auto kind = Kinds().find(request.mode);
    if (kind == Kinds().end()) return player.Refuse(SYSTEM);
    Leave(player);
    if (const ErrorCode gone = WhyGone(kind->second, player, request); gone != NONE) return player.Refuse(gone);
    MsgCombatInitRsp battle{.battleId = NextBattle(player),
                            .mode = request.mode,
                            .campaignName = request.campaignName,
                            .encounterName = request.encounterName,
                            .encounterDifficulty = request.encounterDifficulty,
                            .playerHeroes =
                                kind->second.heroes ? kind->second.heroes(player, request) : TeamOf(player, kind->second.team),
                            .playerCmdHeroId = request.commanderHeroId};
    if (battle.playerHeroes.empty()) return player.Refuse(BATTLE_TEAM_NOT_EXIST);
    if (const ErrorCode trouble = kind->second.begin(player, request, battle); trouble != NONE) return player.Refuse(trouble);
    if (!battle.shareDescId.Has()) battle.shareDescId = SharedAs(player, battle);
    player.Change<MSG_COMBAT_END_RSP>().result = CombatResult_Unknown;
    player.Change<MSG_COMBAT_INIT_REQ>() = request;
    player.Change<MSG_COMBAT_INIT_RSP>() = battle;
    player.Send<MSG_COMBAT_INIT_RSP>(std::move(battle));
};

const Handler<MSG_COMBAT_START_REQ> start = [](Player& player, const MsgCombatStartReq& request) {
    const MsgCombatInitRsp& battle = player.Get<MSG_COMBAT_INIT_RSP>();
    if (request.battleId < 1 || request.battleId != battle.battleId) return player.Refuse(BATTLE_NOT_EXIST);
    if (!IsFighting(player, battle.battleId)) { // a repeated request is paid only once
        if (player.Get<MSG_COMBAT_END_RSP>().result != CombatResult_Unknown) return player.Refuse(BATTLE_ALREADY_FINISHED);
        const BattleRules& kind = Kinds().at(battle.mode);
        const ErrorCode gone = WhyGone(kind, player, player.Get<MSG_COMBAT_INIT_REQ>()); // while the player prepared the fight
        if (gone != NONE) return player.Refuse(gone);
        std::vector<GameThingInfo> price = kind.cost ? kind.cost(player, battle) : std::vector<GameThingInfo>();
        if (!player.Take(price)) return player.Refuse(NOT_ENOUGH_FOOD);
        FightOf(player) = {.battleId = battle.battleId, .began = Now(), .cost = std::move(price)};
    }
    player.Send<MSG_COMBAT_START_RSP>({});
};

// ---- the log for replays

std::string LogPath(const Player& player, std::int64_t battleId)
{
    return player.BattleFolder() + "/" + std::to_string(battleId);
}

const Handler<MSG_COMBAT_REPLAY_SEGMENT_REQ> segment = [](Player& player, MsgCombatReplaySegmentReq& request) {
    if (!IsFighting(player, request.battleId)) return player.Refuse(BATTLE_NOT_EXIST);
    const int size = KeepLog(player, request.battleId, request.sequenceIndex, std::move(request.replayData.Make()));
    if (size < 0) return player.Refuse(SYSTEM); // the client tries again after a while
    player.Send<MSG_COMBAT_REPLAY_SEGMENT_RSP>({.battleId = request.battleId, .sequenceSize = size});
};

const Handler<MSG_COMBAT_REPLAY_REQ> replay = [](Player& player, const MsgCombatReplayReq& request) {
    auto log = ReadLog(player, request.battleId);
    if (!log || !log->replayData->header.Has()) return player.Refuse(BATTLE_INFO_NOT_EXIST);
    log->replayMode = request.replayMode;
    player.Send<MSG_COMBAT_REPLAY_RSP>(std::move(*log));
};

// ---- end

// Rejects impossible victories: the enemies' leader must have fallen, perhaps together with the last hero, or the winner has
// survivors, and either no enemies are left or the time is over.
bool IsVictory(const BattleRules& kind, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, std::size_t standing)
{
    if (report.result != CombatResult_Victory) return false;
    const auto isReported = [&](const BattleHero& enemy, bool stands) {
        return std::ranges::any_of(report.heroStatus, [&](const CombatHeroStatus& status) {
            return status.ownedBy == TEAM_ENEMY && status.heroId == enemy.memHero->id && (status.hp > 0) == stands;
        });
    };
    const auto isBeatenLeader = [&](const BattleHero& enemy) {
        return enemy.isBoss && isReported(enemy, false) && !isReported(enemy, true);
    };
    if (std::ranges::any_of(battle.configuredHeros, isBeatenLeader)) return true;
    const auto left = static_cast<std::size_t>(
        std::ranges::count_if(battle.configuredHeros, [&](const BattleHero& enemy) { return isReported(enemy, true); }));
    const bool isTimeOver = kTimeLimit > 0 && report.duration >= kTimeLimit;
    return standing > 0 && (left == 0 || isTimeOver || (kind.canEndEarly && standing > left));
}

// Impossible values are rejected, because they would reduce counters or overflow them.
void Bound(MsgCombatEndReq& report)
{
    constexpr std::size_t kMostFighters = 64;
    const auto bounded = [](int number) { return std::clamp(number, 0, 30'000'000); };
    report.duration = bounded(report.duration);
    report.progress = report.progress > 0 ? std::min<float>(report.progress, 1) : 0; // also if it is none
    report.heroStatus.resize(std::min(report.heroStatus.size(), kMostFighters));
    for (CombatHeroStatus& status : report.heroStatus) {
        status.hp = bounded(status.hp);
        status.causalty = bounded(status.causalty);
    }
}

const Handler<MSG_COMBAT_END_REQ> end = [](Player& player, MsgCombatEndReq& report) {
    if (report.battleId < 1 || report.battleId != player.Get<MSG_COMBAT_INIT_RSP>().battleId)
        return player.Refuse(BATTLE_NOT_EXIST);
    if (IsFighting(player, report.battleId)) return End(player, std::move(report));
    const MsgCombatEndRsp told = player.Get<MSG_COMBAT_END_RSP>();
    if (told.result == CombatResult_Unknown) return player.Refuse(BATTLE_ALREADY_FINISHED);
    player.Send<MSG_COMBAT_END_RSP>(told); // it may have been lost on the way
};

// The experience for each new star.
std::vector<int> ExpOfStars(const MsgCombatEndRsp& answer)
{
    const int before = answer.oldStar, parts = answer.starNum - before;
    if (parts < 1) return {};
    const auto* exp = FindIn(answer.rewards, GameExp, &GameThingInfo::thing);
    const int whole = exp ? int(exp->count) : 0;
    std::vector<int> each(before, 0);
    for (int i = 0; i < parts; ++i) each.push_back(whole * (i + 1) / parts - whole * i / parts);
    return each;
}

void End(Player& player, MsgCombatEndReq report, bool isLeft)
{
    Bound(report);
    const MsgCombatInitRsp battle = player.Get<MSG_COMBAT_INIT_RSP>();
    const BattleRules& kind = Kinds().at(battle.mode);
    FightOf(player).battleId = 0;
    if (!report.enableCommandSegmentSender && !isLeft) {
        const auto whole = static_cast<int>(report.replayData->commands.size());
        if (KeepLog(player, battle.battleId, 0, std::move(report.replayData.Make())) != whole)
            DropLog(player, battle.battleId); // what came before would show half a fight
    }
    DropLog(player, battle.battleId - kKeptLogs);

    MsgCombatEndRsp answer;
    for (const MemHero& hero : battle.playerHeroes) {
        const bool stands = std::ranges::any_of(report.heroStatus, [&](const CombatHeroStatus& status) {
            return status.ownedBy == TEAM_FRIEND && status.heroId == hero.id && status.hp > 0;
        });
        if (!stands) answer.deadHeroes.push_back(hero.id);
        answer.resultHeroes.push_back({.hero = hero, .lastExp = hero.exp}); // heroes gain no experience in fights
    }
    for (const CombatHeroStatus& status : report.heroStatus)
        if (status.ownedBy == TEAM_ENEMY && status.hp <= 0) answer.enemyDeadHeros.push_back(status.heroId);

    const std::size_t fallen = answer.deadHeroes.size();
    if (IsVictory(kind, battle, report, battle.playerHeroes.size() - fallen)) {
        answer.result = CombatResult_Victory;
        answer.score = fallen == 0 ? 90 : fallen == 1 ? 70 : 40;
    } else {
        answer.result = report.result == CombatResult_Retreat ? CombatResult_Retreat : CombatResult_Defeat;
        if (!kind.keepsCost) answer.rewards = PaidFor(player);
    }
    Log("Battle {}: {}{}", battle.battleId, EnumName(answer.result),
        isLeft ? ", because the player has left" : ". The client reports " + EnumName(report.result));
    MsgPlayerBehaviourInfoRsp& deeds = player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>();
    deeds.totalEncounter += 1;
    if (answer.result == CombatResult_Victory) deeds.encounterVictory += 1;
    deeds.totalKills += static_cast<int>(answer.enemyDeadHeros.size());

    if (answer.result == CombatResult_Victory || kind.keepsCost) NoteHires(player, battle.playerHeroes);
    kind.end(player, battle, report, answer);
    FightOf(player).cost.clear();
    if (answer.result == CombatResult_Victory) {
        AddBesides(player, battle, answer.rewards);
        answer.playerXp = ExpOfStars(answer);
    }
    if (kind.limited != GameNone)
        DropIfFull(player, kind.limited, {&answer.rewards, &answer.rewardsFirstConquering, &answer.rewardsFullStar});

    // The client adds some of the rewards itself when it gets the answer; the totals that follow are decisive.
    MsgCombatEndRsp unheard;
    MsgCombatEndRsp& told = isLeft ? unheard = std::move(answer) : player.Send<MSG_COMBAT_END_RSP>(std::move(answer));
    std::vector<GameThingInfo> rewards;
    const std::array lists{&told.rewards, &told.rewardsFirstConquering, &told.rewardsFullStar};
    for (const auto* list : lists) rewards.insert(rewards.end(), list->begin(), list->end());
    if (!rewards.empty()) {
        rewards = player.Give(std::move(rewards));
        auto next = rewards.begin();
        for (auto* list : lists)
            for (GameThingInfo& thing : *list) thing = std::move(*next++);
    }
    MsgCombatEndRsp kept = told;                   // for a repeated request after a lost answer
    if (!kept.randomChallengeCampaignResult.Has()) // something may still be chosen from the last one
        kept.randomChallengeCampaignResult = player.Get<MSG_COMBAT_END_RSP>().randomChallengeCampaignResult;
    player.Change<MSG_COMBAT_END_RSP>() = std::move(kept);
}

} // namespace

int BeganAt(const Player& player) { return player.World().Get<StartedFight>(player.Id()).began; }

const std::vector<GameThingInfo>& PaidFor(const Player& player) { return player.World().Get<StartedFight>(player.Id()).cost; }

bool IsFighting(const Player& player, std::int64_t battleId)
{
    return battleId > 0 && player.World().Get<StartedFight>(player.Id()).battleId == battleId;
}

std::optional<MsgCombatReplayRsp> ReadLog(const Player& player, std::int64_t battleId)
{
    const auto bytes = ReadFile(LogPath(player, battleId));
    return bytes ? TryRead<MsgCombatReplayRsp>(*bytes) : std::nullopt;
}

void DropLog(const Player& player, std::int64_t battleId)
{
    std::error_code ignored;
    std::filesystem::remove(LogPath(player, battleId), ignored);
}

// The commands from `index` on take the place of those that were there. The number of all; -1: they can't be written.
int KeepLog(const Player& player, std::int64_t battleId, int index, MsgCombatCommandSet&& part)
{
    MsgCombatReplayRsp log = ReadLog(player, battleId).value_or(MsgCombatReplayRsp{.battleId = battleId});
    MsgCombatCommandSet& set = log.replayData.Make();
    auto& commands = set.commands;
    const int held = static_cast<int>(commands.size());
    if (index < 0 || index > held) return held; // some between are lost: from there, please
    commands.resize(static_cast<std::size_t>(index));
    std::ranges::move(part.commands, std::back_inserter(commands));
    set.header = std::move(part.header);
    const MsgPlayerDataRsp& owner = player.Get<MSG_PLAYER_DATA_RSP>();
    log.ownerId = player.Id();
    log.ownerName = owner.name;
    log.ownerPortrait = owner.portrait;
    log.ownerPortraitFrame = owner.portraitFrame;
    log.realmId = player.Get<MSG_COMBAT_INIT_RSP>().realmId;
    log.descId = player.Get<MSG_COMBAT_INIT_RSP>().shareDescId;
    const std::string bytes = Write(log);
    if (bytes.size() > kLargestLog) return held;
    return ReplaceFile(LogPath(player, battleId), bytes) ? static_cast<int>(commands.size()) : -1;
}

// A battle's id consists of the player's id and a number. The last number is stored in MSG_COMBAT_REPLAY_REQ, because the
// player may be attacked during a fight.
std::int64_t NextBattle(Player& player)
{
    std::int64_t& last = player.Change<MSG_COMBAT_REPLAY_REQ>().battleId;
    return last = std::max({last, player.Get<MSG_COMBAT_INIT_RSP>().battleId,
                            *Parse<std::int64_t>(player.Id()) * kBattlesOfAPlayer}) +
                  1;
}

BesidesLoot::BesidesLoot(void (*add)(Player&, const MsgCombatInitRsp&, std::vector<GameThingInfo>&))
{
    Besides().push_back(add);
}

void AddBesides(Player& player, const MsgCombatInitRsp& battle, std::vector<GameThingInfo>& rewards)
{
    for (const auto add : Besides()) add(player, battle, rewards);
}

BattleKind::BattleKind(BattleRules rules)
{
    if (!Kinds().emplace(rules.mode, rules).second) throw std::logic_error("Two rules for " + EnumName(rules.mode));
}

BattleRules BattleKind::Exchange(BattleRules rules) { return std::exchange(Kinds()[rules.mode], rules); }

} // namespace kelmor::practice
