#include "core/GameModes.h"

#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXMgr.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "core/ScreenHost.h"
#include "engine/Log.h"

#include <map>

namespace kelmor
{

using namespace proto;

namespace
{
std::map<GameMode, IClientState& (*)()>& Managers() // survives restarts
{
    static std::map<GameMode, IClientState& (*)()> all;
    return all;
}

// The loading screen between two levels.
struct Look
{
    const char* layout;
    bool transition = false;
};
Look LookOf(const std::string& level, const std::string& previous)
{
    if (previous == "CutSceneMaster") return {"AfterIntro"};
    if (previous == "Reg00_EpicBattle") return {"AfterEpicBattle"};
    if (previous == "Cutscene02") return {"After2ndCut"};
    if (level == "CutSceneMaster") return {UIScreenLoadingPassby::TITLE_LAYOUT};
    if (level == "Reg00_EpicBattle") return {"BeforeEpicBattle"};
    return {UIScreenLoadingPassby::DEFAULT_LAYOUT, true};
}
} // namespace

void GameModes::AddManager(GameMode gameMode, IClientState& (*manager)()) { Managers()[gameMode] = manager; }
IClientState* GameModes::ManagerOf(GameMode gameMode)
{
    const bool isCombat = StateOf(gameMode) == State::StateCombat;
    const auto found = Managers().find(isCombat ? GAMEMODE_BATTLE : gameMode);
    return found == Managers().end() ? nullptr : &found->second();
}

GameModes::State GameModes::StateOf(GameMode gameMode)
{
    switch (gameMode) {
    case GAMEMODE_MANOR:
        return State::StateManor;
    case GAMEMODE_BATTLE:
    case GAMEMODE_REPLAY:
    case GAMEMODE_TV:
        return State::StateCombat;
    case GAMEMODE_CAMPAIGN:
        return State::StateCampaign;
    case GAMEMODE_CRUSADER:
        return State::StateCrusader;
    case GAMEMODE_SIEGE:
        return State::StateSiege;
    case GAMEMODE_ALLIANCE_WAR:
        return State::StateAllianceWar;
    default:
        return State::Closed;
    }
}

bool GameModes::LeadsTo(State state) const
{
    using enum State;
    switch (m_state) {
    case Idle:
    case StateManor:
    case StateCombat:
        return true;
    case StateCampaign:
        return state == StateCombat || state == StateManor || state == StateCrusader;
    case StateCrusader:
        return state == StateCombat || state == StateManor || state == StateCampaign;
    case StateSiege:
    case StateAllianceWar:
        return state == StateCombat || state == StateManor;
    default:
        return false;
    }
}

void GameModes::Created()
{
    On(LevelMgr::Instance().onLoadingBegin, &GameModes::HandleOnLoadingBegin);
    On(LevelMgr::Instance().onLoadingEnd, &GameModes::ContinueWhenIdle);
}

void GameModes::Open(std::string customTag)
{
    if (m_state == State::Closed) m_state = State::Idle;
    m_customTag = std::move(customTag);
}

bool GameModes::CanChange(GameMode gameMode) const
{
    const State state = StateOf(gameMode);
    if (state == State::Closed)
        LogWarning("Unexpected game mode {}", EnumName(gameMode));
    else if (!LeadsTo(state))
        LogWarning("Can not change game mode to {} in state {}", EnumName(gameMode), EnumName(m_state));
    else if (!ManagerOf(gameMode))
        LogWarning("Can not change game mode to {}: nobody manages it", EnumName(gameMode));
    else
        return true;
    return false;
}

bool GameModes::ChangeGameMode(GameMode gameMode, Callback<> onChanged)
{
    if (gameMode == m_gameMode) {
        LogWarning("Already in game mode {}", EnumName(gameMode));
        return true;
    }
    if (!CanChange(gameMode)) return false;

    const GameMode previous = std::exchange(m_gameMode, gameMode); // both managers see the new mode
    ExitCurrentState();
    m_state = StateOf(gameMode);
    m_loadsBefore = LevelMgr::Instance().Loads();
    m_current = ManagerOf(gameMode);
    m_current->OnEnterState();
    m_current->Request(m_customTag);
    SetSnapShotMode(m_current->Sound());
    m_onChanged = onChanged;
    onGameModeChanged(previous, gameMode);
    return true;
}

void GameModes::ExitCurrentState()
{
    if (m_current) m_current->OnExitState();
    m_current = nullptr;
}

void GameModes::TutorialSetScene(GameMode gameMode)
{
    ExitCurrentState();
    if (gameMode == GAMEMODE_BATTLE || (gameMode == GAMEMODE_MANOR && SwitchTo(ContextNodeType::Manor))) m_gameModeSet = true;
}

void GameModes::HandleOnLoadingBegin(const std::string& level, const std::string& previous, bool showLoadingScreen)
{
    if (previous == "Cutscene02") {
        LevelMgr::Instance().ClearCache();
        CharacterDef::RemoveCachedContains("_HC017_");
        CharacterDef::RemoveCachedContains("_HC018_");
        FXMgr::ClearCache();
    }
    if (!showLoadingScreen) return;
    const Look look = LookOf(level, previous);
    const bool isBattlefield = level.starts_with("Reg") || level.starts_with("battle/");
    ScreenHost::Current().SwitchScreen(
        "Loading", look.transition, std::make_shared<UIScreenLoadingPassby>(LevelMgr::Instance(), look.layout, isBattlefield),
        "levelmgr_onloadingbegin");
}

bool GameModes::HasWorld() const
{
    const LevelMgr& levels = LevelMgr::Instance();
    return !levels.IsLoading() && (levels.Loads() > m_loadsBefore || !m_customTag.empty());
}

Process GameModes::ContinueWhenIdle()
{
    // Wait for this mode's own level: its load may begin late, after another one has finished.
    co_await NextFrame();
    co_await Until([this] { return ScreenHost::Current().IsIdle() && LevelMgr::Instance().IsFinished() && HasWorld(); });
    std::exchange(m_onChanged, {})();
}

} // namespace kelmor
