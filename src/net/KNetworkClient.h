#pragma once

#include "engine/Singleton.h"
#include "engine/Web.h"
#include "net/AnswerOrder.h"
#include "net/Answers.h"
#include "net/NetworkMonitor.h"
#include "net/OpenRequests.h"

#include <optional>
#include <string>

namespace kelmor
{

class Json;

// Who logs in, and from where.
struct LoginRequest
{
    std::string id;
    std::string key;
    std::string group = {};   // of servers
    std::string service = {}; // of accounts
    std::string authProvider = {}, authData = {};
    bool forceConnect = false;
    std::string snsId = {}, snsName = {};
};

struct ServerText
{
    bool ok = false;
    std::string text; // or the error
};

// The one connection to the game server. Features use net/Send.h and net/Answers.h. What they ask for in the same tenth of
// a second leaves as one batch; a failed one is sent again, and the answers are applied in the server's order.
class KNetworkClient : public Singleton<KNetworkClient>
{
    PLAIN_COMPONENT(KNetworkClient)
public:
    enum class Error
    {
        None,
        Redirect,
        Timeout,
        Network,
        Server,
        Ban,
        Conflict,
        Unknown = 99
    };

    bool IsLogin() const { return !m_session.userid.empty() && !m_session.sessionid.empty(); }
    std::string_view UserId() const { return m_session.userid; }
    std::string_view SessionId() const { return m_session.sessionid; }
    const std::string& ServerAddr() const { return m_serverAddr; }
    void SetServerAddress(std::string address);
    bool ServerGroupEnable() const;

    // One try, which ends with one onLogin; an update of the assets takes over before that.
    void RequestLogin(LoginRequest request) { WaitForLogin(std::move(request)); }
    // The account's key goes along: never to what is no server, and never in the clear once it was protected.
    static bool MayRedirect(const std::string& from, const std::string& to);
    // The servers to choose from, before log-in.
    Outcome<ServerText> RequestGroup();
    // A command of the game masters.
    Outcome<ServerText> RequestGm(std::string_view command, std::string_view parameter);

    Outcome<Answer> RequestServer(proto::MessageId id, std::optional<proto::MessageBody> body = {});
    // Held until the start-up is over.
    void SetCanProcessResponse(bool can) { m_canProcessResponse = can; }
    NetworkMonitor& Monitor() { return m_monitor; }

    // The names of all messages in the log; kept in the preferences.
    bool LogEnabled() const { return m_logEnabled; }
    void SetLogEnabled(bool enabled);

    Event<proto::MessageId, std::string> onError;   // a batch has failed, here is its first message, or a request was refused
    Event<proto::MessageId> onNoConnection;         // each request of a batch that needs the player's word to try again
    Event<Error, std::string, std::string> onLogin; // the end of a log-in: message, and what belongs to a conflict
    Event<const Json&> onLoginAnswer;               // all of it, for the account's own entries

private:
    friend struct QueueBench;
    struct Batch;
    struct LoginResult
    {
        Error error;
        std::string message = {}, extra = {};
    };

    void Created() override;
    void Update() override;
    void AppResumed() override;
    void CheckAndSetCookie(const WebRequest& request);
    void ClearCookie();

    // Batches.cpp
    Process WaitForRequest();
    Process Reload();
    std::string WriteQueue();
    Batch TakeQueue(std::string bytes);
    Task<WebRequest> Post(const Batch& batch, std::string_view retry);
    Task<WebRequest> Repeat(const Batch& batch, WebRequest last, bool isAsked);
    Task<bool> AskToRetry(const Batch& batch, std::string error);
    bool TakeAnswer(const WebRequest& answer, Batch& batch);
    bool TakeSet(proto::MsgSet set, Batch& batch);
    void TakeFailure(const proto::MsgSet& set, Batch& batch);
    void ApplyAnswers();

    // Dispatch.cpp
    friend void RegisterConnection(Answers& answers);
    void HandleServerResponse(proto::MsgProto& message, int batch);
    void HandleError(const Answers::Arrived& answer);
    void HandleRestartRequired(const proto::MsgRestartRequiredRsp& demand);
    Process ShowSessionExpired();
    void RestartFromError(int errorCode, const std::string& errorText);
    Process PromptToRestart(Text title, Text text, Text button = "RESTART_GAME_PROMPT_TITLE");

    // Versions.cpp
    void HandleVersionMsg(const proto::MessageVersion& version);
    void HandleAppUpdate(const std::string& latest, const std::string& link, const std::string& versionMin,
                         const std::string& versionMax);
    bool HandleAssetUpdate(const std::string& version, const std::string& info); // false: there is nothing new in it

    // LogIn.cpp
    Process WaitForLogin(LoginRequest login);
    std::string LoginAddress(const LoginRequest& login) const;
    LoginResult ReadLogin(const WebRequest& request, Json& answer);
    Task<bool> IsKeptOut(const Json& answer);
    Outcome<ServerText> Get(std::string address);
    Process WaitForText(std::string address, Resolver<ServerText> answer);

    proto::MessageHeader m_session; // of each message: who sends it
    std::string m_serverAddr;
    HeaderTable m_headers; // of each request: the cookie
    std::string m_guid;
    int m_redirects = 0; // in a row
    bool m_versionConfirmed = false;
    std::string m_latestVersion; // the last one that was told
    double m_nextVersionNotifyTime = 0;

    proto::MsgSet m_queue;
    std::int32_t m_messageIndex = 0;
    double m_requestTime = 0;
    bool m_stopped = false;
    bool m_canProcessResponse = false;
    bool m_logEnabled = false;

    void Queue(proto::MessageId id, std::optional<proto::MessageBody> body);
    OpenRequests m_open;
    AnswerOrder m_order;
    bool m_mustReload = false; // something is lost: what the player has is the server's to say
    bool m_isReloading = false;
    NetworkMonitor m_monitor;
    Outcome<bool> m_retryPrompt; // one for all batches
};

} // namespace kelmor
