#pragma once

#include "core/Ask.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// What a line like "<hero:HC001:5>" in the chat says and does. Its feature registers it; what nobody knows isn't shown.
//     const ChatLink boss{"worldboss_campaign", {.least = 3, .from = ChatSender::Service, .arrived = &WorldBossMgr::Hear}};
//     const ChatLink hero{"hero", {.words = &HeroWords, .tapped = &ShowHero}};
namespace kelmor
{

enum class ChatSender
{
    Anybody,
    Service // the server; whoever else writes such a line isn't heard
};

struct ChatLine
{
    std::string sender;    // a player's id; empty: the service
    std::int64_t time = 0; // when it was written, server seconds: history comes late
    std::string type;
    std::vector<std::string> values;
    std::string name;                    // what the writer calls it, behind the link
    int Number(std::size_t value) const; // 0 if it is none
};

struct ChatLinkRules
{
    std::size_t least = 0; // values; a line with fewer is none
    ChatSender from = ChatSender::Anybody;
    Text (*words)(const ChatLine&) = nullptr;   // what is read; none: nothing
    void (*arrived)(const ChatLine&) = nullptr; // once, never when it is drawn
    void (*tapped)(const ChatLine&) = nullptr;
    std::string (*topic)(const ChatLine&) = nullptr; // lines of one topic are one: the latest, or the one that ends it
    bool endsTopic = false;
    int (*stays)() = nullptr;     // seconds; none: as long as any other line
    bool (*isHidden)() = nullptr; // by a switch of the player's

    bool IsShown(const ChatLine& line) const; // now
};

class ChatLink
{
public:
    ChatLink(const char* type, ChatLinkRules rules);
    // For the chat. Null: an ordinary text, one that says what its writer may not say, or one for another version of the app.
    static const ChatLinkRules* Read(std::string_view text, ChatLine& line);
};

} // namespace kelmor
