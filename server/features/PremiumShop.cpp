#include "collection/items/PackageRows.h"
#include "engine/Find.h"
#include "proto/city.pb.h"
#include "proto/practice.pb.h"
#include "proto/shop.pb.h"
#include "server/Alliances.h"
#include "server/Calendar.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"
#include "server/features/Days.h"
#include "server/features/Offers.h"
#include "shop/PremiumRows.h"

// The emporium: conditions and limits of purchases, and daily rewards by mail.
namespace kelmor::practice
{

namespace
{
// Only the server reads the column for the event in the calendar.
struct DiscountRow
{
    std::string packageId, hidePackageId, occasion;
};
struct DailyThings
{
    std::string id, thing;
    int days = 0, count = 0;
};
const ServerSheet<ResPremiumPackage> packages{"PremiumShop", &DescribePackage, {.repeated = Repeated::First}};
const ServerSheet<DiscountRow> discounts{"PremiumShopDiscount", [](Columns<DiscountRow>& column) {
                                             column("Package Id", &DiscountRow::packageId).Key();
                                             column("HidePackage", &DiscountRow::hidePackageId);
                                             column("Occasion", &DiscountRow::occasion);
                                         }};
void DescribeDaily(Columns<DailyThings>& column)
{
    column("Package", &DailyThings::id).Key();
    column("Day", &DailyThings::days);
    column("Reward 1", &DailyThings::thing);
    column("Reward Qty 1", &DailyThings::count);
}
const ServerSheet<DailyThings> monthly{"MonthlyPackage", &DescribeDaily}, perpetual{"PerpetualPackage", &DescribeDaily};
const ServerSetting<bool> kFreeOn{"FreeBuyPackageOn", false};
const ServerSetting<std::string> kFree{"FreeBuyPackage", ""};

PremiumPurchases& Of(Player& player) { return player.World().Change<PremiumPurchases>(player.Id()); }

PremiumRecord* RecordOf(PremiumPurchases& bought, std::string_view package)
{
    return FindIn(bought.records, package, &PremiumRecord::packageId);
}

bool IsOnSale(const Player& player, const ResPremiumPackage& package)
{
    const DiscountRow* discount = discounts.Find(package.packageId);
    if (discount && !Running(discount->occasion)) return false;
    if (package.category == "offers" && !IsPowerUp(package.packageId) && !IsOffered(player, package.packageId)) return false;
    const bool isMember = player.Get<MSG_PLAYER_DATA_RSP>().allianceId > 0;
    return package.IsValid() && package.IsOffered(DaysOf(player)) && (package.requirement != InAlliance || isMember);
}

int LeftOf(PremiumPurchases& bought, const ResPremiumPackage& package, const Days& clock)
{
    if (package.stockType == ShopStockPackage) return package.Left(RecordOf(bought, package.packageId), clock);
    if (package.stock < 0) return -1;
    int left = package.stock;
    for (const ResPremiumPackage& other : packages.Rows())
        if (other.category == package.category && other.stockType == ShopStockCategory)
            left -= other.stock - other.Left(RecordOf(bought, other.packageId), clock);
    return std::max(left, 0);
}

// ---- daily rewards

void Pay(Player& player)
{
    const int today = DaysOf(player).Today();
    if (player.World().Get<PremiumPurchases>(player.Id()).subscriptions.empty()) return;
    for (Subscription& one : Of(player).subscriptions) {
        const bool isEndless = one.days == 0;
        const DailyThings& row = isEndless ? perpetual.Get(one.id) : monthly.Get(one.id);
        const int days = today - one.from + 1, due = isEndless ? days : std::min(days, int(one.days));
        if (due <= one.paid) continue; // also after a move to a time zone further west
        Post(player, {.senderId = std::to_string(GAMEADMIN_PREMIUM_SHOP),
                      .title = "MAIL/SUBSCRIPTION",
                      .text = "MAIL/SUBSCRIPTION_TEXT",
                      .attachments = {{.thing = GlobalConfig::ParseContainEnum<GameThing>(row.thing),
                                       .count = row.count * (due - one.paid)}}});
        one.paid = due;
    }
    std::erase_if(Of(player).subscriptions, [](const Subscription& one) { return one.days > 0 && one.paid >= one.days; });
}
const BeforeEntry subscriptions{&Pay};

void Subscribe(Player& player, const std::string& id, bool isEndless)
{
    const int today = DaysOf(player).Today(), days = isEndless ? 0 : monthly.Get(id).days;
    auto& all = Of(player).subscriptions;
    auto* running = FindIn(all, id, &Subscription::id);
    if (!running)
        all.push_back({.id = id, .from = today, .days = days});
    else
        running->days += days;
    Pay(player);
}

// ---- requests

const Handler<MSG_PREMIUM_SHOP_UPDATE_REQ> update = [](Player& player) {
    Pay(player);
    MsgPremiumShopUpdateRsp answer{.records = player.World().Get<PremiumPurchases>(player.Id()).records};
    for (const DiscountRow& row : discounts.Rows())
        if (const auto now = Running(row.occasion)) {
            PremiumPurchases& bought = Of(player);
            const ResPremiumPackage& package = packages.Get(row.packageId);
            if (LeftOf(bought, package, DaysOf(player)) != 0)
                answer.discounts.push_back(
                    {.id = row.packageId, .leftSecond = now->end - Now(), .hidePackageId = row.hidePackageId});
        }
    player.Send<MSG_PREMIUM_SHOP_UPDATE_RSP>(std::move(answer));
};

// Null, and the player knows why.
const ResPremiumPackage* FindForSale(Player& player, const std::string& id, std::string_view forWhom = "")
{
    const ResPremiumPackage* package = packages.Find(id);
    const bool isFor = !IsPowerUp(id) || IsOfferedFor(player, forWhom, id);
    if (!package || !isFor || !IsOnSale(player, *package)) {
        player.Refuse(PREMIUM_SHOP_PACKAGE_NOT_FOUND);
        return nullptr;
    }
    const bool isSoldOut = package->IsHeroSkin() // outfits are only limited by being owned
                               ? !package->things.empty() && player.Has({package->things.front()})
                               : LeftOf(Of(player), *package, DaysOf(player)) == 0;
    if (isSoldOut) {
        player.Refuse(PREMIUM_SHOP_PACKAGE_SOLD_OUT);
        return nullptr;
    }
    return package;
}

PremiumBuyInfo Count(Player& player, const std::string& id)
{
    PremiumPurchases& bought = Of(player);
    const ResPremiumPackage& package = packages.Get(id);
    PremiumRecord* record = RecordOf(bought, id);
    if (!record) record = &bought.records.emplace_back(PremiumRecord{.packageId = id});
    const auto end = package.LimitEnds(*record, DaysOf(player));
    if (!end || *end <= DaysOf(player).Today()) {
        record->count = 0;
        record->time = NowMilliseconds();
    }
    record->count += 1;
    return {.packageId = id, .record = *record};
}

void HandOver(Player& player, const ResPremiumPackage& package, const std::string& forWhom = "", int times = 1)
{
    std::vector<GameThingInfo> things;
    for (const GameThingInfo& thing : package.things)
        if (thing.thing == GameMonthlyPackage || thing.thing == GamePerpetualPackage)
            Subscribe(player, thing.key, thing.thing == GamePerpetualPackage);
        else if (thing.thing == GameDailyBoost)
            Boost(player, thing.count);
        else
            things.push_back(thing);
    for (GameThingInfo& thing : things) thing.count = thing.count * times;
    for (GameThingInfo& thing : things)
        if (thing.key.empty() && (thing.thing == GameHeroRank || thing.thing == GameHeroStone || thing.thing == GameTroopStar))
            thing.key = forWhom;
    for (const GameThingInfo& thing : things)
        if (thing.thing == GameGemCurrency)
            Did(player, {.kind = GAME_EVENT_TYPE_BUYRESOURCE, .id = EnumName(thing.thing), .count = thing.count});
    player.Give(std::move(things));
    if (package.allianceShares.empty()) return;
    const StandingAlliance* alliance = AllianceOf(player);
    for (Player* one : alliance ? MembersOf(player.World(), *alliance) : std::vector{&player})
        if (IsPlayed(*one))
            Post(*one, {.senderId = std::to_string(GAMEADMIN_PREMIUM_SHOP),
                        .title = "MAIL/SHARED",
                        .text = "MAIL/SHARED_TEXT",
                        .attachments = package.allianceShares});
}

const Handler<MSG_PREMIUM_SHOP_BUY_REQ> buy = [](Player& player, const MsgPremiumShopBuyReq& request) {
    const std::string whom = request.packageHeroId;
    const ResPremiumPackage* package = FindForSale(player, request.packageId, whom);
    if (!package) return;
    const std::vector<GameThingInfo> price{{.thing = package->currency, .count = package->price}};
    if (!player.Has(price))
        return player.Refuse(package->currency == GameGemCurrency ? PLAYER_GEM_CURRENCY_NOT_ENOUGH : NOT_ENOUGH_ITEM);
    MsgPremiumShopBuyRsp& answer = player.Send<MSG_PREMIUM_SHOP_BUY_RSP>({});
    const bool isFirst = package->enableFirstPurchase && player.Get<MSG_PLAYER_DATA_RSP>().firstPurchase;
    // Throws if something can't be given; then nothing is paid.
    HandOver(player, *package, whom, isFirst ? std::max(package->firstPurchaseParam, 1) : 1);
    if (isFirst) player.Change<MSG_PLAYER_DATA_RSP>().firstPurchase = false;
    player.Take(price);
    answer.info = Count(player, request.packageId);
    if (IsPowerUp(package->packageId)) PowerUpBought(player, whom, package->packageId);
};

const Handler<MSG_MSG_PREMIUM_SHOP_FREE_BUY_REQ> claim = [](Player& player, const MsgPremiumShopFreeBuyReq& request) {
    const std::string id = request.packageId;
    const ResPremiumPackage* package = FindForSale(player, id);
    if (!package) return;
    if (!kFreeOn || id != kFree.Get() || RecordOf(Of(player), id)) return player.Refuse(INCOMPLETE_CONFIG);
    player.Send<MSG_MSG_PREMIUM_SHOP_FREE_BUY_RSP>({.info = Count(player, id)});
    auto& lessons = player.Change<MSG_TUTORIAL_LESSON_UPDATE>().lessonList; // so that the client no longer promises free food
    lessons.push_back({.lessonName = "FIRST_FREE_BUY_FOOD_PACKAGE", .lessonComplete = true, .lessonEnabled = true});
    player.Send<MSG_TUTORIAL_LESSON_UPDATE>({.lessonList = {lessons.back()}});
    HandOver(player, *package);
};
} // namespace

} // namespace kelmor::practice
