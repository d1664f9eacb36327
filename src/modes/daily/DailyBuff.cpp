#include "modes/daily/DailyBuff.h"

#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "modes/city/ManorMgr.h"
#include "modes/daily/DailyRows.h"
#include "player/CampaignRecords.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "ui/Prompts.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResDailyBuff> s_buffs{"DailyBuff", &DescribeDailyBuff};
const Setting<std::string> kUnlock{"DailyBuffUnlock", ""};
} // namespace

std::vector<const ResDailyBuff*> MgrResDailyBuff::GetDailyBuff()
{
    std::vector<const ResDailyBuff*> buffs;
    for (const ResDailyBuff& row : s_buffs.Rows())
        if (row.enable) buffs.push_back(&row);
    return buffs;
}
bool MgrResDailyBuff::GetEnableFromId(const std::string& id)
{
    const ResDailyBuff* row = s_buffs.Find(id);
    return row && row->enable;
}

float DailyBuffMgr::GetRemainingTime()
{
    if (!Exists()) return 0;
    const Deadline end = Instance().m_end;
    if (!end) return Instance().m_isOver ? -1 : 0;
    return static_cast<float>(end.HasPassed() ? -1 - end.Passing() : end.Remaining());
}

bool DailyBuffMgr::CanBuyDailyBoost() { return CampaignRecords::IsCampaignFinished(kUnlock.Get()); }

std::string DailyBuffMgr::Explain()
{
    std::string text = Text("DAILYBUFF/LONG_PRESS_CONTENT").Shown();
    for (const ResDailyBuff* buff : MgrResDailyBuff::GetDailyBuff())
        text += "\n" +
                Text("DAILYBUFF/MORE", {Text("DAILYBUFF/" + ToUpper(buff->id)).Shown(), std::to_string(buff->amount)}).Shown();
    return text;
}

Process DailyBuffMgr::HandleTriggerDailyBuff()
{
    const auto turn = m_asking.Take();
    if (!turn) co_return;
    if (co_await Prompt({.title = "DAILYBUFF/TITLE", .content = "DAILYBUFF/CONTENT"}) != CallbackDetail::Yes) co_return;
    co_await m_asking.Call<MSG_DAILY_BUFF_REQ>();
}

void DailyBuffMgr::Created() { On(ManorMgr::Instance().onCityLoaded, &DailyBuffMgr::Arrived); }

// The last question may have found no way.
void DailyBuffMgr::Arrived()
{
    if (m_end.HasPassed()) DailyBuffUpdateReq();
}

void DailyBuffMgr::DailyBuffUpdateReq() { Send<MSG_DAILY_BUFF_UPDATE_REQ>(); }

void DailyBuffMgr::HandleDailyBuffRsp(const MsgDailyBuffRsp& answer)
{
    Instance().Told(static_cast<double>(answer.remainingTime));
}
void DailyBuffMgr::HandleGameData(const MsgGameDataUpdateNty& news)
{
    if (news.data->dailyBuffRemainingTime.Has()) Instance().Told(static_cast<double>(news.data->dailyBuffRemainingTime.Get()));
}

void DailyBuffMgr::Told(double seconds)
{
    m_end = Deadline::After(seconds);
    m_isOver = seconds < 0;
    m_running.Stop();
    if (m_end) m_running = RunOut();
    OnDailyBuffTimeChanged();
    if (GameUICommon* hud = GameUICommon::Current()) hud->RefreshButtons();
}

Process DailyBuffMgr::RunOut()
{
    while (!m_end.HasPassed()) co_await RealSeconds(m_end.Remaining() + 0.1);
    if (GameUICommon* hud = GameUICommon::Current()) hud->RefreshButtons();
    DailyBuffUpdateReq();
}

} // namespace kelmor
