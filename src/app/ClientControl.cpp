#include "app/ClientControl.h"

#include "app/StartUp.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/TextFormat.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

namespace kelmor
{

bool ClientControl::SkipLogin = false;
proto::GameMode ClientControl::ForceGameMode = proto::GAMEMODE_NONE;

void ClientControl::Created()
{
    const State afterStart = KNetworkClient::Instance().ServerGroupEnable() ? State::SelectGroup : State::Login;
    m_sm.In(State::Init).To(Trigger::StartClient, State::Starting);
    m_sm.In(State::Starting).To(Trigger::ClientReady, afterStart).Enter(&Self::OnEntryStarting);
    m_sm.In(State::SelectGroup).To(Trigger::ReadyToLogin, State::Login).Enter(&Self::OnEntrySelectGroup);
    m_sm.In(State::Login)
        .To(Trigger::SkipLogin, State::Idle)
        .To(Trigger::LoginSuccess, State::LoadingData)
        .To(Trigger::LoginError, State::LoginRetryWaiting)
        .To(Trigger::NetworkError, State::LoginRetryWaiting)
        .To(Trigger::LoginConflict, State::SelectingAccount)
        .Again(Trigger::LoginRedirect)
        .Enter(&Self::OnEntryLogin)
        .Leave(&Self::OnExitLogin);
    m_sm.In(State::LoginRetryWaiting)
        .To(Trigger::LoginRetryWaitingTimeout, State::Login)
        .Ignore(Trigger::NetworkError)
        .Enter(&Self::OnEntryLoginRetryWaiting)
        .Leave(&Self::OnExitLoginRetryWaiting);
    m_sm.In(State::SelectingAccount).To(Trigger::AccountSelected, State::Login).Enter(&Self::OnEntrySelectingAccount);
    m_sm.In(State::LoadingData)
        .To(Trigger::DataLoaded, State::Idle)
        .To(Trigger::WaitPostload, State::Postload)
        .Ignore(Trigger::NetworkError)
        .Enter(&Self::OnEntryLoadingData)
        .Leave(&Self::OnExitLoadingData);
    m_sm.In(State::Postload).To(Trigger::PostloadDone, State::Idle).Enter(&Self::OnEntryPostload);
    m_sm.In(State::Idle)
        .Enter(Trigger::SkipLogin, &Self::OnEntryIdleSkipLogin)
        .Enter(Trigger::DataLoaded, &Self::OnEntryIdleDataLoaded)
        .Enter(Trigger::PostloadDone, &Self::OnEntryIdleDataLoaded);
}

void ClientControl::TryFire(Trigger trigger)
{
    if (m_sm.CanFire(trigger)) m_sm.Fire(trigger);
}
void ClientControl::OnGameCoreReady() { TryFire(Trigger::ClientReady); }
void ClientControl::OnReadyToLogin() { TryFire(Trigger::ReadyToLogin); }

// ---- starting

void ClientControl::OnEntryStarting()
{
    StartUp& startUp = GetObject().GetOrAdd<StartUp>();
    On(startUp.onReady, &Self::OnGameCoreReady);
    startUp.StartGameCore();
}

void ClientControl::OnEntrySelectGroup() { OnReadyToLogin(); }

// ---- the player's data

void ClientControl::OnEntryLoadingData()
{
    PlayerMgr::Instance().UpdateLocalPlayer();
    WaitForGatheredInfo();
}
void ClientControl::OnExitLoadingData() { Off(KNetworkClient::Instance().onError, &Self::HandleNetworkError); }

Process ClientControl::WaitForGatheredInfo()
{
    co_await Until(&Lessons::IsReady);
    m_sm.Fire(Trigger::DataLoaded);
}

Process ClientControl::OnEntryPostload()
{
    co_await NextFrame();
    m_sm.Fire(Trigger::PostloadDone);
}

// ---- the first place

void ClientControl::OnEntryIdleSkipLogin() {}
void ClientControl::OnEntryIdleDataLoaded() { EnterCity(); }

Process ClientControl::EnterCity()
{
    GameModes::Instance().Open();
    co_await Until([] { return GameUI::IsIdle(); }); // a dialog may still be fading
    SwitchIn(ContextNodeType::Manor);
}

std::string ClientControl::TaskDescription() const
{
    switch (m_sm.Current()) {
    case State::Starting:
        return Localisation::Get("STARTUP/START_CLIENT");
    case State::Login:
        return Localisation::Get("STARTUP/LOGIN");
    case State::LoginRetryWaiting:
        return Format(Localisation::Get("STARTUP/LOGIN_FAILED"), m_loginErrorMsg);
    case State::LoadingData:
        return Localisation::Get("STARTUP/LOAD_PLAYER_DATA");
    default:
        return {};
    }
}

} // namespace kelmor
