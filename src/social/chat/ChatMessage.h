#pragma once

#include "config/ChatText.h"
#include "core/ChatLinks.h"
#include "proto/account.pb.h"

#include <memory>
#include <string>

namespace kelmor
{

enum class MessageSource
{
    Player, // in private
    Alliance,
    World,
    TV
};

// A chat message, shared by all views. Names may arrive later.
struct MsgInfo
{
    int id = 0;      // its number in this run, from 1; 0: made by a screen
    double time = 0; // when it was sent, by the clock of KUtility::realtimeSinceStartup
    MessageSource source = MessageSource::World;
    std::string msg;
    std::string from;     // the sender, verified by the service; empty: the service itself
    std::string sender;   // the displayed sender: the same, or the name for notices
    std::string to;       // of what the player has written in private
    std::string uid;      // the same for all receivers
    bool special = false; // shown under such a name
    bool gm = false;      // a game master
    bool history = false; // said before the player came
    bool isKnown = false; // repeated by a room that was entered again; it has had its effects

    std::string senderName, senderAllianceName, senderPortrait, senderPortraitFrame;
    std::string toName, toAllianceName;
    int senderLevel = 0, toLevel = 0; // 0: not known

    // The decoded link of the message. Null: an ordinary text.
    const ChatLinkRules* link = nullptr;
    ChatLine line;
    std::string topic;
    bool isReplaced = false; // by another line of its topic
    bool isAlone = false;    // it ends a topic that no line has begun

    enum class Fate // of what the player says
    {
        OnItsWay,
        Waiting, // for the connection
        Lost
    } fate = Fate::OnItsWay;

    bool IsSelf() const; // written by the local player
    bool IsOwn() const;  // or posted by the local player's game
    bool ShowPortraitAndFrame() const { return source != MessageSource::Player && !special && !gm; }
    bool IsTyped() const { return msg.starts_with(kPlayerWords); }
    std::string Words() const { return IsTyped() ? msg.substr(kPlayerWords.size()) : msg; }
    void FillSenderInfo(const proto::IdNameMapping& record);
    friend bool operator==(const MsgInfo& a, const MsgInfo& b);
    std::string ToString() const;
};
using MsgInfoPtr = std::shared_ptr<MsgInfo>;

// A player's card may name a game master: {"gmName": "Kelda"}.
struct SenderTagInfo
{
    std::string gmName;
    using Members = MemberList<&SenderTagInfo::gmName>;
    static std::optional<SenderTagInfo> CreateFromJSON(std::string_view text);
};

} // namespace kelmor
