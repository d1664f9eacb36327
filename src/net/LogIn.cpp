#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "core/AppUpdate.h"
#include "core/DeviceProbe.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "net/KNetworkClient.h"
#include "net/TraceService.h"

#include <algorithm>

// Requests to the game server that use GET: log-in, server groups and game masters' commands.
namespace kelmor
{

static const TimeoutSetting kLoginTimeout{"LoginTimeout", 10, 60};
static const Setting<bool> kAcceptRedirect{"AcceptRedirect", true};
static const Setting<bool> kSendSnsName{"InitSnsNameAsPlayerName", true};
static const Setting<bool> kSendDevice{"LoginWithDeviceInfo", true};
static const Setting<std::string> kBuildName{"BuildName", ""};
static const Setting<bool> kCheckCodeVersion{"CodeVersionCheckEnabled", true};
static const Setting<std::string> kCodeVersion{"CodeVersion", ""};

namespace
{
constexpr int kMostRedirects = 5;

bool HasDotSegment(std::string_view path)
{
    const auto segments = Split(path, '/');
    return std::ranges::any_of(segments, [](const std::string& segment) { return segment == "." || segment == ".."; });
}
} // namespace

bool KNetworkClient::MayRedirect(const std::string& from, const std::string& to)
{
    const std::string target = ToLower(to);
    return target.starts_with("https://") || (target.starts_with("http://") && !ToLower(from).starts_with("https://"));
}

std::string KNetworkClient::LoginAddress(const LoginRequest& login) const
{
    const DeviceFacts& facts = Device::Facts();
    std::string address = m_serverAddr + "login";
    const auto add = [&](std::string_view key, std::string_view value) {
        address.append(1, address.find('?') == std::string::npos ? '?' : '&')
            .append(key)
            .append(1, '=')
            .append(EscapeValue(value));
    };
    const auto addIfAny = [&](std::string_view key, std::string_view value) {
        if (!value.empty()) add(key, value);
    };
    add("username", login.id);
    add("key", login.key);
    add("version", facts.appVersion);
    add("build", kBuildName.Get());
    add("platform", "android");
    add("asset", ResourceMgr::Exists() ? ResourceMgr::Instance().GetEssentialAssetsVersion() : "");
    add("service", login.service);
    if (!login.authProvider.empty() && !login.authData.empty()) {
        add("auth_provider", login.authProvider);
        add("auth_data", login.authData);
    }
    if (login.id.empty()) add("guid", m_guid);
    addIfAny("snsid", login.snsId);
    if (kSendSnsName) addIfAny("sns_name", login.snsName);
    if (ServerGroupEnable()) addIfAny("groupId", login.group);
    if (login.forceConnect) add("connect", "true");
    addIfAny("installer", facts.installer);
    addIfAny("bundleId", facts.packageId);
    if (kSendDevice) add("device", DeviceProbe::GetDeviceInfo());
    return address;
}

Process KNetworkClient::WaitForLogin(LoginRequest login)
{
    Log("Server Address: {}", AddressForLog(m_serverAddr));
    const double begun = Clock::Real();
    const WebRequest request = co_await Fetch(LoginAddress(login), {.headers = m_headers, .timeout = kLoginTimeout});
    TraceService("LOGIN", request, begun);

    Json answer;
    const LoginResult result = ReadLogin(request, answer);
    if (result.error == Error::Redirect)
        Log("Login: {}", result.message);
    else if (result.error == Error::Timeout)
        LogWarning("{}", result.message);
    else if (result.error == Error::Network)
        LogWarning("[FINAL] Connection failed: {}", result.message);
    else if (result.error != Error::None)
        LogWarning("Login error: {}", result.message);
    else if (co_await IsKeptOut(answer))
        co_return;
    onLogin(result.error, result.message, result.extra);
}

KNetworkClient::LoginResult KNetworkClient::ReadLogin(const WebRequest& request, Json& answer)
{
    if (request.Error() == "timeout") return {Error::Timeout, "Timeout."};
    if (!request.IsOk()) return {Error::Network, request.Error()};
    CheckAndSetCookie(request);
    answer = Json::Read(request.Text());
    if (answer.IsBroken()) return {Error::Server, "Failed to parse login response."};
    if (!answer.IsObject()) return {Error::Server, "Invalid login response format."};
    onLoginAnswer(answer);

    const auto text = [&](std::string_view key) { return answer[key].Text().value_or(""); };
    const std::string redirect = text("redirect"), result = text("result");
    if (kAcceptRedirect && !redirect.empty() && redirect != m_serverAddr) {
        const std::string shown = AddressForLog(redirect);
        if (!MayRedirect(m_serverAddr, redirect)) return {Error::Server, "Refused the redirect to \"" + shown + "\"."};
        if (++m_redirects > kMostRedirects) {
            m_redirects = 0; // for the next attempt
            return {Error::Server, "Too many redirects."};
        }
        ClearCookie();
        m_serverAddr = redirect;
        return {Error::Redirect, "Redirect to \"" + shown + "\"."};
    }
    m_redirects = 0;
    if (result == "ban") return {Error::Ban, "Account banned"};
    if (result == "conflict") return {Error::Conflict, "Account conflict", text("data")};
    if (result != "success") return {Error::Server, result};

    m_session.userid = text("id");
    m_session.sessionid = text("session");
    m_session.sessionkey = text("session_key");
    if (!IsLogin()) return {Error::Server, "Failed to get userid or session."};
    return {Error::None};
}

// Shows what the player has to confirm. True if the client restarts instead of entering the game.
Task<bool> KNetworkClient::IsKeptOut(const Json& answer)
{
    const auto text = [&](std::string_view key) { return answer[key].Text().value_or(""); };
    if (!text("app_version").empty()) {
        HandleAppUpdate(text("app_version"), text("app_link"), text("app_version_min"), text("app_version_max"));
        co_await Until([] { return AppUpdate::Instance().CanContinue(); });
    }
    if (!text("asset_version").empty() && !text("asset_update").empty() &&
        HandleAssetUpdate(text("asset_version"), text("asset_update")))
        co_return true;

    const std::string theirs = text("version");
    const std::string& ours = *kCodeVersion;
    const bool isMissing = !answer["version"].Text();
    const bool differs = !theirs.empty() && !ours.empty() && ours != "0" && ours != theirs;
    if (kCheckCodeVersion && (isMissing || differs)) {
        const Outcome<bool> seen =
            isMissing
                ? Notice("VERSION_CHECK_FAILED_TITLE", "VERSION_CHECK_FAILED_MSG", {.yes = "VERSION_CHECK_FAILED_CONFIRM"})
                : Notice("VERSION_INCONSISTENT_TITLE", Text("VERSION_INCONSISTENT_MSG", {ours, theirs}),
                         {.yes = "VERSION_INCONSISTENT_CONFIRM"});
        // Once the player has confirmed one notice, later ones don't delay the log-in.
        if (!m_versionConfirmed) m_versionConfirmed = co_await seen;
    }
    co_return false;
}

Outcome<ServerText> KNetworkClient::RequestGroup() { return Get(m_serverAddr + "group"); }

Outcome<ServerText> KNetworkClient::RequestGm(std::string_view command, std::string_view parameter)
{
    const std::size_t game = m_serverAddr.rfind("game");
    if (game == std::string::npos) return ServerText{false, "This server takes no commands."};
    if (HasDotSegment(command) || HasDotSegment(parameter)) return ServerText{false, "No such command."};
    // The parameter may contain several parts, each followed by a value.
    const std::string rest = ReplaceAll(ReplaceAll(EscapeAddress(parameter), "?", "%3F"), "#", "%23");
    return Get(m_serverAddr.substr(0, game) + "gm/" + EscapeValue(command) + "/" + rest);
}

Outcome<ServerText> KNetworkClient::Get(std::string address)
{
    Resolver<ServerText> answer;
    const Outcome<ServerText> outcome = answer.GetOutcome();
    WaitForText(std::move(address), std::move(answer));
    return outcome;
}

Process KNetworkClient::WaitForText(std::string address, Resolver<ServerText> answer)
{
    const WebRequest request = co_await Fetch(address, {.headers = m_headers});
    if (request.IsOk()) {
        CheckAndSetCookie(request);
        const bool isGroup = address == m_serverAddr + "group";
        Log("{}{}", isGroup ? "Getting server group result:" : "Execute gm command and get result:", request.Text());
    } else {
        LogWarning("[FINAL] \"{}\": {}", AddressForLog(address), request.Error());
    }
    answer.Resolve({request.IsOk(), request.IsOk() ? request.Text() : request.Error()});
}

} // namespace kelmor
