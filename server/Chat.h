#pragma once

#include "config/ChatText.h"
#include "server/World.h"

#include <string>
#include <vector>

// What the game and the people without a client say in the chat. It is heard as soon as the deed that brought it is on the
// disk; who isn't there finds it in the room's last words, with the time at which it was said.
//     Chat::Announce(Chat::Everybody(world), ContructData("worldboss_campaign", {boss.id, std::to_string(start)}));
//     Chat::Say(Chat::Alliance(id), resident, "Good fight.");
//     Chat::Say(Chat::To(player), *edda, "Borek. He never tires.", 4);        in four seconds, to him alone
// Links of the service are believed by the clients, so a notice may make them ask for news.
namespace kelmor::practice
{

class Chat
{
public:
    static constexpr int kWorldChannels = 3;
    inline static std::string s_address; // "localhost:PORT", for those who ask

    // Where something is said.
    static std::string Everybody(const World& world) { return std::to_string(world.Group()) + "w"; } // on all its channels
    static std::string Alliance(std::int64_t id) { return "a" + std::to_string(id); }
    static std::string Tv(const World& world, int channel)
    {
        return std::to_string(world.Group()) + "tv" + std::to_string(channel);
    }
    static std::string To(const Player& player) { return player.Id(); }

    static void Announce(const std::string& room, std::string link, int inSeconds = 0);
    // Plain words, or a link that people may write.
    static void Say(const std::string& room, const Player& person, std::string_view words, int inSeconds = 0);

    // One of these has a word for the moment, if the sheet "PracticeTalk" has one of theirs: "WarWon".
    static void LetTalk(const std::string& room, const std::vector<Player*>& people, std::string_view moment, int inSeconds);

    struct Line
    {
        std::string room; // or a player's id
        std::string from; // a player's id; empty: the service
        std::string body, id;
        int time = 0; // s since 1970; it isn't heard before
        using Members = MemberList<&Line::room, &Line::from, &Line::body, &Line::id, &Line::time>;
    };
    static std::vector<Line> Take(); // what was said by this thread, for whoever delivers it
};

// Who listens to what players say:
//     const ChatEar edda{[](Player& speaker, const std::string& room, std::string_view words) { ... }};
// The room is a person's id if it was said to him alone. A link comes as it is.
struct ChatEar
{
    using Hear = void (*)(Player& speaker, const std::string& room, std::string_view words);
    explicit ChatEar(Hear hear);
    static void Tell(Player& speaker, const std::string& room, std::string_view words);
};

} // namespace kelmor::practice
