#pragma once

#include "server/Players.h"
#include "server/Settings.h"

#include <functional>
#include <map>
#include <string>

// Handles sessions and the batches of requests that arrive in them.
namespace kelmor::practice
{

struct Session
{
    std::string id;
    std::string key;
    std::int32_t nextSet = 0;                    // the client applies the answer sets in the order of their numbers
    std::map<std::int32_t, std::string> answers; // by the index of the batch's first message
    std::int32_t forgotten = -1;                 // answers up to this index have been deleted
    std::string told;                            // the versions last sent to the client
};

class Exchange
{
public:
    using Log = std::function<void(const std::string&)>;
    Exchange(Players& players, const Settings& settings, Log log)
        : m_players(players), m_settings(settings), m_log(std::move(log))
    {}

    // Ends the player's previous session. A client that logs in again continues to count answer sets. It is recognised by the
    // cookie of its last session.
    const Session& Open(const Player& player, const std::string& cookie);
    void Expire(const std::string& userId) { m_sessions.erase(userId); }
    bool IsOpen(const std::string& userId, const std::string& session) const;
    Player* ByCookie(const std::string& cookie);

    // Throws if the bytes aren't a batch.
    static MsgSet Read(std::string_view bytes);
    // A repeated batch gets the same answer and isn't carried out again. `refuse` returns the error for messages that must not
    // be carried out.
    using Refusals = std::function<ErrorCode(MessageId)>;
    std::string Answer(MsgSet batch, const Refusals& refuse);
    // An answer set without a number: the batch is finished, but nothing of it was carried out.
    static std::string Failure(MessageId id, ErrorCode code);
    // How often this message has been carried out.
    int Count(MessageId id) const;

private:
    void AddVersions(Session& session, MessageHeader& header) const;
    void Handle(Player& player, MsgProto& message, const Refusals& refuse);
    std::string Pack(const MsgSet& set) const;

    Players& m_players;
    const Settings& m_settings;
    const Log m_log;
    std::map<std::string, Session> m_sessions; // by user id
    std::map<MessageId, int> m_done;
};

} // namespace kelmor::practice
