#pragma once

#include "proto/error_code.pb.h"

#include <list>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Disturbs requests and answers on purpose, for tests and by hand:
//     server.Next({.on = "MSG_MAIL_LIST_REQ", .delay = 3});
//     curl "127.0.0.1:18500/practice/fault?on=MSG_MAIL_LIST_REQ&delay=3"
namespace kelmor::practice
{

struct Fault
{
    std::string on; // a message's name, or part of a path ("login", ".ab"); empty: any batch
    int skip = 0;   // number of matching requests that pass first
    int times = 1;  // number of requests disturbed; -1: until Calm

    // Seconds on the client's clock until it sees the answer. If this is longer than the time between two batches, the later
    // batch's answer arrives first.
    double delay = 0;
    bool lose = false;                   // the request never arrives
    bool drop = false;                   // the request is carried out, its answer never arrives
    bool repeat = false;                 // the request arrives twice
    std::optional<std::size_t> cut = {}; // the connection ends after this many bytes of the answer
    bool bare = false;                   // the answers come without their records
    bool mute = false;                   // the request is carried out, its answer set is empty
    bool garble = false;                 // bytes of the answer are changed on the way
    int status = 0;                      // an HTTP error instead of an answer

    proto::ErrorCode refuse = NONE;         // the message isn't carried out and gets this answer
    proto::ErrorCode fail = NONE;           // nothing of the batch is carried out, and the answer set has no number
    bool expire = false;                    // the session has ended
    std::optional<std::string> answer = {}; // these bytes instead of the answer
};

// Reads a fault from a query. Returns an error text, empty if everything was understood.
std::string ReadFault(const std::map<std::string, std::string>& words, Fault& fault);

class Faults
{
public:
    void Next(Fault fault) { m_waiting.push_back(std::move(fault)); }
    void Calm() { m_waiting.clear(); }

    // Returns the first fault that fits this request, and counts it down.
    std::optional<Fault> Meet(std::string_view path, const std::vector<std::string>& messages);

private:
    std::list<Fault> m_waiting;
};

} // namespace kelmor::practice
