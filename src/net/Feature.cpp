#include "net/Feature.h"

#include "config/ServerTime.h"
#include "engine/Log.h"
#include "net/KNetworkClient.h"
#include "net/Pending.h"
#include "net/Pushes.h"
#include "platform/Services.h"
#include "proto/account.pb.h"
#include "proto/player.pb.h"
#include "proto/system.pb.h"

namespace kelmor
{

using namespace proto;

void RegisterConnection(Answers& answers)
{
    answers.On(MSG_RESTART_REQUIRED_RSP, &KNetworkClient::HandleRestartRequired);
    answers.On(MSG_EXCEPTION_RSP, [](const MsgExceptionRsp& exception) { LogWarning("{}", exception.description.Get()); });
    answers.On(MSG_PRE_CALC_RSP, [] {}); // needs no handling: every answer ends its request
    answers.On(MSG_PLAYER_PUSH_EVENT_NTY, &HandlePlayerPushEventNty);
    answers.On(MSG_ONE_SIGNAL_NTY, [](const MsgOneSignalty& tag) {
        if (!tag.tagName.empty() && !tag.tagValue.empty())
            Report(Service::Push, tag.omega == "deletetag" ? "delete tag" : "tag", {{tag.tagName, tag.tagValue}});
    });
    answers.On(MSG_UPDATE_REAL_TIME_RSP, [](const MsgUpdateRealTimeRsp& time) { KUtility::UpdateServerSecond(time.realtime); });
    static Pending s_time;
    KUtility::SetTimeQuestion({.ask =
                                   [] {
                                       if (KNetworkClient::Exists() && KNetworkClient::Instance().IsLogin())
                                           s_time.Join<MSG_UPDATE_REAL_TIME_REQ>();
                                   },
                               .isOpen = [] { return s_time.IsBusy(); }});

    // Answers that need no handling.
    for (const MessageId id :
         {MSG_QUEST_COMPLETE_REQ, MSG_USER_OPTION_SETTINGS_CHANGE_RSP, MSG_LIKE_BLOCK_RSP, MSG_SYSTEM_MSG_CONFIRM_RSP})
        answers.On(id, [] {});
}

} // namespace kelmor
