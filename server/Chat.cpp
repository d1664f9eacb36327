#include "server/Chat.h"

#include "engine/Log.h"
#include "engine/Random.h"
#include "server/Sheet.h"
#include "server/Time.h"

namespace kelmor::practice
{

namespace
{

const ServerSetting<std::string> kService{"ChatSpecialSenderDefault", "System"}; // the name under which notices are shown

// Messages are kept here until the changes of the request have been written to disk, which may fail.
thread_local std::vector<Chat::Line> s_said;

std::vector<ChatEar::Hear>& Ears()
{
    static std::vector<ChatEar::Hear> ears;
    return ears;
}

void Add(const std::string& room, const std::string& from, const ChatBodyInfo& body, int inSeconds)
{
    s_said.push_back({room, from, body.Write(), Random::Guid(), Now() + inSeconds});
}

} // namespace

void Chat::Announce(const std::string& room, std::string link, int inSeconds)
{
    Add(room, {}, {.msg = std::move(link), .sender = kService}, inSeconds);
}

void Chat::Say(const std::string& room, const Player& person, std::string_view words, int inSeconds)
{
    const std::string_view mark = words.starts_with('<') ? std::string_view() : kPlayerWords;
    Add(room, person.Id(), {.msg = std::string(mark) + std::string(words)}, inSeconds);
}

std::vector<Chat::Line> Chat::Take() { return std::exchange(s_said, {}); }

ChatEar::ChatEar(Hear hear) { Ears().push_back(hear); }

void ChatEar::Tell(Player& speaker, const std::string& room, std::string_view words)
{
    for (const Hear hear : Ears()) {
        try {
            hear(speaker, room, words);
        } catch (...) {
            LogFailure("what was said in the chat");
        }
    }
}

} // namespace kelmor::practice
