#pragma once

#include "Evening.h"

#include <functional>

namespace kelmor
{

// Activities that involve other players. Each begins and ends in the city and returns whether it was done; locked activities
// and those not available at this time are skipped.
//     Start(NextOf('B', 18));                  of three days the one on which Quill declares war
//     if (Hunt("WorldBoss")) Note("world boss");
class DeedsTest : public EveningTest
{
protected:
    using EveningTest::EveningTest;

    static DateTime NextOf(char day, int hour, int minute = 5); // days are A, B, C, as in the sheet "Calendar"

    static DateTime NextWar(); // on a day B: a minute after Quill has declared one

    // ---- bosses
    bool Hunt(const std::string& boss); // "WorldBoss", "TenHeroBoss", "AllianceMiniBoss"
    bool VisitFestival();               // and fights the enemy there, or buys something
    bool MeetOnTheRoad();               // visitors on the campaign's map

    // ---- against others
    bool AvengeHimself(); // reads about an attack in the arena, watches the replay, and takes revenge
    bool GuardCity();     // and collects the production of the fortresses
    bool RaidCity();
    bool ReadOfRaids(); // on the player's city
    bool PlayChess();
    bool WatchTv(); // and likes a player
    bool PlayTournament();

    // ---- with the alliance
    bool SitDown();                // at the Long Table
    bool WageWar(int attacks = 3); // until the war is over
    bool m_hasLostWar = false;
    bool HuntWithFriends(); // a raid: gives mana, or fights

    int Shop(); // in all stores whose currency the player has; returns the number of purchases

private:
    bool Offers(const char* tap, double seconds = 5);
    bool Walk(std::initializer_list<const char*> taps);            // false: one of them isn't offered
    void Let(double minutes, const std::function<bool()>& isOver); // pass, in long steps
    bool FightThrough();                                           // from the team to the end of its report
    bool TouchFortress(int slot);
};

} // namespace kelmor
