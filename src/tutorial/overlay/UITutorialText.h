#pragma once

#include "battle/ui/UILivePortrait.h"
#include "engine/ui/UIEffects.h"
#include "engine/ui/UITouch.h"
#include "ui/TutorialOverlay.h"
#include "ui/UIPortrait.h"

namespace kelmor
{

inline Message<> HandleTutorialTextTap_{"HandleTutorialTextTap"};

// The background of the text, which receives the taps.
class GameTutorialTextCollider : public UISurface
{
    COMPONENT(GameTutorialTextCollider)
private:
    void Tap() { SendUp(HandleTutorialTextTap_); }
};

// The speaker's model, round like the portraits.
class UISpeaker : public UILivePortrait
{
    PLAIN_COMPONENT(UISpeaker)
protected:
    void Arrived() override { FadeIn(); } // without the movement of a hero who uses an ability

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    PictureRef Finished(Vec2) const override { return nullptr; }
};

// A text that appears letter by letter, with the speaker beside it as a model or a picture.
class UITutorialText : public Component
{
    COMPONENT(UITutorialText)
    Ref<GameTutorialTextCollider> back;
    Ref<UILabel> labelContent, tapTip;
    Ref<UIPortrait> portrait;
    Ref<UISpeaker> person;

    void SetInfo(const TutorialOverlay::Words& words);
    UITypewriter* LastTypewriter() const { return m_typewriter.Get(); }

protected:
    void Created() override;
    void Update() override;

private:
    void HandleTypewriterEndWork();
    void Fit();
    Ref<UITypewriter> m_typewriter;
    TutorialOverlay::TextPosition m_position{};
    bool m_hasTip = false;
    float m_breath = 0;
};

} // namespace kelmor
