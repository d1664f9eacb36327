#include "collection/troops/TroopOverrideMgr.h"
#include "core/Game.h"
#include "net/Answers.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"

namespace kelmor
{

const Feature troops = [](Game& game) {
    game.playerData.At(LoadStep::Troops, [](Player& player, proto::MsgPlayerDataRsp& data) {
        player.Get<TroopOverrideMgr>().Load(std::move(data.troops));
    });
    game.answers.On(
        proto::MSG_TROOP_UPDATE_RSP, +[](const proto::MsgTroopUpdateRsp& news) {
            if (Player* player = PlayerMgr::GetLocalPlayer()) player->Get<TroopOverrideMgr>().UpdateTroops(news.updates);
        });
};

} // namespace kelmor
