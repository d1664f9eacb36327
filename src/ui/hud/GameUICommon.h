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

// The HUD: what lies over the screens and under the dialogs. Over the city and the campaign map stand the player's card, what
// they have, what runs for them, and the buttons of those features that are there (ui/hud/HudButtons.h).
//     if (GameUICommon* hud = GameUICommon::Current()) hud->SetChatPanel(true);
class GameUICommon : public FollowsScreen
{
    COMPONENT(GameUICommon)
    Ref<Object> topLeft, topRight, left; // these follow the corners and edges of the screen
    Ref<UIPlayerInfoPanel> panelPlayer;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UICommonBuffPanel> commonBuffPanel, commonPromotionPanel;
    Ref<UIHudBar> buttons, menu;
    Ref<UIHudButton> buttonTopRightMenu, buttonChat;
    Ref<PositionTween> topRightTween;

    static void Begin(); // once the player's data is there
    static GameUICommon* Current();

    void SetPlayerInfoProvider(IPlayerInfoProvider* provider);
    IPlayerInfoProvider* PlayerInfoProvider() const { return m_playerInfoProvider.Get(); }
    void SetCommonBuff(IUICommonBuffInfoProvider* provider) { commonBuffPanel->SetContent(provider); }
    void SetCommonPromotion(IUICommonBuffInfoProvider* provider) { commonPromotionPanel->SetContent(provider); }

    // For features whose buttons have to come or go now; the HUD looks by itself when the player, the screen or a dialog
    // has changed.
    void RefreshButtons();
    void SetTopRightMenu(bool shown); // all buttons; the campaign map hides them beside a chapter
    bool IsMenuOpen() const { return m_isMenuOpen; }
    static bool IsManorDialogShow(); // one that stands beside the city, which takes no taps meanwhile

    // The tutorial holds the player's hand: nothing distracts.
    void HideOptions();
    void OpMaskEnds(double seconds); // in so many

    // The player sees the city for the first time: bosses ask the server how they stand.
    static Event<>& OnFirstArrival();

    void SetChat(IHudChat* chat);
    bool ChatPanelActive() const { return m_chat && m_chat->IsShown(); }
    void SetChatPanel(bool shown); // closed for good while forbidden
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
    void OpenMyPage();
    void ToggleMenu();
    void MenuMoved();
    void ToggleChat() { SetChatPanel(true); }

    Ref<IPlayerInfoProvider> m_playerInfoProvider;
    Ref<IHudChat> m_chat;
    bool m_isMenuOpen = false, m_isMenuMoving = false;
    bool m_areButtonsShown = true;
    bool m_isFirstTime = true;
    bool m_forbidToShowChatPanel = false;
};

} // namespace kelmor
