#pragma once

#include "Stranger.h"

#include <map>

namespace kelmor
{

struct ResCampaignInfo;
struct UIStoreItemInfo;
class CampaignNode;
class Player;

// What a stranger does with an evening. He follows the tutorial, then fights, and after each fight does what the screens
// advise: by chance a little differently each time, as people are.
//     FollowTheTutorial();
//     while (Next().chapter < 3) GoOn();
class EveningTest : public StrangerTest
{
protected:
    explicit EveningTest(unsigned seed); // KELMOR_SEED=7: somebody else

    static inline const DateTime kBegun = DateTime::Of(2026, 12, 24, 18);

    static int NumberOf(const std::string& label); // 0: it can't be seen
    static const ResCampaignInfo& Next();

    void FollowTheTutorial();
    // One fight and what comes after it: on along the road, or after a defeat twice the last node that he could win.
    void GoOn();
    void LookAround(); // what waits in the city

    enum class Outcome
    {
        Won,
        Lost,
        BrokenOff
    };
    Outcome Fight(const std::string& again); // empty: where the road goes on
    Outcome FightOn();                       // from the choice of a team on
    Outcome Begin();                         // from the field on
    Outcome Watch();                         // until it is over, or he is called away
    void ChooseTeam();                       // the strongest, until they lose: then somebody else has a try
    void LeaveReport();                      // with whatever is his
    static CampaignNode* WhoWaits();         // on the map, for a while; null: nobody
    void VisitTent(CampaignNode& tent);

    void Listen();                           // until nobody has anything more to say
    void GoHome();                           // one step back after the other
    bool EnterDoor(const std::string& door); // a building's plate or a button beside the city; false: not there, or closed
    bool Enter(const std::string& door);     // from wherever he is, into a screen behind it

    // A store behind a door, or behind a button there. What he buys he can pay with the money of the place.
    bool EnterStore(const std::string& door, const std::string& button);
    int Buy(int most, bool (*isWanted)(const UIStoreItemInfo& ware)); // how much he has bought

    bool Talk(); // to somebody, who answers

    // Whatever he was doing, what he had is there when he comes back.
    void ComeBackLater(const std::string& from);

    // The report of his evening, a line for each fight.
    void Tell(const std::string& what);
    void Note(const std::string& what) { ++m_bought[what]; }

    struct Diary
    {
        std::vector<std::string> opened; // in the city, or beside it
        int won = 0, lost = 0;
    };
    Diary m_today;

    static double Megabytes();                         // of the whole program
    double AtFirstReturns() const { return m_memory; } // to the city, in megabytes

    int m_losses = 0; // since the last victory

private:
    void SeeWhatIsNew();
    void TouchNode(CampaignNode& node);
    bool ChooseOnRoad(); // false: the node wants something that he hasn't, and he has been told where it is found
    void CastSomething();

    // Numbers run, and an answer of the server may set them off again.
    int AtRest(const std::string& label);
    // The team is as strong as its heroes were in the temple, or a little stronger: whoever was looked at first gains by what
    // the others have learned since.
    void CompareNumbers();
    void CompareWithList(int power); // of whom he was with last

    void TakeAdvice(); // where he is led to after a defeat
    void GrowAll();
    void CallFromList();
    void ChooseHero(); // from the overview
    void GrowOne();
    void Drink();
    void CallSoldiers();
    void WearRunes();
    bool Helps(const std::string& button, const std::string& what); // a button may say why it can't
    static int Growth();

    void OpenChests();
    void Chat(); // reads what others say; a fight that they show is watched to its end
    void Brew();
    void GoShopping();
    static bool IsCalledTo(const std::string& building);

    std::set<std::string> m_doors;       // that he has seen open
    int m_nodesWon = 0;                  // when he last looked: after each victory at most one thing is new
    std::map<std::string, int> m_bought; // since the last fight
    std::string m_won;                   // last
    std::string m_sentAway;
    std::map<std::string, int> m_power; // as the temple showed it
    bool m_hasSpell = false;
    int m_returns = 0; // to the city, since the last start
    double m_memory = 0;
};

} // namespace kelmor
