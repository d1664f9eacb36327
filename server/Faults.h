#pragma once

#include "proto/error_code.pb.h"

#include <list>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What goes wrong between a client and the practice server, when somebody asks for it:
//     server.Next({.on = "MSG_MAIL_LIST_REQ", .delay = 3});
//     curl "127.0.0.1:18500/practice/fault?on=MSG_MAIL_LIST_REQ&delay=3"
namespace kelmor::practice
{

struct Fault
{
    std::string on; // a message's name, or a piece of a document's path ("login", ".ab"); empty: any batch
    int skip = 0;   // so many pass first
    int times = 1;  // -1: until Calm

    // The client's stepped clock has to pass so many seconds before it sees the answer. Longer than the time between
    // two batches, the later one's answer overtakes it.
    double delay = 0;
    bool lose = false;                   // the request never arrives
    bool drop = false;                   // the request is carried out, its answer never arrives
    bool repeat = false;                 // the request arrives twice
    std::optional<std::size_t> cut = {}; // the connection ends after so many bytes of the answer
    bool bare = false;                   // the answers come without their records
    bool mute = false;                   // the request is carried out, its answer set is empty
    bool garble = false;                 // bytes of the answer are changed on the way
    int status = 0;                      // an HTTP error instead of an answer

    proto::ErrorCode refuse = NONE;         // the message isn't carried out and gets this answer
    proto::ErrorCode fail = NONE;           // nothing of the batch is carried out, and the answer set has no number
    bool expire = false;                    // the session has ended
    std::optional<std::string> answer = {}; // these bytes instead of the answer
};

// Reads a fault from the words of a query. Says what it doesn't understand.
std::string ReadFault(const std::map<std::string, std::string>& words, Fault& fault);

class Faults
{
public:
    void Next(Fault fault) { m_waiting.push_back(std::move(fault)); }
    void Calm() { m_waiting.clear(); }

    // What meets this request now: the first that fits, counted down.
    std::optional<Fault> Meet(std::string_view path, const std::vector<std::string>& messages);

private:
    std::list<Fault> m_waiting;
};

} // namespace kelmor::practice
