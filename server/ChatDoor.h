#pragma once

#include "server/Chat.h"
#include "server/Faults.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

// The chat's service: as much of XMPP (RFC 6120 and 6121, rooms as in XEP-0045) as the game needs, on 127.0.0.1, in a thread
// of its own. Who somebody is and what he may hear is the game server's to say.
namespace kelmor::practice
{

class ChatHost
{
public:
    virtual ~ChatHost() = default;
    virtual bool IsOpen(const std::string& user, const std::string& session) = 0;
    virtual bool MayEnter(const std::string& user, const std::string& room) = 0;
    virtual bool MayWait(const std::string& user) = 0; // words for him, until he comes
    virtual void Hear(const std::string& user, const std::string& room, const std::string& words) = 0;
    virtual void Live() = 0; // each second while somebody listens
    virtual std::optional<Fault> Meet(const std::string& path) = 0;
};

class ChatDoor
{
public:
    // What was said last lies in the file, and is there again after a restart. Throws when no port can be had.
    ChatDoor(ChatHost& host, std::string file);
    ~ChatDoor();
    std::string Address() const;               // "localhost:PORT"
    void Speak(std::vector<Chat::Line> lines); // from any thread

private:
    class Service;
    std::unique_ptr<Service> m_service;
};

} // namespace kelmor::practice
