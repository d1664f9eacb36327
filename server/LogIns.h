#pragma once

#include "server/Exchange.h"
#include "server/Http.h"

#include <map>
#include <string>

// The way into the game: which group, which account, and a session for it.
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
    // The account of this name; made when there is none.
    Player& Account(const std::string& name); // in the first group
    Player& Account(int group, const std::string& name);

private:
    Player& Identify(const HttpRequest& request);

    Players& m_players;
    Exchange& m_exchange;
    const Settings& m_settings;
    // A client whose first answer was lost asks again under the same device id, and gets the same account.
    std::map<std::string, std::string> m_issued;
};

} // namespace kelmor::practice
