#pragma once

#include "config/ChatText.h"
#include "server/World.h"

#include <string>
#include <vector>

// Chat messages from the game itself and from simulated players. A message is sent after the changes of its request have been
// written to disk. Players who are offline find it in the room's history, with its original time.
//     Chat::Announce(Chat::Everybody(world), ContructData("worldboss_campaign", {boss.id, std::to_string(start)}));
//     Chat::Say(Chat::Alliance(id), resident, "Good fight.");
//     Chat::Say(Chat::To(player), *edda, "Borek never tires.", 4);        in four seconds, to this player only
// Clients trust links from the service, so a notice can make them request news.
namespace kelmor::practice
{

class Chat
{
public:
    static constexpr int kWorldChannels = 3;
    inline static std::string s_address; // "localhost:PORT", sent to clients

    // The rooms.
    static std::string Everybody(const World& world) { return std::to_string(world.Group()) + "w"; } // all world channels
    static std::string Alliance(std::int64_t id) { return "a" + std::to_string(id); }
    static std::string Tv(const World& world, int channel)
    {
        return std::to_string(world.Group()) + "tv" + std::to_string(channel);
    }
    static std::string To(const Player& player) { return player.Id(); }

    static void Announce(const std::string& room, std::string link, int inSeconds = 0);
    // Plain text, or a link that players may send.
    static void Say(const std::string& room, const Player& person, std::string_view words, int inSeconds = 0);

    // One of these simulated players says a line of the sheet "PracticeTalk" for this occasion, for example "WarWon", if there
    // is one.
    static void LetTalk(const std::string& room, const std::vector<Player*>& people, std::string_view moment, int inSeconds);

    struct Line
    {
        std::string room; // or a player's id
        std::string from; // a player's id; empty: the service
        std::string body, id;
        int time = 0; // when it is sent, in seconds since 1970
        using Members = MemberList<&Line::room, &Line::from, &Line::body, &Line::id, &Line::time>;
    };
    static std::vector<Line> Take(); // removes and returns the messages written by this thread
};

// Lets a feature read what players write:
//     const ChatEar edda{[](Player& speaker, const std::string& room, std::string_view words) { ... }};
// For a private message, the room is the receiver's id. Links aren't decoded.
struct ChatEar
{
    using Hear = void (*)(Player& speaker, const std::string& room, std::string_view words);
    explicit ChatEar(Hear hear);
    static void Tell(Player& speaker, const std::string& room, std::string_view words);
};

} // namespace kelmor::practice
