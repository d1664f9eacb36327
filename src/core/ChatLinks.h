#pragma once

#include "core/Ask.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Defines what a chat line such as "<hero:HC001:5>" shows and does. Features register their links. Lines with an unknown link
// are hidden, unless the setting "ChatHideUnknownType" is off.
//     const ChatLink boss{"worldboss_campaign", {.least = 3, .from = ChatSender::Service, .arrived = &WorldBossMgr::Hear}};
//     const ChatLink hero{"hero", {.words = &HeroWords, .tapped = &ShowHero}};
namespace kelmor
{

enum class ChatSender
{
    Anybody,
    Service // the server; such a line from a player is ignored
};

struct ChatLine
{
    std::string sender;    // player id; empty: the server
    std::int64_t time = 0; // when it was written, in server seconds; older for chat history
    std::string type;
    std::vector<std::string> values;
    std::string name;                           // display text from the writer, behind the link
    int Number(std::size_t value) const;        // 0 if the value isn't a number
    std::string Value(std::size_t place) const; // empty if there is none
};

struct ChatLinkRules
{
    std::size_t least = 0; // minimum number of values; a line with fewer is invalid
    ChatSender from = ChatSender::Anybody;
    Text (*words)(const ChatLine&) = nullptr;   // text to show; null: the line is hidden
    void (*arrived)(const ChatLine&) = nullptr; // called once, when the line arrives
    void (*tapped)(const ChatLine&) = nullptr;
    std::string (*topic)(const ChatLine&) = nullptr; // only the latest line of a topic is shown, or the one that ends it
    bool endsTopic = false;
    bool (*needsTopic)() = nullptr; // whether a line that ends a topic is hidden until another line has begun the topic
    std::int64_t (*began)(const ChatLine&) = nullptr; // when the topic began: an earlier line doesn't end it
    int (*stays)(const ChatLine&) = nullptr;          // lifetime in seconds; null or 0: like any other line
    float (*fades)() = nullptr;                       // the last seconds of this lifetime; null: 1
    bool (*isHidden)(const ChatLine&) = nullptr;      // whether the player has switched this line off
    // Players' clients post it in the game's name. Without this flag it's shown under the player's own name, because its values
    // may contain free text.
    bool isNotice = false;
    bool isYellow = false; // stands out among what players say

    bool IsShown(const ChatLine& line) const; // at this moment
};

class ChatLink
{
public:
    ChatLink(const char* type, ChatLinkRules rules);
    // Used by the chat. Null if the text isn't a link, if its sender may not use this link, or if it is for another version of
    // the app.
    static const ChatLinkRules* Read(std::string_view text, ChatLine& line);
};

} // namespace kelmor
