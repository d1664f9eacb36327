#include "../tests/support/MoreSheets.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "app/Features.h"
#include "collection/items/ItemDef.h"
#include "core/Game.h"
#include "core/NodeParameters.h"
#include "engine/Engine.h"
#include "engine/ui/UIFollow.h"
#include "modes/events/GameDialogSeasonEvent.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"
#include "proto/player.pb.h"
#include "shop/GameScreenEmporium.h"
#include "shop/GameScreenStore.h"
#include "ui/GameUI.h"

#include <fmt/format.h>

using namespace kelmor;
using namespace kelmor::proto;

// Long lists of goods and of season tasks.
namespace
{

constexpr int kMany = 60;

void UseLongSheets()
{
    std::string packages = "Tab,Category,Package Id,Icon,LocTagName,LocTagDesc,Currency,Price,Stock,Refresh Time,Time Unit,"
                           "Thing 1,Thing Id 1,Thing Count 1\n",
                missions = "Category,MissionId,Icon,Desc\n",
                nodes = "Category,PurchaseId,MissionId,Type,Desc,Condition,ConditionCount,Activeness\n";
    for (int i = 1; i <= kMany; ++i) {
        packages += fmt::format("packages,packages,P{},icon_bag,PREMIUM/FIRST,PREMIUM/FIRST_DESC,GameGoldCurrency,{},3,1,Day,"
                                "GameItem,Elixir_Medium,5\n",
                                i, i * 50);
        missions += fmt::format("missions,{},icon_fight,SEASON/ROAD\n", i);
        for (const char part : {'a', 'b', 'c'})
            nodes += fmt::format("SeasonEventMissionDetail,N{}{},{},SET_DAILY,SEASON/ROAD_WIN,Campaign,1,5\n", i, part, i);
    }
    MoreSheets::Use({{"PremiumShop", packages}, {"SeasonEventMission", missions}, {"SeasonEvent", nodes}});
}

// Measures screens whose cards and rows are created for the first time.
template <class Work>
double FirstCost(Work work)
{
    const double before = Spent();
    work();
    Frames(1);
    return (Spent() - before) * 1e3;
}

// Measures without the usual cost of a frame.
template <class Work>
double Cost(Work work)
{
    const auto [idle, busy] = Fastest([] { Frames(1); },
                                      [&] {
                                          work();
                                          Frames(1);
                                      });
    return std::max(busy - idle, 0.0) * 1e3;
}

} // namespace

int main()
{
    PlayerAtHome();
    UseLongSheets(); // starts a new session
    PlayerMgr::Load();
    PlayerMgr::Instance().UpdatePlayer("me");
    Player& player = *PlayerMgr::GetLocalPlayer();
    MsgPlayerDataRsp data{.campaignHistory = {{.name = "C1_E5_Normal", .score = 3}}}; // unlocks the store
    TheGame().playerData.Run(player, data);
    UIRoot& root = ScreenAtHome();

    const auto gold = [&, amount = 0]() mutable { player.AddResource(ResGoldCurrency, ++amount % 2 ? 1 : -1); };
    PremiumShopMgr& shop = PremiumShopMgr::Instance();
    const MsgPremiumShopUpdateRsp purchases;
    shop.HandlePremiumShopUpdateRsp(&purchases, NONE); // until then, the packages are hidden
    GameUI::SwitchScreen("Emporium", false, shop);
    Frames(60);
    auto& emporium = *Object::FindAll<GameScreenEmporium>().front();
    const auto openTab = [&](const char* tab) { emporium.Tell(OnTabFilterChanged_, std::string(tab)); };
    Show("a tab of 60 packages for the first time", FirstCost([&] { openTab("packages"); }), "ms", AtMost(2));
    if (emporium.itemRoot->Count() != kMany) return 1;
    const double again = Cost([&, isOpen = true]() mutable { openTab((isOpen = !isOpen) ? "packages" : "gems"); });
    Show("and again", again * 2, "ms", AtMost(2)); // the calls open and leave the tab in turn: the sum of both
    openTab("packages");
    Frames(2);
    Show("other prices are red in it", Cost(gold), "ms", AtMost(0.05));

    ItemMgr::GetInfo("Elixir_Small"); // reads the sheet, as the game does when it starts
    StoreMgr& stores = StoreMgr::Instance();
    NodeParameters parameters{key::Store = std::string(StoreMgr::NORMAL_MERCHANT_NAME)};
    const Passby passby = StoreMgr::Enter(parameters);
    Store store{.name = StoreMgr::NORMAL_MERCHANT_NAME};
    for (int i = 0; i < kMany; ++i)
        store.goods.push_back({.goods = GameThingInfo{.thing = GameItem, .count = i + 1, .key = "Elixir_Small"},
                               .currency = GameGoldCurrency,
                               .price = 50 * i});
    const MsgStoreUpdateRsp answer{.store = store};
    stores.HandleStoreUpdateRsp(&answer, NONE);
    const double first = FirstCost([&] { GameUI::SwitchScreen("Store", false, passby); });
    Frames(60);
    if (Object::FindAll<GameScreenStore>().front()->itemGrid->Count() != kMany) return 1;
    Show("a store with 60 goods for the first time", first, "ms", AtMost(2));
    Show("other goods in it", Cost([&] { stores.onStoreUpdate(); }), "ms", AtMost(2));
    Show("one of them is sold", Cost([&] { stores.onItemSold(3); }), "ms", AtMost(0.1));

    SeasonEventData season{.season = "1", .state = SES_START, .remainingTime = 1'000'000};
    SeasonEventMgr::Instance().UpdateInfo(season);
    Object& place = Object::Make("season", &root.GetObject());
    const double season60 =
        FirstCost([&] { MakeUI("ui/SeasonView", TypeOf<GameDialogSeasonEvent>(), place, UIForm::Panel)->SetActive(true); });
    if (Object::FindAll<GameDialogSeasonEvent>().front()->dailyGrid->Count() != kMany) return 1;
    Show("a season with 60 missions for the first time", season60, "ms", AtMost(10));
    Engine::Quit();
    return Verdict();
}
