#pragma once

#include "engine/Process.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "social/chat/ChatMessage.h"
#include "ui/Notices.h"
#include "ui/UIPortrait.h"
#include "ui/UITranslateButton.h"

namespace kelmor
{

inline Message<MsgInfoPtr> OnChatMessageClick_{"OnChatMessageClick"}, OnChatFaceClick_{"OnChatFaceClick"};
inline Message<> OnChatMessageFaded_{"OnChatMessageFaded"};
inline Message<std::string> OnChatSessionClick_{"OnChatSessionClick"},
    OnChatSessionPortraitClick_{"OnChatSessionPortraitClick"};

// A face that can be tapped.
class UIChatFace : public UIPortrait
{
    COMPONENT(UIChatFace)
    UIChatFace() { SetTouchable(true); }
    void Click();
};

// One line of the chat.
struct ChatLineInfo
{
    MsgInfoPtr message;
    bool isNarrow = false; // beside something else
    std::string Key() const { return message->from + message->uid + std::to_string(message->id); }
};
class UIChatMessage : public UIButton
{
    COMPONENT(UIChatMessage)
    Ref<UIChatFace> playerPortrait;
    Ref<UILabel> labelHeader, labelMsg, labelTime;
    Ref<UILabel> iconReplay; // a tap opens something
    Ref<UITranslateButton> btnTranslate;

    bool Show(const ChatLineInfo& line);
    static const TypeInfo& CellFor(const ChatLineInfo& line);
    const MsgInfoPtr& Msg() const { return m_msg; }

protected:
    void Created() override;
    void Tapped() override { SendUp(OnChatMessageClick_, m_msg); }

private:
    void Place(bool hasFace, bool isOpen);
    Process FadeOut(double wait, double fade); // seconds
    void Draw(Canvas& canvas, const Rect& area) const override;
    MsgInfoPtr m_msg;
    Process m_fading;
};

class UINarrowChatMessage : public UIChatMessage
{
    PLAIN_COMPONENT(UINarrowChatMessage)
};

// A private talk in the list.
struct ChatSessionInfo
{
    std::string userId, name, allianceName, portrait, portraitFrame;
    int level = 0;
    MsgInfoPtr last; // what was said
    bool isUnread = false;
    const std::string& Key() const { return userId; }
};
class UIChatSession : public UIButton
{
    COMPONENT(UIChatSession)
    Ref<UIChatFace> portrait;
    Ref<UILabel> labelHeader, allianceName, labelMsg, labelTime, notification;
    bool Show(const ChatSessionInfo& info);
    const std::string& UserId() const { return m_userId; }

protected:
    void Tapped() override { SendUp(OnChatSessionClick_, m_userId); }

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::string m_userId;
};

// "online", or the time since the player was last active; empty: unknown.
Text SeenLast(std::string_view userId);

} // namespace kelmor
