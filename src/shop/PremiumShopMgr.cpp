#include "shop/PremiumShopMgr.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/items/Received.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/troops/TroopTables.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "engine/Localisation.h"
#include "engine/RealLater.h"
#include "player/Lock.h"
#include "player/Player.h"
#include "shop/StorePackage.h"
#include "ui/UIUtility.h"
#include "ui/Waiting.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

namespace
{
SheetTable<ResPremiumPackage> s_packages{"PremiumShop", &DescribePackage, {.repeated = Repeated::First, .variants = true}};
SheetTable<ResPremiumShopDiscount> s_discounts{"PremiumShopDiscount", &DescribeDiscount};
const Setting<std::string> kFree{"FreeBuyPackage", ""}, kEventMoney{"DefaultEventCurrency", "EventCurrency5"},
    kBoost{"DailyBoostPackageId", "res_daily_boost"};

const Lock kOpen{.nodeIfSet = "EmporiumUnlock"};

// The multiplier for a first purchase, otherwise 1.
int BonusOf(const ResPremiumPackage& package)
{
    return Me().firstPurchase && package.enableFirstPurchase ? std::max(package.firstPurchaseParam, 1) : 1;
}

// The currency of the small event in the campaign, which is only shown during the event.
bool IsEventMoney(const GameThingInfo& thing) { return thing.thing == GameItem && thing.key == *kEventMoney; }
bool IsEventOn() { return CheckRequirement(InMiniEvent) == NONE; }

// An outfit that this client doesn't know can't be shown.
bool IsKnown(const ResPremiumPackage& package)
{
    return !package.IsHeroSkin() || (!package.things.empty() && HeroMgr::GetSkinDef(package.things.front().key));
}

GameThingInfo For(const std::string& whom, const GameThingInfo& thing)
{
    if (thing.thing == GameTroopStar && !whom.empty()) return {.thing = GameTroopStar, .count = thing.count, .key = whom};
    if (thing.thing != GameHeroStone || whom.empty()) return thing;
    return {.thing = GameItem, .count = thing.count, .key = ItemMgr::GetHeroStoneId(whom)};
}
} // namespace

bool PremiumShopMgr::IsOpen() { return kOpen.IsOpen(); }
void PremiumShopMgr::Init() { s_packages.Load(); }
const ResPremiumPackage* PremiumShopMgr::GetPremiumPackage(std::string_view id) { return s_packages.Find(id); }
const std::vector<ResPremiumPackage>& PremiumShopMgr::GetPremiumPackages() { return s_packages.Rows(); }

void PremiumShopMgr::OpenShop(const std::string& category, const std::string& context)
{
    // `category` can also be the id of a single package, which is then opened.
    const ResPremiumPackage* package = GetPremiumPackage(category);
    m_preOpen = package ? category : "";
    m_category = package ? package->category : category;
    if (ClientContext::Instance().GetStackTopType() == ContextNodeType::Emporium)
        OnCategoryWanted();
    else
        SwitchIn(ContextNodeType::Emporium, {key::BI = context});
}

Outcome<Answer> PremiumShopMgr::SendPremiumShopUpdateReq(const std::string& context)
{
    return m_asking.Join<MSG_PREMIUM_SHOP_UPDATE_REQ>({.context = context});
}

// ---- what there is

const PremiumRecord* PremiumShopMgr::GetPremiumRecord(std::string_view package) const
{
    const auto found = m_records.find(package);
    return found != m_records.end() ? &found->second : nullptr;
}

// Free only once: not if it has been bought.
bool PremiumShopMgr::IsFree(const ResPremiumPackage& package) const
{
    const PremiumRecord* record = GetPremiumRecord(package.packageId);
    return IsFirstFoodFree() && package.packageId == *kFree && (!record || record->time == 0);
}

bool PremiumShopMgr::HasFreePackage() const
{
    const ResPremiumPackage* package = GetPremiumPackage(*kFree);
    return package && IsFree(*package) && Left(*package) != 0;
}

// The number of times that the package can still be bought; -1: no limit. Some packages share a limit with all of the same
// category.
int PremiumShopMgr::Left(const ResPremiumPackage& package) const
{
    const Days clock = UserDays();
    if (package.IsHeroSkin()) return package.things.empty() || Owned(ThingOf(package.things.front())) > 0 ? 0 : 1;
    if (package.stockType == ShopStockPackage) return package.Left(GetPremiumRecord(package.packageId), clock);
    if (package.stock < 0) return -1;
    int left = package.stock;
    for (const ResPremiumPackage& other : s_packages)
        if (other.category == package.category && other.stockType == ShopStockCategory)
            left -= other.stock - other.Left(GetPremiumRecord(other.packageId), clock);
    return std::max(left, 0);
}

bool PremiumShopMgr::HidePackage(std::string_view package) const
{
    const bool isAny = std::ranges::any_of(m_discounts, &Discount::IsOn);
    if (!isAny) return s_discounts.Find(package) != nullptr;
    return std::ranges::any_of(m_discounts, [&](const Discount& one) { return one.IsOn() && one.hides == package; }) ||
           std::ranges::any_of(m_discounts, [&](const Discount& one) { return !one.IsOn() && one.package == package; });
}

UIStoreItemPremiumInfo PremiumShopMgr::CreatePremiumItem(const ResPremiumPackage& package) const
{
    UIStoreItemPremiumInfo item{.id = package.packageId,
                                .shopType = package.category,
                                .icon = package.icon,
                                .name = package.name,
                                .desc = package.desc,
                                .availability = package.availabilityLocTag,
                                .specialOffer = package.promotion,
                                .price = {.thing = package.currency, .amount = IsFree(package) ? 0 : package.price},
                                .inStock = Left(package),
                                .displayOrder = package.displayOrder};
    if (!package.qty.empty() && package.packageId != kBoost.Get())
        item.qty = package.things.empty() ? Text(package.qty)
                                          : Text(package.qty, {UIUtility::NumFormat(package.things.front().count)});
    const Days clock = UserDays();
    if (const PremiumRecord* record = GetPremiumRecord(package.packageId); record && item.inStock == 0)
        if (const auto end = package.LimitEnds(*record, clock); end && *end > clock.Today() && *end < clock.Today() + 400)
            item.reset = Deadline::After((*end - clock.Today() - 1) * 86'400.0 + clock.Left());
    const bool hasEventMoney = IsEventOn() && std::ranges::any_of(package.things, &IsEventMoney);
    if (hasEventMoney) item.eventIconStr = Price{GameItem, 0, *kEventMoney}.Icon();
    if (BonusOf(package) > 1) {
        item.specialOffer = "PREMIUM/FIRST_PURCHASE";
    } else if (hasEventMoney) {
        item.specialOffer = "PREMIUM/EVENT";
        item.specialColor = {0, 0.8f, 1};
    }
    if (!package.IsHeroSkin() || package.things.empty()) return item;
    if (const HeroSkinDef* skin = HeroMgr::GetSkinDef(package.things.front().key)) {
        item.heroSkinModel = skin->prefab;
        item.heroRequire = Me().Get<HeroMgr>().Find(skin->heroId) != nullptr;
    }
    return item;
}

std::vector<UIStoreItemPremiumInfo> PremiumShopMgr::GetStorePremiumItems(const std::string& category) const
{
    std::vector<UIStoreItemPremiumInfo> items;
    const Days clock = UserDays();
    for (const ResPremiumPackage& package : s_packages) {
        if ((!category.empty() && package.category != category) || !package.IsValid() || !package.IsOffered(clock)) continue;
        if (!IsKnown(package) || HidePackage(package.packageId) || CheckRequirement(package.requirement) != NONE) continue;
        items.push_back(CreatePremiumItem(package));
    }
    std::ranges::stable_sort(items, {}, [&](const UIStoreItemPremiumInfo& item) {
        return std::pair(item.shopType == "packages" && item.inStock == 0, item.displayOrder);
    });
    return items;
}

std::optional<UIStoreItemPremiumDetail> PremiumShopMgr::GetDetail(const std::string& id, const std::string& forWhom) const
{
    const ResPremiumPackage* package = GetPremiumPackage(id);
    if (!package || !IsKnown(*package)) return {};
    UIStoreItemPremiumDetail detail{CreatePremiumItem(*package)};
    detail.model = detail.heroSkinModel;
    detail.heroId = forWhom;
    if (package->IsOfOneDay()) detail.promotionLeft = Deadline::After(UserDays().Left());
    const auto add = [&](const GameThingInfo& info, const Text& note) {
        Thing thing = ThingOf(info);
        thing.count *= BonusOf(*package);
        if (!note.IsEmpty()) thing.name = Text::Ready(thing.name.Shown() + " " + note.Shown());
        if (const HeroDef* hero = info.thing == GameHero ? HeroMgr::GetDef(info.key) : nullptr)
            detail.model = HeroMgr::GetModel(*hero, 1, 0);
        else if (info.thing == GameTroop)
            detail.model = GetTroopOverrideData(info.key).MainPrefab;
        detail.itemList.push_back(std::move(thing));
    };
    for (const GameThingInfo& thing : package->things) {
        if (IsEventMoney(thing) && !IsEventOn()) continue;
        const bool isMonthly = thing.thing == GameMonthlyPackage;
        if (!isMonthly && thing.thing != GamePerpetualPackage) {
            add(For(forWhom, thing), {});
            continue;
        }
        const Text note = isMonthly ? Text("SHOP/MONTHLY_OVER_USE", {std::to_string(ItemMgr::GetMonthlyPackageDay(thing.key))})
                                    : Text("SHOP/PERPETUAL_DAY");
        for (const GameThingInfo& reward : ItemMgr::GetTotalRewardsOfMonthlyPackage(thing.key)) add(reward, note);
    }
    for (const GameThingInfo& thing : package->allianceShares)
        if (thing.thing != GameMonthlyPackage) add(thing, "SHOP/SHARE_TO_ALLIES");
    return detail;
}

bool PremiumShopMgr::ShowDetail(const std::string& package) const
{
    auto detail = GetDetail(package);
    if (!detail) return false;
    const std::string& dialog = GetPremiumPackage(package)->dialogName;
    ShowDialog(Dialogs::Has(dialog) ? dialog : "StorePackage", std::move(*detail));
    return true;
}

// ---- deeds

Process PremiumShopMgr::BuyItem(std::string id, std::string forWhom)
{
    const ResPremiumPackage* package = GetPremiumPackage(id);
    if (!package || !package->IsValid()) {
        Toast("PREMIUM/INVALID_ITEM", MessageType::Error);
        co_return;
    }
    const UIStoreItemPremiumInfo item = CreatePremiumItem(*package);
    if (item.inStock == 0 || m_buying[id].IsBusy()) co_return;
    if (!Afford(item.price)) co_return;
    m_forWhom[id] = forWhom;
    MsgPremiumShopBuyReq request{.packageId = id};
    if (!forWhom.empty()) request.packageHeroId = forWhom;
    if (IsFree(*package))
        co_await Covered(m_buying[id].Call<MSG_MSG_PREMIUM_SHOP_FREE_BUY_REQ>({.packageId = id}));
    else
        co_await Covered(m_buying[id].Call<MSG_PREMIUM_SHOP_BUY_REQ>(std::move(request)));
    m_forWhom.erase(id);
}

Process PremiumShopMgr::BuySkinItem(std::string id)
{
    const ResPremiumPackage* package = GetPremiumPackage(id);
    if (!package) co_return;
    const Text question("PREMIUM/BUY_SKIN_ITEM_CONTENT", {Text(package->name).Shown()});
    if (co_await AskToPay({package->currency, package->price}, "PREMIUM/BUY_SKIN_ITEM_TITLE", question)) BuyItem(id);
}

// Keeps the previous data if the server answers with an error.
void PremiumShopMgr::HandlePremiumShopUpdateRsp(const MsgPremiumShopUpdateRsp* answer, ErrorCode error)
{
    if (error != NONE) Toast(ErrorText(error), MessageType::Error);
    if (!answer || error != NONE) return;
    m_knowsPurchases = true;
    m_records.clear();
    for (const PremiumRecord& record : answer->records) m_records[record.packageId] = record;
    m_discounts.clear();
    for (const PremiumShopDiscount& discount : answer->discounts) {
        const Deadline until = discount.leftSecond.Has() ? Deadline::After(std::max<int>(discount.leftSecond, 1)) : Deadline();
        for (Discount& earlier : m_discounts) // it still hides its own package
            if (earlier.package == discount.id) earlier.until = until;
        m_discounts.push_back({.package = discount.id, .hides = discount.hidePackageId, .until = until});
    }
    FollowDiscounts();
    const std::string wanted = std::exchange(m_preOpen, "");
    const ResPremiumPackage* package = GetPremiumPackage(wanted);
    const bool isStillThere = ClientContext::Instance().GetStackTopType() == ContextNodeType::Emporium;
    // Behind another purchase it would wait, and a second tap on "Buy" would then buy this package.
    const bool isBuying = GameUI::IsDialogOpened("StorePackage") || GameUI::IsPrompting();
    if (package && Left(*package) != 0 && isStillThere && !isBuying) ShowDetail(wanted);
}

// The packages change again when the next discount ends.
void PremiumShopMgr::FollowDiscounts()
{
    Cancel(&Self::FollowDiscounts);
    std::optional<double> next;
    for (const Discount& one : m_discounts)
        if (one.until && one.until.Remaining() > 0)
            next = std::min(next.value_or(one.until.Remaining()), one.until.Remaining());
    if (next) RealLater(*this, *next + 0.1, &Self::FollowDiscounts);
    PremiumDataReady();
}

void PremiumShopMgr::HandlePremiumShopBuyRsp(const MsgPremiumShopBuyRsp* answer, ErrorCode error)
{
    Refuse(error);
    const bool isBought = error == NONE && answer && answer->info.Has();
    const std::string package = answer && answer->info.Has() ? std::string(answer->info->packageId) : "";
    if (isBought) {
        std::erase_if(m_discounts, [&](const Discount& discount) { return discount.package == package; });
        Bought(*answer->info);
    } else {
        SendPremiumShopUpdateReq(); // what the client knows is out of date
    }
    PremiumBuyRsp(isBought, package);
}

void PremiumShopMgr::HandlePremiumShopFreeBuyRsp(const MsgPremiumShopFreeBuyRsp& answer)
{
    Bought(*answer.info);
    PremiumBuyRsp(true, answer.info->packageId);
}

void PremiumShopMgr::Bought(const PremiumBuyInfo& info)
{
    const ResPremiumPackage* package = GetPremiumPackage(info.packageId);
    if (!package) return;
    const int bonus = BonusOf(*package);
    if (info.record.Has()) m_records[info.packageId] = *info.record;
    if (bonus > 1) Me().firstPurchase = false;
    PremiumDataReady();
    std::vector<GameThingInfo> things;
    const auto whom = m_forWhom.find(info.packageId); // none if it was bought elsewhere
    const std::string forWhom = whom == m_forWhom.end() ? "" : whom->second;
    for (GameThingInfo thing : package->things) {
        if (thing.thing == GameMonthlyPackage || thing.thing == GamePerpetualPackage) continue; // sent by mail
        if (IsEventMoney(thing) && !IsEventOn()) continue;
        thing.count *= bonus;
        things.push_back(For(forWhom, thing));
    }
    ShowBought(std::move(things), package->IsHeroSkin()     ? "STORE/BUY_SKIN_SUCCESS_"
                                  : package->IsDailyBoost() ? "STORE/BUY_DAILY_BOOST_SUCCESS_"
                                                            : "STORE/BUY_RES_SUCCESS_");
}

Process PremiumShopMgr::ShowBought(std::vector<GameThingInfo> things, std::string words)
{
    if (things.empty()) {
        Toast("PREMIUM/SUBSCRIBED", MessageType::Success);
        co_return;
    }
    co_await Welcome(things);
    co_await ShowGains({.things = ThingsOf(things), .title = words + "TITLE", .descTitle = words + "DESC"});
    GainsSeen();
}

Process PremiumShopMgr::Welcome(std::vector<GameThingInfo> things)
{
    for (const GameThingInfo& thing : things) {
        const std::string id = thing.key;
        if (id.empty()) continue;
        if (const HeroDef* hero = thing.thing == GameHero ? HeroMgr::GetDef(id) : nullptr) {
            const bool isThere = static_cast<bool>(Me().Get<HeroMgr>().Find(id));
            if (!isThere) ReceivedThings::LogSummonItemReceived({thing});
            const int stones = HeroMgr::GetStarToWildcard(hero->defaultStarRating);
            co_await ReceivedThings::NotifyNewHeroGet(id, isThere, isThere ? stones : 1, isThere);
        } else if (thing.thing == GameTroop) {
            co_await ReceivedThings::ChestGetNewTroop(id, false, 1, false); // they join even if the player has others
        }
    }
}

} // namespace kelmor
