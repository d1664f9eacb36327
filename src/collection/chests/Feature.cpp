#include "collection/chests/ChestDialogs.h"
#include "collection/chests/GameScreenChest.h"
#include "collection/chests/GameScreenChestOpen.h"
#include "collection/items/ItemDef.h"
#include "collection/items/Received.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Numbers.h"
#include "net/Answers.h"
#include "net/Send.h"
#include "player/Player.h"
#include "player/Price.h"
#include "proto/shop.pb.h"
#include "ui/tools/DebugConsoleMgr.h"

namespace kelmor
{
using namespace proto;

namespace
{
void HandleChestOpen(MsgOpenChestRsp& answer)
{
    Me().freeChest = std::move(answer.freeChest);
    ReceivedThings::TriggerChestReceived(answer.rewards);
}

// ---- for the gallery

UIChestInfo SampleChest()
{
    return {.id = "Silver",
            .name = "CHEST/SILVER",
            .keyItem = "ChestSilverKey",
            .keyIcon = "icon_key_silver",
            .keyName = "ITEM/CHEST_SILVER_KEY",
            .keyCount = 3,
            .keyPrice = 30,
            .chestUid = "Silver"};
}

void SampleRewards()
{
    const auto info = std::make_shared<UIChestOpenInfo>();
    info->infoProvider = ChestSnapshot::Instance();
    info->chest = SampleChest();
    for (const auto& [thing, count, id] :
         std::initializer_list<std::tuple<GameThing, int, const char*>>{{GameItem, 12, "Elixir_Medium"},
                                                                        {GameGoldCurrency, 2500, ""},
                                                                        {GameItem, 5, "Stone_HC004"},
                                                                        {GameItem, 1, "Blade_3"},
                                                                        {GameItem, 2, "Elixir_Large"},
                                                                        {GameItem, 3, "Stone_HC012"},
                                                                        {GameGemCurrency, 40, ""},
                                                                        {GameItem, 2, "Wildcard_Hero"},
                                                                        {GameItem, 1, "ChestGoldKey"}})
        info->items.push_back({ThingOf(thing, count, id)});
    if (const Rune* rune = Me().GetRune(10)) info->items.push_back({ThingOf({.thing = GameRune, .count = 1, .rune = *rune})});
    GameUI::SwitchWhenIdle("ChestOpen", info);
}
} // namespace

const Feature chests = [](Game& game) {
    game.screens.Add<GameScreenChest>("Chest", {.prefab = "Game/screen_chest", .seeThrough = true, .indoors = true});
    game.screens
        .Add<GameScreenChestOpen>("ChestOpen",
                                  {.prefab = "Game/screen_chestopen", .doAlpha = false, .seeThrough = true, .indoors = true})
        .sample = &SampleRewards;
    game.dialogs.Add<GameDialogChestOutOfKeys>("ChestOutOfKeys").sample = [] {
        Show(UIChestOutOfKeysInfo{.infoProvider = ChestSnapshot::Instance(), .chest = SampleChest(), .purchaseCount = 7});
    };
    game.dialogs.Add<GameDialogChestSpellBook>("ChestSpellBook").sample = [] {
        ReceivedThings::ChestGetSpellBook("Spell_Rain");
    };
    game.dialogs.Add<GameDialogChestHeroRelicGain>("ChestHeroRelicGain", {.indoors = true}).sample = [] {
        Show(UIChestHeroRelicGainInfo{
            .id = "HC004", .name = "HERO/JORUN", .star = 2, .stone = ThingOf(GameItem, 7, "Stone_HC004"), .fromHero = true});
    };
    game.nodes.Add(ContextNodeType::ChestRoom, {.passby = &ChestSnapshot::Instance});
    game.nodes.Add(ContextNodeType::ChestOpen,
                   {.passby = [] { return nullptr; }}); // only an opened chest has something to show
    game.answers.On(MSG_OPEN_CHEST_RSP, &HandleChestOpen);
};

// ---- for developers

static Process OpenForTest(DebugConsoleMgr&, std::string chest, int keys)
{
    const Answer answer = co_await Send<MSG_OPEN_CHEST_REQ>({.chest = chest, .number = keys}, Ahead);
    if (!answer) co_return;
    DebugConsoleMgr::AppendText("[Chest Open Rsp] get chest things:");
    int number = 0;
    for (const GameThingInfo& thing : answer.Get<MSG_OPEN_CHEST_RSP>().rewards)
        DebugConsoleMgr::AppendText(fmt::format("No.{} Tag:{} Key:{} Count:{}", ++number, EnumName(thing.thing),
                                                std::string_view(thing.key), thing.count));
}

const ConsoleCommand testChest{
    "testchest", "Silver/2: opens a chest with so many keys", [](const ConsoleCommand::Words& words) {
        const std::vector<std::string> fields = ConsoleCommand::Fields(words);
        const ResChestInfo* chest = ItemMgr::GetChestInfo(fields[0]);
        if (fields.size() < 2) return;
        const auto keys = Parse<int>(fields[1]);
        if (!keys || *keys < 1 || !chest) return ConsoleCommand::TellUnreadable("testchest");
        DebugConsoleMgr::AppendText(
            fmt::format("[Chest Open Simulate Req] chest id = {},use key number = {}", fields[0], *keys));
        if (chest->keyItemId.empty() || Spend({GameItem, *keys, chest->keyItemId})) // it costs them here, too
            OpenForTest(DebugConsoleMgr::Instance(), fields[0], *keys);
    }};

} // namespace kelmor
