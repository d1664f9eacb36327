#include "engine/Find.h"
#include "modes/events/SaleRows.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Calendar.h"
#include "server/Challenges.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <algorithm>

// The sale of the week: gems bought for gold and gems spent finish tasks.
namespace kelmor::practice
{

namespace
{
constexpr const char* kSale = "Sale";
const ServerSheet<ResSalePromotion> sales{"SalePromotion", &DescribeSale};
const ServerSheet<ResSalePromotionTask> tasks{"SalePromotionCondition", &DescribeSaleTask};
const ServerSetting<int> kTierCost{"SaleTierCost", 0}, kInsteadOfTheme{"SalePromotionRewardCountParam", 2};
const ServerSetting<std::string> kFrom{"ShowEventButton", ""};

// None for players that haven't unlocked events yet.
std::optional<Occasion> SaleFor(const Player& player) { return HasWon(player, kFrom) ? Running(kSale) : std::nullopt; }

SaleVisit& VisitOf(Player& player, const Occasion& sale)
{
    SaleVisit& visit = player.World().Change<SaleVisit>(player.Id());
    if (visit.number != sale.number) visit = {.number = sale.number};
    return visit;
}

SalePromotionTaskState StateOf(const SaleVisit& visit, const ResSalePromotionTask& task)
{
    if (Contains(visit.claimed, task.id)) return SPT_CLAIMED;
    return visit.bought >= task.gemBuy && visit.spent >= task.gemSpend ? SPT_COMPLETE : SPT_INPROGRESS;
}
bool IsOpen(const SaleVisit& visit, const ResSalePromotionTask& task) { return task.tierTag == "1" || visit.isUnlocked; }

bool OwnsTheme(const Player& player, const ResSalePromotionTask& task)
{
    return task.haveCityTheme && !task.rewards.empty() && player.Has({task.rewards.front()});
}
std::vector<GameThingInfo> RewardsOf(const Player& player, const ResSalePromotionTask& task)
{
    return task.RewardsFor(OwnsTheme(player, task), kInsteadOfTheme);
}

void Tell(Player& player)
{
    const auto sale = SaleFor(player);
    SalePromotionNetwork report{.id = 0, .leftTime = 0, .gemPurchase = 0, .gemSpending = 0};
    if (sale) {
        const SaleVisit& visit = VisitOf(player, *sale);
        report = {.id = sales.Rows().empty() ? 0 : sales.Rows().front().id,
                  .leftTime = sale->end - Now(),
                  .gemPurchase = visit.bought.Get(),
                  .gemSpending = visit.spent.Get()};
        for (const ResSalePromotionTask& task : tasks.Rows())
            if (IsOpen(visit, task))
                report.tasks.push_back(
                    {.id = task.id, .state = StateOf(visit, task), .haveCityTheme = OwnsTheme(player, task)});
        report.nextTierUnlockCost = visit.isUnlocked ? 0 : kTierCost.Get();
    }
    player.Send<MSG_SALE_PROMOTION_UPDATE_RSP>({.salePromotion = std::move(report)});
}

const Handler<MSG_SALE_PROMOTION_UPDATE_REQ> update = &Tell;
const AtEntry atEntry{[](Player& player) {
    if (SaleFor(player)) Tell(player);
}};

const Handler<MSG_SALE_PROMOTION_CLAIM_REQ> claim = [](Player& player, const MsgSalePromotionClaimReq& request) {
    const auto sale = SaleFor(player);
    const ResSalePromotionTask* task = tasks.Find(request.taskId);
    if (!sale || !task) return player.Refuse(SYSTEM);
    SaleVisit& visit = VisitOf(player, *sale);
    if (!IsOpen(visit, *task) || StateOf(visit, *task) != SPT_COMPLETE) return player.Refuse(SYSTEM);
    visit.claimed.push_back(task->id);
    auto& answer = player.Send<MSG_SALE_PROMOTION_CLAIM_RSP>({});
    answer.rewards = player.Give(RewardsOf(player, *task));
    Tell(player);
};

const Handler<MSG_SALE_PROMOTION_UNLOCK_REQ> unlock = [](Player& player) {
    const auto sale = SaleFor(player);
    if (!sale || VisitOf(player, *sale).isUnlocked) return player.Refuse(SYSTEM);
    if (!player.Take({{.thing = GameGemCurrency, .count = kTierCost}})) return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    VisitOf(player, *sale).isUnlocked = true;
    Tell(player);
};

const Counter gems{[](Player& player, const Happening& deed) {
    if (deed.kind == GAME_EVENT_TYPE_CAMPAIGN && deed.id == kFrom.Get()) player.TellLater(MSG_SALE_PROMOTION_UPDATE_REQ);
    const bool isSpent = deed.kind == GAME_EVENT_TYPE_RESOURCEUSE, isBought = deed.kind == GAME_EVENT_TYPE_BUYRESOURCE;
    if ((!isSpent && !isBought) || deed.id != "GameGemCurrency") return;
    const auto sale = SaleFor(player);
    if (!sale) return;
    SaleVisit& visit = VisitOf(player, *sale);
    if (isSpent) visit.spent += deed.count;
    if (isBought) visit.bought += deed.count;
    player.TellLater(MSG_SALE_PROMOTION_UPDATE_REQ);
}};

// Sends unclaimed rewards by mail.
void End(World& world, const Occasion& sale)
{
    for (const std::string& id : world.Names<SaleVisit>()) {
        Player* player = world.Find(id);
        const SaleVisit visit = world.Get<SaleVisit>(id);
        if (!player || visit.number != sale.number) continue;
        Mail mail{.title = "MAIL/SALE", .text = "MAIL/SALE_TEXT"};
        for (const ResSalePromotionTask& task : tasks.Rows())
            if (IsOpen(visit, task) && StateOf(visit, task) == SPT_COMPLETE)
                std::ranges::move(RewardsOf(*player, task), std::back_inserter(mail.attachments));
        if (!mail.attachments.empty()) Post(*player, std::move(mail));
    }
    world.Tell(MSG_SALE_PROMOTION_UPDATE_REQ);
}
const InCalendar weekly{
    kSale, {.begin = [](World& world, const Occasion&) { world.Tell(MSG_SALE_PROMOTION_UPDATE_REQ); }, .end = &End}};
} // namespace

} // namespace kelmor::practice
