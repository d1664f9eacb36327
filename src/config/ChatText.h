#pragma once

#include "engine/Json.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The text format of chat messages, shared by the game and its server. "<hero:HC001:5>" is a link: a type and its values.
// Values can't be quoted, so PlainField removes all characters with a special meaning.
namespace kelmor
{

std::string PlainField(std::string_view text); // makes text from players safe to use as a value
std::string ContructData(std::string_view type, const std::vector<std::string>& values);

constexpr std::string_view kPlayerWords = "<P>"; // marks text typed by a player; links in it are ignored

// The body of each message.
struct ChatBodyInfo
{
    std::string msg;
    std::string sender; // the sender to show; empty: the actual sender
    std::string to;     // the channel, for messages without a type
    using Members = MemberList<&ChatBodyInfo::msg, &ChatBodyInfo::sender, &ChatBodyInfo::to>;

    std::string Write() const { return ToJson(*this).Write(); }
    static std::optional<ChatBodyInfo> CreateFromJSON(std::string_view text); // empty if it isn't a valid body; logs a warning
};

} // namespace kelmor
