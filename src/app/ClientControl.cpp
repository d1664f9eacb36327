#include "app/ClientControl.h"

#include "app/Features.h"
#include "app/Launch.h"
#include "app/StartUp.h"
#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "core/Insist.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "core/ScreenHost.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/TextFormat.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/Waiting.h"

namespace kelmor
{

namespace
{
const Setting<int> kPostloadLevel{"PostloadForcedPlayerLevel", 2};
constexpr double kLessonsWait = 5; // seconds

Outcome<bool> Run(const char* name) { return TheGame().starts.Run(name); }
Session<ClientControl::SoloWorld> s_solo;
bool IsFetchingAssets() { return ResourceMgr::Exists() && ResourceMgr::Instance().IsAddUpdating(); }
} // namespace

ClientControl::SoloWorld& ClientControl::Solo() { return *s_solo; }

void ClientControl::Created()
{
    On(KNetworkClient::Instance().onLoginAnswer, &Self::HandleLoginAnswer);
    // During the log-in, the code that loads the data handles errors itself. Only an outdated app needs the player.
    TheGame().answers.OnError(proto::MSG_PLAYER_DATA_RSP, [self = Ref<Self>(*this)](proto::ErrorCode error) {
        if (!self || self->m_ready || error == proto::REQUIRE_UPDATE) Refuse(error);
    });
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

bool ClientControl::IsLogin() const
{
    const State state = m_sm.Current();
    return state == State::SelectGroup || state >= State::Postload;
}

void ClientControl::TryFire(Trigger trigger)
{
    if (m_sm.CanFire(trigger)) m_sm.Fire(trigger);
}

// ---- starting

void ClientControl::OnEntryStarting()
{
    if (ScreenHost::Current().CurrentScreen() != "Loading") ShowLoading(*this, "statemechine_starting");
    StartUp& startUp = *GetObject().Get<StartUp>();
    On(startUp.onReady, &Self::OnGameCoreReady);
    startUp.StartGameCore();
}

void ClientControl::OnGameCoreReady()
{
    ShowLoading(*this, ""); // shows the progress of the log-in
    TryFire(Trigger::ClientReady);
}

Process ClientControl::OnEntrySelectGroup()
{
    co_await Run("ServerGroupMgr.SelectServerGroup");
    m_sm.Fire(Trigger::ReadyToLogin);
}

// ---- the player's data

void ClientControl::OnEntryLoadingData()
{
    WaitForGatheredInfo();
    Run("NotificationMgr.CheckForDeviceInfoUpdate");
}
void ClientControl::OnExitLoadingData() { Off(KNetworkClient::Instance().onError, &Self::HandleNetworkError); }

Task<bool> ClientControl::GatherInfo()
{
    if (!co_await PlayerMgr::Instance().UpdateLocalPlayer()) co_return false;
    // The server sends the tutorial's state after the player's data.
    for (const double end = Clock::Real() + kLessonsWait; !Lessons::IsReady() && Clock::Real() < end;) co_await NextFrame();
    if (!Lessons::IsReady()) LogWarning("No MSG_TUTORIAL_LESSON_UPDATE has followed the player's data");
    co_return Lessons::IsReady();
}

Process ClientControl::WaitForGatheredInfo()
{
    co_await Insist([this] { return GatherInfo(); });
    // Players beyond the first levels need the assets of further places.
    const bool isBeyondStart = kPostloadLevel > 0 && Me().Level() >= kPostloadLevel;
    m_sm.Fire(IsFetchingAssets() && isBeyondStart ? Trigger::WaitPostload : Trigger::DataLoaded);
}

Process ClientControl::OnEntryPostload()
{
    ShowLoading(ResourceMgr::Instance(), "postload", true);
    co_await Until([] { return !IsFetchingAssets(); });
    m_sm.Fire(Trigger::PostloadDone);
}

// ---- the first place

void ClientControl::OnEntryIdleSkipLogin() { OpenModes(); }

bool ClientControl::OpenModes()
{
    Run("IdleDetector");
    const SoloWorld& solo = Solo();
    GameModes::Instance().Open(solo.customTag);
    return solo.forceGameMode != proto::GAMEMODE_NONE && GameModes::Instance().ChangeGameMode(solo.forceGameMode);
}

Process ClientControl::OnEntryIdleDataLoaded()
{
    m_ready = true;
    if (OpenModes()) co_return;
    Run("PrivateChatHistory.InitFriend");
    Run("GameUICommon");
    if (IsFetchingAssets())
        if (auto* panel = GameUI::Front<GamePanelBackgroundTask>()) panel->SetTask(ResourceMgr::Instance());
    // The tutorial may lead the player elsewhere, now or when its scene has loaded.
    const Outcome<bool> isElsewhere = Run("TutorialMgr.StartTutorial");
    if (GameModes::Instance().IsSetByTutorial()) co_return;
    Run("ChatMgr");
    if (co_await isElsewhere) co_return;

    co_await Until([] { return ScreenHost::Current().IsIdle(); });
    if (!SwitchIn(ContextNodeType::Manor)) LogError("There is no city to enter.");
}

void ClientControl::Update()
{
    if (m_ready) KUtility::UpdateTime();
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
