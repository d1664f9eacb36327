#include "collection/heroes/Teams.h"

#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "net/Send.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

const BattleTeamHeroSettings* BattleTeamSettings::Find(std::string_view heroId) const
{
    return FindIn(heroes, heroId, &BattleTeamHeroSettings::id);
}

static bool IsTeam(BattleTeamType type) { return type > BattleTeam_None && type < BattleTeam_Max; }

std::string BattleTeams::ToTeamKey(BattleTeamType type, std::string_view secondary)
{
    std::string key = EnumName(type);
    if (!secondary.empty()) key.append("_").append(secondary);
    return key;
}

const BattleTeamSettings* BattleTeams::FindTeam(BattleTeamType type, std::string_view secondary) const
{
    const auto team = IsTeam(type) ? m_battleTeam.find(ToTeamKey(type, secondary)) : m_battleTeam.end();
    return team == m_battleTeam.end() ? nullptr : &team->second;
}

BattleTeamSettings* BattleTeams::GetTeamSettings(BattleTeamType type, std::string_view secondary)
{
    return IsTeam(type) ? &m_battleTeam[ToTeamKey(type, secondary)] : nullptr;
}

std::optional<TeamBaseInfo> BattleTeams::GetTeam(BattleTeamType type, std::string_view secondary) const
{
    const BattleTeamSettings* settings = FindTeam(type, secondary);
    if (!settings) return {};
    TeamBaseInfo team{.troopId = settings->troopId, .teamCmdHeroId = settings->teamCmdHeroId};
    for (const BattleTeamHeroSettings& hero : settings->heroes) team.heroes.push_back({.HeroId = hero.id});
    return team;
}

void BattleTeams::ReplaceTeams(const std::vector<MemBattleTeam>& teams)
{
    m_battleTeam.clear();
    for (const MemBattleTeam& team : teams) {
        BattleTeamSettings settings{.teamCmdHeroId = team.commanderHeroId};
        for (const BattleTeamHero& hero : team.heroes) {
            settings.heroes.push_back(
                {.id = hero.heroId,
                 .deployPos = hero.hasValidPos ? DeployGridPosition{hero.column, hero.row} : DeployGridPosition(),
                 .hasValidPos = hero.hasValidPos});
            settings.troopId = hero.troopId;
        }
        m_battleTeam[ToTeamKey(team.type, team.secondaryType)] = std::move(settings);
    }
}

void BattleTeams::UpdateBattleTeams(BattleTeamType type, const TeamBaseInfo& team, bool save, std::string_view secondary)
{
    BattleTeamSettings& stored = m_battleTeam[ToTeamKey(type, secondary)];
    std::vector<BattleTeamHeroSettings> heroes;
    for (const TeamHeroInfo& hero : team.heroes) {
        const BattleTeamHeroSettings* known = stored.Find(hero.HeroId);
        heroes.push_back(known ? *known : BattleTeamHeroSettings{.id = hero.HeroId});
    }
    stored.heroes = std::move(heroes);
    stored.troopId = team.troopId;
    stored.teamCmdHeroId = team.teamCmdHeroId;
    if (save) SaveTeamDeploySettings(type, secondary);
}

void BattleTeams::UpdateTeamDeploySettings(BattleTeamType type, std::string_view heroId, DeployGridPosition cell,
                                           std::string_view secondary)
{
    BattleTeamSettings* team = GetTeamSettings(type, secondary);
    if (!team) return;
    auto* known = FindIn(team->heroes, heroId, &BattleTeamHeroSettings::id);
    BattleTeamHeroSettings& hero =
        known ? *known : team->heroes.emplace_back(BattleTeamHeroSettings{.id = std::string(heroId)});
    hero.deployPos = cell;
    hero.hasValidPos = true;
}

void BattleTeams::SaveTeamDeploySettings(BattleTeamType type, std::string_view secondary)
{
    const BattleTeamSettings* team = GetTeamSettings(type, secondary);
    if (!team) return;
    MsgSaveBattleTeamReq request{.type = type, .commanderHeroId = team->teamCmdHeroId};
    for (const BattleTeamHeroSettings& hero : team->heroes) {
        request.heroes.push_back(
            {.heroId = hero.id, .column = hero.deployPos.x, .row = hero.deployPos.y, .hasValidPos = hero.hasValidPos});
        if (!team->troopId.empty()) request.heroes.back().troopId = team->troopId;
    }
    if (!secondary.empty()) request.secondaryType = secondary;
    Send<MSG_SAVE_BATTLE_TEAM_REQ>(std::move(request), Ahead);
    Log("Team Deploy Settings saved [{}]", EnumName(type));
}

} // namespace kelmor
