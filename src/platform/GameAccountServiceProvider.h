#pragma once

#include "config/Invoker.h"
#include "engine/Process.h"
#include "platform/KAccount.h"
#include "platform/Services.h"

namespace kelmor
{

// The game's own account. The server creates it at the first log-in. It is stored on the device and used at later starts.
// Without a stored account, the player can be identified by an outside service. If one way fails, the next one is tried.
class GameAccountServiceProvider : public KAccount::ServiceProvider
{
public:
    GameAccountServiceProvider(); // begins the log-in
    ~GameAccountServiceProvider() override
    {
        m_login.Stop();
        m_binding.Stop();
    }

    std::string ServiceName() const override { return "kelmor"; }
    std::vector<KAccount::Type> SupportedAccountTypes() const override;
    bool IsReady() const override { return m_state == State::Ready; }
    bool IsLogin() const override { return true; }
    KAccount::Type AccountType() const override { return m_accountType; }
    std::string AccountId() const override { return m_puid; }
    std::string AccountKey() const override { return m_password; }
    std::string AuthProvider() const override;
    std::string AuthData() const override { return m_authData; }
    std::string SnsPlatform() const override { return m_snsPlatform; }
    std::string SnsId() const override { return SnsUser().id; }
    std::string SnsName() const override { return SnsUser().name; }
    std::string LoginSnsId() const override { return m_accountGoogleSnsId; }
    bool IsAuthenticated() const override;
    bool IsSocialConnected() const override;
    bool IsThirdPartyConnected(KAccount::Type type) const override;

    bool Login(KAccount::Type type) override;
    bool CanLogout() const override { return true; }
    bool Logout() override; // the caller must restart the game
    bool IsBound() const override;
    void SignOut(KAccount::Type type) override;
    void UpdateLocalAccount(const std::string& puid, const std::string& password) override;
    void OnLoginRsp(const Json& answer) override;

    // Only one can run at a time. If an earlier sign-in hasn't returned, the new attempt replaces it.
    bool BindAccount(KAccount::Type type, KAccount::BindAccountResultHandler ended, bool choosen) override;
    bool UnbindAccount(KAccount::Type type, KAccount::UnbindAccountResultHandler ended) override;
    void SilentAuthSocial() override;
    void ShowAchievement() override { GameServices::Current().Show(); }

    static void ForgetLocalAccount(); // removes the account stored on this device

private:
    enum class State
    {
        Init,
        LoggingIn,
        LoginError, // all attempts have failed; tries again soon
        Ready
    };
    static Process LogIn(Invoker&, GameAccountServiceProvider& self, KAccount::Type type);
    Task<bool> LogInWith(KAccount::Type type);
    Task<bool> LoginGooglePlay();
    Task<bool> LoginQuorvane();
    static Process Bind(Invoker&, GameAccountServiceProvider& self, KAccount::Type type,
                        KAccount::BindAccountResultHandler ended, bool choosen);
    static Process Unbind(Invoker&, GameAccountServiceProvider& self, KAccount::Type type,
                          KAccount::UnbindAccountResultHandler ended);
    static Process SignInSilently(Invoker&, GameAccountServiceProvider& self);
    Task<bool> Choose(KAccount::Type type, const proto::MsgBindAccountRsp& answer, OutsideUser user);
    std::string& BoundId(KAccount::Type type);

    void SetUser(const char* provider, std::string authData, const char* platform, const OutsideUser& user);
    OutsideUser SnsUser() const;

    State m_state = State::Init;
    Process m_login, m_binding;
    bool m_isAsked = false; // a request to the server is running, so no other may be sent
    int m_choices = 0;      // number of times the player was asked to choose
    KAccount::Type m_accountType = KAccount::Type::Unknown;
    std::string m_puid, m_password;
    std::string m_authProvider, m_authData;                   // from an outside service
    std::string m_snsPlatform, m_snsId, m_snsName;            // the user who is signed in there
    std::string m_accountGoogleSnsId, m_accountFacebookSnsId; // linked to this account, according to the server
};

} // namespace kelmor
