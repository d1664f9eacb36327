#pragma once

#include "server/Players.h"
#include "server/Settings.h"

#include <functional>
#include <map>
#include <string>

// Sessions, and the batches that come in them.
namespace kelmor::practice
{

struct Session
{
    std::string id;
    std::string key;
    std::int32_t nextSet = 0;                    // the client applies the answer sets in the order of their numbers
    std::map<std::int32_t, std::string> answers; // by the index of the batch's first message
    std::int32_t forgotten = -1;                 // up to this index answers aren't remembered any more
    std::string told;                            // the versions that the client has heard of
};

class Exchange
{
public:
    using Log = std::function<void(const std::string&)>;
    Exchange(Players& players, const Settings& settings, Log log)
        : m_players(players), m_settings(settings), m_log(std::move(log))
    {}

    // Ends an earlier session of the player. A client that logs in anew goes on counting answer sets: it is known by the
    // cookie of its last session.
    const Session& Open(const Player& player, const std::string& cookie);
    void Expire(const std::string& userId) { m_sessions.erase(userId); }
    bool IsOpen(const std::string& userId, const std::string& session) const;
    Player* ByCookie(const std::string& cookie);

    // Throws for bytes that are no batch.
    static MsgSet Read(std::string_view bytes);
    // The same batch gets the same answer and isn't carried out again. `refuse` gives messages that aren't carried out
    // their error.
    using Refusals = std::function<ErrorCode(MessageId)>;
    std::string Answer(MsgSet batch, const Refusals& refuse);
    // An answer without a number: the batch is over, but nothing of it was done.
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
