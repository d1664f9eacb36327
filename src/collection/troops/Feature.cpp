#include "collection/troops/TroopOverrideMgr.h"
#include "core/Game.h"
#include "player/Player.h"
#include "player/PlayerData.h"

namespace kelmor
{

const Feature troops = [](Game& game) {
    game.playerData.At(LoadStep::Troops, [](Player& player, proto::MsgPlayerDataRsp& data) {
        player.Get<TroopOverrideMgr>().Load(std::move(data.troops));
    });
};

} // namespace kelmor
