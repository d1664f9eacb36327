#pragma once

#include "net/Send.h"

#include <cstdint>
#include <string>
#include <string_view>

// Requests that start a battle. Each function sets its mode and the data for it; the answer loads the battle. Requests during
// and after a battle don't need such functions: see net/Send.h.
namespace kelmor
{

namespace proto
{
enum CampaignDifficulty : std::int32_t;
enum SiegeBuildingType : std::int32_t;
enum TournamentFieldPhase : std::int32_t;
} // namespace proto

namespace CombatMessage
{

using proto::CampaignDifficulty;

// The names in the sheets for a battle against a boss or in an alliance campaign.
struct Encounter
{
    std::string_view campaignName, encounterName;
};

// `commander` is a hero's id; empty: none.
Outcome<Answer> SendCampaignCombatInitReq(std::string_view campaignId, CampaignDifficulty difficulty,
                                          std::string_view commander);
Outcome<Answer> SendEventBossInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view commander);
Outcome<Answer> SendDailyChallengeInitReq(std::string_view challengeId, std::string_view playerId, std::string_view commander);
Outcome<Answer> SendGuinnessChallengeInitReq(std::string_view challengeId, CampaignDifficulty difficulty,
                                             std::string_view commander);
Outcome<Answer> SendRandomChallengeInitReq(std::string_view challengeId, std::string_view commander);
Outcome<Answer> SendAwakeningTrialInitReq(std::string_view awakeningId, Encounter trial, std::string_view commander);
Outcome<Answer> SendSpecialChallengeInitReq(std::string_view challengeId, bool isHard, std::string_view commander);
Outcome<Answer> SendAllianceCampaignCombatInitReq(Encounter campaign, CampaignDifficulty difficulty,
                                                  std::string_view commander);
Outcome<Answer> SendAllianceCampaignCombatInitReq(std::string_view warNode, std::string_view nodeUserId,
                                                  std::string_view commander);
Outcome<Answer> SendWorldBossCampaignCombatInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view commander);
Outcome<Answer> SendTenHeroCombatInitReq(Encounter boss, CampaignDifficulty difficulty);
Outcome<Answer> SendAllianceMiniBossCampaignCombatInitReq(Encounter boss, CampaignDifficulty difficulty, std::string_view key,
                                                          std::string_view commander);
Outcome<Answer> SendMiniBossCampaignInitReq(CampaignDifficulty difficulty, std::string_view miniBossId,
                                            std::string_view commander);
Outcome<Answer> SendAutoChessCombatInitReq();
Outcome<Answer> SendPvpCombatInitReq(int userIndex, std::string_view commander);
Outcome<Answer> SendPvpChallengeCombatInitReq(std::string_view challengeId, std::string_view commander);
Outcome<Answer> SendRevengeCombatInitReq(std::int64_t revengeBattleId, std::string_view revengeId, std::string_view commander);
Outcome<Answer> SendPvpTestAllCombatInitReq(std::string_view challengeId, std::string_view commander);
Outcome<Answer> SendCrusaderCombatInitReq(std::string_view commander);
Outcome<Answer> SendTutorialCombatInitReq(std::string_view id);
Outcome<Answer> SendDungeonCombatInitReq(std::string_view id, std::string_view commander);
Outcome<Answer> SendRandomDungeonCombatInitReq(std::string_view id, std::string_view commander);
Outcome<Answer> SendTournamentComabtInitReq(std::string_view id, int defenderPos, proto::TournamentFieldPhase phase);
Outcome<Answer> SendSiegeCombatInitReq(std::string_view opponentId, proto::SiegeBuildingType building,
                                       std::string_view commander);
// Whether the latest of these requests was for revenge.
bool IsRevenge();

// The node's name on the server, which depends on the difficulty: "C1_E1_Elite".
std::string CorrectUnique(std::string_view campaignId, CampaignDifficulty difficulty);

Outcome<Answer> SendTVChannelHeartStreamerReq(std::string_view toUser, std::int64_t battleId); // nothing if `toUser` is empty

} // namespace CombatMessage
} // namespace kelmor
