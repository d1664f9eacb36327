#pragma once

#include "core/ITask.h"
#include "engine/Component.h"
#include "engine/StateMachine.h"
#include "net/KNetworkClient.h"
#include "proto/player.pb.h"

namespace kelmor
{

// Carries the client from the first frame to its first place: starts the core, logs in, gets the player. From then on
// places change by core/Nodes.h; whatever leads back to the start is a restart.
class ClientControl : public Component, public ITask
{
    PLAIN_COMPONENT(ClientControl)
public:
    enum class State
    {
        Init,
        Starting,
        SelectGroup,
        Login,
        LoginRetryWaiting,
        SelectingAccount,
        LoadingData,
        Postload, // the rest of the assets
        Idle
    };
    State CurrentState() const { return m_sm.Current(); }
    bool IsLogin() const; // the player is in, or still chooses a group of servers

    bool IsReady() const { return m_ready; } // the player's data is there
    // A world that is opened on its own, while it is being worked on.
    struct SoloWorld
    {
        bool skipLogin = false;
        proto::GameMode forceGameMode = proto::GAMEMODE_NONE;
        std::string customTag{}; // it is there already
    };
    static SoloWorld& Solo();

    bool TaskHasProgress() const override { return false; }
    float TaskProgress() const override { return 0; }
    std::string TaskDescription() const override;

private:
    enum class Trigger
    {
        StartClient,
        ReadyToLogin,
        ClientReady,
        SkipLogin,
        LoginSuccess,
        LoginError,
        LoginRedirect,
        LoginRetryWaitingTimeout,
        LoginConflict,
        AccountSelected,
        NetworkError,
        DataLoaded,
        WaitPostload,
        PostloadDone
    };
    using Machine = StateMachine<State, Trigger, ClientControl>;
    using Error = KNetworkClient::Error;

    struct AccountChoice
    {
        std::string playerName, playerLevel, puid, password;
    };

    void Created() override;
    void Started() override { m_sm.Fire(Trigger::StartClient); }
    void Update() override;
    void TryFire(Trigger trigger);
    void OnGameCoreReady();

    void OnEntryStarting();
    Process OnEntrySelectGroup();

    // LogIn.cpp
    void OnEntryLogin(const Machine::Transition& transition);
    void OnExitLogin(const Machine::Transition& transition);
    void HandleLoginAnswer(const Json& answer);
    void HandleNetworkLogin(Error code, const std::string& message, const std::string& extraData);
    void HandleNetworkError() { TryFire(Trigger::NetworkError); }
    bool ParseLoginAccountConflictData(const std::string& text);
    void IdentifyPlayer();
    void OnEntryLoginRetryWaiting();
    void OnExitLoginRetryWaiting();
    void LoginRetryWaitingTimeout() { TryFire(Trigger::LoginRetryWaitingTimeout); }
    Process TellBan();
    Process OnEntrySelectingAccount();

    void OnEntryLoadingData();
    void OnExitLoadingData();
    Task<bool> GatherInfo();
    Process WaitForGatheredInfo();
    Process OnEntryPostload();
    void OnEntryIdleSkipLogin();
    Process OnEntryIdleDataLoaded();
    bool OpenModes(); // true: a world that is opened on its own has been entered

    Machine m_sm{*this, State::Init};
    Error m_loginErrorCode = Error::None;
    std::string m_loginErrorMsg;
    int m_loginRetryCount = 0;   // towards the next box that tells
    Outcome<bool> m_failureRead; // that box
    bool m_forceConnect = false;
    AccountChoice m_accounts[2]; // of a conflict
    bool m_ready = false;
};

} // namespace kelmor
