#pragma once

#include "config/TextMap.h"
#include "proto/collection.pb.h"

#include <optional>
#include <string>
#include <vector>

// Which heroes the player last sent into each kind of battle, and where they stood. HeroMgr has them:
//     auto team = heroes.GetTeam(BattleTeam_Campaign);            to edit
//     heroes.UpdateBattleTeams(BattleTeam_Campaign, *team);       known heroes keep their cells
//     heroes.UpdateTeamDeploySettings(type, hero, {.x = column, .y = row});
//     heroes.SaveTeamDeploySettings(type);                        tells the server
// Modes with a team for each dungeon, boss or alliance campaign say which in `secondary`.
namespace kelmor
{

struct DeployGridPosition
{
    int x = 0, y = 0; // column and row
    bool operator==(const DeployGridPosition&) const = default;
};

struct TeamHeroInfo
{
    std::string HeroId;
    bool activeAbilityOff = false;
};

// A team while it is being edited.
struct TeamBaseInfo
{
    std::vector<TeamHeroInfo> heroes;
    std::string troopId; // whom all of them lead (collection/troops/TroopIds.h); empty: each his own
    std::string teamCmdHeroId;
};

struct BattleTeamHeroSettings
{
    std::string id;
    DeployGridPosition deployPos;
    bool hasValidPos = false; // a cell is remembered
};

struct BattleTeamSettings
{
    std::vector<BattleTeamHeroSettings> heroes;
    std::string troopId, teamCmdHeroId;

    const BattleTeamHeroSettings* Find(std::string_view heroId) const;
};

class BattleTeams
{
public:
    static std::string ToTeamKey(proto::BattleTeamType type, std::string_view secondary = {});
    // Null for a type that is none, or without a team.
    const BattleTeamSettings* FindTeam(proto::BattleTeamType type, std::string_view secondary = {}) const;
    // The same, made when there is none.
    BattleTeamSettings* GetTeamSettings(proto::BattleTeamType type, std::string_view secondary = {});
    // A copy to edit.
    std::optional<TeamBaseInfo> GetTeam(proto::BattleTeamType type, std::string_view secondary = {}) const;

    void ReplaceTeams(const std::vector<proto::MemBattleTeam>& teams); // as the server tells them
    void UpdateBattleTeams(proto::BattleTeamType type, const TeamBaseInfo& team, bool save = false,
                           std::string_view secondary = {});
    void UpdateTeamDeploySettings(proto::BattleTeamType type, std::string_view heroId, DeployGridPosition cell,
                                  std::string_view secondary = {});
    void SaveTeamDeploySettings(proto::BattleTeamType type, std::string_view secondary = {});

protected:
    TextMap<BattleTeamSettings> m_battleTeam;
};

} // namespace kelmor
