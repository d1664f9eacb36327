#include "core/Game.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "modes/city/ManorMgr.h"
#include "modes/daily/DailyBuff.h"
#include "modes/daily/DailyLogin.h"
#include "modes/daily/MapTreasure.h"
#include "net/Answers.h"
#include "proto/event.pb.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/hud/GameUICommon.h"
#include "ui/hud/HudButtons.h"

namespace kelmor
{
using namespace proto;

namespace
{
void SampleTreasure()
{
    MsgMapTreasureRsp offer{.activeTime = 1500, .chapter = 2, .unitPrice = 10, .totalPrice = 32};
    for (const char* item : {"ChestGoldKey", "Elixir_Large", "Stone_HC006", "Raid_Ticket"})
        offer.items.push_back(
            {.item = GameThingInfo{.thing = GameItem, .count = 3, .key = item}, .isBuy = offer.items.size() == 1});
    offer.items.push_back({.item = GameThingInfo{.thing = GameGoldCurrency, .count = 800}});
    MapTreasureMgr::Instance().Take(offer);
    GameUI::SwitchWhenIdle("ScreenMapTreasure", MapTreasureMgr::Instance());
}
} // namespace

const Feature daily = [](Game& game) {
    game.starts.Add("DailyLoginMgr", &DailyLoginMgr::LoadResource);
    game.screens
        .Add<GameScreenDailyReward>("DailyReward", {.prefab = "Game/screen_dailyreward", .indoors = true, .place = "festival"})
        .sample = [] { GameUI::SwitchWhenIdle("DailyReward", DailyLoginMgr::Instance()); };
    game.nodes.Add(ContextNodeType::DailyLogin, {.passby = &DailyLoginMgr::Instance});
    game.notices.Add("DailyLogin", [] { return DailyLoginMgr::CanReq() && !DailyLoginMgr::IsLocked(); });
    GameUICommon::OnFirstArrival().Add([] { DailyLoginMgr::Instance().FollowDays(); });
    HudButtons::Of(HudButton::DailyLogin) = {.press = [] { DailyLoginMgr::Instance().Enter(); }, .notice = "DailyLogin"};

    game.answers.On(MSG_DAILY_BUFF_RSP, &DailyBuffMgr::HandleDailyBuffRsp);
    game.answers.On(MSG_GAME_DATA_UPDATE_NTY, &DailyBuffMgr::HandleGameData);
    HudButtons::Of(HudButton::DailyBuff) = {.press = [] { DailyBuffMgr::Instance().HandleTriggerDailyBuff(); },
                                            .secondsLeft = &DailyBuffMgr::GetRemainingTime,
                                            .explain = &DailyBuffMgr::Explain};

    game.answers.On(MSG_MAP_TREASURE_RSP, &MapTreasureMgr::HandleMapTreasureUpdate);
    game.answers.On(MSG_MAP_TREASURE_BUY_RSP, &MapTreasureMgr::HandleMapTreasureBuyRsp);
    game.screens
        .Add<GameScreenMapTreasureSetup>("ScreenMapTreasure",
                                         {.prefab = "Game/screen_maptreasure", .indoors = true, .place = "map"})
        .sample = &SampleTreasure;
    game.nodes.Add(ContextNodeType::MapTreasure, {.passby = &MapTreasureMgr::Instance});
    Entrances::Of("MapTreasure") = {.until = &MapTreasureMgr::Until,
                                    .open =
                                        [](const std::string&) {
                                            SwitchIn(ContextNodeType::MapTreasure,
                                                     {key::BI = std::string("tap_map_treasure_node")});
                                        },
                                    .onUpdate = &MapTreasureMgr::onMapTreasureUpdated,
                                    .chapter = &MapTreasureMgr::TriggeredChapter};
};

} // namespace kelmor
