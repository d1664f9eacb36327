#include "battle/team/GameScreenCombatSetup.h"
#include "collection/items/ItemRows.h"
#include "config/SheetTable.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/ManorMgr.h"
#include "modes/festival/EventBoss.h"
#include "modes/festival/EventRows.h"
#include "modes/festival/FestivalScreens.h"
#include "modes/festival/GameEventMgr.h"
#include "net/Answers.h"
#include "player/EventCurrency.h"
#include "player/PlayerData.h"
#include "proto/city.pb.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"

namespace kelmor
{
using namespace proto;

namespace
{
void SampleFestival()
{
    SpecialEvent event{.eventState = START, .eventType = CHALLENGEBOSS, .eventCurrencyId = "Festival_Lantern"};
    event.preTime = KUtility::NowMilliSec() - 10'000'000;
    event.endTime = KUtility::NowMilliSec() + 1'000'000;
    for (const char* boss : {"Choir", "Quarry", "Battery"})
        event.bosses.push_back({.tier = static_cast<int>(event.bosses.size()) + 1, .bossName = boss});
    SpecialEventMgr::Instance().Set(event);
}
} // namespace

const Feature festival = [](Game& game) {
    game.playerData.At(LoadStep::Events,
                       [](Player&, MsgPlayerDataRsp& data) { GameEventMgr::InitEventList(std::move(data.eventList)); });
    game.answers.On(MSG_EVENT_DATA_RSP, &GameEventMgr::HandleEventDataRsq);
    game.answers.On(MSG_SPECIAL_EVENT_RSP, &SpecialEventMgr::HandleOnUpdateSpecialEventRsp);
    game.answers.On(MSG_MANOR_ENTER_RSP, [](const MsgManorEnterRsp& answer) {
        if (answer.specialEvent.Has()) SpecialEventMgr::Instance().Set(*answer.specialEvent);
    });
    EventCurrency::s_ofEvent = [] {
        const ItemDef* money = SpecialEventMgr::Exists() ? SpecialEventMgr::Instance().CurrentEventCurrencyDef() : nullptr;
        return money ? money->id : std::string();
    };
    game.notices.Add("FestivalGround", [] { return SpecialEventMgr::Exists() && SpecialEventMgr::Instance().IsEventNotice(); });
    Entrances::Of("SpecialEvent") = {
        .isOn = [] { return SpecialEventMgr::Exists() && SpecialEventMgr::Instance().CurrentEvent() != nullptr; },
        .open = [](const std::string&) { SpecialEventMgr::Instance().OpenDialog(SpecialEventMgr::Instance().EndingId()); }};
    CityFeatures::Of(BUILDING_EVENTAREA) = {
        .unlocked = [] { SpecialEventMgr::Instance().CheckEvent(); },
        .enter = [](const BuildingVisit&) { SpecialEventMgr::Instance().OnEventAreaClick(); },
        .hasNews = [] { return SpecialEventMgr::Exists() && SpecialEventMgr::Instance().IsEventNotice(); },
        .newsEffect = "fx_fortuneteller_free_hud",
        .levelObject = &SpecialEventMgr::CurrentBuildingIndex};

    game.dialogs.Add<GameDialogSpecialEvent>("DialogSpecialEvent", {.prefab = "Game/dialog_specialevent", .place = "festival"})
        .sample = [] {
        SampleFestival();
        Show(UISpecialEventInfo{});
    };
    game.screens.Add<GameScreenEvent>("ScreenEvent", {.prefab = "Game/screen_event", .indoors = true, .place = "festival"})
        .sample = [] {
        SampleFestival();
        GameUI::SwitchWhenIdle("ScreenEvent", SpecialEventMgr::Instance());
    };
    game.nodes.Add(ContextNodeType::EventArea, {.passby = &SpecialEventMgr::Instance});
    game.screens
        .Add<GameScreenCombatSetupBase>("ScreenEventBoss",
                                        {.prefab = "Game/screen_combatsetup", .indoors = true, .place = "festival"})
        .sample = [] {
        SampleFestival();
        GameUI::SwitchWhenIdle("ScreenEventBoss", std::make_shared<SpecialEventBossProvider>("Choir"));
    };
    game.nodes.Add(ContextNodeType::EventChallengeBossSetUp, {.passby = [] { return nullptr; }}); // a boss is chosen before
    game.nodes.Add(ContextNodeType::EventChallengeBossEditTeam, {.passby = [] { return nullptr; }});
};

} // namespace kelmor
