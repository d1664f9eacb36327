#include "modes/tv/TvMatch.h"

#include "battle/ui/UIEnergyGrid.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/units/HeroCards.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/TextFormat.h"
#include "player/Player.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<TVChannelRes> channels{"TVChannel", [](Columns<TVChannelRes>& column) {
                                      column("ID", &TVChannelRes::Id).Key();
                                      column("Name Loc", &TVChannelRes::NameLocKey);
                                      column("Chat Channel", &TVChannelRes::ChatChannel);
                                  }};

std::string NodeName(const std::string& key, int tier)
{
    if (key.empty()) return {};
    const std::string name = Localisation::Get(key);
    return tier < 1 ? name : name + " (" + Format(Localisation::Get("CAMPAIGN/TIER_INFO"), std::to_string(tier)) + ")";
}

float Share(float value, float best) { return best > 0 ? std::clamp(value / best, 0.0f, 1.0f) : 0; }
} // namespace

const TVChannelRes& GetTVChannel(int id)
{
    static const TVChannelRes none;
    if (const TVChannelRes* channel = channels.Find(id)) return *channel;
    LogError("TVChannelRes: Unable to find channel with ID {}", id);
    return none;
}

std::string TVUIData::EnemyName() const
{
    if (!CampaignName.empty()) return NodeName(CampaignName, CampaignTier);
    return EnemyInfo.name.empty() ? Localisation::Get("CAMPAIGN/ENEMY_NAME") : EnemyInfo.name;
}

std::shared_ptr<const TVUIData> ReadMatch(const Answer& answered)
{
    const MsgTVMatchRsp& answer = answered.Get<MSG_TV_CHANNEL_MATCH_RSP>();
    if (answer.channelStatus != TVS_MatchAvailable) return nullptr;
    const MsgCombatCommandSet& log = *answer.replayData;
    if (!log.header.Has() || log.header->battleId < 1 || log.commands.empty()) {
        LogWarning("The TV's match {} has no log", answer.matchSeqNum.Get());
        return nullptr;
    }
    auto match = std::make_shared<TVUIData>();
    if (answer.playerInfo.Has()) match->PlayerInfo = UIReplayPlayerInfo(*answer.playerInfo);
    if (answer.enemyInfo.Has()) match->EnemyInfo = UIReplayPlayerInfo(*answer.enemyInfo);
    match->NextPlayer = answer.nextPlayerInfo->name;
    match->NextEnemy = answer.nextEnemyInfo.Has() ? std::string(answer.nextEnemyInfo->name)
                                                  : NodeName(answer.nextCampaignName, answer.nextCampaignTier);
    match->WinnerId = answer.winnerId;
    match->CampaignName = answer.campaignName;
    match->CampaignTier = answer.campaignTier;
    match->PveIcon = answer.pveIcon;
    match->PveFrame = answer.pveFrame;
    match->sequence = answer.matchSeqNum;
    match->combatTime = answer.combatMatchTime / 1000.0;
    for (const TVAudienceRewardInfoDetail& reward : answer.rewardInfos)
        if (reward.userId == Me().UserId()) { // the last one decides: it may withdraw the one before
            const bool canClaim = reward.canCalim && reward.displayTime > 0;
            match->rewardCode = canClaim ? std::string(reward.code) : std::string();
            match->rewardAt = canClaim ? Clock::Real() + reward.displayTime : 0;
        }
    // Shares the answer's memory instead of copying the log.
    match->log = std::shared_ptr<const MsgCombatCommandSet>(answered.body, &log);
    if (answer.nextBattleInfo.Has()) match->next.header = *answer.nextBattleInfo;
    return match;
}

UICombatReportStats GetMatchStats(const TVUIData& match)
{
    UICombatReportStats stats{.playerName = match.PlayerInfo.name,
                              .opponentName = match.EnemyInfo.name.empty() ? match.EnemyName() : match.EnemyInfo.name,
                              .battleId = match.BattleId(),
                              .canReplay = false};
    if (!match.log) return stats;
    const MsgCombatCommandSetHeader& header = *match.log->header;
    float dealt = 0, taken = 0, healed = 0;
    for (const auto* side : {&header.playerHeroes, &header.enemyHeroes})
        for (const BattleHero& hero : *side) {
            dealt = std::max(dealt, hero.tvCombatStats->damageTotalGiven.Get());
            taken = std::max(taken, hero.tvCombatStats->damageTotalTaken.Get());
            healed = std::max(healed, hero.tvCombatStats->healTotalGiven.Get());
        }
    const auto add = [&](const std::vector<BattleHero>& side, std::vector<UICombatReportHeroStatsInfo>& rows, int& damage,
                         int& healing) {
        float allDamage = 0, allHealing = 0;
        for (const BattleHero& hero : side) {
            const TVCombatStats& done = *hero.tvCombatStats;
            allDamage += done.damageTotalGiven;
            allHealing += done.healTotalGiven;
            const HeroDef* def = HeroMgr::GetDef(hero.memHero->id);
            rows.push_back({.id = hero.memHero->id,
                            .icon = def ? HeroMgr::GetPortrait(*def, hero.memHero->skinSlot) : std::string(),
                            .frame = FrameColorOf(*hero.memHero),
                            .starRating = hero.memHero->star,
                            .level = hero.memHero->level,
                            .damageDealt = static_cast<int>(done.damageTotalGiven),
                            .damageTaken = static_cast<int>(done.damageTotalTaken),
                            .healingDealt = static_cast<int>(done.healTotalGiven),
                            .energyCount = done.energyGenerated / UIEnergyGrid::ENERGY_DIVIDER,
                            .dealtProgress = Share(done.damageTotalGiven, dealt),
                            .takenProgress = Share(done.damageTotalTaken, taken),
                            .healingDealtProgress = Share(done.healTotalGiven, healed)});
        }
        damage = static_cast<int>(allDamage);
        healing = static_cast<int>(allHealing);
    };
    add(header.playerHeroes, stats.playerHeroes, stats.playerDamageSummary, stats.playerHealingSummary);
    add(header.enemyHeroes, stats.opponentHeros, stats.opponentDamageSummary, stats.opponentHealingSummary);
    return stats;
}

} // namespace kelmor
