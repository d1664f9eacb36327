#include "collection/heroes/HeroRows.h"
#include "collection/items/ItemRows.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "player/LevelRows.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Calendar.h"
#include "server/Command.h"
#include "server/Deeds.h"
#include "server/RecordJson.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

// Commands that reach every part of an account, whatever feature it belongs to.
namespace kelmor::practice
{

namespace
{

const Command change{"change", R"({"playerDataRsp": {"level": 5}}: changes the account, in the words of its file)",
                     [](Player& player, const std::string& words) {
                         auto records = nlohmann::json::parse(ToJson(player.Records()));
                         records.merge_patch(nlohmann::json::parse(words));
                         player.ChangeRecords() = FromJson(records);
                         return std::string("Changed");
                     }};

const Command push{"push", R"({"siegeChangedNty": {...}}: sends records to the client, with its next answer)",
                   [](Player& player, const std::string& words) {
                       const auto records = nlohmann::json::parse(words);
                       for (const auto& [name, record] : records.items()) {
                           MessageBody body = FromJson({{name, record}});
                           const auto id = static_cast<MessageId>(body.First()->number);
                           player.Send(id).body = std::move(body);
                       }
                       return std::string("On its way");
                   }};

std::string Pass(Player& player, int seconds)
{
    constexpr int kEnd = 2'000'000'000; // in 2033: an int can't count the seconds much longer
    if (seconds > kEnd - Now()) return "Invalid: the clock ends in 2033";
    s_passed += std::max(seconds, 0);
    player.World().Change<WorldClock>().passed = s_passed.load();
    player.World().Tell(MSG_UPDATE_REAL_TIME_REQ); // the clients' clocks follow
    return fmt::format("{} s further than the machine", s_passed.load());
}

const Command pass{"pass", "SECONDS: the clock of this server goes on, for everybody and for good",
                   [](Player& player, const std::string& words) { return Pass(player, Parse<int>(words).value_or(0)); }};

std::string PassUntil(Player& player, const std::string& name)
{
    const int left = name == "day" ? DaysOf(player).Left() : NextStart(name) - Now();
    return left < 1 ? std::string("Invalid: nothing of this name begins") : Pass(player, left);
}

const Command next{"next",
                   "day, or a row of the sheet Calendar: the clock goes on until that begins; with only a blank behind it, "
                   "whatever comes next",
                   [](Player& player, const std::string& words) { return PassUntil(player, std::string(Trim(words))); }};

const Command miniEvent{"minieventstarted", "the clock goes on until the small event on the road begins, unless it is on",
                        [](Player& player, const std::string&) {
                            return Running("MiniEvent") ? std::string("It is on") : PassUntil(player, "MiniEvent");
                        }};

// ---- what usually takes evenings

const ServerSheet<HeroDef> heroDefs{"HeroDef", &DescribeHero};
const ServerSheet<LevelStaticInfo> levels{"LevelInfo", &DescribeLevel};
const ServerSheet<ItemDef> items{"ItemDef", &DescribeItem};

const Command level{"level", "20: the player's level", [](Player& player, const std::string& words) {
                        const int level = Parse<int>(Trim(words)).value_or(0);
                        if (level < 1 || level > 100) return std::string("Invalid: 1 to 100");
                        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
                        data.level = level;
                        data.exp = 0; // all that the levels below have needed
                        for (const LevelStaticInfo& row : levels)
                            if (row.level < level) data.exp += row.exp;
                        Did(player, {.kind = GAME_EVENT_TYPE_PLAYERLEVEL, .level = level});
                        return "Level " + std::to_string(level);
                    }};

const Command rich{"rich", "10000: so much of each currency", [](Player& player, const std::string& words) {
                       const int count = Parse<int>(Trim(words)).value_or(0);
                       if (count < 1 || count > 1'000'000) return std::string("Invalid: 1 to 1000000");
                       std::vector<GameThingInfo> things{{.thing = GameGemCurrency, .count = count}};
                       for (int type = ResNone + 1; type < ResEnd; ++type)
                           if (const std::string name = EnumName(ResourceType(type)); name.ends_with("Currency"))
                               things.push_back({.thing = *Parse<GameThing>("Game" + name.substr(3)), .count = count});
                       player.Give(std::move(things));
                       return std::string("Given");
                   }};

const Command bag{"items", "10: so many of each item", [](Player& player, const std::string& words) {
                      const int count = Parse<int>(Trim(words)).value_or(0);
                      if (count < 1 || count > 1'000) return std::string("Invalid: 1 to 1000");
                      std::vector<GameThingInfo> things;
                      for (const ItemDef& item : items) things.push_back({.thing = GameItem, .count = count, .key = item.id});
                      player.Give(std::move(things));
                      return std::string("Given");
                  }};

const Command heroes{"heroes", "all, or HC007: they join", [](Player& player, const std::string& words) {
                         const std::string wanted(Trim(words));
                         int joined = 0;
                         for (const HeroDef& hero : heroDefs) {
                             const bool isMeant = wanted == "all" ? hero.tag == "HEROES" : EqualsIgnoringCase(hero.id, wanted);
                             if (!isMeant) continue;
                             player.Give({{.thing = GameHero, .count = 1, .key = hero.id}});
                             ++joined;
                         }
                         return joined == 0 ? std::string("Invalid: nobody of this name") : fmt::format("{} came", joined);
                     }};

const Command ban{"ban", "keeps the account out of the game, or lets it in again", [](Player& player, const std::string&) {
                      Credentials& logIn = player.ChangeLogIn();
                      logIn.banned = !logIn.banned;
                      return std::string(logIn.banned ? "Banned" : "Welcome again");
                  }};

const Command redirect{"redirect", "ADDRESS: the game server that the account has moved to",
                       [](Player& player, const std::string& words) {
                           player.ChangeLogIn().redirect = words;
                           return words.empty() ? "Stays here" : "Goes to " + words;
                       }};

const Command conflict{"conflict", "NAME: at the next log-in the player has to choose between this account and that one",
                       [](Player& player, const std::string& words) {
                           player.ChangeLogIn().conflict = words;
                           return words.empty() ? "No conflict" : "In conflict with " + words;
                       }};

} // namespace

} // namespace kelmor::practice
