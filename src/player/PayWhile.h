#pragma once

#include "player/Price.h"

namespace kelmor
{

// Like AskToPay, for an offer that can end while the player is being asked. The question then closes, and the answer is "no".
//     const auto isOpen = [end = m_end] { return !end.HasPassed(); };
//     if (!co_await AskToPayWhile(isOpen, price, "STORE/TITLE", "STORE/TEXT")) co_return;
Task<bool> AskToPayWhile(std::function<bool()> isCurrent, Price price, Text title, Text text,
                         std::string_view from = kFromRecharge);

} // namespace kelmor
