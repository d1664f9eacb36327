#include "config/ServerTime.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "modes/city/CityFeatures.h"
#include "modes/fortune/GameScreenFortuneTeller.h"
#include "net/Answers.h"
#include "player/PlayerData.h"
#include "proto/event.pb.h"
#include "ui/GameUI.h"
#include "ui/ScreenStates.h"
#include "ui/tools/DebugConsoleMgr.h"

namespace kelmor
{
using namespace proto;

const Feature fortuneTeller = [](Game& game) {
    game.stages.Add("FortuneTellerViewer", {.most = 1, .room = 2.09f, .middle = 0.94f}); // room for her raised staff
    game.screens
        .Add<GameScreenFortuneTeller>("FortuneTeller",
                                      {.prefab = "Game/screen_fortuneteller", .indoors = true, .place = "fortune"})
        .sample = [] {
        FortuneTellerMgr::Instance().InitFortuneTeller(1, static_cast<int>(KUtility::NowSecond()), "Fortune");
        FortuneTellerMgr::Instance().UpdateSpinData(2, {false, true, false, false, true});
        GameUI::SwitchWhenIdle("FortuneTeller", FortuneTellerMgr::Instance());
    };
    game.nodes.Add(ContextNodeType::FortuneTeller, {.passby = &FortuneTellerMgr::Instance, .transition = false});
    game.playerData.At(LoadStep::FortuneTeller, [](Player&, MsgPlayerDataRsp& data) {
        FortuneTellerMgr::Instance().InitFortuneTeller(data.fortuneTellerCount, data.fortuneTellerRefreshedTime,
                                                       std::string(data.fortuneTellerLootStr));
    });
    game.answers.On(
        MSG_FORTUNE_TELLER_INFO_RSP, +[](const MsgFortuneTellerInfoRsp& answer) {
            FortuneTellerMgr::Instance().InitFortuneTeller(answer.count, answer.refreshTime, std::string(answer.lootStr));
        });
    game.answers.On(
        MSG_FORTUNE_TELLER_DOREWARD_RSP,
        +[](const MsgFortuneTellerDoRewardRsp&) { FortuneTellerMgr::Instance().HandleDraw(); });
    game.answers.On(
        MSG_FORTUNE_TELLER_SPIN_RSP, +[](const MsgFortunetellerSpinRsp& answer) {
            FortuneTellerMgr::Instance().UpdateSpinData(answer.spinTime, {answer.sign.begin(), answer.sign.end()});
        });
    CityFeatures::Of(BUILDING_FORTUNETELLER) = {.unlocked = [] { FortuneTellerMgr::Instance().SendRefreshDataReq(); },
                                                .hasNews = [] { return FortuneTellerMgr::Instance().isFreePlay(); },
                                                .newsEffect = "fx_fortuneteller_free_hud"};
};

// The cards have been dealt; the teller shows what is best among them.
static const ScreenState s_deal{"FortuneTeller", "Deal", [] {
                                    for (auto* teller : Object::FindAll<GameScreenFortuneTeller>())
                                        teller->OnVisibleWithoutTransition();
                                    for (const double end = Clock::Real() + 2.6; Clock::Real() < end;) Engine::Step(1.0 / 60);
                                }};

static Process DrawForTest(DebugConsoleMgr&, bool isFree)
{
    FortuneTellerMgr& teller = FortuneTellerMgr::Instance();
    const Answer answer = co_await teller.DoReward(isFree);
    if (!answer.isBusy) teller.EndDraw(static_cast<bool>(answer));
}
const ConsoleCommand draw{"fortuneteller", "true: a card for gems; else the free one", [](const ConsoleCommand::Words& words) {
                              DrawForTest(DebugConsoleMgr::Instance(), words != "true");
                          }};

} // namespace kelmor
