#pragma once

#include <string_view>

namespace kelmor
{

// Notes which bundles the next start has to fetch. The server sends the description; only the update itself reads it.
void SetHotUpdates(std::string_view version, std::string_view hotUpdates);
void ForgetHotUpdates();

} // namespace kelmor
