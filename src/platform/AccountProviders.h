#pragma once

#include "engine/Singleton.h"
#include "platform/KAccount.h"

namespace kelmor
{

// Always ready: logs in under the name that the settings or a developer give, without any outside sign-in.
class StandaloneAccountServiceProvider : public KAccount::ServiceProvider
{
public:
    StandaloneAccountServiceProvider();

    // A developer's own name and key for this device: whole numbers from 1 on switch them on.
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
    void UpdateLocalAccount(const std::string& puid, const std::string& password) override; // until the program ends

private:
    std::string m_accountId, m_service;
    std::string m_chosenKey;
};

// Logs in with the outside service's token alone; asks again until that succeeds.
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

// The secret under this key, empty if there is none. One that an older app left in the plain preferences moves.
std::string ReadSecret(std::string_view key);

} // namespace kelmor
