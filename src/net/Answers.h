#pragma once

#include "proto/error_code.pb.h"
#include "proto/message_id.pb.h"

#include <functional>
#include <map>
#include <type_traits>
#include <vector>

// Registers functions that handle answers and other messages from the server. Features do this once, when the program starts:
//     game.answers.On(MSG_MAIL_LIST_RSP, &MailMgr::HandleList);                        // errors are shown to the player
//     game.answers.On(MSG_STORE_UPDATE_RSP, &StoreMgr::HandleUpdate, Errors::Mine);    // also called for errors
//     game.answers.OnError(MSG_PEEK_PLAYER_RSP, &PeekMgr::HandlePeekError);            // replaces the default error message
//
// A handler is a function, a lambda, or a method of a Singleton. It declares the parameters it needs, in any order:
// - `const MsgMailListRsp&`: the record. Without one the handler isn't called.
// - `const MsgMailListRsp*`: the record or null.
// - `MsgMailListRsp&`: the record, to move data out of it.
// - `ErrorCode`, `MessageId`, or the whole `MessageBody`.
// - `bool`: true if the answer is outdated, because the player has since done more ahead of the server. Its numbers would make
// the display jump back.
// Several handlers may take the same answer; they run in the order of registration. If one throws, the error is logged and the
// others still run.
namespace kelmor
{

namespace proto
{
struct MessageBody;
struct RecordTable;
} // namespace proto

enum class Errors
{
    Shown, // the player sees the error, and the handler isn't called
    Mine   // the handler is called with the error code, usually without a record, so it must take a pointer
};

class Answers
{
public:
    static Answers& Instance(); // the one used by the connection

    // A message that has arrived. Pushes that carry an answer are handled in the same way.
    struct Arrived
    {
        proto::MessageId id;
        proto::MessageBody* body = nullptr;
        proto::ErrorCode error = proto::NONE;
        bool isOld = false; // the player has done more since the request was sent
    };
    struct Told
    {
        bool anybody = false;
        bool lacksRecord = false; // a handler wasn't called because the record is missing
        explicit operator bool() const { return anybody; }
    };

    template <class Result, class... Params>
    void On(proto::MessageId id, Result (*handler)(Params...), Errors errors = Errors::Shown)
    {
        Add<Params...>(id, errors, handler);
    }
    template <class Result, class Manager, class... Params>
    void On(proto::MessageId id, Result (Manager::*handler)(Params...), Errors errors = Errors::Shown)
    {
        Add<Params...>(id, errors,
                       [handler](Params... given) { (Manager::Instance().*handler)(static_cast<Params>(given)...); });
    }
    template <class Lambda>
    void On(proto::MessageId id, Lambda handler, Errors errors = Errors::Shown)
    {
        AddLambda(id, errors, handler, &Lambda::operator());
    }
    // Handles the error of an answer, or of a request that the server refuses under the request's own id.
    void OnError(proto::MessageId id, std::function<void(proto::ErrorCode)> reaction)
    {
        m_routes[id].refused = std::move(reaction);
    }

    Told Tell(const Arrived& message);
    bool TellError(const Arrived& message) const;
    // How many handlers have failed so far, including those of answers that a push carried.
    int Failures() const { return m_failures; }
    // Whether a handler for this answer takes errors itself.
    bool MindsErrors(proto::MessageId id) const;

private:
    struct Handler
    {
        Errors errors;
        std::function<bool(const Arrived&)> take; // false if it needs a record and there is none
    };
    struct Route
    {
        std::vector<Handler> handlers;
        std::function<void(proto::ErrorCode)> refused;
    };

    template <class Lambda, class Result, class... Params>
    void AddLambda(proto::MessageId id, Errors errors, Lambda& handler, Result (Lambda::*)(Params...) const)
    {
        Add<Params...>(id, errors, std::move(handler));
    }
    template <class... Params, class Callable>
    void Add(proto::MessageId id, Errors errors, Callable handler)
    {
        (Check<Params>(id, errors), ...);
        m_routes[id].handlers.push_back({errors, [handler](const Arrived& message) {
                                             if ((Lacks<Params>(message) || ...)) return false;
                                             handler(Give<Params>(message)...);
                                             return true;
                                         }});
    }

    template <class Param>
    using Plain = std::remove_cv_t<std::remove_pointer_t<std::remove_cvref_t<Param>>>;
    template <class Param>
    static constexpr bool kIsRecord = std::is_class_v<Plain<Param>>;

    template <class Param>
    static void Check(proto::MessageId id, Errors errors)
    {
        if constexpr (kIsRecord<Param> && !std::is_same_v<Plain<Param>, proto::MessageBody>)
            CheckRecord(id, Plain<Param>::kTable, !std::is_pointer_v<Param> && errors == Errors::Mine);
    }
    template <class Param>
    static bool Lacks(const Arrived& message)
    {
        if constexpr (kIsRecord<Param> && !std::is_pointer_v<Param>)
            return !Record<Plain<Param>>(message);
        else
            return false;
    }
    template <class Param>
    static Param Give(const Arrived& message)
    {
        if constexpr (std::is_same_v<Plain<Param>, proto::ErrorCode>)
            return message.error;
        else if constexpr (std::is_same_v<Plain<Param>, proto::MessageId>)
            return message.id;
        else if constexpr (std::is_same_v<Plain<Param>, bool>)
            return message.isOld;
        else if constexpr (std::is_pointer_v<Param>)
            return Record<Plain<Param>>(message);
        else
            return *Record<Plain<Param>>(message);
    }
    template <class T>
    static T* Record(const Arrived& message)
    {
        if constexpr (std::is_same_v<T, proto::MessageBody>)
            return message.body;
        else
            return static_cast<T*>(FindRecord(message, T::kTable));
    }

    // Throws std::logic_error if a handler can never be called correctly. It shows at every start of the program.
    static void CheckRecord(proto::MessageId id, const proto::RecordTable& table, bool missesErrors);
    static void* FindRecord(const Arrived& message, const proto::RecordTable& table);

    std::map<proto::MessageId, Route> m_routes;
    int m_failures = 0;
};

} // namespace kelmor
