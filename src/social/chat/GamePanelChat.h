#pragma once

#include "battle/report/Sharing.h"
#include "engine/ui/UIInput.h"
#include "engine/ui/UIRows.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/UIChatMessage.h"
#include "ui/Tabs.h"
#include "ui/hud/HudChat.h"

#include <map>

namespace kelmor
{

namespace proto
{
enum GameMode : std::int32_t;
}
class UIChatMessageBottom;

// The chat window with the world, the alliance and private chats, at the left side of the HUD. The TV screen has a smaller one
// for its own channel.
class GamePanelChat : public Component, public IHudChat
{
    COMPONENT(GamePanelChat)
    bool isMini = false;                        // the TV's
    Vec2 list{840, 850};                        // the room of its lines
    float listX = 440, top = 336, inputY = 388; // position of the list, and of the input field above it
    Ref<UIToggle> tabWorld, tabPrivate, tabAlliance;
    Ref<UIWidget> inputRoot;
    Ref<UIInput> input;
    Ref<UIButton> buttonSend, buttonToggle, btnChatOptions;
    Rows<UIChatMessage> lines;
    Rows<UIChatSession> sessions;
    Ref<UILabel> labelEmpty;
    Ref<UIWidget> sessionRoot; // the head of an open talk
    Ref<UIButton> buttonSessionBack, removeBtn;
    Ref<UIPortrait> labelSessionPlayerPortrait;
    Ref<UILabel> labelSessionName, sessionOnline;

    static void Begin(); // call it when the HUD exists

    void Show(bool shown) override;
    bool IsShown() const override;
    void SetInfoBar(ChatPosition position) override;
    void ChatTo(const proto::IdNameMapping& somebody) override;
    void ShowChannel(bool isAlliance) override { SwitchTo(isAlliance ? ChatWindowType::Alliance : ChatWindowType::World); }
    void SwitchTo(ChatWindowType window);
    ChatWindowType Window() const { return m_window; }

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    void Changed(); // updates at most once in each frame
    void Fill();
    void Place();
    void ChangeDraft();
    std::vector<ChatLineInfo> Lines() const;
    std::vector<ChatSessionInfo> Sessions() const;
    void ModeChanged(proto::GameMode from, proto::GameMode to);
    void TabChanged(const std::string& filter);
    void OnInputSubmit();
    void OnInputChange();
    void AllowSending();
    std::string Words() const; // what the player has typed, without markup
    void OnClose();
    void OnChatOptionsClick();
    void OnChatMessageClick(const MsgInfoPtr& message);
    void OnFaceClick(const MsgInfoPtr& message);
    void OnChatSessionClick(const std::string& userId);
    void OnChatSessionPortraitClick(const std::string& userId);
    void BackToSessions() { SwitchTo(ChatWindowType::Sessions); }
    Process HandleOnRemoveClick();

    ChatWindowType m_window = ChatWindowType::World;
    bool m_isAsked = false;
    std::map<std::string, std::string> m_drafts; // what the player has typed in the other windows and chats
    std::string m_draft;                         // the key of the one in the input field
    Ref<UIChatMessageBottom> m_bar;
};

} // namespace kelmor
