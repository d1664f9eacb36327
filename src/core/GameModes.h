#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "platform/Sound.h"
#include "proto/player.pb.h"

#include <string>

namespace kelmor
{

// The manager of a game mode: the city's, the battle's, ...
class IClientState
{
public:
    virtual ~IClientState() = default;
    virtual void OnEnterState() = 0;
    virtual void OnExitState() = 0;
    // Loads the mode's level. Called right after OnEnterState. The battle ignores this call and loads its level once it knows
    // which. A non-empty tag means that the level is already loaded.
    virtual void Request(const std::string& /*customTag*/) {}
    virtual SnapShotMode Sound() const { return SnapShotMode::City; }
};

// The client is in one mode at a time. Features register their managers with Nodes (core/Nodes.h), and entering a place changes
// the mode.
class GameModes : public Singleton<GameModes>
{
    PLAIN_COMPONENT(GameModes)
public:
    static proto::GameMode Current() { return Exists() ? Instance().m_gameMode : proto::GAMEMODE_NONE; }

    void Open(std::string customTag = {}); // the player's data has been loaded: the mode may change from now on
    bool HasWorld() const;                 // whether the current mode's level has been loaded
    bool CanChange(proto::GameMode gameMode) const;
    // True if the mode is now, or already was, the current one. `onChanged` runs once the mode's level has been loaded and the
    // UI is idle. Another change of mode cancels it.
    bool ChangeGameMode(proto::GameMode gameMode, Callback<> onChanged = {});
    void SetOnChangedCallback(Callback<> onChanged) { m_onChanged = onChanged; }
    Callback<> OnChangedCallback() const { return m_onChanged; } // the one that is still waiting
    Event<proto::GameMode, proto::GameMode> onGameModeChanged;   // previous mode, new mode

    // The tutorial chooses the first mode. The code that enters the city after log-in calls IsSetByTutorial to find out.
    void TutorialSetScene(proto::GameMode gameMode);
    bool IsSetByTutorial() const { return m_gameModeSet; }

    static void AddManager(proto::GameMode gameMode, IClientState& (*manager)());
    static IClientState* ManagerOf(proto::GameMode gameMode); // null if none is registered

protected:
    void Created() override;

private:
    enum class State
    {
        Closed, // not logged in yet
        Idle,
        StateManor,
        StateCombat, // includes replays and the TV channel
        StateCampaign,
        StateCrusader,
        StateSiege,
        StateAllianceWar
    };
    static State StateOf(proto::GameMode gameMode);
    bool LeadsTo(State state) const;
    void ExitCurrentState();
    void HandleOnLoadingBegin(const std::string& level, const std::string& previous, bool showLoadingScreen);
    Process ContinueWhenIdle();

    proto::GameMode m_gameMode = proto::GAMEMODE_NONE;
    State m_state = State::Closed;
    Ref<IClientState> m_current;
    Callback<> m_onChanged;
    int m_loadsBefore = 0; // number of level loads begun before the mode was entered
    std::string m_customTag;
    bool m_gameModeSet = false;
};

} // namespace kelmor
