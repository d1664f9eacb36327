#include "net/CombatMessage.h"

#include "config/Session.h"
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

void SendInit(std::string_view commander, MsgCombatInitReq request)
{
    request.commanderHeroId = IfAny(commander);
    s->isRevenge = request.isRevenge;
    Send<MSG_COMBAT_INIT_REQ>(std::move(request));
}

void SendInit(BattleMode mode, Encounter where, CampaignDifficulty difficulty, std::string_view commander,
              MsgCombatInitReq request = {})
{
    request.mode = mode;
    request.campaignName = where.campaignName;
    request.encounterName = where.encounterName;
    request.encounterDifficulty = difficulty;
    SendInit(commander, std::move(request));
}
} // namespace

bool IsRevenge() { return s->isRevenge; }

std::string CorrectUnique(std::string_view campaignId, CampaignDifficulty difficulty)
{
    constexpr std::string_view kType = "CampaignDifficulty";
    return std::string(campaignId) + "_" + EnumName(difficulty).substr(kType.size());
}

void SendCampaignCombatInitReq(std::string_view campaignId, CampaignDifficulty difficulty, std::string_view commander)
{
    SendInit(BATTLE_MODE_CAMPAIGN, {CorrectUnique(campaignId, difficulty), campaignId}, difficulty, commander);
}
void SendEventBossInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view commander)
{
    SendInit(BATTLE_MODE_EVENT, boss, difficulty, commander);
}
void SendDailyChallengeInitReq(std::string_view challengeId, std::string_view playerId, std::string_view commander)
{
    SendInit(commander,
             {.mode = BATTLE_MODE_DAILY_CHALLENGE, .dailyChallengeId = challengeId, .dailyChallengePlayerId = IfAny(playerId)});
}
void SendGuinnessChallengeInitReq(std::string_view challengeId, CampaignDifficulty difficulty, std::string_view commander)
{
    SendInit(commander,
             {.mode = BATTLE_MODE_GUINNESS_CHALLENGE, .encounterDifficulty = difficulty, .guinnessChallengeId = challengeId});
}
void SendRandomChallengeInitReq(std::string_view challengeId, std::string_view commander)
{
    SendInit(
        commander,
        {.mode = BATTLE_MODE_RANDOM_CHALLENGE, .campaignName = challengeId, .encounterDifficulty = CampaignDifficultyNormal});
}
void SendAwakeningTrialInitReq(std::string_view awakeningId, Encounter trial, std::string_view commander)
{
    SendInit(BATTLE_MODE_AWAKENING, trial, CampaignDifficultyNormal, commander, {.awakeningId = awakeningId});
}
void SendSpecialChallengeInitReq(std::string_view challengeId, bool isHard, std::string_view commander)
{
    SendInit(commander, {.mode = BATTLE_MODE_SPECIAL_CHALLENGE,
                         .dailyChallengeId = challengeId,
                         .challengeDifficult = isHard ? CHALLENGE_HARD : CHALLENGE_NORMAL});
}
void SendAllianceCampaignCombatInitReq(Encounter campaign, CampaignDifficulty difficulty, std::string_view commander)
{
    SendInit(BATTLE_MODE_ALLIANCE_CAMPAIGN, campaign, difficulty, commander);
}
void SendAllianceCampaignCombatInitReq(std::string_view warNode, std::string_view nodeUserId, std::string_view commander)
{
    SendInit(commander, {.mode = BATTLE_MODE_ALLIANCE_WAR, .warNode = warNode, .warNodeUserId = nodeUserId});
}
void SendWorldBossCampaignCombatInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view commander)
{
    SendInit(BATTLE_MODE_WORLDBOSS, boss, difficulty, commander);
}
void SendTenHeroCombatInitReq(Encounter boss, CampaignDifficulty difficulty)
{
    SendInit(BATTLE_MODE_TEN_HERO, boss, difficulty, {});
}
void SendAllianceMiniBossCampaignCombatInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view key,
                                               std::string_view commander)
{
    SendInit(BATTLE_MODE_ALLIANCE_MINIBOSS, boss, difficulty, commander, {.allianceMiniBossId = key});
}
void SendMiniBossCampaignInitReq(CampaignDifficulty difficulty, std::string_view miniBossId, std::string_view commander)
{
    SendInit(BATTLE_MODE_MINIBOSS, {miniBossId, miniBossId}, difficulty, commander, {.miniBossId = miniBossId});
}
void SendAutoChessCombatInitReq() { SendInit({}, {.mode = BATTLE_MODE_AUTOCHESS}); }
void SendPvpCombatInitReq(int userIndex, std::string_view commander)
{
    SendInit(commander, {.mode = BATTLE_MODE_SIEGE, .opponentUserIndex = userIndex});
}
void SendPvpChallengeCombatInitReq(std::string_view challengeId, std::string_view commander)
{
    SendInit(commander, {.mode = BATTLE_MODE_SIEGE, .isChallenge = true, .challengeId = challengeId});
}
void SendRevengeCombatInitReq(std::int64_t revengeBattleId, std::string_view revengeId, std::string_view commander)
{
    SendInit(commander,
             {.mode = BATTLE_MODE_SIEGE, .isRevenge = true, .revengeId = revengeId, .revengeBattleId = revengeBattleId});
}
void SendPvpTestAllCombatInitReq(std::string_view challengeId, std::string_view commander)
{
    SendInit(commander, {.mode = BATTLE_MODE_SIEGE, .challengeId = challengeId, .isPvpTest = true});
}
void SendCrusaderCombatInitReq(std::string_view commander) { SendInit(commander, {.mode = BATTLE_MODE_CRUSADER}); }
void SendTutorialCombatInitReq(std::string_view id)
{
    SendInit({}, {.mode = BATTLE_MODE_TUTORIAL, .campaignName = id, .encounterName = ""});
}
void SendDungeonCombatInitReq(std::string_view id, std::string_view commander)
{
    SendInit(commander, {.mode = BATTLE_MODE_DUNGEON, .dungeonId = id});
}
void SendRandomDungeonCombatInitReq(std::string_view id, std::string_view commander)
{
    SendInit(commander, {.mode = BATTLE_MODE_RANDOM_DUNGEON, .dungeonId = id});
}
void SendTournamentComabtInitReq(std::string_view id, int defenderPos, TournamentFieldPhase phase)
{
    SendInit({}, {.mode = BATTLE_MODE_TOURNAMENT, .tournamentId = id, .tournamentPos = defenderPos, .tournamentPhase = phase});
}
void SendSiegeCombatInitReq(std::string_view opponentId, SiegeBuildingType building, std::string_view commander)
{
    SendInit(commander, {.mode = BATTLE_MODE_CITY_SIEGE, .siegeOpponentId = opponentId, .siegeOpponentBuilding = building});
}

void SendCombatStartReq(std::int64_t battleId) { Send<MSG_COMBAT_START_REQ>({.battleId = battleId}); }
void SendCombatEnd(MsgCombatEndReq req) { Send<MSG_COMBAT_END_REQ>(std::move(req)); }
void SendTOCCombatRaid(std::int64_t battleId) { Send<MSG_CRUSADER_RAID_REQ>({.battleId = battleId}); }
void SendCampaignRaidReq(std::string_view campaign, int count, int challengeTickets)
{
    Send<MSG_CAMPAIGN_RAID_REQ>({.raidCount = count, .raidCampaign = campaign, .challangeTicketsCount = challengeTickets});
}
void SendCombatBattleListReq() { Send<MSG_COMBAT_BATTLE_LIST_REQ>({}); }
void SendCombatReplayReq(ReplayMode mode, std::int64_t battleId)
{
    Send<MSG_COMBAT_REPLAY_REQ>({.battleId = battleId, .replayMode = mode});
}
void SendCombatReplaySummaryReq(std::string_view userId, std::int64_t battleId)
{
    Send<MSG_COMBAT_REPLAY_SUMMARY_REQ>({.userId = userId, .battleId = battleId});
}
void SendCombatOpponentListReq(bool getCurrent) { Send<MSG_COMBAT_OPPONENT_LIST_REQ>({.isGetCurrent = getCurrent}); }
void SendCombatPvpChallengeReq(std::string_view playerId) { Send<MSG_COMBAT_PVP_CHALLENGE_OPPONENT_REQ>({.userId = playerId}); }
void SendCombatPvpTestAllReq(std::string_view playerId) { Send<MSG_COMBAT_PVP_TEST_REQ>({.userId = playerId}); }
void SendTVChannelMatchReq(int channelId, bool firstReq, int currentSeqNum)
{
    Send<MSG_TV_CHANNEL_MATCH_REQ>({.channelId = channelId, .isFirstReq = firstReq, .currentSeqNum = currentSeqNum});
}
void SendTVChannelHeartStreamerReq(std::string_view toUser, std::int64_t battleId)
{
    if (!toUser.empty()) Send<MSG_TV_CHANNEL_HEART_STREAMER_REQ>({.toUser = toUser, .battleId = battleId});
}

} // namespace kelmor::CombatMessage
