#pragma once

#include "ui/Things.h"

// Dialogs about the player that several features open.
namespace kelmor
{

// "PlayerLevelUp"
struct UIPlayerLevelUpInfo
{
    std::string name, icon; // icon: the portrait
    int levelFrom = 0, levelTo = 0;
    int maxHeroLevel = 0; // as far as heroes can rise now
    std::vector<Thing> rewards;
};

// "SetPlayerName". It stays open when a name is confirmed, as the server may refuse it; who opened it closes it.
struct UISetPlayerNameInfo
{
    void (*confirmed)(std::string_view name) = nullptr;
};

// Tells of the levels that he has reached, and waits until he has seen them.
Outcome<bool> TellOfLevels(int from, int to, const std::string& context);

// What the player receives for the levels after the first one given, up to the second.
std::vector<Thing> GetLevelUpRewards(int oldLevel, int level);
// Features add what a level brings besides currencies.
inline Event<int, std::vector<Thing>&> OnLevelRewardsAsked;

} // namespace kelmor
