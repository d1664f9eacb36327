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
    // Loads the mode's world, right after it was entered, or as soon as another load has ended. The battle loads its own when
    // it knows which. A tag that isn't empty means that the world is there already.
    virtual void Request(const std::string& /*customTag*/) {}
    virtual SnapShotMode Sound() const { return SnapShotMode::City; }
};

// The client shows one mode at a time. Features register their managers by Nodes (core/Nodes.h), and places change the mode.
class GameModes : public Singleton<GameModes>
{
    PLAIN_COMPONENT(GameModes)
public:
    static proto::GameMode Current() { return Exists() ? Instance().m_gameMode : proto::GAMEMODE_NONE; }

    void Open(std::string customTag = {}); // the player's data is there: from now on the mode can change
    bool HasWorld() const;                 // the mode's own has loaded
    bool CanChange(proto::GameMode gameMode) const;
    // True when the mode is, or already was, the current one. `onChanged` runs once its world has loaded and the UI is idle;
    // a later change drops it.
    bool ChangeGameMode(proto::GameMode gameMode, Callback<> onChanged = {});
    void SetOnChangedCallback(Callback<> onChanged) { m_onChanged = onChanged; }
    Event<proto::GameMode, proto::GameMode> onGameModeChanged; // the one before, the new one

    // The tutorial puts the player somewhere itself; who enters the city after log-in asks whether it did.
    void TutorialSetScene(proto::GameMode gameMode);
    bool IsSetByTutorial() const { return m_gameModeSet; }

    static void AddManager(proto::GameMode gameMode, IClientState& (*manager)());
    static IClientState* ManagerOf(proto::GameMode gameMode); // null: nobody registered one

protected:
    void Created() override;

private:
    enum class State
    {
        Closed, // not logged in yet
        Idle,
        StateManor,
        StateCombat, // replays and the TV channel, too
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
    int m_loadsBefore = 0; // those that had begun when the mode was entered
    std::string m_customTag;
    bool m_gameModeSet = false;
};

} // namespace kelmor
