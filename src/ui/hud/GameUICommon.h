#pragma once

#include "engine/Tweener.h"
#include "ui/ScreenAdapter.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/hud/HudBar.h"
#include "ui/hud/HudChat.h"
#include "ui/hud/UICommonBuffPanel.h"
#include "ui/hud/UIPlayerInfoPanel.h"

namespace kelmor
{

// The HUD, between screens and dialogs. In the city and on the campaign map, it shows the player's card, resources, running
// boosts, and the buttons of the available features (ui/hud/HudButtons.h).
//     if (GameUICommon* hud = GameUICommon::Current()) hud->SetChatPanel(true);
class GameUICommon : public FollowsScreen
{
    COMPONENT(GameUICommon)
    Ref<Object> topLeft, topRight, left; // these follow the corners and edges of the screen
    Ref<UIPlayerInfoPanel> panelPlayer;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UICommonBuffPanel> commonBuffPanel, commonPromotionPanel;
    Ref<UIHudBar> buttons, events, menu;
    Ref<UIHudButton> buttonTopRightMenu, buttonOptions, buttonChat; // buttonOptions: beside a chapter, which has no menu
    Ref<PositionTween> topRightTween;

    static void Begin(); // call when the player's data has been loaded
    static GameUICommon* Current();

    void SetPlayerInfoProvider(IPlayerInfoProvider* provider);
    IPlayerInfoProvider* PlayerInfoProvider() const { return m_playerInfoProvider.Get(); }
    void SetCommonBuff(IUICommonBuffInfoProvider* provider) { commonBuffPanel->SetContent(provider); }
    void SetCommonPromotion(IUICommonBuffInfoProvider* provider) { commonPromotionPanel->SetContent(provider); }

    // Updates the buttons. Done automatically when the player's data, the screen or a dialog has changed.
    void RefreshButtons();
    void SetTopRightMenu(bool shown); // all buttons; the campaign map hides them beside a chapter
    bool IsMenuOpen() const { return m_isMenuOpen; }
    static bool IsManorDialogShow(); // whether a dialog beside the city is open, which then ignores taps

    // Called by the tutorial to hide distractions.
    void HideOptions();
    void OpMaskEnds(double seconds); // the mask ends in this time

    // Raised when the player first sees the city after the log-in. Bosses then request their state.
    static Event<>& OnFirstArrival();

    void SetChat(IHudChat* chat);
    bool ChatPanelActive() const { return m_chat && m_chat->IsShown(); }
    void SetChatPanel(bool shown); // false: hides the chat until it is allowed again
    void SetChatToggle(bool shown);
    void ForbidShowChatPanel(bool forbidden) { m_forbidToShowChatPanel = forbidden; }
    void SetChatInfoBar(ChatPosition position);
    void ChatToSomeone(const proto::IdNameMapping& somebody);
    void OpenChannel(bool isAlliance); // does nothing if the current screen has no room for the chat

protected:
    void Created() override;

private:
    void Fit() override;
    void PlayerInfoChanged();
    void UpdatePlayerInfo();
    void ScreenSwitchBegins(const std::string& from, const std::string& to);
    void ScreenSwitchEnds(const std::string& from, const std::string& to);
    void Asked(const std::string& name); // for a screen or a dialog
    void PlaceBoosts();
    void OpenMyPage();
    void ToggleMenu();
    void CloseMenu();
    void MenuMoved();
    void ToggleChat() { SetChatPanel(true); }

    Ref<IPlayerInfoProvider> m_playerInfoProvider;
    Ref<IHudChat> m_chat;
    bool m_isMenuOpen = false, m_isMenuMoving = false;
    bool m_areButtonsShown = true;
    bool m_isFirstTime = true;
    bool m_forbidToShowChatPanel = false;
    bool m_hasRoomForChat = true; // whether the current screen shows the chat button
};

} // namespace kelmor
