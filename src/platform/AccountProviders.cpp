#include "platform/AccountProviders.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Process.h"
#include "engine/SecretStore.h"
#include "engine/Text.h"
#include "platform/GameAccountServiceProvider.h"
#include "platform/KBi.h"
#include "platform/Services.h"

namespace kelmor
{
namespace
{
constexpr const char* k_customUserName = "Custom User Name";
constexpr const char* k_customUserOption = "Custom User Option";
constexpr const char* k_customSessionKey = "Custom Session Key";
constexpr const char* k_customSessionKeyOption = "Custom Session Key Option";
constexpr std::size_t kPartsOfAnId = 5; // parts of the game's own account ids, separated by '-'

const Setting<std::string> kUserName{"UserName", ""};

class FacebookLogin : public Singleton<FacebookLogin>
{
    PLAIN_COMPONENT(FacebookLogin)
public:
    Process Begin()
    {
        const SignIn signIn = co_await SignInOf(SignInKind::Facebook).Begin();
        if (signIn.user && !signIn.user->credential.empty()) {
            KBi::TraceEventPlayerInfo(signIn.user->id, signIn.user->name);
            token = signIn.user->credential;
            co_return;
        }
        const bool isCancelled = !signIn.user && signIn.problem.empty();
        if (!isCancelled) LogError("Facebook Login Fail with error {}", signIn.problem);
        co_await Notice({}, isCancelled ? "FB_GAMEROOM_LOGIN_USER_CANCELLED" : "FB_GAMEROOM_LOGIN_ERROR");
        Begin();
    }
    std::string token;
};
} // namespace

AccountEntry AccountEntry::Read(const std::string& entry, std::string_view idKey)
{
    const std::size_t end = entry.find('\n');
    if (end == std::string::npos) return {Preferences::GetText(idKey), entry};
    return {entry.substr(0, end), entry.substr(end + 1)};
}

std::string ReadSecret(std::string_view key)
{
    if (Preferences::Has(key)) {
        if (!SecretStore::Set(key, Preferences::GetText(key))) return Preferences::GetText(key);
        Preferences::Delete(key);
        Preferences::Save();
    }
    return SecretStore::Get(key);
}

StandaloneAccountServiceProvider::StandaloneAccountServiceProvider() : m_name(kUserName), m_service("editor")
{
    if (HasCustomUserName()) {
        m_name = Preferences::GetText(k_customUserName);
        const bool isOwnId = Split(m_name, '-').size() == kPartsOfAnId;
        if (isOwnId) m_service = "kelmor";
        Log("Custom Server Setting - User Name: {}{}", m_name, isOwnId ? " (PUID)" : "");
    }
    m_accountId = m_name;
    const AccountEntry chosen = AccountEntry::Read(SecretStore::Get(ChosenKey()), ChosenKey());
    if (chosen.id.empty()) return; // none was chosen, or an older version couldn't store all of it
    m_accountId = chosen.id;
    m_chosenPassword = chosen.password;
}

bool StandaloneAccountServiceProvider::HasCustomUserName()
{
    return Preferences::GetInt(k_customUserOption) >= 1 && Preferences::Has(k_customUserName);
}
bool StandaloneAccountServiceProvider::HasCustomKey()
{
    return Preferences::GetInt(k_customSessionKeyOption) >= 1 && !ReadSecret(k_customSessionKey).empty();
}

std::vector<KAccount::Type> StandaloneAccountServiceProvider::SupportedAccountTypes() const
{
    return {KAccount::Type::Express, KAccount::Type::GooglePlay};
}

void StandaloneAccountServiceProvider::UpdateLocalAccount(const std::string& puid, const std::string& password)
{
    m_accountId = puid;
    m_chosenPassword = password;
    if (!SecretStore::Set(ChosenKey(), AccountEntry{puid, password}.Write()))
        LogError("The account can't be kept on this device.");
}

std::string StandaloneAccountServiceProvider::AccountKey() const
{
    if (m_chosenPassword) return *m_chosenPassword;
    return HasCustomUserName() && HasCustomKey() ? ReadSecret(k_customSessionKey) : "";
}

std::string FacebookAccountServiceProvider::AuthData() const
{
    return FacebookLogin::Exists() ? FacebookLogin::Instance().token : "";
}

bool FacebookAccountServiceProvider::Login(KAccount::Type)
{
    FacebookLogin::Instance().Begin();
    return true;
}

bool FacebookAccountServiceProvider::Logout()
{
    FacebookLogin::Instance().token.clear();
    GameAccountServiceProvider::ForgetLocalAccount();
    return true;
}

} // namespace kelmor
