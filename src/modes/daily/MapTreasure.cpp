#include "modes/daily/MapTreasure.h"

#include "collection/items/Received.h"
#include "core/GameModes.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapNews.h"
#include "player/Player.h"
#include "proto/event.pb.h"
#include "ui/Prompts.h"
#include "ui/Seen.h"

namespace kelmor
{
using namespace proto;

namespace
{
constexpr double kOpening = 1.5; // s: the lid is up by then
}

int MapTreasureMgr::TriggeredChapter()
{
    if (!Exists() || Instance().m_until.Remaining() <= 0 || Instance().IsSellOut()) return 0;
    return Instance().m_chapter;
}
Deadline MapTreasureMgr::Until() { return TriggeredChapter() > 0 ? Instance().m_until : Deadline(); }

kelmor::Event<>& MapTreasureMgr::onMapTreasureUpdated()
{
    static kelmor::Event<> event;
    return event;
}

void MapTreasureMgr::Take(const MsgMapTreasureRsp& offer)
{
    m_until = Deadline::After(offer.activeTime);
    m_chapter = offer.chapter;
    m_unitPrice = offer.unitPrice;
    m_totalPrice = offer.totalPrice;
    m_items = offer.items;
}

// After each purchase the server offers the rest at another price. That isn't announced, nor is an offer sent at log-in.
void MapTreasureMgr::HandleMapTreasureUpdate(const MsgMapTreasureRsp& offer)
{
    const bool isKnown = TriggeredChapter() == offer.chapter;
    Instance().Take(offer);
    if (!isKnown && TriggeredChapter() > 0 && CampaignMgr::GetChapterInfo(offer.chapter) &&
        GameModes::Current() != GAMEMODE_NONE)
        TellFromTheRoad({.title = "MAPTREASURE/TITLE",
                         .content = Text("MAPTREASURE/TRIGGERED_MSG", {NumberOf(offer.chapter)}),
                         .icon = "icon_shining_chest",
                         .isCurrent = [chapter = int(offer.chapter)] { return TriggeredChapter() == chapter; }},
                        offer.chapter,
                        {.title = "MAPTREASURE/TRIGGER_PROMPT_TITLE", .content = "MAPTREASURE/TRIGGER_PROMPT_CONTEXT"});
    onMapTreasureUpdated()();
}

// Deducts the price. The totals that follow in the same batch are decisive.
void MapTreasureMgr::HandleMapTreasureBuyRsp(const MsgMapTreasureBuyRsp& answer)
{
    MapTreasureMgr& self = Instance();
    Spend(std::exchange(self.m_paid, {.amount = 0}));
    self.m_items = answer.items;
    onMapTreasureUpdated()();
}

bool MapTreasureMgr::IsSellOut() const
{
    return std::ranges::all_of(m_items, [](const MapTreasureItem& item) { return bool(item.isBuy); });
}

std::vector<UITreasureThingInfo> MapTreasureMgr::GetTreasureInfos() const
{
    std::vector<UITreasureThingInfo> infos;
    for (const MapTreasureItem& item : m_items) {
        infos.push_back({ThingOf(item.item), item.isBuy, static_cast<int>(infos.size())});
        if (item.item->thing == GameHero) infos.back().colorRank = 4;
    }
    return infos;
}

Process MapTreasureMgr::Buy(bool all)
{
    const auto turn = m_buying.Take(); // one purchase at a time
    if (!turn || IsSellOut()) co_return;
    const auto isRune = [all](const MapTreasureItem& item) { return item.item->thing == GameRune && (all || !item.isBuy); };
    int runes = static_cast<int>(std::ranges::count_if(m_items, isRune));
    if (!all) runes = std::min(runes, 1); // which of the things it will be isn't known
    if (runes > 0 && Me().GetRuneSpace() < runes) {
        CampaignMgr::Instance().RuneFullWarning(false, runes);
        co_return;
    }
    const Price price{GameGemCurrency, all ? m_totalPrice : m_unitPrice};
    if (!co_await AskToPay(price, all ? "MAPTREASURE/CONFIRM_TITLE_BUY_ALL" : "MAPTREASURE/CONFIRM_TITLE_BUY_ONE",
                           all ? "MAPTREASURE/CONFIRM_ALL_CONTENT" : "MAPTREASURE/CONFIRM_ONCE_CONTENT",
                           "screen_map_treasure_buy_check"))
        co_return;
    onBuy();
    const std::string screen = GameUI::CurrentScreen();
    const double sent = Clock::Real();
    const std::vector<MapTreasureItem> before = m_items;
    m_paid = price;
    const Answer answer =
        all ? co_await m_buying.Call<MSG_MAP_TREASURE_BUY_TOTAL_REQ>() : co_await m_buying.Call<MSG_MAP_TREASURE_BUY_REQ>();
    if (!answer) co_return;
    const std::vector<MapTreasureItem>& now = answer.Get<MSG_MAP_TREASURE_BUY_RSP>().items;
    std::vector<GameThingInfo> bought;
    for (std::size_t i = 0; i < std::min(now.size(), before.size()); ++i)
        if (now[i].isBuy && !before[i].isBuy) bought.push_back(now[i].item);
    ReceivedThings::TriggerChestReceived(bought);
    co_await RealSeconds(std::max(kOpening - (Clock::Real() - sent), 0.0));
    if (IsSeen(screen))
        SwitchIn(ContextNodeType::ChestOpen, {key::Snapshot = Passby(MapTreasureChestSnapshot::GetOpenInfo(bought)),
                                              key::BI = std::string("screen_chest_opentreasure")});
    else
        ShowGains({.things = ThingsOf(bought), .title = "MAPTREASURE/TITLE"});
}

// ---- what was in it

std::shared_ptr<UIChestOpenInfo> MapTreasureChestSnapshot::GetOpenInfo(const std::vector<GameThingInfo>& things)
{
    static Ref<MapTreasureChestSnapshot> snapshot;
    if (!snapshot) {
        Object& object = Object::Make("MapTreasureChest");
        object.KeepOverScenes();
        snapshot = object.Add<MapTreasureChestSnapshot>();
    }
    const auto info = std::make_shared<UIChestOpenInfo>();
    info->infoProvider = *snapshot;
    info->items = GetChestItems(things);
    for (UIChestItemInfo& item : info->items) item.hideSellBtn = true;
    return info;
}
void MapTreasureChestSnapshot::ExitChestOpen() { SwitchOut(); }

// ---- the screen

void UITreasureItem::Describe(Type<Self>& type) { type.Parts<&Self::thing, &Self::checkmark>(); }

bool UITreasureItem::Show(const UITreasureThingInfo& info)
{
    thing->Show(info);
    thing->SetAlpha(info.isBuy ? 0.45f : 1);
    checkmark->SetName("icon_check");
    checkmark->GetObject().SetActive(info.isBuy);
    return true;
}

void GameScreenMapTreasureSetup::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::activeTime, &Self::chest, &Self::rewards, &Self::labelGem, &Self::labelAllGem>();
    type.Part<&Self::resPanel>(ShowsResources({GameGemCurrency}));
    type.Text<&Self::labelTitle>("MAPTREASURE/TITLE");
    type.Button<&Self::btnClose>(&Self::Back, "MapTreasureBack");
    type.Button<&Self::btnCostOne>(&Self::BuyOne, "MapTreasureOne");
    type.Text<&Self::btnCostOne>("MAPTREASURE/BUY_ONE");
    type.Button<&Self::btnCostAll>(&Self::BuyAll, "MapTreasureAll");
    type.Text<&Self::btnCostAll>("MAPTREASURE/BUY_ALL");
}

void GameScreenMapTreasureSetup::Attach(MapTreasureMgr& treasure)
{
    Follow(MapTreasureMgr::onMapTreasureUpdated(), &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    Follow(treasure.onBuy, &Self::OpenTreasure);
    chest->ShowChest();
}

void GameScreenMapTreasureSetup::Fill(MapTreasureMgr& treasure)
{
    activeTime->Show(MapTreasureMgr::Until(), "MAPTREASURE/ACTIVE_TIME", &Self::TimeIsUp);
    rewards->SetRoom({1100, 260});
    rewards->centered = true;
    rewards.Show(treasure.GetTreasureInfos(), {.keepPlace = true});
    labelGem->Show(Price{GameGemCurrency, treasure.PriceBuyOne()});
    labelAllGem->Show(Price{GameGemCurrency, treasure.PriceBuyAll()});
    for (const Ref<UIButton>& button : {btnCostOne, btnCostAll}) button->SetClickable(!treasure.IsSellOut());
}

void GameScreenMapTreasureSetup::TimeIsUp()
{
    Toast("TIME_IS_UP", MessageType::Warning);
    Back();
}

void GameScreenMapTreasureSetup::Buy(bool all)
{
    if (MapTreasureMgr* treasure = GetProvider()) treasure->Buy(all);
}

// A purchase leads to the contents. If it has failed, the chest closes again.
Process GameScreenMapTreasureSetup::OpenTreasure()
{
    co_await chest->PlayChest(0);
    co_await Seconds(1);
    chest->ShowChest();
}

} // namespace kelmor
