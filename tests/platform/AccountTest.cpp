#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Preferences.h"
#include "engine/SecretStore.h"
#include "platform/AccountProviders.h"
#include "platform/Services.h"
#include "support/EngineTest.h"
#include "support/TestVoice.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{

using Type = KAccount::Type;

class AccountTest : public EngineTest
{
protected:
    ~AccountTest() override
    {
        SessionBase::DropAll();
        SetSignIn(SignInKind::Facebook, nullptr);
    }
    static StandaloneAccountServiceProvider Developer(const char* name, const char* key = nullptr)
    {
        Preferences::SetInt("Custom User Option", 1);
        Preferences::SetText("Custom User Name", name);
        Preferences::SetInt("Custom Session Key Option", 1);
        if (key) Preferences::SetText("Custom Session Key", key);
        return {};
    }
};

TEST_F(AccountTest, WithoutAProviderNobodyIsKnown)
{
    EXPECT_EQ(KAccount::AccountType(), Type::Unknown);
    EXPECT_FALSE(KAccount::IsReady());
    EXPECT_FALSE(KAccount::Login(Type::Express));
    KAccount::Register(std::make_unique<StandaloneAccountServiceProvider>());
    EXPECT_EQ(KAccount::AccountType(), Type::Express);
    SessionBase::DropAll();
    EXPECT_EQ(KAccount::AccountType(), Type::Unknown) << "a restart forgets it";
    EXPECT_EQ(KAccount::GetLocalNameByType(Type::Quorvane), "Quorvane");
    EXPECT_EQ(KAccount::GetLocalNameByType(Type::Unknown), "Unknown");
}

TEST_F(AccountTest, ADevelopersNameReplacesTheSettings)
{
    Configuration().Load("UserName=ansa", "test");
    EXPECT_EQ(StandaloneAccountServiceProvider().AccountId(), "ansa");
    EXPECT_EQ(Developer("bo").AccountId(), "bo");
    EXPECT_EQ(Developer("a-b-c-d").ServiceName(), "editor");
    EXPECT_EQ(Developer("a-b-c-d-e").ServiceName(), "kelmor");
    Preferences::SetInt("Custom User Option", 0);
    EXPECT_EQ(StandaloneAccountServiceProvider().AccountId(), "ansa");
}

TEST_F(AccountTest, ADevelopersKeyLeavesThePlainPreferences)
{
    EXPECT_EQ(Developer("bo", "hush").AccountKey(), "hush");
    EXPECT_FALSE(Preferences::Has("Custom Session Key"));
    EXPECT_EQ(SecretStore::Get("Custom Session Key"), "hush");
    EXPECT_EQ(StandaloneAccountServiceProvider().AccountKey(), "hush");
    Preferences::SetInt("Custom User Option", 0);
    EXPECT_EQ(StandaloneAccountServiceProvider().AccountKey(), "") << "a key alone is nobody's";
}

// Cancelled, failed, and then signed in.
class Facebook final : public SignInService
{
public:
    Outcome<SignIn> Begin(bool) override
    {
        ++asked;
        if (asked == 1) return SignIn{};
        if (asked == 2) return SignIn{.problem = "offline"};
        return SignIn{.user = OutsideUser{"id-of-bo", "Bo", "hush"}};
    }
    int asked = 0;
};

TEST_F(AccountTest, FacebookAsksUntilItSucceedsAndLogsNobody)
{
    Facebook facebook;
    SetSignIn(SignInKind::Facebook, &facebook);
    TestVoice voice;
    FacebookAccountServiceProvider provider;
    ASSERT_TRUE(Wait("the first notice", [&] { return voice.Press("FB_GAMEROOM_LOGIN_USER_CANCELLED"); }));
    EXPECT_FALSE(provider.IsReady());
    ASSERT_TRUE(Wait("the second notice", [&] { return voice.Press("FB_GAMEROOM_LOGIN_ERROR"); }));
    ASSERT_TRUE(Wait("the log-in", [&] { return provider.IsReady(); }));
    EXPECT_EQ(provider.AuthData(), "hush");
    for (const LogEntry& entry : log)
        for (const char* secret : {"hush", "id-of-bo", "Bo"}) EXPECT_THAT(entry.text, testing::Not(testing::HasSubstr(secret)));
    provider.Logout();
    EXPECT_FALSE(provider.IsReady());
}

} // namespace
} // namespace kelmor
