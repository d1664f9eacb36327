#pragma once

#include "server/Exchange.h"
#include "server/Http.h"

#include <map>
#include <string>

// Logs players in: chooses the server group and the account, and opens a session.
namespace kelmor::practice
{

class LogIns
{
public:
    LogIns(Players& players, Exchange& exchange, const Settings& settings)
        : m_players(players), m_exchange(exchange), m_settings(settings)
    {}

    HttpReply LogIn(const HttpRequest& request);
    HttpReply Groups() const;
    // Returns the account of this name. Creates it if there is none.
    Player& Account(const std::string& name); // in the first group
    Player& Account(int group, const std::string& name);

private:
    Player& Identify(const HttpRequest& request);

    Players& m_players;
    Exchange& m_exchange;
    const Settings& m_settings;
    // Account ids by device id. If the answer to a client's first log-in was lost, the client gets the same account again.
    std::map<std::string, std::string> m_issued;
};

} // namespace kelmor::practice
