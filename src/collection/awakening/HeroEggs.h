#pragma once

#include "collection/units/Commanders.h"
#include "collection/units/UnitRecords.h"
#include "ui/Things.h"

// Hero eggs. An egg is made of stones and gives its hero an ability; more eggs of the same kind improve it. A hero can have
// several kinds, of which one is active. Only the server changes eggs.
//     for (const HeroEggStoneProgress& stones : GetHeroEggStoneProgress(hero.roleEggName)) ...
//     UnlockHeroEgg(stones.stoneId);
namespace kelmor
{

// The number of stones for an egg.
struct HeroEggStoneProgress
{
    std::string id, icon, stoneId; // id: of the egg
    int count = 0, unlockCount = 0;
    const std::string& Key() const { return id; }
};
std::vector<HeroEggStoneProgress> GetHeroEggStoneProgress(std::string_view profession); // "All": of every egg
std::vector<Thing> GetHeroEggs(std::string_view profession);                            // in the player's bag

int HeroEggUnlockLevel(); // the level from which a hero can have eggs
bool IsMaxLevel(std::string_view eggId, const proto::HeroEggData& eggs);
// The egg's ability at its highest level, for example "20 more armour. (Level 5)".
std::string GetHeroEggAbilityDesc(std::string_view eggId);
// The effect of one more egg of this kind; empty at the highest level.
std::string GetHeroEggNextDesc(std::string_view eggId, const proto::HeroEggData& eggs);

void UnlockHeroEgg(const std::string& stoneId);
void AttachHeroEgg(const std::string& eggId, const std::string& heroId);
void SelectHeroEgg(const std::string& eggId, const std::string& heroId);

// The server's answers.
class HeroEggMgr
{
public:
    static void UpdateItem(const proto::MsgUnlockHeroEggRsp& answer); // raises the event for changes
    static void UpdateHero(const proto::MsgSetHeroEggRsp& answer);
};

} // namespace kelmor
