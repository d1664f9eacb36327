#pragma once

#include "collection/units/Commanders.h"
#include "collection/units/UnitRecords.h"
#include "ui/Things.h"

// Eggs. One is made of stones; a hero who warms it can do what lies in it, and a second one of its kind makes that better.
// A hero can have several, of which one counts. The server alone changes any of it.
//     for (const HeroEggStoneProgress& stones : GetHeroEggStoneProgress(hero.roleEggName)) ...
//     UnlockHeroEgg(stones.stoneId);
namespace kelmor
{

// How far the stones for an egg have come.
struct HeroEggStoneProgress
{
    std::string id, icon, stoneId; // id: of the egg
    int count = 0, unlockCount = 0;
    const std::string& Key() const { return id; }
};
std::vector<HeroEggStoneProgress> GetHeroEggStoneProgress(std::string_view profession); // "All": of every egg
std::vector<Thing> GetHeroEggs(std::string_view profession);                            // in the player's bag

int HeroEggUnlockLevel(); // of a hero who can warm one
bool IsMaxLevel(std::string_view eggId, const proto::HeroEggData& eggs);
// "20 more armour. (Level 5)": what it can do once it is as warm as it gets.
std::string GetHeroEggAbilityDesc(std::string_view eggId);
// What one more of them would bring to him who has kept these warm; nothing if he has all of it.
std::string GetHeroEggNextDesc(std::string_view eggId, const proto::HeroEggData& eggs);

void UnlockHeroEgg(const std::string& stoneId);
void AttachHeroEgg(const std::string& eggId, const std::string& heroId);
void SelectHeroEgg(const std::string& eggId, const std::string& heroId);

// The server's answers.
class HeroEggMgr
{
public:
    static void UpdateItem(const proto::MsgUnlockHeroEggRsp& answer); // tells of changes
    static void UpdateHero(const proto::MsgSetHeroEggRsp& answer);
};

} // namespace kelmor
