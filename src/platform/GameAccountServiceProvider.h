#pragma once

#include "config/Invoker.h"
#include "engine/Process.h"
#include "platform/KAccount.h"
#include "platform/Services.h"

namespace kelmor
{

// The game's own account: the server issues it at the first log-in, this device keeps it, and later starts use it. Without
// one an outside service may say who the player is; whichever of them fails, the next one is asked.
class GameAccountServiceProvider : public KAccount::ServiceProvider
{
public:
    GameAccountServiceProvider(); // begins to log in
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
    bool Logout() override; // whoever calls it begins anew
    void SignOut(KAccount::Type type) override;
    void UpdateLocalAccount(const std::string& puid, const std::string& password) override;
    void OnLoginRsp(const Json& answer) override;

    // One at a time. A sign-in that never returns gives way to the next attempt.
    bool BindAccount(KAccount::Type type, KAccount::BindAccountResultHandler ended, bool choosen) override;
    bool UnbindAccount(KAccount::Type type, KAccount::UnbindAccountResultHandler ended) override;
    void SilentAuthSocial() override;
    void OnBindAccountRsp(const proto::MsgBindAccountRsp& answer) override;
    void OnUnbindAccountRsp(proto::ErrorCode error) override { m_answer.Resolve({.isThere = true, .error = error}); }
    void HandleOnRebind(proto::ErrorCode error) override { m_answer.Resolve({.isThere = true, .error = error}); }
    void ShowAchievement() override { GameServices::Current().Show(); }

    static void ForgetLocalAccount(); // that this device keeps

private:
    enum class State
    {
        Init,
        LoggingIn,
        LoginError, // all have failed; tried again soon
        Ready
    };
    static Process LogIn(Invoker&, GameAccountServiceProvider& self, KAccount::Type type);
    Task<bool> LogInWith(KAccount::Type type);
    Task<bool> LoginGooglePlay();
    Task<bool> LoginQuorvane();
    // What the server says to the request under way.
    struct Answered
    {
        bool isThere = false;
        proto::ErrorCode error = proto::NONE;
        std::shared_ptr<const proto::MsgBindAccountRsp> bound{};
    };
    static Process Bind(Invoker&, GameAccountServiceProvider& self, KAccount::Type type,
                        KAccount::BindAccountResultHandler ended, bool choosen);
    static Process Unbind(Invoker&, GameAccountServiceProvider& self, KAccount::Type type,
                          KAccount::UnbindAccountResultHandler ended);
    static Process SignInSilently(Invoker&, GameAccountServiceProvider& self);
    Task<Answered> AnswerWithin(double seconds); // of real time
    Task<bool> Choose(const proto::MsgBindAccountRsp& answer, OutsideUser user);
    std::string& BoundId(KAccount::Type type);

    void SetUser(const char* provider, std::string authData, const char* platform, const OutsideUser& user);
    OutsideUser SnsUser() const;

    State m_state = State::Init;
    Process m_login, m_binding;
    bool m_isAsked = false; // the server: nobody else may ask now
    Resolver<Answered> m_answer;
    int m_choices = 0; // that the player has been asked for
    KAccount::Type m_accountType = KAccount::Type::Unknown;
    std::string m_puid, m_password;
    std::string m_authProvider, m_authData;                   // of an outside service
    std::string m_snsPlatform, m_snsId, m_snsName;            // who is signed in there
    std::string m_accountGoogleSnsId, m_accountFacebookSnsId; // bound to this account, as the server says
};

} // namespace kelmor
