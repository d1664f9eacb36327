#pragma once

#include "config/Deadline.h"
#include "engine/Process.h"
#include "engine/Singleton.h"
#include "net/Pending.h"

// A buff that the player can start once a day: for a while victories give more rewards. The server grants it and sends its
// duration.
namespace kelmor
{

namespace proto
{
struct MsgDailyBuffRsp;
struct MsgGameDataUpdateNty;
} // namespace proto
struct ResDailyBuff;

struct MgrResDailyBuff
{
    static std::vector<const ResDailyBuff*> GetDailyBuff(); // those that count now
    static bool GetEnableFromId(const std::string& id);
};

class DailyBuffMgr : public Singleton<DailyBuffMgr>
{
    PLAIN_COMPONENT(DailyBuffMgr)
public:
    // Seconds left. 0: the player can begin it. Below 0: today's is over, as far as the client knows.
    static float GetRemainingTime();
    static bool CanBuyDailyBoost();
    static std::string Explain();     // what it does, line by line
    Process HandleTriggerDailyBuff(); // the player is asked, and it begins
    void DailyBuffUpdateReq();
    Event<> OnDailyBuffTimeChanged;

    static void HandleDailyBuffRsp(const proto::MsgDailyBuffRsp& answer);
    static void HandleGameData(const proto::MsgGameDataUpdateNty& news);

protected:
    void Created() override;

private:
    void Arrived();
    void Told(double seconds);
    Process RunOut();
    Deadline m_end;
    bool m_isOver = false; // until the next day
    Process m_running;
    Pending m_asking;
};

} // namespace kelmor
