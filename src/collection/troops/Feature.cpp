#include "collection/troops/TroopMgr.h"
#include "core/Game.h"
#include "net/Answers.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"

namespace kelmor
{

const Feature troops = [](Game& game) {
    game.playerData.At(LoadStep::Troops, [](Player& player, proto::MsgPlayerDataRsp& data) {
        player.Get<TroopMgr>().Load(std::move(data.troops));
    });
    game.answers.On(
        proto::MSG_TROOP_UPDATE_RSP, +[](const proto::MsgTroopUpdateRsp& news) {
            if (Player* player = PlayerMgr::GetLocalPlayer()) player->Get<TroopMgr>().Update(news.updates);
        });
};

} // namespace kelmor
