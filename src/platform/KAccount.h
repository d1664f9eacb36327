#pragma once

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

// Who the player is: one provider at a time knows. Start-up registers it before log-in; without one every question has its
// default answer and every command does nothing.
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
        Quorvane, // the publisher's
        Wechat
    };
    // Called once, however it ends.
    using BindAccountResultHandler = std::function<void(bool success)>;
    using UnbindAccountResultHandler = std::function<void(bool success)>;

    // An outside user belongs to another account already: which one goes on here? Whoever can ask the player puts himself here.
    enum class Choice
    {
        None,
        Keep,
        Load // the other one
    };
    inline static Outcome<Choice> (*s_choose)(const proto::BindAccountInfo& current, const proto::BindAccountInfo& other) = nullptr;

    static constexpr std::string_view CONTEXT_QUERYING_BOUND_SNS_INFO = "QueryingBoundSnsInfo";

    // An empty text is one that isn't there.
    class ServiceProvider
    {
    public:
        virtual ~ServiceProvider() = default;

        virtual std::string ServiceName() const { return {}; }
        virtual std::vector<Type> SupportedAccountTypes() const { return {}; } // offered now, the best first
        virtual bool IsReady() const { return false; }                         // start-up waits for it
        virtual bool IsLogin() const { return false; }
        virtual Type AccountType() const { return Type::Unknown; }
        virtual std::string AccountId() const { return {}; }
        virtual std::string AccountKey() const { return {}; } // never logged
        virtual std::string AuthProvider() const { return {}; }
        virtual std::string AuthData() const { return {}; } // never logged
        virtual std::string SnsPlatform() const { return {}; }
        virtual std::string SnsId() const { return {}; }
        virtual std::string SnsName() const { return {}; }
        virtual std::string LoginSnsId() const { return {}; }    // bound to this account, as the server says
        virtual bool IsSocialConnected() const { return false; } // that very user is signed in
        virtual bool IsAuthenticated() const { return false; }   // somebody is
        virtual bool IsThirdPartyConnected(Type) const { return false; }

        virtual bool Login(Type) { return false; }
        virtual bool Logout() { return false; }
        virtual bool BindAccount(Type, BindAccountResultHandler, bool /*choosen*/) { return false; }
        virtual bool UnbindAccount(Type, UnbindAccountResultHandler) { return false; }
        virtual void SignOut(Type) {}
        virtual void UpdateLocalAccount(const std::string& /*puid*/, const std::string& /*password*/) {} // use this one
        virtual void SilentAuthSocial() {} // after each log-in to the game server

        virtual void OnLoginRsp(const Json&) {}
        virtual void OnBindAccountRsp(const proto::MsgBindAccountRsp&) {}
        virtual void OnUnbindAccountRsp(proto::ErrorCode) {}
        virtual void HandleOnRebind(proto::ErrorCode) {}
        virtual void OnQueryingBoundSnsInfoRsp(const proto::MsgQueryUserInfoBySnsRsp&) {}

        virtual void ReportScore(std::int64_t /*score*/, const std::string& /*leaderboard*/) {}
        virtual void ShowLeaderboard() {}
        virtual void ShowAchievement() {}
    };

    static void Register(std::unique_ptr<ServiceProvider> provider);
    static ServiceProvider& Service(); // the registered one, or one that knows nobody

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
    // Who plays, for analytics and for what is kept by account: the account's id, else the game server's.
    static std::string Puid();
};

// The account's share of the server's answers.
void RegisterAccounts(Answers& answers, Starts& starts);

} // namespace kelmor
