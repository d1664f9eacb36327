#pragma once

#include "proto/error_code.pb.h"
#include "proto/message_id.pb.h"

#include <functional>
#include <map>
#include <type_traits>
#include <vector>

// Which function takes which answer or push of the server. Features say so once, when the program starts:
//     game.answers.On(MSG_MAIL_LIST_RSP, &MailMgr::HandleList);                        // errors are shown for it
//     game.answers.On(MSG_STORE_UPDATE_RSP, &StoreMgr::HandleUpdate, Errors::Mine);    // gets refusals as well
//     game.answers.OnError(MSG_PEEK_PLAYER_RSP, &PeekMgr::HandlePeekError);            // instead of the usual words
//
// A handler names what it needs, in any order: the record (`const MsgMailListRsp&`: it isn't called without one;
// `const MsgMailListRsp*`: null without one; not const: it takes out what it keeps), the ErrorCode, the MessageId, or the
// whole MessageBody, or a bool that says whether the player has done more ahead of the server since it was asked: the numbers
// of such an answer are old, and would jump back under his finger. It is a function, a lambda, or a method of a Singleton.
// Several may take the same answer, in the order of registration; one that fails is logged and hinders nobody.
namespace kelmor
{

namespace proto
{
struct MessageBody;
struct RecordTable;
} // namespace proto

enum class Errors
{
    Shown, // the player is told, and the handler isn't called
    Mine   // the handler is called with the code, and mostly without a record: it takes a pointer
};

class Answers
{
public:
    static Answers& Instance(); // the connection's own

    // What has arrived. A push that stands for an answer is told the same way.
    struct Arrived
    {
        proto::MessageId id;
        proto::MessageBody* body = nullptr;
        proto::ErrorCode error = proto::NONE;
        bool isOld = false; // the player has gone on since it was asked
    };
    struct Told
    {
        bool anybody = false;
        bool lacksRecord = false; // somebody needed it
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
    // For an answer, or for a request that the server refuses under its own id.
    void OnError(proto::MessageId id, std::function<void(proto::ErrorCode)> reaction)
    {
        m_routes[id].refused = std::move(reaction);
    }

    Told Tell(const Arrived& message) const;
    bool TellError(const Arrived& message) const;
    // Whether an error goes to the answer's own handler.
    bool MindsErrors(proto::MessageId id) const;

private:
    struct Handler
    {
        Errors errors;
        std::function<bool(const Arrived&)> take; // false: it wants a record, and there is none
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

    // Throws std::logic_error: the program is wrong, and every start of it tells.
    static void CheckRecord(proto::MessageId id, const proto::RecordTable& table, bool missesErrors);
    static void* FindRecord(const Arrived& message, const proto::RecordTable& table);

    std::map<proto::MessageId, Route> m_routes;
};

} // namespace kelmor
