#pragma once

#include "config/TextMap.h"
#include "proto/collection.pb.h"

#include <optional>
#include <string>
#include <vector>

// The teams that the player last used in each battle mode, with their positions. HeroMgr derives from this class:
//     auto team = heroes.GetTeam(BattleTeam_Campaign);            to edit
//     heroes.UpdateBattleTeams(BattleTeam_Campaign, *team);       heroes that were in it keep their positions
//     heroes.UpdateTeamDeploySettings(type, hero, {.x = column, .y = row});
//     heroes.SaveTeamDeploySettings(type);                        tells the server
// Modes with a separate team for each dungeon, boss or alliance campaign pass its id as `secondary`.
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
    std::string troopId; // the troop led by all heroes (collection/troops/TroopIds.h); empty: each leads the own troop
    std::string teamCmdHeroId;
};

struct BattleTeamHeroSettings
{
    std::string id;
    DeployGridPosition deployPos;
    bool hasValidPos = false; // whether a position is stored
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
    // Null if the type is invalid or has no team.
    const BattleTeamSettings* FindTeam(proto::BattleTeamType type, std::string_view secondary = {}) const;
    // The same, but creates the team if there is none.
    BattleTeamSettings* GetTeamSettings(proto::BattleTeamType type, std::string_view secondary = {});
    // Returns a copy for editing.
    std::optional<TeamBaseInfo> GetTeam(proto::BattleTeamType type, std::string_view secondary = {}) const;

    void ReplaceTeams(const std::vector<proto::MemBattleTeam>& teams); // with those from the server
    void UpdateBattleTeams(proto::BattleTeamType type, const TeamBaseInfo& team, bool save = false,
                           std::string_view secondary = {});
    void UpdateTeamDeploySettings(proto::BattleTeamType type, std::string_view heroId, DeployGridPosition cell,
                                  std::string_view secondary = {});
    void SaveTeamDeploySettings(proto::BattleTeamType type, std::string_view secondary = {});

protected:
    TextMap<BattleTeamSettings> m_battleTeam;
};

} // namespace kelmor
