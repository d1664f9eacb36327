#include "collection/towers/TowerMgr.h"
#include "core/Game.h"
#include "net/Answers.h"
#include "player/Player.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"

namespace kelmor
{

const Feature towers = [](Game& game) {
    game.playerData.At(LoadStep::Towers, [](Player& player, proto::MsgPlayerDataRsp& data) {
        player.Get<TowerMgr>().Load(std::move(data.towerBlueprints));
    });
    game.answers.On(proto::MSG_TOWER_UPDATE_RSP, [](proto::MsgTowerUpdateRsp& news) {
        if (Player* player = PlayerMgr::GetLocalPlayer()) player->Get<TowerMgr>().UpdateBlueprints(std::move(news.updates));
    });
};

} // namespace kelmor
