#pragma once

#include "engine/Event.h"
#include "engine/Process.h"
#include "proto/error_code.pb.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

class Answers;
class Json;
class Starts;
namespace proto
{
struct BindAccountInfo;
struct MsgBindAccountRsp;
struct MsgQueryUserInfoBySnsRsp;
} // namespace proto

// The player's identity. It comes from one provider, which is registered at start-up before the log-in. Without a provider,
// queries return defaults and commands do nothing.
class KAccount
{
public:
    enum class Type
    {
        Unknown = -1,
        Express, // the game's own account
        Facebook,
        GooglePlay,
        GameCenter,
        Quorvane, // the publisher's account
        Wechat
    };
    // Called once, for success and failure.
    using BindAccountResultHandler = std::function<void(bool success)>;
    using UnbindAccountResultHandler = std::function<void(bool success)>;

    // Asked if an outside user is already linked to another account: which account should be used? Set by the code that can ask
    // the player.
    enum class Choice
    {
        None,
        Keep,
        Load // the other account
    };
    inline static Outcome<Choice> (*s_choose)(const proto::BindAccountInfo& current,
                                              const proto::BindAccountInfo& other) = nullptr;

    static constexpr std::string_view CONTEXT_QUERYING_BOUND_SNS_INFO = "QueryingBoundSnsInfo";

    // Empty texts mean that a value is missing.
    class ServiceProvider
    {
    public:
        virtual ~ServiceProvider() = default;

        virtual std::string ServiceName() const { return {}; }
        virtual std::vector<Type> SupportedAccountTypes() const { return {}; } // currently available types, the best first
        virtual bool IsReady() const { return false; }                         // start-up waits until this is true
        virtual bool IsLogin() const { return false; }
        virtual Type AccountType() const { return Type::Unknown; }
        virtual std::string AccountId() const { return {}; }
        virtual std::string AccountKey() const { return {}; } // never log this
        virtual std::string AuthProvider() const { return {}; }
        virtual std::string AuthData() const { return {}; } // never log this
        virtual std::string SnsPlatform() const { return {}; }
        virtual std::string SnsId() const { return {}; }
        virtual std::string SnsName() const { return {}; }
        virtual std::string LoginSnsId() const { return {}; }    // linked to this account, according to the server
        virtual bool IsSocialConnected() const { return false; } // this user is signed in
        virtual bool IsAuthenticated() const { return false; }   // any user is signed in
        virtual bool IsThirdPartyConnected(Type) const { return false; }

        virtual bool Login(Type) { return false; }
        virtual bool CanLogout() const { return false; } // there is an account of its own to forget
        virtual bool Logout() { return false; }
        virtual bool IsBound() const { return false; } // after a log-out, an outside service leads back to this account
        virtual bool BindAccount(Type, BindAccountResultHandler, bool /*choosen*/) { return false; }
        virtual bool UnbindAccount(Type, UnbindAccountResultHandler) { return false; }
        virtual void SignOut(Type) {}
        // Switches to this account.
        virtual void UpdateLocalAccount(const std::string& /*puid*/, const std::string& /*password*/) {}
        virtual void SilentAuthSocial() {} // called after each log-in to the game server

        virtual void OnLoginRsp(const Json&) {}
        virtual void OnQueryingBoundSnsInfoRsp(const proto::MsgQueryUserInfoBySnsRsp&) {}

        virtual void ReportScore(std::int64_t /*score*/, const std::string& /*leaderboard*/) {}
        virtual void ShowLeaderboard() {}
        virtual void ShowAchievement() {}
    };

    // Not raised if the player has cancelled it. The argument is the key of the reason; empty: the usual one.
    static Event<const std::string&>& OnBindFailed();

    static void Register(std::unique_ptr<ServiceProvider> provider);
    static ServiceProvider& Service(); // the registered provider, or one that only returns defaults

    static std::string ServiceName() { return Service().ServiceName(); }
    static std::vector<Type> SupportedAccountTypes() { return Service().SupportedAccountTypes(); }
    static bool IsReady() { return Service().IsReady(); }
    static bool IsLogin() { return Service().IsLogin(); }
    static Type AccountType() { return Service().AccountType(); }
    static std::string AccountId() { return Service().AccountId(); }
    static std::string AccountKey() { return Service().AccountKey(); }
    static std::string AuthProvider() { return Service().AuthProvider(); }
    static std::string AuthData() { return Service().AuthData(); }
    static std::string SnsPlatform() { return Service().SnsPlatform(); }
    static std::string SnsId() { return Service().SnsId(); }
    static std::string SnsName() { return Service().SnsName(); }
    static std::string LoginSnsId() { return Service().LoginSnsId(); }
    static bool IsSocialConnected() { return Service().IsSocialConnected(); }
    static bool IsAuthenticated() { return Service().IsAuthenticated(); }
    static bool IsThirdPartyConnected(Type type) { return Service().IsThirdPartyConnected(type); }

    static bool Login(Type type) { return Service().Login(type); }
    static bool CanLogout() { return Service().CanLogout(); }
    static bool IsBound() { return Service().IsBound(); }
    static bool Logout() { return Service().Logout(); }
    static bool BindAccount(Type type, BindAccountResultHandler ended, bool choosen = false)
    {
        return Service().BindAccount(type, std::move(ended), choosen);
    }
    static bool UnbindAccount(Type type, UnbindAccountResultHandler ended)
    {
        return Service().UnbindAccount(type, std::move(ended));
    }
    static void SignOut(Type type) { Service().SignOut(type); }
    static void SilentAuthSocial() { Service().SilentAuthSocial(); }

    // These never fail.
    static void ReportScore(std::int64_t score, const std::string& leaderboard);
    static void ShowLeaderboard();
    static void ShowAchievement();

    static std::string GetLocalNameByType(Type type);
    // Identifies the player for analytics and local files: the id of the account, or else the id from the game server.
    static std::string Puid();
};

// Registers the handlers for answers about accounts.
void RegisterAccounts(Answers& answers, Starts& starts);

} // namespace kelmor
