#include "player/PayWhile.h"

namespace kelmor
{

Task<bool> AskToPayWhile(std::function<bool()> isCurrent, Price price, Text title, Text text, std::string_view from)
{
    if (!Afford(price, from)) co_return false;
    std::vector<std::string> arguments = text.Arguments();
    arguments.insert(arguments.begin(), std::to_string(price.amount));
    const bool isAccepted = co_await Ask(title, Text(text.Key(), std::move(arguments)),
                                         {.costIcon = price.Icon(), .cost = price.amount, .isCurrent = isCurrent});
    co_return isAccepted ? isCurrent() : false; // it may have ended in the last second
}

} // namespace kelmor
