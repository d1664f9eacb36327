#include "proto/collection.pb.h"
#include "proto/player.pb.h"
#include "server/Handler.h"

// Who fights in which kind of battle, and where they stand.
namespace kelmor::practice
{

namespace
{

const Handler<MSG_SAVE_BATTLE_TEAM_REQ> save = [](Player& player, const MsgSaveBattleTeamReq& request) {
    auto& teams = player.Change<MSG_PLAYER_DATA_RSP>().battleTeam;
    std::erase_if(teams, [&](const MemBattleTeam& team) {
        return team.type == request.type && team.secondaryType == request.secondaryType;
    });
    teams.push_back({.heroes = request.heroes,
                     .type = request.type,
                     .secondaryType = request.secondaryType,
                     .commanderHeroId = request.commanderHeroId});
};

} // namespace

} // namespace kelmor::practice
