#pragma once

#include "Stranger.h"

#include <map>

namespace kelmor
{

struct ResCampaignInfo;
struct UIStoreItemInfo;
class CampaignNode;

// A new player's evening. Follows the tutorial, then plays the campaign, and after each fight does what the screens suggest,
// with random variations.
//     FollowTheTutorial();
//     while (Next().chapter < 3) GoOn();
class EveningTest : public StrangerTest
{
protected:
    explicit EveningTest(unsigned seed); // KELMOR_SEED=7: another player

    static inline const DateTime kBegun = DateTime::Of(2026, 12, 24, 18);

    static int NumberOf(const std::string& label); // 0: it can't be seen
    static const ResCampaignInfo& Next();

    void FollowTheTutorial();
    // One fight and the following actions: the next node, or after a defeat twice the last node that was won.
    void GoOn();
    void LookAround(); // does what is possible in the city

    enum class Outcome
    {
        Won,
        Lost,
        BrokenOff
    };
    Outcome Fight(const std::string& again); // empty: the next node
    Outcome FightOn();                       // from the choice of a team on
    Outcome Begin();                         // from the field on
    Outcome Watch();                         // until the battle is over or left
    void ChooseTeam();                       // the strongest heroes, others after a defeat
    void LeaveReport();                      // after taking the rewards
    static CampaignNode* WhoWaits();         // a temporary visitor on the map; null: none
    void VisitTent(CampaignNode& tent);

    void Listen();                           // until all messages and lessons are over
    void GoHome();                           // one step back after the other
    void EndPause();                         // leaves a paused replay, in which the back key would only switch the pause
    bool EnterDoor(const std::string& door); // a building's plate or a button beside the city; false: not there, or closed
    bool Enter(const std::string& door);     // from any screen into one behind this building

    // Opens a store behind a building, or behind a button there.
    bool EnterStore(const std::string& door, const std::string& button);
    int Buy(int most, bool (*isWanted)(const UIStoreItemInfo& ware)); // returns the number of purchases

    bool Talk(); // in the chat, and waits for an answer

    // Restarts the game at any point; the player's data must be the same afterwards.
    void ComeBackLater(const std::string& from);

    // The evening's report, with a line for each fight.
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
    bool ChooseOnRoad(); // false: something is missing for the node, and the game has shown where to find it
    void CastSomething();

    // Numbers run, and an answer of the server may set them off again.
    int AtRest(const std::string& label);
    // Checks that the team's power is that of its heroes in the temple, or a little more, because heroes checked first gain
    // from later improvements of the others.
    void CompareNumbers();
    void CompareWithList(int power); // compares the last opened hero

    void TakeAdvice(); // follows the suggestion after a defeat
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

    std::set<std::string> m_doors;       // buildings that were already open
    int m_nodesWon = 0;                  // at the last check; each victory may unlock at most one thing
    std::map<std::string, int> m_bought; // since the last fight
    std::string m_won;                   // last
    std::string m_sentAway;
    std::map<std::string, int> m_power; // as the temple showed it
    bool m_hasSpell = false;
    int m_returns = 0; // to the city, since the last start
    double m_memory = 0;
};

} // namespace kelmor
