#pragma once

#include "engine/Singleton.h"
#include "platform/KAccount.h"

#include <optional>

namespace kelmor
{

// Logs in with the name from the settings or from a developer, without any outside service.
class StandaloneAccountServiceProvider : public KAccount::ServiceProvider
{
public:
    StandaloneAccountServiceProvider();

    // A developer's own name and key for this device. They are whole numbers and are used if they are at least 1.
    static bool HasCustomUserName();
    static bool HasCustomKey();

    std::string ServiceName() const override { return m_service; }
    std::vector<KAccount::Type> SupportedAccountTypes() const override;
    bool IsReady() const override { return true; }
    bool IsLogin() const override { return true; }
    KAccount::Type AccountType() const override { return KAccount::Type::Express; }
    std::string AccountId() const override { return m_accountId; }
    std::string AccountKey() const override;
    bool Login(KAccount::Type) override { return true; }
    bool Logout() override { return true; }
    // Replaces the account of this name. Later starts with the same name use it, too.
    void UpdateLocalAccount(const std::string& puid, const std::string& password) override;

private:
    std::string ChosenKey() const { return "ChosenAccount_" + m_name; } // in SecretStore

    std::string m_name; // from the settings or the developer
    std::string m_accountId, m_service;
    std::optional<std::string> m_chosenPassword; // if another account has been chosen
};

// Logs in with the token of the outside service. Repeats the request until it succeeds.
class FacebookAccountServiceProvider : public KAccount::ServiceProvider
{
public:
    FacebookAccountServiceProvider() { Login(KAccount::Type::Facebook); }

    std::string ServiceName() const override { return "kelmor"; }
    std::vector<KAccount::Type> SupportedAccountTypes() const override { return {KAccount::Type::Facebook}; }
    bool IsReady() const override { return !AuthData().empty(); }
    bool IsLogin() const override { return true; }
    KAccount::Type AccountType() const override { return KAccount::Type::Facebook; }
    std::string AuthProvider() const override { return "FACEBOOK"; }
    std::string AuthData() const override;
    bool IsThirdPartyConnected(KAccount::Type type) const override { return type == KAccount::Type::Facebook; }
    bool Login(KAccount::Type) override;
    bool Logout() override;
};

// An account's entry in SecretStore. It also holds the id, so that a full disk or a killed game can't pair the password with
// another account's id.
struct AccountEntry
{
    std::string id, password;

    std::string Write() const { return id + '\n' + password; }
    // Older versions stored only the password there, and the id in Preferences under `idKey`.
    static AccountEntry Read(const std::string& entry, std::string_view idKey);
};

// Returns a secret, or an empty string if there is none. Moves secrets that older versions stored in Preferences.
std::string ReadSecret(std::string_view key);

} // namespace kelmor
