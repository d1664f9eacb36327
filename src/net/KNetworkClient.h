#pragma once

#include "engine/Singleton.h"
#include "engine/Web.h"
#include "net/AnswerOrder.h"
#include "net/Answers.h"
#include "net/NetworkMonitor.h"
#include "net/OpenRequests.h"

#include <optional>
#include <set>
#include <string>

namespace kelmor
{

class Json;

// The account, and how it is signed in.
struct LoginRequest
{
    std::string id;
    std::string key;
    std::string group = {};   // server group
    std::string service = {}; // account service
    std::string authProvider = {}, authData = {};
    bool forceConnect = false;
    std::string snsId = {}, snsName = {};
};

struct ServerText
{
    bool ok = false;
    std::string text; // or the error message
};

// The connection to the game server. Features use net/Send.h and net/Answers.h. Requests made within a tenth of a second are
// sent as one batch. A failed batch is sent again. Answers are applied in the server's order.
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

    // Makes one attempt, which ends with onLogin. If an update of the assets is required, the client restarts instead.
    void RequestLogin(LoginRequest request) { WaitForLogin(std::move(request)); }
    // Whether a redirect is safe. The request contains the account's key, so it must go to a web server, and never change from
    // an encrypted to an unencrypted connection.
    static bool MayRedirect(const std::string& from, const std::string& to);
    // The server groups that the player can choose before log-in.
    Outcome<ServerText> RequestGroup();
    // Sends a game master's command.
    Outcome<ServerText> RequestGm(std::string_view command, std::string_view parameter);

    Outcome<Answer> RequestServer(proto::MessageId id, std::optional<proto::MessageBody> body = {});
    // Whether requests are waiting to be sent or answered.
    bool IsWaiting() const { return !m_stopped && (!m_queue.messages.empty() || m_order.IsWaiting()); }
    // Answers are held back until this is set at the end of start-up.
    void SetCanProcessResponse(bool can) { m_canProcessResponse = can; }
    NetworkMonitor& Monitor() { return m_monitor; }

    // Whether to log the names of all messages; saved in the preferences. On by default in debug builds; nothing changes it
    // yet.
    bool LogEnabled() const { return m_logEnabled; }
    void SetLogEnabled(bool enabled);

    Event<proto::MessageId, std::string> onError;   // a failed batch (with the id of its first message) or a refused request
    Event<Error, std::string, std::string> onLogin; // result, error message, and data about an account conflict
    Event<const Json&> onLoginAnswer;               // the whole answer, for the account's own fields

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
    bool HandleAssetUpdate(const std::string& version, const std::string& info); // false if it contains nothing new

    // LogIn.cpp
    Process WaitForLogin(LoginRequest login);
    std::string LoginAddress(const LoginRequest& login) const;
    LoginResult ReadLogin(const WebRequest& request, Json& answer);
    Task<bool> IsKeptOut(const Json& answer);
    Outcome<ServerText> Get(std::string address);
    Process WaitForText(std::string address, Resolver<ServerText> answer);

    proto::MessageHeader m_session; // the header of each message: identifies the sender
    std::string m_serverAddr;
    HeaderTable m_headers; // the headers of each request, including the cookie
    std::string m_guid;
    int m_redirects = 0; // in a row
    bool m_versionConfirmed = false;
    std::string m_latestVersion; // reported by the server last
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
    bool m_mustReload = false; // answers were lost or refused: the player's data must be reloaded
    bool m_isReloading = false;
    std::set<proto::MessageId> m_repaired; // kinds of messages whose failed handlers have already led to a reload
    NetworkMonitor m_monitor;
    Outcome<bool> m_retryPrompt; // shared by all batches
};

} // namespace kelmor
