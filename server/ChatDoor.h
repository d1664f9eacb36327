#pragma once

#include "server/Chat.h"
#include "server/Faults.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

// The chat server: the part of XMPP that the game needs (RFC 6120 and 6121, rooms as in XEP-0045), on 127.0.0.1, in its own
// thread. It asks the game server, its ChatHost, who a user is and which rooms the user may enter.
namespace kelmor::practice
{

class ChatHost
{
public:
    virtual ~ChatHost() = default;
    virtual bool IsOpen(const std::string& user, const std::string& session) = 0;
    virtual bool MayEnter(const std::string& user, const std::string& room) = 0;
    virtual bool MayWait(const std::string& user) = 0; // whether messages are kept for this user while offline
    virtual void Hear(const std::string& user, const std::string& room, const std::string& words) = 0;
    virtual void Live() = 0; // called every second while a client is connected
    virtual std::optional<Fault> Meet(const std::string& path) = 0;
};

class ChatDoor
{
public:
    // The file keeps the latest messages over a restart. Throws if no port is free.
    ChatDoor(ChatHost& host, std::string file);
    ~ChatDoor();
    std::string Address() const;               // "localhost:PORT"
    void Speak(std::vector<Chat::Line> lines); // from any thread

private:
    class Service;
    std::unique_ptr<Service> m_service;
};

} // namespace kelmor::practice
