#pragma once

#include "battle/flow/Replays.h"
#include "battle/report/GameScreenCombatReportPVP.h"
#include "battle/report/Sharing.h"
#include "ui/Dialog.h"

#include <optional>

namespace kelmor
{

// A battle between players that somebody has told of: how it went, and a way to watch it. Opened as "ReplayInfo".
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

// Where a replay is to be told of. The answer is empty if nowhere.
struct UIReplayShare
{
    using Answer = std::optional<ChatWindowType>;
    bool shareAllianceable = false; // the player is in one
    std::string battleName;
};
class GameDialogReplayShare : public Dialog<UIReplayShare>
{
    COMPONENT(GameDialogReplayShare)
    Ref<UILabel> labelBattle;
    Ref<UIButton> buttonWorld, buttonAlliance, buttonClose;

protected:
    void Fill(const UIReplayShare& share) override;

private:
    void ShareWorld() { Reply(ChatWindowType::World); }
    void ShareAlliance() { Reply(ChatWindowType::Alliance); }
    void Leave() { Reply({}); }
};

} // namespace kelmor
