#pragma once

#include "proto/message_id.pb.h"

#include <string>

namespace kelmor
{

// A minimal client that is logged in to a practice server. Measurements with it mostly show the server's cost.
//     Visitor visitor(server.Address(), "player7");
//     visitor.Ask(proto::MSG_PLAYER_DATA_REQ);
class Visitor
{
public:
    Visitor(const std::string& address, const std::string& name);
    Visitor(const Visitor&) = delete;
    ~Visitor();
    std::string Ask(proto::MessageId id, int count = 1); // the answer's bytes

private:
    std::string Send(const std::string& head, const std::string& body = {});
    const int m_socket;
    std::string m_user, m_session, m_key;
    int m_next = 0;
};

} // namespace kelmor
