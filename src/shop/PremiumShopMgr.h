#pragma once

#include "config/Deadline.h"
#include "core/Passby.h"
#include "engine/Color.h"
#include "engine/Process.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "player/Price.h"
#include "shop/PremiumRows.h"
#include "ui/Things.h"

#include <functional>
#include <map>

namespace kelmor
{

// A package in a list.
struct UIStoreItemPremiumInfo
{
    std::string id, shopType, icon;
    Text name, qty, desc, availability, specialOffer;
    Color specialColor = Color::Hex(0xFF8A7A);
    std::string eventIconStr; // of an event's currency among the contents
    Price price;              // an amount of 0: it is free
    int inStock = -1;
    Deadline reset; // when the purchase limit is reset
    int displayOrder = 0;
    std::string heroSkinModel;
    bool heroRequire = true; // the required hero is available
    const std::string& Key() const { return id; }
};

// A package with all its contents.
struct UIStoreItemPremiumDetail : UIStoreItemPremiumInfo
{
    std::vector<Thing> itemList;
    std::string model; // of a hero, soldier or outfit among them
    Deadline promotionLeft;
    std::string heroId; // the hero that the package is for; empty: none in particular
};

// The emporium: packages, food, gems and outfits. Other features open it by OnMoreWanted (Price.h) if something is missing.
//     PremiumShopMgr::Instance().OpenShop("gems", "dialog_resourcerechange_btn_ok");
class PremiumShopMgr : public Singleton<PremiumShopMgr>
{
    PLAIN_COMPONENT(PremiumShopMgr)
public:
    static void Init();
    static const ResPremiumPackage* GetPremiumPackage(std::string_view id);
    static const std::vector<ResPremiumPackage>& GetPremiumPackages();

    // ---- the way in
    static bool IsOpen();
    void OpenShop(const std::string& category, const std::string& context);
    const std::string& Category() const { return m_category; }
    void SetCategory(std::string category) { m_category = std::move(category); } // the player's tab, for the way back
    Outcome<Answer> SendPremiumShopUpdateReq(const std::string& context = "");

    // ---- what there is now, in the order in which it is shown
    std::vector<UIStoreItemPremiumInfo> GetStorePremiumItems(const std::string& category) const;
    // `forWhom`: the hero or troop of the offer, because packages for improvements don't contain this information.
    std::optional<UIStoreItemPremiumDetail> GetDetail(const std::string& package, const std::string& forWhom = "") const;
    bool ShowDetail(const std::string& package) const;
    bool HidePackage(std::string_view package) const; // replaced by a discount, or a discount that isn't active
    bool HasFreePackage() const;
    bool KnowsPurchases() const { return m_knowsPurchases; } // received from the server since log-in
    int Left(const ResPremiumPackage& package) const;

    // ---- deeds. While one of them is under way for a package, a second tap does nothing.
    Process BuyItem(std::string package, std::string forWhom = "");
    Process BuySkinItem(std::string package);
    Event<> OnCategoryWanted;                      // the emporium is open already, and another category is wanted
    Event<> PremiumDataReady;                      // other packages, or other amounts
    Event<bool, const std::string&> PremiumBuyRsp; // whether the purchase succeeded; id of the package
    Event<> GainsSeen;                             // the player has closed the list of received things
    // Adds bought heroes and presents them. Heroes that the player already has are converted into stones.
    Process Welcome(std::vector<proto::GameThingInfo> things);

    void HandlePremiumShopUpdateRsp(const proto::MsgPremiumShopUpdateRsp* answer, proto::ErrorCode error);
    void HandlePremiumShopBuyRsp(const proto::MsgPremiumShopBuyRsp* answer, proto::ErrorCode error);
    void HandlePremiumShopFreeBuyRsp(const proto::MsgPremiumShopFreeBuyRsp& answer);

private:
    struct Discount
    {
        std::string package, hides;
        Deadline until;
        bool IsOn() const { return !until.HasPassed(); }
    };
    UIStoreItemPremiumInfo CreatePremiumItem(const ResPremiumPackage& package) const;
    const proto::PremiumRecord* GetPremiumRecord(std::string_view package) const;
    bool IsFree(const ResPremiumPackage& package) const;
    void FollowDiscounts();
    void Bought(const proto::PremiumBuyInfo& info);
    Process ShowBought(std::vector<proto::GameThingInfo> things, std::string words); // the keys of its texts without their end

    std::string m_category = "gems", m_preOpen;
    std::map<std::string, proto::PremiumRecord, std::less<>> m_records;
    std::vector<Discount> m_discounts;
    std::map<std::string, Pending, std::less<>> m_buying;
    std::map<std::string, std::string, std::less<>> m_forWhom; // of a package that is being bought
    bool m_knowsPurchases = false;
    Pending m_asking;
};

} // namespace kelmor
