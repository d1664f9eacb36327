#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// What features ask about battles. A way to start one names its mode and what that mode needs; the answer loads the battle.
namespace kelmor
{

namespace proto
{
enum CampaignDifficulty : std::int32_t;
enum ReplayMode : std::int32_t;
enum SiegeBuildingType : std::int32_t;
enum TournamentFieldPhase : std::int32_t;
struct MsgCombatEndReq;
} // namespace proto

namespace CombatMessage
{

using proto::CampaignDifficulty;

// Where a boss or an alliance's campaign is fought: its sheets name the two.
struct Encounter
{
    std::string_view campaignName, encounterName;
};

// The commander is a hero's id; empty: none.
void SendCampaignCombatInitReq(std::string_view campaignId, CampaignDifficulty difficulty, std::string_view commander);
void SendEventBossInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view commander);
void SendDailyChallengeInitReq(std::string_view challengeId, std::string_view playerId, std::string_view commander);
void SendGuinnessChallengeInitReq(std::string_view challengeId, CampaignDifficulty difficulty, std::string_view commander);
void SendRandomChallengeInitReq(std::string_view challengeId, std::string_view commander);
void SendAwakeningTrialInitReq(std::string_view awakeningId, Encounter trial, std::string_view commander);
void SendSpecialChallengeInitReq(std::string_view challengeId, bool isHard, std::string_view commander);
void SendAllianceCampaignCombatInitReq(Encounter campaign, CampaignDifficulty difficulty, std::string_view commander);
void SendAllianceCampaignCombatInitReq(std::string_view warNode, std::string_view nodeUserId, std::string_view commander);
void SendWorldBossCampaignCombatInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view commander);
void SendTenHeroCombatInitReq(Encounter boss, CampaignDifficulty difficulty);
void SendAllianceMiniBossCampaignCombatInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view key,
                                               std::string_view commander);
void SendMiniBossCampaignInitReq(CampaignDifficulty difficulty, std::string_view miniBossId, std::string_view commander);
void SendAutoChessCombatInitReq();
void SendPvpCombatInitReq(int userIndex, std::string_view commander);
void SendPvpChallengeCombatInitReq(std::string_view challengeId, std::string_view commander);
void SendRevengeCombatInitReq(std::int64_t revengeBattleId, std::string_view revengeId, std::string_view commander);
void SendPvpTestAllCombatInitReq(std::string_view challengeId, std::string_view commander);
void SendCrusaderCombatInitReq(std::string_view commander);
void SendTutorialCombatInitReq(std::string_view id);
void SendDungeonCombatInitReq(std::string_view id, std::string_view commander);
void SendRandomDungeonCombatInitReq(std::string_view id, std::string_view commander);
void SendTournamentComabtInitReq(std::string_view id, int defenderPos, proto::TournamentFieldPhase phase);
void SendSiegeCombatInitReq(std::string_view opponentId, proto::SiegeBuildingType building, std::string_view commander);
// Whether the latest of them was for revenge.
bool IsRevenge();

// The campaign's name on the wire, which differs by difficulty: "c1_Elite".
std::string CorrectUnique(std::string_view campaignId, CampaignDifficulty difficulty);

void SendCombatStartReq(std::int64_t battleId);
void SendCombatEnd(proto::MsgCombatEndReq req);
void SendTOCCombatRaid(std::int64_t battleId); // the index of the tier
void SendCampaignRaidReq(std::string_view campaign, int count, int challengeTickets);
void SendCombatBattleListReq();
void SendCombatReplayReq(proto::ReplayMode mode, std::int64_t battleId);
void SendCombatReplaySummaryReq(std::string_view userId, std::int64_t battleId);
void SendCombatOpponentListReq(bool getCurrent);
void SendCombatPvpChallengeReq(std::string_view playerId);
void SendCombatPvpTestAllReq(std::string_view playerId);
void SendTVChannelMatchReq(int channelId, bool firstReq, int currentSeqNum);
void SendTVChannelHeartStreamerReq(std::string_view toUser, std::int64_t battleId);

} // namespace CombatMessage
} // namespace kelmor
