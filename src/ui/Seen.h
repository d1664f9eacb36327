#pragma once

#include "ui/GameUI.h"

namespace kelmor
{

// The screen and the dialog in front at the moment when this is created. Check after a wait, before opening or switching
// anything, whether the player still sees the same:
//     const Sight before;
//     const Answer answer = co_await Send<MSG_COMBAT_REPLAY_REQ>({.battleId = id});
//     if (answer && before.IsSeen()) ...
class Sight
{
public:
    Sight() : Sight(GameUI::CurrentScreen(), FrontDialog()) {}
    explicit Sight(std::string screen, std::string dialog = {}) : m_screen(std::move(screen)), m_dialog(std::move(dialog)) {}

    // False also while a screen or a dialog is being animated.
    bool IsSeen() const { return GameUI::CurrentScreen() == m_screen && GameUI::IsIdle() && FrontDialog() == m_dialog; }
    // Whether a notice is in front. It has opened by itself, so the player hasn't left and sees the same again afterwards:
    //     co_await Until([&before] { return !before.IsBehindNotice(); });
    bool IsBehindNotice() const
    {
        return GameUI::CurrentScreen() == m_screen && (GameUI::IsPrompting() || GameUI::GetCurDialogName() == "CityNotice");
    }

private:
    // The dialog in front, apart from "Connecting", which covers the others while another request is pending.
    static std::string FrontDialog();
    std::string m_screen, m_dialog;
};

// The same for a certain screen without a dialog.
//     co_await Seconds(0.5);
//     if (IsSeen("Crusader")) SwitchIn(ContextNodeType::CrusaderSetup);
inline bool IsSeen(const std::string& screen) { return Sight(screen).IsSeen(); }

} // namespace kelmor
