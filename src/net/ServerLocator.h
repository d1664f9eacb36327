#pragma once

#include "engine/Process.h"

#include <string>

namespace kelmor
{

// Asks the asset server where the game and chat servers are: in a document for this version of the app, else in one for
// all. Lives for one search.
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
        double timeout = 0;   // of one request, in seconds; 0: none
    };
    struct Found
    {
        std::string error = "Nobody searches any more."; // empty: found
        std::string url;                                 // of the last document
        std::string gameAddr, chatAddr;
        bool isDefault = false; // from the document for all versions
    };
    static Outcome<Found> Locate(Options options);

    // The start-up's step: sets the servers' addresses, and asks the player to try again until they are known.
    static Outcome<bool> StartServerLocator();

private:
    Process ProbeProcess(Resolver<Found> answer);
    Task<std::string> Retrieve(bool isDefault); // empty: the document is in m_text
    Task<void> Read();

    Options m_options;
    Found m_found;
    std::string m_text;
};

void SetChatServer(const std::string& address); // kept on this device, for the chat

} // namespace kelmor
