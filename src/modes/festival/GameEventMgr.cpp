#include "modes/festival/GameEventMgr.h"

#include "config/SheetTable.h"
#include "net/Send.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResEventInfo> s_infos{"EventInfo", &DescribeEventInfo};
SheetTable<ResEventAction> s_actions{"EventAction", &DescribeEventAction, {.repeated = Repeated::Collect}};
Session<std::vector<EventInfo>> s_events;
} // namespace

const std::vector<ResEventInfo>& GameEventMgr::Infos() { return s_infos.Rows(); }
std::vector<const ResEventAction*> GameEventMgr::ActionsOf(const std::string& event) { return s_actions.FindAll(event); }
const std::vector<EventInfo>& GameEventMgr::EventList() { return *s_events; }
void GameEventMgr::InitEventList(std::vector<EventInfo> events) { *s_events = std::move(events); }
void GameEventMgr::HandleEventDataRsq(const MsgEventDataRsp* answer)
{
    InitEventList(answer ? answer->eventList : std::vector<EventInfo>());
}
void GameEventMgr::SendEventDataReq() { RequestServer(MSG_EVENT_DATA_REQ); }

} // namespace kelmor
