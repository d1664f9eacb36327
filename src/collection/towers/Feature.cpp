#include "collection/towers/TowerMgr.h"
#include "core/Game.h"
#include "player/Player.h"
#include "player/PlayerData.h"

namespace kelmor
{

const Feature towers = [](Game& game) {
    game.playerData.At(LoadStep::Towers, [](Player& player, proto::MsgPlayerDataRsp& data) {
        player.Get<TowerMgr>().Load(std::move(data.towerBlueprints));
    });
};

} // namespace kelmor
