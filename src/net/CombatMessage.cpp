#include "net/CombatMessage.h"

#include "config/Session.h"
#include "core/BattleProgressContextLock.h"
#include "engine/Numbers.h"
#include "net/Send.h"
#include "proto/battle.pb.h"
#include "proto/event.pb.h"
#include "proto/pvp.pb.h"

namespace kelmor::CombatMessage
{

using namespace proto;

namespace
{
struct State
{
    bool isRevenge = false;
};
Session<State> s;

Opt<std::string> IfAny(std::string_view text) { return text.empty() ? Opt<std::string>() : Opt<std::string>(text); }

Outcome<Answer> SendInit(std::string_view commander, MsgCombatInitReq request)
{
    request.commanderHeroId = IfAny(commander);
    s->isRevenge = request.isRevenge;
    const Outcome<Answer> asked = Send<MSG_COMBAT_INIT_REQ>(std::move(request));
    BattleProgressContextLock::FreeWhen([asked] { return asked.IsDone(); });
    return asked;
}

Outcome<Answer> SendInit(BattleMode mode, Encounter where, CampaignDifficulty difficulty, std::string_view commander,
                         MsgCombatInitReq request = {})
{
    request.mode = mode;
    request.campaignName = where.campaignName;
    request.encounterName = where.encounterName;
    request.encounterDifficulty = difficulty;
    return SendInit(commander, std::move(request));
}
} // namespace

bool IsRevenge() { return s->isRevenge; }

std::string CorrectUnique(std::string_view campaignId, CampaignDifficulty difficulty)
{
    constexpr std::string_view kType = "CampaignDifficulty";
    return std::string(campaignId) + "_" + EnumName(difficulty).substr(kType.size());
}

Outcome<Answer> SendCampaignCombatInitReq(std::string_view campaignId, CampaignDifficulty difficulty,
                                          std::string_view commander)
{
    return SendInit(BATTLE_MODE_CAMPAIGN, {CorrectUnique(campaignId, difficulty), campaignId}, difficulty, commander);
}
Outcome<Answer> SendEventBossInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view commander)
{
    return SendInit(BATTLE_MODE_EVENT, boss, difficulty, commander);
}
Outcome<Answer> SendDailyChallengeInitReq(std::string_view challengeId, std::string_view playerId, std::string_view commander)
{
    return SendInit(
        commander,
        {.mode = BATTLE_MODE_DAILY_CHALLENGE, .dailyChallengeId = challengeId, .dailyChallengePlayerId = IfAny(playerId)});
}
Outcome<Answer> SendGuinnessChallengeInitReq(std::string_view challengeId, CampaignDifficulty difficulty,
                                             std::string_view commander)
{
    return SendInit(
        commander,
        {.mode = BATTLE_MODE_GUINNESS_CHALLENGE, .encounterDifficulty = difficulty, .guinnessChallengeId = challengeId});
}
Outcome<Answer> SendRandomChallengeInitReq(std::string_view challengeId, std::string_view commander)
{
    return SendInit(
        commander,
        {.mode = BATTLE_MODE_RANDOM_CHALLENGE, .campaignName = challengeId, .encounterDifficulty = CampaignDifficultyNormal});
}
Outcome<Answer> SendAwakeningTrialInitReq(std::string_view awakeningId, Encounter trial, std::string_view commander)
{
    return SendInit(BATTLE_MODE_AWAKENING, trial, CampaignDifficultyNormal, commander, {.awakeningId = awakeningId});
}
Outcome<Answer> SendSpecialChallengeInitReq(std::string_view challengeId, bool isHard, std::string_view commander)
{
    return SendInit(commander, {.mode = BATTLE_MODE_SPECIAL_CHALLENGE,
                                .dailyChallengeId = challengeId,
                                .challengeDifficult = isHard ? CHALLENGE_HARD : CHALLENGE_NORMAL});
}
Outcome<Answer> SendAllianceCampaignCombatInitReq(Encounter campaign, CampaignDifficulty difficulty, std::string_view commander)
{
    return SendInit(BATTLE_MODE_ALLIANCE_CAMPAIGN, campaign, difficulty, commander);
}
Outcome<Answer> SendAllianceCampaignCombatInitReq(std::string_view warNode, std::string_view nodeUserId,
                                                  std::string_view commander)
{
    return SendInit(commander, {.mode = BATTLE_MODE_ALLIANCE_WAR, .warNode = warNode, .warNodeUserId = nodeUserId});
}
Outcome<Answer> SendWorldBossCampaignCombatInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view commander)
{
    return SendInit(BATTLE_MODE_WORLDBOSS, boss, difficulty, commander);
}
Outcome<Answer> SendTenHeroCombatInitReq(Encounter boss, CampaignDifficulty difficulty)
{
    return SendInit(BATTLE_MODE_TEN_HERO, boss, difficulty, {});
}
Outcome<Answer> SendAllianceMiniBossCampaignCombatInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view key,
                                                          std::string_view commander)
{
    return SendInit(BATTLE_MODE_ALLIANCE_MINIBOSS, boss, difficulty, commander, {.allianceMiniBossId = key});
}
Outcome<Answer> SendMiniBossCampaignInitReq(CampaignDifficulty difficulty, std::string_view miniBossId,
                                            std::string_view commander)
{
    return SendInit(BATTLE_MODE_MINIBOSS, {miniBossId, miniBossId}, difficulty, commander, {.miniBossId = miniBossId});
}
Outcome<Answer> SendAutoChessCombatInitReq() { return SendInit({}, {.mode = BATTLE_MODE_AUTOCHESS}); }
Outcome<Answer> SendPvpCombatInitReq(int userIndex, std::string_view commander)
{
    return SendInit(commander, {.mode = BATTLE_MODE_SIEGE, .opponentUserIndex = userIndex});
}
Outcome<Answer> SendPvpChallengeCombatInitReq(std::string_view challengeId, std::string_view commander)
{
    return SendInit(commander, {.mode = BATTLE_MODE_SIEGE, .isChallenge = true, .challengeId = challengeId});
}
Outcome<Answer> SendRevengeCombatInitReq(std::int64_t revengeBattleId, std::string_view revengeId, std::string_view commander)
{
    return SendInit(commander,
                    {.mode = BATTLE_MODE_SIEGE, .isRevenge = true, .revengeId = revengeId, .revengeBattleId = revengeBattleId});
}
Outcome<Answer> SendPvpTestAllCombatInitReq(std::string_view challengeId, std::string_view commander)
{
    return SendInit(commander, {.mode = BATTLE_MODE_SIEGE, .challengeId = challengeId, .isPvpTest = true});
}
Outcome<Answer> SendCrusaderCombatInitReq(std::string_view commander)
{
    return SendInit(commander, {.mode = BATTLE_MODE_CRUSADER});
}
Outcome<Answer> SendTutorialCombatInitReq(std::string_view id)
{
    return SendInit({}, {.mode = BATTLE_MODE_TUTORIAL, .campaignName = id, .encounterName = ""});
}
Outcome<Answer> SendDungeonCombatInitReq(std::string_view id, std::string_view commander)
{
    return SendInit(commander, {.mode = BATTLE_MODE_DUNGEON, .dungeonId = id});
}
Outcome<Answer> SendRandomDungeonCombatInitReq(std::string_view id, std::string_view commander)
{
    return SendInit(commander, {.mode = BATTLE_MODE_RANDOM_DUNGEON, .dungeonId = id});
}
Outcome<Answer> SendTournamentComabtInitReq(std::string_view id, int defenderPos, TournamentFieldPhase phase)
{
    return SendInit(
        {}, {.mode = BATTLE_MODE_TOURNAMENT, .tournamentId = id, .tournamentPos = defenderPos, .tournamentPhase = phase});
}
Outcome<Answer> SendSiegeCombatInitReq(std::string_view opponentId, SiegeBuildingType building, std::string_view commander)
{
    return SendInit(commander,
                    {.mode = BATTLE_MODE_CITY_SIEGE, .siegeOpponentId = opponentId, .siegeOpponentBuilding = building});
}

Outcome<Answer> SendTVChannelHeartStreamerReq(std::string_view toUser, std::int64_t battleId)
{
    if (toUser.empty()) return {};
    return Send<MSG_TV_CHANNEL_HEART_STREAMER_REQ>({.toUser = toUser, .battleId = battleId});
}

} // namespace kelmor::CombatMessage
