#include "player/PayWhile.h"

namespace kelmor
{

Task<bool> AskToPayWhile(std::function<bool()> isCurrent, Price price, Text title, Text text, std::string_view from)
{
    const bool isAccepted = co_await AskToPay(price, title, text, from, isCurrent);
    co_return isAccepted&& isCurrent(); // it may have ended in the last second
}

} // namespace kelmor
