#pragma once

#include "proto/account.pb.h"
#include "social/chat/ChatMessage.h"

#include <string>
#include <vector>

namespace kelmor
{

// One line of the history's file.
struct SaveChatMsg
{
    std::string msg;
    std::int64_t time = 0; // s since 1970: when it was saved
    std::string uid, fromid, fromname;
    int fromlv = 0;
    std::string fromaname, toid, toname, toaname;
    int tolv = 0;
    std::string toIcon, toIconF; // the partner's, for messages in both directions
    using Members =
        MemberList<&SaveChatMsg::msg, &SaveChatMsg::time, &SaveChatMsg::uid, &SaveChatMsg::fromid, &SaveChatMsg::fromname,
                   &SaveChatMsg::fromlv, &SaveChatMsg::fromaname, &SaveChatMsg::toid, &SaveChatMsg::toname,
                   &SaveChatMsg::toaname, &SaveChatMsg::tolv, &SaveChatMsg::toIcon, &SaveChatMsg::toIconF>;
    const std::string& Partner() const { return fromid.empty() ? toid : fromid; }
};

// A partner of a private chat.
struct SaveFriendInfo
{
    std::string uid, uName;
    int ulv = 0;
    std::string uIcon, uIconF, aName;
    using Members = MemberList<&SaveFriendInfo::uid, &SaveFriendInfo::uName, &SaveFriendInfo::ulv, &SaveFriendInfo::uIcon,
                               &SaveFriendInfo::uIconF, &SaveFriendInfo::aName>;
};

// Stores private chats and their partners on this device, in two files for each account.
class PrivateChatHistory
{
public:
    static void Init(const std::string& puid); // call it after log-in
    static bool InitFriend();                  // requests partners from the server that aren't in the file

    static void HandleOnMessageReceived(const MsgInfoPtr& message);
    static void SaveSendMessage(const MsgInfo& message); // what the player has written
    static void RemoveMessage(const std::string& uid);   // it was lost

    static std::vector<MsgInfoPtr> ParesHistoryFromJson(); // the newest lines of each partner, in order
    static std::vector<SaveFriendInfo> InitFriendList();
    static void SaveFriend(const proto::IdNameMapping& partner);
    static void UpdateHistory(const std::string& userId); // removes the messages of this chat
    static void RemoveFriend(const std::string& userId);
};

// The players liked today. Each can be liked once a day.
class MgrLikeTwice
{
public:
    static void SaveLikeUser(const std::string& user);
    static void InitLikeList();
};

} // namespace kelmor
