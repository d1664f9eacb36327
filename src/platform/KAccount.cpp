#include "platform/KAccount.h"

#include "config/Session.h"
#include "core/Starts.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "net/Answers.h"
#include "net/KNetworkClient.h"
#include "platform/GameAccountServiceProvider.h"
#include "proto/account.pb.h"

namespace kelmor
{
namespace
{
Session<std::unique_ptr<KAccount::ServiceProvider>> s_service;

template <class Work>
void Try(const char* what, Work work)
{
    try {
        work();
    } catch (const std::exception& failure) {
        LogError("{} error: {}", what, failure.what());
    }
}
} // namespace

Event<const std::string&>& KAccount::OnBindFailed()
{
    static Event<const std::string&> event;
    return event;
}

void KAccount::Register(std::unique_ptr<ServiceProvider> provider)
{
    if (!provider) LogError("KAccount.Register: s_service is null.");
    *s_service = std::move(provider);
}

KAccount::ServiceProvider& KAccount::Service()
{
    static ServiceProvider nobody;
    return *s_service ? **s_service : nobody;
}

void KAccount::ReportScore(std::int64_t score, const std::string& leaderboard)
{
    Try("report score", [&] { Service().ReportScore(score, leaderboard); });
}
void KAccount::ShowLeaderboard()
{
    Try("Show Leaderboard", [] { Service().ShowLeaderboard(); });
}
void KAccount::ShowAchievement()
{
    Try("Show Achievement", [] { Service().ShowAchievement(); });
}

std::string KAccount::GetLocalNameByType(Type type)
{
    switch (type) {
    case Type::Facebook:
        return Localisation::Get("SETTINGS/FACEBOOK");
    case Type::GooglePlay:
        return Localisation::Get("SETTINGS/GOOGLEPLAY");
    case Type::GameCenter:
        return Localisation::Get("SETTINGS/GAMECENTER");
    default:
        return std::string(EnumName(type));
    }
}

std::string KAccount::Puid() { return IsLogin() ? AccountId() : std::string(KNetworkClient::Instance().UserId()); }

void RegisterAccounts(Answers& answers, Starts& starts)
{
    using namespace proto;
    starts.Add("GameAccountServiceProvider", +[] { KAccount::Register(std::make_unique<GameAccountServiceProvider>()); });
    for (const MessageId id : {MSG_UNBIND_ACCOUNT_RSP, MSG_REBIND_ACCOUNT_RSP, MSG_TRANSFER_ACCOUNT_CODE_RSP,
                               MSG_TRANSFER_ACCOUNT_INFO_RSP, MSG_TRANSFER_ACCOUNT_CONFIRM_RSP, MSG_RECOVER_ACCOUNT_RSP})
        answers.On(id, [](ErrorCode) {}, Errors::Mine); // the callers show their own messages
    answers.On(MSG_QUERY_USER_INFO_BY_SNS_RSP, [](const MsgQueryUserInfoBySnsRsp& answer) {
        if (answer.context == KAccount::CONTEXT_QUERYING_BOUND_SNS_INFO) KAccount::Service().OnQueryingBoundSnsInfoRsp(answer);
    });
}

} // namespace kelmor
