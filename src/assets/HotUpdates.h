#pragma once

#include <string_view>

namespace kelmor
{

// Stores which bundles the next start must download. The server sends this description; only the update interprets it.
void SetHotUpdates(std::string_view version, std::string_view hotUpdates);
void ForgetHotUpdates();
// Whether this update has already been installed. A manifest that arrived later may have replaced its bundles.
bool IsInstalled(std::string_view version, std::string_view hotUpdates);

// Forgets an update that can't be downloaded. If the server names it again on the same day, the client ignores it.
void GiveUpHotUpdates();
bool AreGivenUp(std::string_view version, std::string_view hotUpdates);

} // namespace kelmor
