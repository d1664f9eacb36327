#include "ui/TicketRefill.h"

#include "platform/Sound.h"
#include "player/PlayerMgr.h"
#include "ui/Dialog.h"
#include "ui/Prompts.h"

#include <limits>

namespace kelmor
{

Task<bool> Refill(TicketRefill refill)
{
    const Price price = refill.price;
    const int most = PlayerMgr::GetResourceLimit(refill.ticket);
    if (price.amount < 1 || !refill.tell) co_return false;
    const bool isWanted = co_await ShowDialog(
        "StoreRefreshConfirmation",
        UIStoreRefreshConfirmationInfo{.title = refill.title,
                                       .content = Text(refill.text.Key(), {std::to_string(most), std::to_string(price.amount)}),
                                       .cost = price.amount,
                                       .costIcon = price.Icon(),
                                       .isCurrent = [ticket = refill.ticket, most] { return Me().GetResource(ticket) < most; }},
        refill.way);
    if (!isWanted || !Afford(price)) co_return false;
    if (!Spend(price)) co_return false;
    Me().AddResource(refill.ticket, std::numeric_limits<int>::max());
    if (!refill.sound.empty()) PlayUISound(refill.sound);
    const Outcome<Answer> told = refill.tell();
    co_return true;
}

} // namespace kelmor
