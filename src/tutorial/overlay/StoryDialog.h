#pragma once

// Not used yet: a strip along the lower edge that tells a story. Lessons show their texts with UITutorialText.h.

#include "engine/ui/UIEffects.h"
#include "engine/ui/UITouch.h"

// A strip along the lower edge for a story that appears letter by letter, and below it a line with an instruction. Visible as
// long as it contains one of them.
//     StoryDialogMgr::SetStoryText("STORY/GATE", {*this, &Self::Told});
//     StoryDialogMgr::SetTap("TUTORIAL/TAP_CONTINUE", {*this, &Self::GoOn});
namespace kelmor
{

class StoryDialogHUD : public UIWidget
{
    COMPONENT(StoryDialogHUD)
    Ref<UILabel> storyText, actionText;

    void SetStoryText(const Text& text, const Callback<>& typed); // the same again isn't written again
    void SetActionText(const Text& text);                         // shown after the story
    void SetTap(const Callback<>& tapped) { m_tapped = tapped; }
    bool IsTyping() const { return m_typewriter->IsWriting(); }

protected:
    void Created() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    void Refresh();
    void On_StoryTap(); // the first one writes the rest
    void OnTypingComplete();
    Ref<UITypewriter> m_typewriter;
    Text m_story, m_action;
    Callback<> m_typed, m_tapped;
};

class StoryDialogMgr
{
public:
    static void SetStoryText(const Text& text, const Callback<>& typed = {});
    static void SetActionText(const Text& text);
    static void SetTap(const Text& text, const Callback<>& tapped);
    static void ClearTap();
    static void ClearAllText();
    static bool IsDialogShown() { return GetHudHeight() > 0; }
    static float GetHudHeight(); // 0 while it isn't there
};

// Moves its object up while the strip is visible.
class StoryDialogWatcher : public Component
{
    PLAIN_COMPONENT(StoryDialogWatcher)
protected:
    void Update() override;

private:
    float m_raised = 0;
};

} // namespace kelmor
