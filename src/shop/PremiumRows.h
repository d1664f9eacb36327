#pragma once

#include "config/Days.h"
#include "config/SheetRows.h"
#include "engine/Find.h"
#include "proto/player.pb.h"
#include "proto/shared.pb.h"
#include "proto/shop.pb.h"

#include <optional>
#include <string>
#include <vector>

// The emporium's packages, as the game and its server read them.
namespace kelmor
{

struct ResPremiumPackage // the sheet "PremiumShop"
{
    std::string packageId, icon, category, dialogName;
    int userVipLevel = 0;
    proto::Requirement requirement = proto::NoRequirement;
    int displayOrder = 0;
    std::string name, qty, desc;
    proto::GameThing currency = proto::GameNone;
    int price = 999999;
    std::string promotion;
    proto::ShopStockType stockType = proto::ShopStockPackage;
    int stock = 0; // how often it can be bought in each period; below 0: no limit
    int refreshTime = 0;
    proto::GameDate timeUnit = proto::Year; // of the period; a weekday: only offered on that day
    std::string availabilityLocTag;
    bool enableFirstPurchase = false;
    int firstPurchaseParam = 1; // multiplies the contents at the first purchase
    std::vector<proto::GameThingInfo> things, allianceShares;

    bool IsValid() const { return currency != proto::GameCashCurrency; } // purchases with real money aren't supported
    bool IsHeroSkin() const { return category == "skins"; }
    bool IsDailyBoost() const { return !things.empty() && things.front().thing == proto::GameDailyBoost; }

    bool IsOfOneDay() const { return timeUnit >= proto::Monday; }
    // Some packages are only offered on one weekday, in the player's time zone.
    bool IsOffered(const Days& clock) const
    {
        constexpr int kThursday = 4; // when 1970 began; 0 is Sunday
        const int weekday = (clock.Today() + kThursday) % 7;
        return !IsOfOneDay() || weekday == (static_cast<int>(timeUnit) - static_cast<int>(proto::Monday) + 1) % 7;
    }
    // The day on which its limit begins anew.
    std::optional<int> LimitEnds(const proto::PremiumRecord& record, const Days& clock) const // none: it doesn't run
    {
        if (record.time == 0) return {};
        const int bought = clock.Of(record.time / 1000);
        const proto::KDate date = clock.Date(bought);
        const int month = date.month - 1 + refreshTime;
        switch (timeUnit) {
        case proto::Day:
            return bought + refreshTime;
        case proto::Week:
            return bought + 7 * refreshTime - (bought + 4) % 7;
        case proto::Month:
            return Days::Of({.year = date.year + month / 12, .month = month % 12 + 1, .day = 1});
        case proto::Year:
            return refreshTime > 50 ? std::numeric_limits<int>::max()
                                    : Days::Of({.year = date.year + refreshTime, .month = 1, .day = 1});
        default:
            return bought + 7 * refreshTime;
        }
    }
    // The remaining number for a player with this record. -1: unlimited.
    int Left(const proto::PremiumRecord* record, const Days& clock) const
    {
        if (stock < 0) return -1;
        const auto end = record ? LimitEnds(*record, clock) : std::nullopt;
        return end && *end > clock.Today() ? std::max(stock - record->count, 0) : stock;
    }
};

inline void DescribePackage(Columns<ResPremiumPackage>& column)
{
    column("Package Id", &ResPremiumPackage::packageId).Needed().Key();
    column("Icon", &ResPremiumPackage::icon);
    column("DialogName", &ResPremiumPackage::dialogName);
    column("Category", &ResPremiumPackage::category);
    column("VIP Level", &ResPremiumPackage::userVipLevel);
    column("Requirement", &ResPremiumPackage::requirement);
    column("Display Order", &ResPremiumPackage::displayOrder);
    column("LocTagName", &ResPremiumPackage::name);
    column("LocTagQTY", &ResPremiumPackage::qty);
    column("LocTagDesc", &ResPremiumPackage::desc);
    column("Currency", &ResPremiumPackage::currency);
    column("Price", &ResPremiumPackage::price);
    column("Promotion", &ResPremiumPackage::promotion);
    column("Stock Type", &ResPremiumPackage::stockType);
    column("Stock", &ResPremiumPackage::stock);
    column("Refresh Time", &ResPremiumPackage::refreshTime);
    column("Time Unit", &ResPremiumPackage::timeUnit);
    column("Availability", &ResPremiumPackage::availabilityLocTag);
    column("EnableFirstPurchase", &ResPremiumPackage::enableFirstPurchase);
    column("FirstPurchaseParam", &ResPremiumPackage::firstPurchaseParam);
    std::vector<int> shared;
    if (column->requirement == proto::InAlliance)
        for (const std::string& slot : Split(column.Get<std::string>("Alliance Share"), ';'))
            shared.push_back(Parse<int>(slot).value_or(0));
    constexpr int kSlots = 8;
    for (int slot = 1; slot <= kSlots; ++slot) {
        const std::string number = std::to_string(slot);
        const auto thing = column.Get<proto::GameThing>("Thing " + number);
        if (thing == proto::GameNone) continue;
        const bool isShared = Contains(shared, slot);
        (isShared ? column->allianceShares : column->things)
            .push_back({.thing = thing,
                        .count = column.Get<int>("Thing Count " + number),
                        .key = column.Get<std::string>("Thing Id " + number)});
    }
}

// A package that is only offered during a discount, and the package that it replaces meanwhile.
struct ResPremiumShopDiscount
{
    std::string packageId, hidePackageId;
};
inline void DescribeDiscount(Columns<ResPremiumShopDiscount>& column)
{
    column("Package Id", &ResPremiumShopDiscount::packageId).Key();
    column("HidePackage", &ResPremiumShopDiscount::hidePackageId);
}

} // namespace kelmor
