#include "tutorial/overlay/UITutorialSlideShow.h"

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/ui/UITweens.h"
#include "engine/ui/UIWidget.h"

namespace kelmor
{

void UITutorialSlideShow::Describe(Type<Self>& type)
{
    type.Fields<&Self::defaultFadein, &Self::defaultDuration, &Self::slides>();
}

// Blocks touches to the game behind it.
void UITutorialSlideShow::Created()
{
    for (const Slide& slide : slides)
        if (slide.root) slide.root->SetActive(false);
    TutorialOverlay::FullScreenOpMask(Callback<>(*this, Method<>(&Self::HandleOnTap)));
}
void UITutorialSlideShow::Destroyed()
{
    if (!Engine::IsQuitting()) TutorialOverlay::DisableOpMask(false);
}

Process UITutorialSlideShow::Play()
{
    for (std::size_t i = 0; i < slides.size(); ++i) {
        const Slide slide = slides[i];
        if (i > 0 && slides[i - 1].root) slides[i - 1].root->SetActive(false);
        if (slide.root) slide.root->SetActive(true);
        if (Object* label = slide.root ? slide.root->Child("label") : nullptr; label && label->Get<UIWidget>()) {
            label->Get<UIWidget>()->SetAlpha(0);
            Tweens::Fade(*label, 1, {.seconds = slide.fadein > 0 ? slide.fadein : defaultFadein});
        }
        m_isTapped = false;
        const double end = Clock::Game() + (slide.duration > 0 ? slide.duration : defaultDuration);
        co_await Until([this, end] { return m_isTapped || Clock::Game() >= end; });
    }
}

Process UITutorialSlideShowMgr::Begin(std::string name, TutorialOverlay::SlideTimes times, Callback<> finished)
{
    co_await ToBlack(times.fadeIn, times.fadeInPause);
    if (times.fadeIn > 0)
        TutorialOverlay::Current().ScreenFadeOut(times.fadeIn, {}); // an earlier step may have coloured the screen
    const TemplatePtr source = FindTemplate(name);
    Object* made = source ? &source->Copy(&GetObject()) : nullptr;
    if (auto* show = made ? made->Get<UITutorialSlideShow>() : nullptr) {
        co_await show->Play();
        co_await ToBlack(times.fadeOut, times.fadeOutPause);
        if (m_isBlack) TutorialOverlay::Current().ScreenFadeOut(times.fadeOut, {});
    } else
        LogError("There is no slide show \"{}\"", name);
    GetObject().Destroy();
    finished();
}

// If another fade is running, this one is skipped.
Task<void> UITutorialSlideShowMgr::ToBlack(float seconds, float pause)
{
    m_isBlack = false;
    const Callback<> faded(*this, Method<>(&UITutorialSlideShowMgr::Faded));
    if (seconds <= 0 || !TutorialOverlay::Current().ScreenFadeIn(seconds, SCREEN_FADE_COLOR, faded)) co_return;
    co_await Until([this] { return m_isBlack; });
    co_await Seconds(pause);
}

} // namespace kelmor
