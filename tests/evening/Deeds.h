#pragma once

#include "Evening.h"

#include <functional>

namespace kelmor
{

// What a stranger does with others. Each deed begins in the city and leads back there, and says whether he has done it: what
// isn't open, or isn't on at this hour, he leaves.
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
    bool VisitFestival();               // and fights whoever is there, or buys there
    bool MeetOnTheRoad();               // whoever has stopped there

    // ---- against others
    bool AvengeHimself(); // reads who attacked him in the arena, watches it, and goes there
    bool GuardCity();     // and brings home what his fortresses have dug
    bool RaidCity();
    bool ReadOfRaids(); // on his own
    bool PlayChess();
    bool WatchTv(); // he likes what he sees
    bool PlayTournament();

    // ---- with his alliance
    bool SitDown();                // at the Long Table
    bool WageWar(int attacks = 3); // until it is over
    bool m_hasLostWar = false;
    bool HuntWithFriends(); // a raid: gives mana, or fights

    int Shop(); // wherever he has the money of the place; how much he has bought

private:
    bool Offers(const char* tap, double seconds = 5);
    bool Walk(std::initializer_list<const char*> taps);            // false: one of them isn't offered
    void Let(double minutes, const std::function<bool()>& isOver); // pass, in long steps
    bool FightThrough();                                           // from the team to the end of its report
    bool TouchFortress(int slot);
};

} // namespace kelmor
