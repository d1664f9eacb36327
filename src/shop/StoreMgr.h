#pragma once

#include "config/Deadline.h"
#include "core/Passby.h"
#include "engine/Process.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "player/Price.h"
#include "proto/shop.pb.h"
#include "shop/StoreRows.h"
#include "ui/Things.h"

#include <map>
#include <optional>

namespace kelmor
{

class MerchantSelectHelper;
void ListenForWishes(); // opens the store for missing things, if it is unlocked
class NodeParameters;

// An offer in a store.
struct UIStoreItemInfo
{
    int index = 0; // among the store's goods
    Thing thing;
    Price price;
    Text description;
    bool inStock = true;
    bool ratingLimit = false; // the player hasn't reached what it asks for
    int ratingLimitValue = 0;
    std::string ratingIcon;
    proto::Requirement requirement = proto::NoRequirement; // only set for goods that need points of the mini boss

    bool IsForSale() const { return inStock && !ratingLimit; }
    std::string Key() const { return std::to_string(index); }
};

// One of the emporium's three landing places for merchants.
struct UIAirshipListItemInfo
{
    std::string storeName, icon;
    Deadline leaves, comes; // of its merchant, or of the next one
    bool empty = true;
};

// All stores for the game's own currencies, and temporary merchants. To add a store, add a row to the sheet "StoreInfo" and
// open it:
//     SwitchIn(ContextNodeType::Store, {key::Store = "SiegeStore"s})
class StoreMgr : public Singleton<StoreMgr>
{
    PLAIN_COMPONENT(StoreMgr)
public:
    static constexpr const char* NORMAL_MERCHANT_NAME = "ItemStore";

    static void Init();
    static const ResStoreInfo* GetResStoreInfo(std::string_view store);
    static Passby Enter(NodeParameters& parameters); // the place; none: it is closed, and the player knows why

    // ---- the store that is shown
    const ResStoreInfo& Row() const;
    const proto::Store* Shown() const;          // null while nothing is known of its goods
    std::vector<UIStoreItemInfo> Items() const; // in the server's order
    Deadline LeaveTime() const;                 // of a merchant
    Deadline RefreshTime() const;               // when the goods change; none: never
    std::optional<Price> RefreshCost() const;   // the price for changing the goods now; none: not possible
    bool CanWatchAd() const;                    // a video is ready, and its reward is still to be had
    bool CanBuyFree() const;                    // the next purchase is free after a video
    Outcome<Answer> AskForGoods();
    Process Refresh();
    Process WatchAd();
    Process Buy(UIStoreItemInfo item);
    Event<> onStoreUpdate; // other goods, or none any more
    Event<int> onItemSold; // index of the item
    static Text DescriptionOf(const Thing& thing);
    static UIStoreItemInfo ToUIItem(const proto::StoreGoods& goods, int index);
    inline static int (*s_miniBossPoints)() = nullptr; // that some wares ask for; null: there is no such boss
    // End of the event or phase that the store belongs to; some stores close with it.
    inline static Deadline (*s_phaseUntil)(std::string_view store) = nullptr;
    Deadline PhaseUntil() const; // none: this one stays

    // ---- merchants; hidden until stores are unlocked
    static bool IsOpen();
    bool IsMerchantWork(std::string_view store) const;
    Deadline GetMerchantLeaveTime(std::string_view store) const;
    Deadline ComeInTime(std::string_view merchant) const; // for merchants that arrive at fixed times
    // Two places for occasional merchants, one for those that arrive at fixed times.
    std::vector<UIAirshipListItemInfo> GetAirShipList() const;
    Event<> NotifyTimeMerchantUpdate;                       // a merchant has arrived or left
    void Learn(const std::vector<proto::Store>& merchants); // applies the server's list of all merchants
    Process AskFor(std::string merchant);                   // requests whether the merchant has arrived
    void ParkMerchants();                                   // called when the city has been loaded

    void HandleStoreUpdateRsp(const proto::MsgStoreUpdateRsp* answer, proto::ErrorCode error);
    void HandleStoreRefreshRsp(const proto::MsgStoreRefreshRsp* answer, proto::ErrorCode error);
    void HandleStoreBuyRsp(const proto::MsgStoreBuyRsp& answer);
    void HandleWatchAdRsp(const proto::MsgWatchAdRsp& answer);

protected:
    void Created() override;

private:
    UIStoreItemInfo ItemAt(const proto::Store& store, std::size_t place) const;
    std::optional<std::int64_t> SecondsToRefresh() const;
    void UpdateStore(const proto::Store& store);
    static void ShowTowerBuyResult(const proto::TowerBuyResult& bought);
    void CheckMerchants();
    void CityEntered(const proto::MsgManorEnterRsp& city);
    void ShowShip(const std::string& merchant, bool isThere);
    bool PutShip(const std::string& merchant); // false: the city has no place for it
    const proto::Store* Find(std::string_view store) const;

    std::string m_shown;
    std::string m_context;                                     // for analytics: from where the store was opened; sent once
    std::map<std::string, proto::Store, std::less<>> m_stores; // the server's latest data
    std::map<std::string, Pending, std::less<>> m_asking;      // one question for each
    std::map<std::string, Ref<MerchantSelectHelper>, std::less<>> m_ships;
    std::map<std::string, bool, std::less<>> m_isThere;          // as the player knows it
    std::map<std::string, std::int64_t, std::less<>> m_askedFor; // the latest arrival that was requested
    Pending m_deed;
};

} // namespace kelmor
