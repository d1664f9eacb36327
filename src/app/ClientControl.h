#pragma once

#include "core/ITask.h"
#include "engine/Component.h"
#include "engine/StateMachine.h"
#include "net/KNetworkClient.h"
#include "proto/player.pb.h"

namespace kelmor
{

// Controls the client from the first frame to the first place: starts the core, logs in and loads the player's data.
// Afterwards, places are changed through core/Nodes.h, and a restart returns to the beginning.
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
    bool IsLogin() const; // logged in, or choosing a server group

    bool IsReady() const { return m_ready; } // whether the player's data has been loaded
    // A world opened directly for development.
    struct SoloWorld
    {
        bool skipLogin = false;
        proto::GameMode forceGameMode = proto::GAMEMODE_NONE;
        std::string customTag{}; // tag of the world that is already loaded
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
    bool OpenModes(); // true if a world for development has been entered

    Machine m_sm{*this, State::Init};
    Error m_loginErrorCode = Error::None;
    std::string m_loginErrorMsg;
    int m_loginRetryCount = 0;   // failures since the last message box
    Outcome<bool> m_failureRead; // the answer of that box
    bool m_forceConnect = false;
    AccountChoice m_accounts[2]; // the two accounts of a conflict
    bool m_ready = false;
};

} // namespace kelmor
