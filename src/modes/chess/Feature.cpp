#include "collection/abilities/AbilityRecords.h"
#include "core/Game.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "modes/chess/GameScreenAutoChess.h"
#include "modes/chess/ScreenCombatAutoChessDeploy.h"
#include "net/Answers.h"
#include "player/Lock.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"
#include "ui/Entrances.h"
#include "ui/Notices.h"

#include <utility>

namespace kelmor
{
using namespace proto;

static const Lock kDoor{.on = "NewEnableAutoChess", .nodeSetting = "AutoChessUnlock"};

const Feature battleChess = [](Game& game) {
    game.things.Add(GameAutoChessToken,
                    {.tip = [](const Thing&) { return Text("AUTOCHESS_TOKEN_HINT", {std::to_string(*kRiseTokens)}); }});
    OnChessHeroAsked.Add(&AutoChessMgr::Explain);
    PlayerMgr::SetResourceLimit(ResAutoChessToken, &AutoChessMgr::MaxTokens);
    game.playerData.At(LoadStep::AutoChessHeroes, [](Player& player, MsgPlayerDataRsp& data) {
        // Taken out, because later data may come without pieces. The board then stays as it is.
        if (const auto pieces = std::exchange(player.autoChessHeroes, {}); !pieces.empty())
            AutoChessMgr::Instance().Load(pieces, {});
        if (data.autoChessResetRemainingTime.Has()) AutoChessMgr::Instance().SetReset(data.autoChessResetRemainingTime);
    });
    game.answers.On(MSG_AUTOCHESS_SYNC_RSP, &AutoChessMgr::HandleSync);
    game.answers.On(MSG_AUTOCHESS_REFRESH_RSP, &AutoChessMgr::HandleRefresh);
    game.answers.On(MSG_COMBAT_END_RSP, &AutoChessMgr::HandleCombatEnd);
    game.answers.On(MSG_PVP_LEADER_BOARD_RSP, &HandleChessRanking);

    game.screens.Add<GameScreenAutoChess>("AutoChessMain",
                                          {.prefab = "Game/screen_autochess", .indoors = true, .place = "festival"});
    game.nodes.Add(ContextNodeType::AutoChessMain, {.passby = &AutoChessMgr::Instance});
    game.screens.Add<ScreenCombatAutoChessDeploy>(
        "AutoChessDeploy", {.prefab = "Game/screen_autochessdeploy", .chatButton = false, .seeThrough = true});
    AddChessRanking();

    game.notices.Add("AutoChess", [] { return kDoor.IsOpen() && AutoChessMgr::Tokens() > 0; });
    Entrances::Of("AutoChess") = {.isOn = [] { return kDoor.IsOpen(); },
                                  .open = [](const std::string&) { SwitchIn(ContextNodeType::AutoChessMain); },
                                  .onUpdate = []() -> kelmor::Event<>& { return AutoChessMgr::Instance().OnUpdate; },
                                  .icon = [] { return std::string("icon_autochessenter"); },
                                  .caption = "AUTOCHESS/CAPTION",
                                  .notice = "AutoChess"};
};

} // namespace kelmor
