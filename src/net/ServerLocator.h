#pragma once

#include "engine/Process.h"

#include <string>

namespace kelmor
{

// Gets the addresses of the game and chat servers from the asset server. It tries the document for this version of the app
// first, then the one for all versions. Each search creates a new component.
//     const ServerLocator::Found found = co_await ServerLocator::Locate({.baseUrl = address, .clientVersion = "1.0.0"});
class ServerLocator : public Component
{
    PLAIN_COMPONENT(ServerLocator)
public:
    struct Options
    {
        std::string baseUrl, clientVersion;
        int tryCount = 1;
        double retryWait = 1; // seconds
        double timeout = 0;   // seconds for each request; 0: no limit
    };
    struct Found
    {
        std::string error = "Nobody searches any more."; // empty: success
        std::string url;                                 // of the last document requested
        std::string gameAddr, chatAddr;
        bool isDefault = false; // true if from the document for all versions
    };
    static Outcome<Found> Locate(Options options);

    // The start-up step: sets the servers' addresses. If they can't be found, the player is asked to try again.
    static Outcome<bool> StartServerLocator();

private:
    Process ProbeProcess(Resolver<Found> answer);
    Task<std::string> Retrieve(bool isDefault); // the error; if empty, m_text has the document
    Task<void> Read();

    Options m_options;
    Found m_found;
    std::string m_text;
};

void SetChatServer(const std::string& address); // saved on this device, for the chat

} // namespace kelmor
