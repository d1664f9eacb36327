#pragma once

#include "battle/flow/Replays.h"
#include "battle/report/GameScreenCombatReportPVP.h"
#include "battle/report/Sharing.h"
#include "ui/Dialog.h"

#include <optional>

namespace kelmor
{

// Replays of shared fights start only from the city and the campaign map, because the player couldn't return to other screens.
// On other screens, shows a message that says so.
bool MayWatchHere();

// A shared battle between players: its result and a button to watch it. Opened as "ReplayInfo".
class GameDialogReplayInfo : public Dialog<UIReplayInfo>
{
    COMPONENT(GameDialogReplayInfo)
    Ref<UILabel> labelTitle;
    Ref<UIPvpTeamPanel> attacker, defender;
    Ref<UIButton> buttonReplay, buttonClose;

protected:
    void Fill(const UIReplayInfo& info) override;

private:
    void Replay();
    void Leave() { Reply(false); }
};

// Asks in which chat a replay is to be shared. The answer is empty if the player cancels.
struct UIReplayShare
{
    using Answer = std::optional<ChatWindowType>;
    bool shareAllianceable = false; // the player is in one
    std::string battleName;
};
class GameDialogReplayShare : public Dialog<UIReplayShare>
{
    COMPONENT(GameDialogReplayShare)
    Ref<UILabel> labelTitle, labelBattle;
    Ref<UIButton> buttonWorld, buttonAlliance, buttonClose;

protected:
    void Fill(const UIReplayShare& share) override;

private:
    void ShareWorld() { Reply(ChatWindowType::World); }
    void ShareAlliance() { Reply(ChatWindowType::Alliance); }
    void Leave() { Reply({}); }
};

} // namespace kelmor
