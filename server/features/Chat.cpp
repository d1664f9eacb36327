#include "server/Chat.h"

#include "engine/Find.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "proto/battle.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Calendar.h"
#include "server/Fights.h"
#include "server/Handler.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <cctype>
#include <numeric>

// The chat's channels, and simulated players who talk there, each with a character.
namespace kelmor::practice
{

namespace
{

// ---- what a client asks

const ServerSetting<int> kBusy{"ChatChannelBusyPlayer", 300}, kFull{"ChatChannelMaxPlayers", 500};

// Channel 1 has few people, channel 2 is busy, and the others are full.
int PeopleIn(int channel) { return channel == 1 ? 31 : channel == 2 ? kBusy + 20 : kFull.Get(); }

const Handler<MSG_CHAT_INFO_REQ> where = [](Player& player) { player.Send<MSG_CHAT_INFO_RSP>({.domain = Chat::s_address}); };

const Handler<MSG_CHANGE_WORLD_CHANNEL_PLAYERNUM_REQ> load = [](Player& player,
                                                                const MsgChangeWorldChannelPlayerNumReq& request) {
    MsgChangeWorldChannelPlayerNumRsp answer;
    for (int channel = std::max<int>(request.startChannel, 1);
         channel <= std::min<int>(request.maxChannel, Chat::kWorldChannels); ++channel)
        answer.states.push_back({.channelId = channel, .channelState = PeopleIn(channel)});
    player.Send<MSG_CHANGE_WORLD_CHANNEL_PLAYERNUM_RSP>(std::move(answer));
};

const Handler<MSG_CHANGE_WORLD_CHANNEL_REQ> change = [](Player& player, const MsgChangeWorldChannelReq& request) {
    if (request.channel < 1 || request.channel > Chat::kWorldChannels) return player.Refuse(CHAT_INVALID_WORLD_CHANNEL);
    if (PeopleIn(request.channel) >= kFull) return player.Refuse(CHAT_WORLD_CHANNEL_FULLED);
    player.Change<MSG_PLAYER_DATA_RSP>().worldChannel = request.channel;
    player.Send<MSG_CHANGE_WORLD_CHANNEL_RSP>({.channel = request.channel});
};

// ---- speakers

struct TalkRow
{
    std::string when; // "talk", "greeting", "answer", an occasion (Chat::LetTalk), or a word in the player's message
    std::string who, words;
};
const ServerSheet<TalkRow> talk{"PracticeTalk",
                                [](Columns<TalkRow>& column) {
                                    column("When", &TalkRow::when).Key();
                                    column("Who", &TalkRow::who);
                                    column("Words", &TalkRow::words);
                                },
                                {.repeated = Repeated::Collect}};

std::string NameOf(const Player& player) { return player.Get<MSG_PLAYER_DATA_RSP>().name; }
std::string WordsOf(const TalkRow& row) { return ReplaceAll(row.words, "|", ","); }

// Random, but the same for the same seed.
template <class T>
const T* OneOf(const std::vector<const T*>& all, int seed)
{
    if (all.empty()) return nullptr;
    return all[static_cast<std::size_t>(Chance(Now(), seed) * static_cast<float>(all.size())) % all.size()];
}

// The order looks random, and nothing is repeated until all lines have been used.
const TalkRow* TurnOf(const std::vector<const TalkRow*>& all, int number)
{
    const int count = static_cast<int>(all.size());
    int step = count * 5 / 13 + 1; // to another speaker, because the lines of a speaker follow each other
    while (std::gcd(step, count) > 1) ++step;
    return count > 0 ? all[static_cast<std::size_t>(std::int64_t{number} * step % count)] : nullptr;
}

const InCalendar chatter{"Talk", {.begin = [](World& world, const Occasion& now) {
                             world.Everybody(); // they have moved in
                             const TalkRow* row = TurnOf(std::vector<const TalkRow*>(talk.FindAll("talk")), now.number);
                             const Player* who = row ? world.FindByName(row->who) : nullptr;
                             if (who && FindResident(*who)) Chat::Say(Chat::Everybody(world), *who, WordsOf(*row));
                         }}};

// Twice an hour Ysolde shares a fight. Fights from times without players are skipped.
void ShowFight(World& world, const Occasion& now)
{
    const bool isOver = Present() - now.start > 300;
    const std::vector<Player*> people = world.Everybody();
    Player* who = world.FindByName("Ysolde");
    Player* other = people[static_cast<std::size_t>(Chance(now.number) * static_cast<float>(people.size())) % people.size()];
    if (isOver || !who || who == other || !FindResident(*other)) return;
    if (const auto end = FightOut(*who, *other))
        Chat::Say(Chat::Everybody(world), *who,
                  ContructData("instant_replay", {std::to_string(end->battleId), std::to_string(BATTLE_MODE_SIEGE),
                                                  NameOf(*who) + " – " + NameOf(*other)}));
}
const InCalendar fights{"ShownFight", {.begin = &ShowFight}};

const AtEntry greeting{[](Player& player) {
    World& world = player.World();
    const auto& known = world.Get<ChatGuests>().userIds;
    if (!World::Lives() || Contains(known, player.Id())) return;
    world.Change<ChatGuests>().userIds.push_back(player.Id());
    world.Everybody();
    for (const TalkRow* row : talk.FindAll("greeting"))
        if (const Player* who = world.FindByName(row->who)) Chat::Say(Chat::Everybody(world), *who, WordsOf(*row), 2);
}};

// Whether a text contains this word, ignoring case. "Kit" isn't one of the words of "kitchen".
bool HasWord(std::string_view text, std::string_view word)
{
    const std::string all = " " + ToLower(text) + " ", wanted = ToLower(word);
    const auto isLetter = [](char letter) { return static_cast<unsigned char>(letter) > 127 || std::isalnum(letter); };
    for (std::size_t at = all.find(wanted, 1); at != all.npos; at = all.find(wanted, at + 1))
        if (!isLetter(all[at - 1]) && !isLetter(all[at + wanted.size()])) return true;
    return false;
}

// Simulated players answer private messages, and messages in a room that contain their name. In an alliance's room, only its
// members do.
void Answer(Player& speaker, const std::string& room, std::string_view words)
{
    if (!words.starts_with(kPlayerWords)) return;
    const Player* listener = speaker.Other(room);
    const StandingAlliance* alliance = AllianceOf(speaker);
    const bool isAmongAllies = alliance && room == Chat::Alliance(alliance->detail->allianceId);
    const std::vector<const Player*> allies =
        isAmongAllies ? SimulatedMembersOf(speaker.World(), *alliance) : std::vector<const Player*>();
    const auto addressed = [&](const std::string& name) -> const Player* {
        if (listener) return name == NameOf(*listener) ? listener : nullptr;
        if (!HasWord(words, name)) return nullptr;
        if (!isAmongAllies) return speaker.World().FindByName(name);
        const auto* ally = FindIn(allies, [&](const Player* one) { return name == NameOf(*one); });
        return ally ? *ally : nullptr;
    };
    std::vector<const TalkRow*> usual;
    const TalkRow* answer = nullptr;
    for (const TalkRow& row : talk) {
        if (!addressed(row.who)) continue;
        if (row.when == "answer") usual.push_back(&row);
        if (row.when != "talk" && row.when != "greeting" && HasWord(words, row.when)) answer = &row;
    }
    if (!answer) answer = OneOf(usual, 1);
    const Player* who = answer ? addressed(answer->who) : nullptr;
    if (!who || !answer || who == &speaker ||
        (listener && !FindResident(*who) && who->LogIn().name != NameOf(*who) + "@" + speaker.Id()))
        return; // a real player, or another player's rival
    Chat::Say(listener ? Chat::To(speaker) : room, *who, WordsOf(*answer), 3);
}
const ChatEar people{&Answer};

} // namespace

void Chat::LetTalk(const std::string& room, const std::vector<Player*>& present, std::string_view moment, int inSeconds)
{
    const auto speaker = [&](const TalkRow& row) {
        const auto* found = FindIn(present, [&](const Player* one) { return !IsPlayed(*one) && NameOf(*one) == row.who; });
        return found ? *found : nullptr;
    };
    std::vector<const TalkRow*> words;
    for (const TalkRow* row : talk.FindAll(std::string(moment)))
        if (speaker(*row)) words.push_back(row);
    if (const TalkRow* row = OneOf(words, static_cast<int>(moment.size()))) Say(room, *speaker(*row), WordsOf(*row), inSeconds);
}

} // namespace kelmor::practice
