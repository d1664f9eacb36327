#include "social/chat/ChatWords.h"

#include "config/Friendly.h"
#include "config/ServerTime.h"
#include "engine/Localisation.h"
#include "engine/Text.h"
#include "engine/TextFormat.h"
#include "player/PlayerMgr.h"

namespace kelmor
{

namespace
{
constexpr std::string_view kKeyMark = "LOC_";

template <class... Args>
std::string Say(const char* key, const Args&... args)
{
    return Format(Localisation::Get(key), args...);
}

// A part of the game's own message: a key, "Berit$12" with a player's name and level, or "Berit$LOC_MSG_SYSTEM_LV$12" with the
// text for the level.
std::string Piece(const std::string& text)
{
    if (text.starts_with(kKeyMark)) return Localisation::Get(text.substr(kKeyMark.size()));
    const std::size_t sign = text.rfind('$');
    if (sign == text.npos) return text;
    const std::string name = text.substr(0, sign), value = text.substr(sign + 1);
    const std::size_t key = name.rfind('$');
    if (key == name.npos || name.compare(key + 1, kKeyMark.size(), kKeyMark) != 0) return WithLevel(name, value);
    return name.substr(0, key) + " " + Say(name.substr(key + 1 + kKeyMark.size()).c_str(), value);
}

// "command#LOC_ALLIANCE/MSG_JOIN#Berit$12". The command was for the game.
Text Template(const std::string& text)
{
    const std::vector<std::string> pieces = Split(text, '#');
    if (pieces.size() < 2) return Text::Plain(text);
    if (!pieces[1].starts_with(kKeyMark)) return Text::Plain(Piece(pieces[1])); // a format is the game's, never the sender's
    std::vector<std::string> arguments;
    for (std::size_t i = 2; i < pieces.size() && i < 6; ++i) arguments.push_back(Piece(pieces[i]));
    return Text(pieces[1].substr(kKeyMark.size()), std::move(arguments));
}
} // namespace

std::string WithLevel(std::string_view name, std::string_view level)
{
    return std::string(name) + " " + Say("MSG_SYSTEM_LV", std::string(level));
}

bool IsShown(const MsgInfo& message)
{
    if (message.isReplaced || PlayerMgr::Instance().HasBlocked(message.from)) return false;
    if (message.isAlone && message.link->needsTopic && message.link->needsTopic()) return false;
    if (message.link) return message.link->IsShown(message.line) && !WordsOf(message).IsEmpty();
    return message.IsTyped() || !message.msg.starts_with('<'); // a link of another version, or from a sender without permission
}

Text WordsOf(const MsgInfo& message)
{
    if (message.IsTyped()) return Text::Plain(message.Words());
    if (message.link) {
        Text words = message.link->words ? message.link->words(message.line) : Text();
        return message.link->isYellow && !words.IsEmpty() ? Text::Ready("[FFFF00]" + words.Shown()) : words;
    }
    return message.special ? Template(message.msg) : Text::Plain(message.msg);
}

Text HeaderOf(const MsgInfo& message)
{
    if (message.link && message.line.type == "alliance_invite") return Text("CHAT_SENDER_HEADER_100");
    if (message.special) return Text("CHAT_SENDER_HEADER_" + message.sender);
    const bool isSelf = message.IsSelf();
    const std::string name = isSelf                       ? Say("CHAT_SELF_SENDER", Me().Name())
                             : message.senderName.empty() ? Say("CHAT_OTHER_SENDER_NO_NAME", message.from)
                                                          : Say("CHAT_OTHER_SENDER", message.senderName);
    if (message.gm) return Text::Ready(Say("CHAT_SENDER_HEADER_GM", name)); // the server may colour this name
    const int level = isSelf ? Me().Level() : message.senderLevel;
    if (level < 1) return Text::Plain(Say("CHAT_SENDER_HEADER_NO_INFO", name));
    const bool tellsAlliance = message.source != MessageSource::Alliance && !message.senderAllianceName.empty();
    return Text::Plain(Say("CHAT_SENDER_HEADER", std::to_string(level),
                           tellsAlliance ? Say("CHAT_SENDER_INFO", name, message.senderAllianceName)
                                         : Say("CHAT_SENDER_INFO_NO_GUILD", name)));
}

std::string ElapsedTime(const MsgInfo& message)
{
    const double age = KUtility::realtimeSinceStartup() - message.time;
    return age > 60 ? Say("CHAT_ELAPSED_TIME", KUtility::GetFriendlyTimeString(age, true)) : "";
}

} // namespace kelmor
