#include "engine/Numbers.h"
#include "proto/practice.pb.h"
#include "server/Command.h"
#include "server/RecordJson.h"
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

const Command pass{"pass", "SECONDS: the clock of this server goes on, for everybody and for good",
                   [](Player& player, const std::string& words) {
                       s_passed += std::max(Parse<int>(words).value_or(0), 0);
                       player.World().Change<WorldClock>().passed = s_passed.load();
                       player.World().Tell(MSG_UPDATE_REAL_TIME_REQ); // the clients' clocks follow
                       return fmt::format("{} s further than the machine", s_passed.load());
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
