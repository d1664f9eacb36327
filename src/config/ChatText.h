#pragma once

#include "engine/Json.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What a message in the chat is made of, for the game and for its server. A text like "<hero:HC001:5>" is a link: a type and
// values, with no way to quote what would end them.
namespace kelmor
{

std::string PlainField(std::string_view text); // other people's words, as a value
std::string ContructData(std::string_view type, const std::vector<std::string>& values);

constexpr std::string_view kPlayerWords = "<P>"; // in front of what somebody has typed: no link begins there

// The body of each message on the wire.
struct ChatBodyInfo
{
    std::string msg;
    std::string sender; // who is to be shown; empty: who sent it
    std::string to;     // for a message of no kind: its channel
    using Members = MemberList<&ChatBodyInfo::msg, &ChatBodyInfo::sender, &ChatBodyInfo::to>;

    std::string Write() const { return ToJson(*this).Write(); }
    static std::optional<ChatBodyInfo> CreateFromJSON(std::string_view text); // none and a warning: it isn't one
};

} // namespace kelmor
