#pragma once

#include "engine/Words.h"

namespace kelmor
{

// Drops a center message that is still waiting, because its matter is over. Its answer is false. A new message with the same
// title and icon replaces the waiting one by itself.
//     CenterMessage({.title = "STORE/NOTICE_MERCHANT_ARRIVE", ...});       the merchant is there
//     WithdrawCenterMessage("STORE/NOTICE_MERCHANT_ARRIVE");               and has left
void WithdrawCenterMessage(const Text& title);

} // namespace kelmor
