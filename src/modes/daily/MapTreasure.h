#pragma once

#include "collection/chests/ChestSnapshot.h"
#include "config/Deadline.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIRows.h"
#include "net/Pending.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/ChestOpenViewer.h"

// A treasure that appears on the campaign's map for a limited time. Its items can be bought one by one or together.
namespace kelmor
{

namespace proto
{
struct MsgMapTreasureRsp;
struct MsgMapTreasureBuyRsp;
struct MapTreasureItem;
} // namespace proto

struct UITreasureThingInfo : Thing
{
    bool isBuy = false;
    int place = 0;
    std::string Key() const { return std::to_string(place); }
};

class MapTreasureMgr : public Singleton<MapTreasureMgr>
{
    PLAIN_COMPONENT(MapTreasureMgr)
public:
    static bool IsTriggered(int chapter) { return chapter > 0 && TriggeredChapter() == chapter; }
    static int TriggeredChapter(); // 0: there is none
    static Deadline Until();
    static Event<>& onMapTreasureUpdated();
    static void HandleMapTreasureUpdate(const proto::MsgMapTreasureRsp& offer);
    static void HandleMapTreasureBuyRsp(const proto::MsgMapTreasureBuyRsp& answer);

    void Take(const proto::MsgMapTreasureRsp& offer); // without a message to the player
    bool IsSellOut() const;
    int PriceBuyOne() const { return m_unitPrice; }
    int PriceBuyAll() const { return m_totalPrice; }
    std::vector<UITreasureThingInfo> GetTreasureInfos() const;
    Process Buy(bool all);
    Event<> onBuy; // it has been sent: the chest opens

private:
    Price m_paid{.amount = 0}; // for the purchase under way
    Deadline m_until;
    int m_chapter = 0, m_unitPrice = 0, m_totalPrice = 0;
    std::vector<proto::MapTreasureItem> m_items;
    Pending m_buying;
};

// Shows the treasure's content like that of a chest.
class MapTreasureChestSnapshot : public ChestSnapshot
{
    PLAIN_COMPONENT(MapTreasureChestSnapshot)
public:
    static std::shared_ptr<UIChestOpenInfo> GetOpenInfo(const std::vector<proto::GameThingInfo>& things);
    void ExitChestOpen() override;
};

class UITreasureItem : public UIWidget
{
    COMPONENT(UITreasureItem)
    Ref<UIThingCell> thing;
    Ref<UISprite> checkmark;
    bool Show(const UITreasureThingInfo& info);
};

class GameScreenMapTreasureSetup : public ProviderScreen<MapTreasureMgr>
{
    COMPONENT(GameScreenMapTreasureSetup)
    Ref<UILabel> labelTitle;
    Ref<UITimeLeft> activeTime;
    Ref<ChestOpenViewer> chest;
    Rows<UITreasureItem> rewards;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIAmount> labelGem, labelAllGem;
    Ref<UIButton> btnClose, btnCostOne, btnCostAll;

protected:
    void Attach(MapTreasureMgr& treasure) override;
    void Fill(MapTreasureMgr& treasure) override;

private:
    void TimeIsUp();
    void BuyOne() { Buy(false); }
    void BuyAll() { Buy(true); }
    void Buy(bool all);
    Process OpenTreasure();
};

} // namespace kelmor
