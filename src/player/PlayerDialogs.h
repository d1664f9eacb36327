#pragma once

#include "ui/Things.h"

// Dialogs about the player that are opened by several features.
namespace kelmor
{

// Data for the dialog "PlayerLevelUp".
struct UIPlayerLevelUpInfo
{
    std::string name, icon; // icon: the portrait
    int levelFrom = 0, levelTo = 0;
    int maxHeroLevel = 0; // the new maximum level of heroes
    std::vector<Thing> rewards;
};

// Data for the dialog "SetPlayerName". Confirming a name doesn't close the dialog, because the server may refuse the name. The
// code that opened it has to close it.
struct UISetPlayerNameInfo
{
    void (*confirmed)(std::string_view name) = nullptr;
};

// Shows the new levels, and ends when the player has closed the dialog.
Outcome<bool> TellOfLevels(int from, int to, const std::string& context);

// The rewards for all levels after `oldLevel`, up to `level`.
std::vector<Thing> GetLevelUpRewards(int oldLevel, int level);
// Features add their own rewards here. Currencies are already included.
inline Event<int, std::vector<Thing>&> OnLevelRewardsAsked;

} // namespace kelmor
