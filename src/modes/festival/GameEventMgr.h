#pragma once

#include "modes/festival/EventRows.h"

// Not used yet: the sheets about planned events, and the events that run for this player. No screen shows them.
namespace kelmor
{

struct GameEventMgr
{
    static const std::vector<ResEventInfo>& Infos();
    static std::vector<const ResEventAction*> ActionsOf(const std::string& event); // in the sheet's order
    static const std::vector<proto::EventInfo>& EventList();                       // as last sent by the server
    static void InitEventList(std::vector<proto::EventInfo> events);
    static void HandleEventDataRsq(const proto::MsgEventDataRsp* answer);
    static void SendEventDataReq();
};

} // namespace kelmor
