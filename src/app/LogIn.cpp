#include "app/ClientControl.h"
#include "app/Features.h"
#include "config/Configurations.h"
#include "config/Invoker.h"
#include "config/WaitSetting.h"
#include "core/Ask.h"
#include "core/GameCore.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/draw/Markup.h"
#include "platform/KAccount.h"
#include "platform/KBi.h"
#include "platform/Services.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/accounts/ServerGroupMgr.h"

// Repeats the log-in until the game server accepts the player or refuses for good.
namespace kelmor
{
namespace
{
const Setting<int> kRetryMax{"LoginRetryMax", 1};
const WaitSetting kRetryInterval{"LoginRetryInterval", 5, 60};
const Setting<int> kTimeoutRetryMax{"LoginTimeoutRetryMax", 3};
const WaitSetting kTimeoutRetryInterval{"LoginTimeoutRetryInterval", 1, 60};
const Setting<bool> kReportLoginError{"ReportLoginError", true};

const Setting<bool> kPuidAsIdentifier{"FaultvinePuidAsIdentifier", false};
const Setting<std::string> kUserIdKey{"FaultvineUserIdKey", "user_id"};
const Setting<std::string> kPuidKey{"FaultvinePuidKey", "puid"};

constexpr std::size_t kLongestName = 16; // in the choice between two accounts

std::string Shortened(const std::string& name)
{
    const std::string plain = StripMarkup(name);
    return Length16(plain) <= kLongestName ? plain : std::string(First16(plain, kLongestName - 3)) + "...";
}
} // namespace

void ClientControl::OnEntryLogin(const Machine::Transition& transition)
{
    if (Solo().skipLogin) return m_sm.Fire(Trigger::SkipLogin);
    KNetworkClient& client = KNetworkClient::Instance();
    if (transition.source == State::Starting) On(client.onError, &Self::HandleNetworkError);
    On(client.onLogin, &Self::HandleNetworkLogin);
    const bool isKnown = KAccount::IsLogin();
    client.RequestLogin({.id = isKnown ? KAccount::AccountId() : "unknown",
                         .key = isKnown ? KAccount::AccountKey() : "",
                         .group = ServerGroupMgr::SelectedGroupId(),
                         .service = KAccount::ServiceName(),
                         .authProvider = KAccount::AuthProvider(),
                         .authData = KAccount::AuthData(),
                         .forceConnect = m_forceConnect,
                         .snsId = KAccount::SnsId(),
                         .snsName = KAccount::SnsName()});
}

void ClientControl::HandleLoginAnswer(const Json& answer) { KAccount::Service().OnLoginRsp(answer); }

void ClientControl::HandleNetworkLogin(Error code, const std::string& message, const std::string& extraData)
{
    m_loginErrorCode = code;
    m_loginErrorMsg = message;
    switch (code) {
    case Error::None:
        m_loginRetryCount = 0;
        return m_sm.Fire(Trigger::LoginSuccess);
    case Error::Redirect:
        return m_sm.Fire(Trigger::LoginRedirect); // the connection has the new address already
    case Error::Conflict:
        m_forceConnect = false;
        return m_sm.Fire(ParseLoginAccountConflictData(extraData) ? Trigger::LoginConflict : Trigger::LoginError);
    default:
        return m_sm.Fire(Trigger::LoginError);
    }
}

// The text contains the passwords of both accounts, so it must not be logged.
bool ClientControl::ParseLoginAccountConflictData(const std::string& text)
{
    const Json data = Json::Read(text);
    const char* const names[] = {"accountA", "accountB"};
    for (std::size_t i = 0; i < 2; ++i) {
        const Json& account = data[names[i]];
        const auto puid = account["puid"].Text(), password = account["password"].Text();
        if (!puid || !password) {
            LogWarning("Failed to parse login extra json data of {} bytes, at byte {} ({})", text.size(), data.ProblemPlace(),
                       data.IsBroken() ? "no JSON" : names[i]);
            return false;
        }
        const Json& level = account["playerLevel"];
        m_accounts[i] = {account["playerName"].Text().value_or(""), level.Text().value_or(level.Write()), *puid, *password};
    }
    return true;
}

void ClientControl::OnExitLogin(const Machine::Transition& transition)
{
    if (transition.trigger == Trigger::LoginSuccess) IdentifyPlayer();
    Off(KNetworkClient::Instance().onLogin, &Self::HandleNetworkLogin);
}

void ClientControl::IdentifyPlayer()
{
    const std::string userId(KNetworkClient::Instance().UserId());
    const std::string puid = KAccount::Puid();
    try {
        KBi::SetInfo(puid);
    } catch (const std::exception& failure) {
        LogError("{}", failure.what());
    }
    KAccount::SilentAuthSocial();
    TheGame().starts.Run("PrivateChatHistory");
    Report(Service::CrashReporter, "user", {{"id", kPuidAsIdentifier ? userId : puid}});
    if (!kUserIdKey->empty()) Report(Service::CrashReporter, "set", {{*kUserIdKey, userId}});
    if (!kPuidKey->empty()) Report(Service::CrashReporter, "set", {{*kPuidKey, puid}});
}

// ---- another try

void ClientControl::OnEntryLoginRetryWaiting()
{
    if (m_loginErrorCode == Error::Ban) {
        TellBan();
        return;
    }
    const bool isConnection = m_loginErrorCode == Error::Timeout || m_loginErrorCode == Error::Network;
    float wait = isConnection ? kTimeoutRetryInterval : kRetryInterval;
    if (++m_loginRetryCount >= (isConnection ? kTimeoutRetryMax : kRetryMax)) {
        m_loginRetryCount = 1;
        wait = kRetryInterval;
        // Behind another dialog, the message might appear after the problem is solved. The next failure shows it instead.
        if (!GameUI::IsAnyDialogOpened())
            m_failureRead = Notice("LOGIN_FAILED_DLG_TITLE", Text("LOGIN_FAILED_DLG_MESSAGE", {m_loginErrorMsg}));
        if (kReportLoginError)
            GameCore::ReportError(fmt::format("LoginError: Code={}, Msg={}", EnumName(m_loginErrorCode), m_loginErrorMsg));
    }
    Invoker::Invoke(wait, *this, &Self::LoginRetryWaitingTimeout);
}
void ClientControl::OnExitLoginRetryWaiting()
{
    if (!m_failureRead.IsDone()) GameUI::CloseDialog("Message");
}

Process ClientControl::TellBan()
{
    co_await Notice("ACCOUNT_BANNED_DLG_TITLE", "ACCOUNT_BANNED_DLG_MESSAGE", {.yes = "QUIT"});
    GameCore::Exit();
}

Process ClientControl::OnEntrySelectingAccount()
{
    const std::string names[] = {Shortened(m_accounts[0].playerName), Shortened(m_accounts[1].playerName)};
    // If both accounts have the same name, the buttons also show the levels.
    const auto button = [&](std::size_t i) {
        return Text::Plain(names[0] == names[1] ? fmt::format("{}(Lv.{})", names[i], m_accounts[i].playerLevel) : names[i]);
    };
    const UIPromptInfo question{
        .title = "CHOOSE_ACCOUNT_TITLE",
        .content = Text("CHOOSE_ACCOUNT_MESSAGE", {names[0], m_accounts[0].playerLevel, names[1], m_accounts[1].playerLevel}),
        .confirmText = button(0),
        .noText = button(1)};
    // One account will be lost, so the question repeats until the player has pressed a button.
    CallbackDetail answer = CallbackDetail::Close;
    while (answer != CallbackDetail::Yes && answer != CallbackDetail::No) {
        answer = co_await Prompt(question);
        co_await Until([] { return !GameUI::IsDialogOpened("Prompt"); });
    }
    const AccountChoice& chosen = m_accounts[answer == CallbackDetail::Yes ? 0 : 1];
    KAccount::Service().UpdateLocalAccount(chosen.puid, chosen.password);
    m_forceConnect = true;
    m_sm.Fire(Trigger::AccountSelected);
}

} // namespace kelmor
