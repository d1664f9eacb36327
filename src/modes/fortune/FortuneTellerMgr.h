#pragma once

#include "config/Deadline.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "player/Price.h"
#include "ui/Things.h"

#include <vector>

namespace kelmor
{

namespace proto
{
struct GameThingInfo;
}

// A card on the fortune teller's board.
struct UIFortuneTellerLootItemInfo
{
    int index = 0;        // on the board
    int originIndex = 0;  // of its row in the loot table
    std::string itemName; // empty: any item of this kind
    Thing thing;
    int countMin = 0, countMax = 0;
    bool isStone = false;
    bool isChecked = false; // already won
};

// The fortune teller: one card a day is free, the others cost gems. The server draws the prize; the board shows what can be
// won.
//     const Answer answer = co_await teller.DoReward(isFree);
//     if (answer) Stop(teller.GetRewardIndex(answer.Get<MSG_FORTUNE_TELLER_DOREWARD_RSP>().reward));
class FortuneTellerMgr : public Singleton<FortuneTellerMgr>
{
    PLAIN_COMPONENT(FortuneTellerMgr)
public:
    bool isFreePlay() const { return m_count > 0; }
    Price cost() const;
    static Price resetCost();
    bool IsLootRunOut() const; // whether all cards have been won
    Deadline NextFree() const { return m_nextFree; }
    const std::vector<UIFortuneTellerLootItemInfo>& GetLootList() const { return m_lootList; }
    int GetRewardIndex(const proto::GameThingInfo& reward) const; // the prize's card

    Outcome<Answer> SendRefreshDataReq();
    Outcome<Answer> DoReward(bool free);
    Process ShowPrize(); // of the last draw; does nothing if it has been shown
    bool IsDrawing() const { return m_isDrawing; }
    void EndDraw(bool hasWon); // marks the won card, once the player has seen it
    Process FinishDraw();      // for a screen that closes during a draw: shows the prize and ends it
    Outcome<Answer> DoReset();

    void InitFortuneTeller(int count, int refreshedTime, const std::string& lootStr);
    void UpdateSpinData(int spinTime, std::vector<bool> sign);
    void HandleDraw();   // the server has drawn a card
    Event<> OnFreeReady; // cards, marks or the free draw have changed

private:
    void Deal(); // deals the cards of the current table, unless this has been done
    void ShowMarks();
    int WaitForFree(); // returns the seconds until then

    std::vector<UIFortuneTellerLootItemInfo> m_lootList;
    std::vector<bool> m_sign;        // for each row of the loot table, whether it has been won
    int m_count = 0, m_spinTime = 0; // free cards; cards drawn for gems
    int m_countBefore = 0;           // the free cards when the latest draw was requested
    bool m_isDrawing = false, m_isFreeDraw = false, m_isPrizeShown = true;
    std::string m_table;   // name of the loot table
    bool m_isDealt = true; // whether the cards are those of m_table
    Deadline m_nextFree;
    Pending m_refresh, m_board, m_draw;
};

} // namespace kelmor
