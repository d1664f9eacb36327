#include "platform/GameAccountServiceProvider.h"

#include "config/Configurations.h"
#include "config/Version.h"
#include "core/Ask.h"
#include "core/GameCore.h"
#include "core/Restart.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/SecretStore.h"
#include "engine/Text.h"
#include "net/KNetworkClient.h"
#include "net/PlayerMessage.h"
#include "net/Send.h"
#include "platform/AccountProviders.h"
#include "platform/KBi.h"
#include "proto/account.pb.h"

namespace kelmor
{

using Kind = KAccount::Type;

namespace
{
constexpr const char* GAME_ACCOUNT_TYPE_KEY = "GameAccount_Type";
constexpr const char* GAME_ACCOUNT_ID_KEY = "GameAccount_PUID";
constexpr const char* GAME_ACCOUNT_PASSWORD_KEY = "GameAccount_Password"; // in SecretStore
constexpr const char* QUORVANE_ID_KEY = "QuorvaneAcount_ID";

constexpr double kPublisherPatience = 10, kRetryWait = 3; // in real seconds

const Setting<bool> kQuorvane{"LoginQuorvaneEnabled", true}, kGooglePlay{"LoginGooglePlayEnabled", true},
    kExpress{"LoginExpressEnabled", true}, kEscapeCheck{"EscapeGooglePlayGameSupportCheck", false};
const Setting<int> kGamesVersion{"GooglePlayGamesVersionLimit", 30090038};
const Setting<int> kServiceVersion{"GooglePlayServiceVersionLimit", 9452036};

Kind StoredType()
{
    const std::string text = Preferences::GetText(GAME_ACCOUNT_TYPE_KEY, "Unknown");
    const auto type = Parse<Kind>(text);
    if (!type) LogError("Unknown AccountType \"{}\".", text);
    return type.value_or(Kind::Unknown);
}

// Otherwise the player has cancelled it.
bool HasFailed(const SignIn& signIn)
{
    return !signIn.problem.empty() && ToUpper(signIn.problem).find("CANCEL") == std::string::npos;
}

std::optional<SignInKind> OutsideKind(Kind type)
{
    switch (type) {
    case Kind::GooglePlay:
        return SignInKind::PlayGames;
    case Kind::Facebook:
        return SignInKind::Facebook;
    case Kind::Quorvane:
        return SignInKind::Publisher;
    default:
        return {};
    }
}
} // namespace

GameAccountServiceProvider::GameAccountServiceProvider()
{
    const Kind stored = StoredType();
    if (stored != Kind::Unknown) {
        const AccountEntry kept = AccountEntry::Read(ReadSecret(GAME_ACCOUNT_PASSWORD_KEY), GAME_ACCOUNT_ID_KEY);
        m_puid = kept.id;
        m_password = kept.password;
        // Without its password an account can't be used, so the server creates a new one.
        if (m_password.empty() && !SecretStore::Has(GAME_ACCOUNT_PASSWORD_KEY)) m_puid.clear();
    }
    const auto supported = SupportedAccountTypes();
    if (stored != Kind::Unknown || !supported.empty()) {
        m_login = LogIn(Invoker::Instance(), *this, stored != Kind::Unknown ? stored : supported.front());
    } else {
        LogError("No available login method!");
        Toast(Text::Plain("No available login method."), MessageType::Error);
    }
}

// In order of preference.
std::vector<Kind> GameAccountServiceProvider::SupportedAccountTypes() const
{
    std::vector<Kind> types;
    if (kQuorvane) types.push_back(Kind::Quorvane);
    if (kGooglePlay && (SignInOf(SignInKind::PlayGames).IsReady() || kEscapeCheck) &&
        KUtility::CheckGooglePlayGamesVersion(kGamesVersion) && KUtility::CheckGooglePlayServiceVersion(kServiceVersion))
        types.push_back(Kind::GooglePlay);
    if (kExpress) types.push_back(Kind::Express);
    return types;
}

// ---- log-in

bool GameAccountServiceProvider::Login(Kind type)
{
    if (m_state != State::Init && m_state != State::LoginError) {
        LogError("Unable to Login in state {}", EnumName(m_state));
        return false;
    }
    if (type == Kind::GameCenter) {
        LogError("Game Center login not supported on this platform.");
        return false;
    }
    if (type != Kind::Express && type != Kind::GooglePlay && type != Kind::Quorvane) {
        LogError("Unsupported login account type {}", EnumName(type));
        return false;
    }
    m_login.Stop();
    m_login = LogIn(Invoker::Instance(), *this, type);
    return true;
}

Process GameAccountServiceProvider::LogIn(Invoker&, GameAccountServiceProvider& self, Kind type)
{
    std::size_t index = 0;
    while (!co_await self.LogInWith(type)) {
        std::vector<Kind> types = self.SupportedAccountTypes();
        if (++index < types.size()) {
            type = types[index];
            Log("Login error, try login to type {}", EnumName(type));
            continue;
        }
        self.m_state = State::LoginError;
        Toast(Text::Plain("Login social error, But not support Express login.\n Try login social again!"), MessageType::Error);
        co_await RealSeconds(kRetryWait);
        index = 0;
        types = self.SupportedAccountTypes();
        if (types.empty()) Toast(Text::Plain("No Supported Account Types, Will Force to login express"), MessageType::Error);
        type = types.empty() ? Kind::Express : types.front();
    }
    self.m_state = State::Ready;
}

Task<bool> GameAccountServiceProvider::LogInWith(Kind type)
{
    m_state = State::LoggingIn;
    const int wait = KNetworkClient::Instance().Monitor().BeginRequest(proto::TEST_MSG_SIMPLE_REQ, "STARTUP/LOGGING_IN");
    const Guard over = [wait] {
        if (KNetworkClient::Exists()) KNetworkClient::Instance().Monitor().EndRequest(wait);
    };
    m_accountType = type;
    switch (type) {
    case Kind::Express:
        co_await NextFrame();
        co_return true;
    case Kind::GooglePlay:
        co_return co_await LoginGooglePlay();
    case Kind::Quorvane:
        co_return co_await LoginQuorvane();
    default: // older versions may have stored it
        m_accountType = Kind::Unknown;
        co_return false;
    }
}

Task<bool> GameAccountServiceProvider::LoginGooglePlay()
{
    Log("LoginGooglePlay authenticate begin");
    const SignIn signIn = co_await SignInOf(SignInKind::PlayGames).Begin();
    if (!signIn.user || signIn.user->credential.empty()) {
        LogWarning("LoginGooglePlay authenticate failed");
        if (HasFailed(signIn)) GameCore::ReportError(signIn.problem);
        co_return false;
    }
    Log("LoginGooglePlay authenticated as {}({})", signIn.user->name, signIn.user->id);
    KBi::HandleGooglePlayInfo(signIn.user->name, signIn.user->id);
    SetUser("GOOGLE_PLAY", signIn.user->credential, "googleplay", *signIn.user);
    co_return true;
}

Task<bool> GameAccountServiceProvider::LoginQuorvane()
{
    const SignInService& publisher = SignInOf(SignInKind::Publisher);
    if (!publisher.IsReady()) Log("LoginQuorvane not ready, listening to eventReady");
    const double giveUp = Clock::Real() + kPublisherPatience;
    co_await Until([&] { return publisher.IsReady() || Clock::Real() >= giveUp; });
    const auto user = publisher.IsReady() ? publisher.User() : std::nullopt;
    if (!user) co_return false; // a guest has no account
    Log("LoginQuorvane already authenticated as {}({})", user->name, user->id);
    const Json authData =
        Json::Object({{"user_id", Parse<std::int64_t>(user->id).value_or(0)}, {"game_auth_token", user->credential}});
    SetUser("QUORVANE", authData.Write(), "quorvane", *user);
    co_return true;
}

void GameAccountServiceProvider::SetUser(const char* provider, std::string authData, const char* platform,
                                         const OutsideUser& user)
{
    m_authProvider = provider;
    m_authData = std::move(authData);
    m_snsPlatform = platform;
    m_snsId = user.id;
    m_snsName = user.name;
}

// ---- the stored account

void GameAccountServiceProvider::OnLoginRsp(const Json& answer)
{
    const auto text = [&](const char* key) { return answer[key].Text().value_or(""); };
    m_accountGoogleSnsId = text("googleSnsId");
    m_accountFacebookSnsId = text("facebookSnsId");
    if (!text("puid").empty() && !text("password").empty()) UpdateLocalAccount(text("puid"), text("password"));
}

// Stores the account after a sign-in, so that later starts can use it directly.
void GameAccountServiceProvider::UpdateLocalAccount(const std::string& puid, const std::string& password)
{
    m_puid = puid;
    m_password = password;
    if (!SecretStore::Set(GAME_ACCOUNT_PASSWORD_KEY, AccountEntry{puid, password}.Write()))
        return LogError("The account can't be kept on this device.");
    Preferences::SetText(GAME_ACCOUNT_TYPE_KEY, EnumName(Kind::Express));
    Preferences::SetText(GAME_ACCOUNT_ID_KEY, puid);
    Preferences::Save();
}

bool GameAccountServiceProvider::Logout()
{
    for (std::string* text : {&m_accountFacebookSnsId, &m_accountGoogleSnsId, &m_snsPlatform, &m_snsId, &m_snsName, &m_puid,
                              &m_password, &m_authProvider, &m_authData})
        text->clear();
    m_accountType = Kind::Unknown;
    ForgetLocalAccount();
    return true;
}

void GameAccountServiceProvider::ForgetLocalAccount()
{
    for (const char* key : {QUORVANE_ID_KEY, GAME_ACCOUNT_TYPE_KEY, GAME_ACCOUNT_ID_KEY, GAME_ACCOUNT_PASSWORD_KEY})
        Preferences::Delete(key);
    SecretStore::Delete(GAME_ACCOUNT_PASSWORD_KEY);
    Preferences::Save();
}

// ---- linked accounts

namespace
{
const Setting<bool> kRebind{"EnableFacebookRebind", true};
constexpr double kBindPatience = 30, kUnbindPatience = 10, kRebindPatience = 60; // in real seconds
constexpr int kMostChoices = 4;

const char* ProviderOf(Kind type)
{
    switch (type) {
    case Kind::Facebook:
        return "FACEBOOK";
    case Kind::GooglePlay:
        return "GOOGLE_PLAY";
    case Kind::Quorvane:
        return "QUORVANE";
    default:
        return nullptr;
    }
}
} // namespace

std::string& GameAccountServiceProvider::BoundId(Kind type)
{
    static std::string nobody; // for the publisher's account, whose id isn't stored
    nobody.clear();
    return type == Kind::Facebook ? m_accountFacebookSnsId : type == Kind::GooglePlay ? m_accountGoogleSnsId : nobody;
}

bool GameAccountServiceProvider::IsBound() const
{
    return !m_accountGoogleSnsId.empty() || !m_accountFacebookSnsId.empty() || !m_authProvider.empty();
}

// Returns nothing if the server doesn't answer in time, in real seconds.
static Task<std::optional<Answer>> AnswerWithin(Outcome<Answer> answer, double seconds)
{
    for (const double end = Clock::Real() + seconds; !answer.IsDone() && Clock::Real() < end;) co_await NextFrame();
    co_return answer.IsDone() ? std::optional(answer.Get()) : std::nullopt;
}

bool GameAccountServiceProvider::BindAccount(Kind type, KAccount::BindAccountResultHandler ended, bool choosen)
{
    if (m_isAsked || m_state != State::Ready) {
        LogError("Unable to Bind{} in state {}", choosen ? "(choosen)" : "", m_isAsked ? "BindingAccount" : EnumName(m_state));
        return false;
    }
    if (!ProviderOf(type)) {
        LogError("Unsupported Bind account type {}", EnumName(type));
        return false;
    }
    m_binding.Stop();
    m_binding = Bind(Invoker::Instance(), *this, type, std::move(ended), choosen);
    return true;
}

Process GameAccountServiceProvider::Bind(Invoker&, GameAccountServiceProvider& self, Kind type,
                                         KAccount::BindAccountResultHandler ended, bool choosen)
{
    bool isBound = false;
    const Guard tell = [&] {
        if (ended) ended(isBound);
    };
    SignInService& service = SignInOf(*OutsideKind(type));
    if (type == Kind::Facebook) service.SignOut(); // so that the player can choose another user
    std::optional<OutsideUser> user = service.User();
    if (!user || user->credential.empty()) {
        const SignIn signIn = co_await service.Begin();
        user = signIn.user;
        const bool isPlayGames = type == Kind::GooglePlay;
        if (isPlayGames && user && !user->credential.empty()) KBi::HandleGooglePlayInfo(user->name, user->id);
        if (HasFailed(signIn)) {
            if (isPlayGames) GameCore::ReportError(signIn.problem);
            KAccount::OnBindFailed()(isPlayGames ? "SETTINGS/GPGS_FAILED" : "");
        }
    }
    if (!user || user->credential.empty()) co_return;

    self.m_isAsked = true;
    const Guard over = [&self] { self.m_isAsked = false; };
    const double end = Clock::Real() + kBindPatience;
    const Outcome<Answer> asked =
        PlayerMessage::SendBindAccountReq(self.m_puid, self.m_password, ProviderOf(type), user->credential, user->id, choosen);
    const std::optional<Answer> answer = co_await AnswerWithin(asked, kBindPatience);
    if (!answer || answer->error == proto::NETWORK_ERROR) KAccount::OnBindFailed()({}); // the player has seen all other errors
    if (!answer || !*answer) co_return;
    const proto::MsgBindAccountRsp& bound = answer->Get<proto::MSG_BIND_ACCOUNT_RSP>();
    Log("Account bind answered. provider={} \"{}\".", bound.authProvider.Get(), bound.status);
    if (bound.status == "LOGIN" || bound.status == "CONNECT") {
        if (bound.currentAccount.Has()) self.UpdateLocalAccount(bound.currentAccount->puid, bound.currentAccount->password);
        self.BoundId(type) = bound.snsId.Get().empty() ? user->id : bound.snsId.Get();
        self.m_accountType = type;
        isBound = true;
    } else if (bound.status == "CONFLICT_CHOOSE") {
        const bool canAsk =
            KAccount::s_choose && self.m_choices < kMostChoices && bound.currentAccount.Has() && bound.otherAccount.Has();
        if (canAsk) {
            ++self.m_choices;
            isBound = co_await self.Choose(type, bound, *user);
        } else
            while (Clock::Real() < end) co_await NextFrame(); // prevents an immediate new attempt
    } else
        KAccount::OnBindFailed()({});
}

// Asks the player which account to use. Returns true if the user is now linked to this account.
Task<bool> GameAccountServiceProvider::Choose(Kind type, const proto::MsgBindAccountRsp& answer, OutsideUser user)
{
    const proto::BindAccountInfo current = answer.currentAccount, other = answer.otherAccount;
    const bool isFacebook = answer.authProvider.Get() == "FACEBOOK";
    const KAccount::Choice choice = co_await KAccount::s_choose(current, other);
    if (choice == KAccount::Choice::None) co_return false;
    const proto::BindAccountInfo& chosen = choice == KAccount::Choice::Keep ? current : other;
    UpdateLocalAccount(chosen.puid, chosen.password);
    m_accountType = type;
    if (choice == KAccount::Choice::Load) {
        Restart("another account");
        co_return false;
    }
    if (!isFacebook || !kRebind || other.playerLevel.Get() >= current.playerLevel.Get()) co_return false;
    const Outcome<Answer> asked =
        Send<proto::MSG_REBIND_ACCOUNT_REQ>({.authProvider = "FACEBOOK", .authData = user.credential, .snsId = user.id});
    const std::optional<Answer> moved = co_await AnswerWithin(asked, kRebindPatience);
    if (!moved || !*moved) co_return false;
    m_accountFacebookSnsId = user.id;
    co_return true;
}

bool GameAccountServiceProvider::UnbindAccount(Kind type, KAccount::UnbindAccountResultHandler ended)
{
    if (m_isAsked || m_state != State::Ready) {
        LogError("Unable to Unbind in state {}", m_isAsked ? "BindingAccount" : EnumName(m_state));
        return false;
    }
    if (!ProviderOf(type)) {
        LogError("Unsupported Unbind account type {}", EnumName(type));
        return false;
    }
    m_binding.Stop();
    m_binding = Unbind(Invoker::Instance(), *this, type, std::move(ended));
    return true;
}

Process GameAccountServiceProvider::Unbind(Invoker&, GameAccountServiceProvider& self, Kind type,
                                           KAccount::UnbindAccountResultHandler ended)
{
    bool isFree = false;
    const Guard tell = [&] {
        if (ended) ended(isFree);
    };
    self.m_isAsked = true;
    const Guard over = [&self] { self.m_isAsked = false; };
    const Outcome<Answer> asked = Send<proto::MSG_UNBIND_ACCOUNT_REQ>({.authProvider = ProviderOf(type)});
    const std::optional<Answer> answer = co_await AnswerWithin(asked, kUnbindPatience);
    isFree = answer && *answer;
    if (!isFree) {
        Toast(answer ? Text("BIND_ACCOUNT_DISCONNETED_FAILED") : Text::Plain("Disconnect timeout."), MessageType::Error);
        co_return;
    }
    self.BoundId(type).clear();
    if (self.m_accountType == type) {
        self.m_accountType = Kind::Express;
        self.m_authProvider.clear();
        self.m_authData.clear();
    }
    Toast("BIND_ACCOUNT_DISCONNETED");
}

void GameAccountServiceProvider::SilentAuthSocial()
{
    const auto supported = SupportedAccountTypes();
    if (!IsAuthenticated() && Contains(supported, Kind::GooglePlay) && !m_isAsked) SignInSilently(Invoker::Instance(), *this);
}

Process GameAccountServiceProvider::SignInSilently(Invoker&, GameAccountServiceProvider& self)
{
    const SignIn signIn = co_await SignInOf(SignInKind::PlayGames).Begin(true);
    if (&KAccount::Service() != &self) co_return; // another provider has been registered meanwhile
    if (signIn.user)
        self.BindAccount(Kind::GooglePlay, {}, false);
    else
        LogWarning("LoginGooglePlay authenticate failed after login");
}

// ---- outside services

void GameAccountServiceProvider::SignOut(Kind type)
{
    const auto kind = OutsideKind(type);
    if (kind && kind != SignInKind::Publisher) SignInOf(*kind).SignOut();
}

std::string GameAccountServiceProvider::AuthProvider() const
{
    return !m_authProvider.empty() ? m_authProvider : kQuorvane ? "QUORVANE" : "GOOGLE_PLAY";
}

OutsideUser GameAccountServiceProvider::SnsUser() const
{
    if (!m_snsId.empty()) return {m_snsId, m_snsName, {}};
    if (const auto user = SignInOf(SignInKind::PlayGames).User()) return *user;
    const auto user = kQuorvane ? SignInOf(SignInKind::Publisher).User() : std::nullopt;
    return user.value_or(OutsideUser());
}

bool GameAccountServiceProvider::IsAuthenticated() const { return SignInOf(SignInKind::PlayGames).User().has_value(); }
bool GameAccountServiceProvider::IsSocialConnected() const
{
    const auto user = SignInOf(SignInKind::PlayGames).User();
    return user && user->id == m_accountGoogleSnsId;
}
bool GameAccountServiceProvider::IsThirdPartyConnected(Kind type) const
{
    if (type == Kind::GooglePlay || type == Kind::GameCenter) return IsSocialConnected();
    const auto user = type == Kind::Facebook ? SignInOf(SignInKind::Facebook).User() : std::nullopt;
    return user && !user->id.empty() && user->id == m_accountFacebookSnsId;
}

} // namespace kelmor
