#pragma once

#include "modes/festival/EventRows.h"

// What the server has planned: the sheets about it, and which of them run for this player.
namespace kelmor
{

struct GameEventMgr
{
    static const std::vector<ResEventInfo>& Infos();
    static std::vector<const ResEventAction*> ActionsOf(const std::string& event); // what counts in it, in the sheet's order
    static const std::vector<proto::EventInfo>& EventList();                       // as the server told them last
    static void InitEventList(std::vector<proto::EventInfo> events);
    static void HandleEventDataRsq(const proto::MsgEventDataRsp* answer);
    static void SendEventDataReq();
};

} // namespace kelmor
