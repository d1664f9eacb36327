#include "battle/Modes.h"

#include "battle/Battle.h"
#include "battle/Ways.h"
#include "core/Lessons.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "proto/battle.pb.h"

#include <array>
#include <optional>
#include <stdexcept>

namespace kelmor
{
using namespace proto;

namespace
{
using enum ContextNodeType;
constexpr char kPveTimer[] = "PveTimerEnable", kBossTimer[] = "BossTimerEnable";

std::string_view SiegeReport(const MsgCombatEndRsp& end)
{
    return end.siegeBuilding == SIEGE_BUILDING_CITADEL ? "CombatReportSiege" : "CombatReportSiegeFortress";
}
std::string_view AwakeningReport(const MsgCombatEndRsp& end)
{
    constexpr int kComplete = 10000;
    return end.awakeningResult->progress == kComplete ? "" : "AwakeningCampaignReport";
}
std::string_view WorldBossReport(const MsgCombatEndRsp& end)
{
    return end.worldBossCampaignResult.Has() ? "WorldBossCampaignReport" : "";
}
std::string_view TenHeroReport(const MsgCombatEndRsp& end)
{
    return end.tenHeroCampaignResult.Has() ? "WorldBossCampaignReport" : "";
}
std::string_view RandomChallengeReport(const MsgCombatEndRsp& end)
{
    if (end.result != CombatResult_Victory) return "CombatReport";
    return end.randomChallengeCampaignResult.Has() ? "AllianceCampaignReport" : "";
}

// ---- where they lead

bool IsWon(const MsgCombatEndRsp& end) { return end.result == CombatResult_Victory; }
bool HasEnded(const MsgCombatEndRsp& end) { return end.result != CombatResult_Unknown; }

template <ContextNodeType place, bool isAlways = false>
BattleWay To(const struct Battle&, const MsgCombatEndRsp&)
{
    return {.to = place, .isAlways = isAlways};
}
template <ContextNodeType atEnd, ContextNodeType before>
BattleWay To(const struct Battle&, const MsgCombatEndRsp& end)
{
    return {.to = HasEnded(end) ? atEnd : before};
}

BattleWay ArenaWay(const struct Battle&, const MsgCombatEndRsp& end)
{
    return {.to = end.isPvpTestAll ? AllianceMain : end.isPvpChallenge ? PvpRanking : PvpSetup};
}
BattleWay DungeonWay(const struct Battle&, const MsgCombatEndRsp& end)
{
    const bool isFromTheRoad = HasEnded(end) && end.realmResult->tier == 1 && !IsWon(end); // there the first tier was met
    return {.to = isFromTheRoad ? CampaignRegion : RolSetup};
}
BattleWay WarWay(const struct Battle&, const MsgCombatEndRsp& end)
{
    if (!end.firstTimeVictory) return {.to = AllianceWarMap};
    return {.to = AllianceWarMap, .then = DefendDeploy}; // after a victory the place can be defended
}
BattleWay SiegeWay(const struct Battle&, const MsgCombatEndRsp& end)
{
    if (!HasEnded(end)) return {.to = SiegeSetup};
    if (end.result == CombatResult_Retreat && end.resultHeroes.empty()) { // reported wherever the player was
        const ContextNodeType place = ClientContext::Instance().GetStackTopType();
        return {.to = place == Siege || place == SiegeEditTeam ? SiegeSetup : place};
    }
    return {.to = end.siegeBuilding == SIEGE_BUILDING_CITADEL && IsWon(end) ? SiegeSetup : Siege};
}

// Trials are reached from the hero's page or from that of the ten heroes.
BattleWay AwakeningWay(const struct Battle& battle, const MsgCombatEndRsp&)
{
    if (battle.isReplay) return {.to = None};
    return {.to = ClientContext::Instance().HasNodeInStack(TenHeroEditTeam) ? TenHeroEditTeam : HeroTempleSelect};
}

// A replay leads back, because a shared one is watched from the chat.
template <ContextNodeType place, bool isAlways = false>
BattleWay ToUnlessReplay(const struct Battle& battle, const MsgCombatEndRsp&)
{
    return {.to = battle.isReplay ? None : place, .isAlways = isAlways};
}

constexpr std::array kModes = std::to_array<BattleModeRow>({
    {.mode = BATTLE_MODE_CAMPAIGN,
     .isPve = true,
     .timer = kPveTimer,
     .isLearned = true,
     .lessons = TutorialEventCondition::In_Battle_PVE,
     .enemyId = &Battle::campaign,
     .way = &To<CampaignRegion>},
    {.mode = BATTLE_MODE_SIEGE, // the arena
     .title = "COMBAT/PVP",
     .end = EndRule::DeadCount,
     .timer = "PvpTimerEnabled",
     .lessons = TutorialEventCondition::In_Battle_PVP,
     .report = "CombatReportPvp",
     .enemyId = &Battle::opponent,
     .merchant = "PvPTriggerMerchant",
     .way = &ArenaWay},
    {.mode = BATTLE_MODE_CRUSADER,
     .timer = "TocTimerEnable",
     .losesByTime = true,
     .mayRetreat = false,
     .lessons = TutorialEventCondition::In_Battle_TOC,
     .keepsWounds = true,
     .enemyId = &Battle::campaign,
     .way = &To<Crusader, None>},
    {.mode = BATTLE_MODE_TUTORIAL,
     .title = "COMBAT/TUTORIAL",
     .end = EndRule::Never,
     .endDelay = 0,
     .isLearned = true,
     .lessons = TutorialEventCondition::In_Battle_TUTORIAL,
     .way = &To<None>},
    {.mode = BATTLE_MODE_DUNGEON,
     .title = "COMBAT/DUNGEON",
     .endDelay = 1.5f,
     .hasBar = true,
     .hasGradient = true,
     .format = ProgressValueFormat::Time,
     .report = "RolReport",
     .enemyId = &Battle::realm,
     .merchant = "RoLTriggerMerchant",
     .way = &DungeonWay},
    {.mode = BATTLE_MODE_TOURNAMENT,
     .title = "COMBAT/PVP",
     .timer = "TournamentTimerEnable",
     .hasSpell = false,
     .hasLeader = false,
     .heroScale = 1.6f,
     .report = "TournamentCombatReport",
     .enemyId = &Battle::campaign,
     .way = &ToUnlessReplay<Tournament, true>},
    {.mode = BATTLE_MODE_ALLIANCE_CAMPAIGN,
     .title = "COMBAT/ALLIANCE_CAMPAIGN",
     .isBoss = true,
     .end = EndRule::Boss,
     .timer = kBossTimer,
     .hasBar = true,
     .format = ProgressValueFormat::Integer,
     .bossesAreImmune = true,
     .report = "AllianceCampaignReport",
     .enemyId = &Battle::campaign,
     .way = &To<AllianceMain, Manor>},
    {.mode = BATTLE_MODE_EVENT, .enemyId = &Battle::campaign, .way = &To<Manor>},
    {.mode = BATTLE_MODE_ALLIANCE_WAR,
     .end = EndRule::DeadCount,
     .timer = "AllianceWarTimerEnable",
     .report = "AllianceWarReport",
     .enemyId = &Battle::opponent,
     .way = &WarWay},
    {.mode = BATTLE_MODE_DAILY_CHALLENGE,
     .title = "COMBAT/DAILY_CHALLENGE",
     .isPve = true,
     .timer = kPveTimer,
     .enemyId = &Battle::challenge,
     .way = &To<Manor>},
    {.mode = BATTLE_MODE_RANDOM_DUNGEON,
     .title = "COMBAT/DUNGEON",
     .endDelay = 1.5f,
     .hasBar = true,
     .format = ProgressValueFormat::Time,
     .report = "RandomDungeonReport",
     .enemyId = &Battle::realm,
     .way = &To<CampaignRegion>},
    {.mode = BATTLE_MODE_CITY_SIEGE,
     .title = "COMBAT/SIEGE",
     .end = EndRule::DeadCount,
     .timer = "SiegeTimerEnabled",
     .reportFor = &SiegeReport,
     .enemyId = &Battle::opponent,
     .way = &SiegeWay},
    {.mode = BATTLE_MODE_SPECIAL_CHALLENGE,
     .title = "COMBAT/SPECIAL_CHALLENGE",
     .isPve = true,
     .timer = kPveTimer,
     .way = &To<Manor>},
    {.mode = BATTLE_MODE_AWAKENING,
     .title = "COMBAT/AWAKENING",
     .end = EndRule::Boss,
     .hasBar = true,
     .format = ProgressValueFormat::Integer,
     .bossesAreImmune = true,
     .reportFor = &AwakeningReport,
     .enemyId = &Battle::awakening,
     .way = &AwakeningWay},
    {.mode = BATTLE_MODE_WORLDBOSS,
     .title = "COMBAT/WORLDBOSS",
     .isBoss = true,
     .timer = kBossTimer,
     .bossesAreImmune = true,
     .bossesHaveBars = true,
     .sharesBar = true,
     .reportFor = &WorldBossReport,
     .way = &To<Manor>},
    {.mode = BATTLE_MODE_MINIBOSS, .isPve = true, .timer = kPveTimer, .bossesHaveBars = true, .way = &To<CampaignRegion, true>},
    {.mode = BATTLE_MODE_ALLIANCE_MINIBOSS,
     .isBoss = true,
     .timer = kBossTimer,
     .bossesAreImmune = true,
     .bossesHaveBars = true,
     .sharesBar = true,
     .report = "AllianceMiniCampaignReport",
     .enemyId = &Battle::campaign,
     .way = &To<Manor>},
    {.mode = BATTLE_MODE_TEN_HERO,
     .title = "COMBAT/TENHEROBOSS",
     .isBoss = true,
     .timer = kBossTimer,
     .castPause = "TriggerActiveAbilityCooldown",
     .hasLeader = false,
     .bossesAreImmune = true,
     .bossesHaveBars = true,
     .partnersHaveBars = true,
     .reportFor = &TenHeroReport,
     .way = &To<Manor>},
    {.mode = BATTLE_MODE_AUTOCHESS,
     .title = "AUTOCHESS/MAIN_TITLE",
     .hasSpell = false,
     .hasLeader = false,
     .heroScale = 1.6f,
     .deployScreen = "AutoChessDeploy",
     .way = &To<AutoChessMain>},
    {.mode = BATTLE_MODE_GUINNESS_CHALLENGE,
     .title = "BUILDING/GUINNESS",
     .isPve = true,
     .timer = kPveTimer,
     .way = &To<GuinnessChallengePreview, GuinnessChallengeSetup>},
    {.mode = BATTLE_MODE_RANDOM_CHALLENGE,
     .isPve = true,
     .timer = kPveTimer,
     .reportFor = &RandomChallengeReport,
     .way = &To<CampaignRegion, Manor>},
});

auto& Features()
{
    static std::array<std::optional<BattleModeFeature::Functions>, kModes.size() + 1> features;
    return features;
}
} // namespace

const BattleModeRow& ModeOf(BattleMode mode)
{
    const auto place = static_cast<std::size_t>(mode) - BATTLE_MODE_CAMPAIGN; // in the order of their numbers
    if (place < kModes.size()) return kModes[place];
    LogError("BattleMgr: Unsupported BattleMode ({})", EnumName(mode));
    return kModes.front();
}

BattleModeFeature::BattleModeFeature(BattleMode mode, Functions functions)
{
    if (static_cast<std::size_t>(mode) > kModes.size())
        throw std::logic_error(EnumName(mode) + " has no row in battle/Modes.cpp");
    auto& place = Features()[static_cast<std::size_t>(mode)];
    if (place) throw std::logic_error("Two features for " + EnumName(mode));
    place = functions;
}

std::string BattleModeFeature::TitleOf(const struct Battle& battle)
{
    const auto title = Of(battle.mode->mode).title;
    const std::string own = title ? title(battle) : std::string();
    return own.empty() ? Localisation::Get(battle.mode->title) : own;
}

std::string BattleModeFeature::EnemyIdOf(const struct Battle& battle)
{
    if (const auto enemyId = Of(battle.mode->mode).enemyId) return enemyId(battle);
    return battle.mode->enemyId ? battle.*battle.mode->enemyId : std::string();
}

BattleModeFeature::Functions BattleModeFeature::Exchange(BattleMode mode, Functions functions)
{
    return std::exchange(Features().at(static_cast<std::size_t>(mode)), functions).value_or(Functions());
}

const BattleModeFeature::Functions& BattleModeFeature::Of(BattleMode mode)
{
    static const Functions kNothing;
    const auto place = static_cast<std::size_t>(mode);
    return place < Features().size() && Features()[place] ? *Features()[place] : kNothing;
}

} // namespace kelmor
