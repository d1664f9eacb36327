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

// One card of the fortune teller's board.
struct UIFortuneTellerLootItemInfo
{
    int index = 0;        // on the board
    int originIndex = 0;  // of its drop in the table
    std::string itemName; // empty: anything of its kind
    Thing thing;
    int countMin = 0, countMax = 0;
    bool isStone = false;
    bool isChecked = false; // won already
};

// The fortune teller: one card a day is free, the others cost gems. What falls is the server's to say; here is the board that
// shows what may.
//     const Answer answer = co_await teller.DoReward(isFree);
//     if (answer) Stop(teller.GetRewardIndex(answer.Get<MSG_FORTUNE_TELLER_DOREWARD_RSP>().reward));
class FortuneTellerMgr : public Singleton<FortuneTellerMgr>
{
    PLAIN_COMPONENT(FortuneTellerMgr)
public:
    bool isFreePlay() const { return m_count > 0; }
    Price cost() const;
    static Price resetCost();
    bool IsLootRunOut() const; // all of them have been won
    Deadline NextFree() const { return m_nextFree; }
    const std::vector<UIFortuneTellerLootItemInfo>& GetLootList() const { return m_lootList; }
    int GetRewardIndex(const proto::GameThingInfo& reward) const; // on the board, among those not won yet

    Outcome<Answer> SendRefreshDataReq();
    Outcome<Answer> DoReward(bool free);
    void EndDraw(bool hasWon); // the board knows from now on what was won
    Outcome<Answer> DoReset();

    void InitFortuneTeller(int count, int refreshedTime, const std::string& lootStr);
    void UpdateSpinData(int spinTime, std::vector<bool> sign);
    void HandleDraw();   // the server has drawn a card; a later count of free draws takes this into account
    Event<> OnFreeReady; // cards, marks or the free draw have changed

private:
    void Deal(); // deals the cards of the current table, unless this has been done
    void ShowMarks();
    void WaitForFree();

    std::vector<UIFortuneTellerLootItemInfo> m_lootList;
    std::vector<bool> m_sign; // by the table's rows
    int m_count = 0, m_spinTime = 0;
    bool m_isDrawing = false, m_isFreeDraw = false;
    std::string m_table; // name of the loot table
    bool m_isDealt = true;
    Deadline m_nextFree;
    Pending m_refresh, m_board, m_draw;
};

} // namespace kelmor
