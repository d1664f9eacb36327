#include "ui/StartScreens.h"

#include "assets/ResourceMgr.h"
#include "engine/TextFormat.h"
#include "engine/ui/UITweens.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

#include <cstring>

namespace kelmor
{
namespace
{
const char* StatusOf(ResourceMgr::State state)
{
    using enum ResourceMgr::State;
    switch (state) {
    case Initializing:
    case Initialized:
        return "UPDATE_INITIALIZING";
    case Preloading:
        return "UPDATE_PRELOADING";
    case Error:
    case Fini:
        return "UPDATE_ERROR";
    case AllDone:
    case AddDone:
        return "UPDATE_DONE";
    default:
        return "UPDATE_UPDATING";
    }
}
} // namespace

void GameScreenInit::Describe(Type<Self>& type) { type.Fields<&Self::transitionInTime, &Self::transitionOutTime>(); }

void GameScreenInit::Fade(bool in)
{
    Tweens::Fade(GetObject(), in ? 1 : 0,
                 {.seconds = in ? transitionInTime : transitionOutTime, .ease = Ease::Linear, .name = "transition"});
}

bool GameScreenInit::BeginTransitionIn()
{
    Fade(true);
    Later(transitionInTime, &Self::FadeIn);
    return true;
}

bool GameScreenInit::BeginTransitionOut()
{
    Fade(false);
    Later(transitionOutTime, &Self::FadeOut);
    return true;
}

void GameScreenInit::FadeIn() { GameUI::OnScreenTransitionInEnd(); }
void GameScreenInit::FadeOut() { GameUI::OnScreenTransitionOutEnd(); }

void ScreenUpdating::Describe(Type<Self>& type) { type.Parts<&Self::labelMessage, &Self::sliderProgress>(); }

void ScreenUpdating::Started()
{
    sliderProgress->SetSilently(0);
    labelMessage->SetText(Text("UPDATE_CHECKING"));
}

// Updates the display in each frame, because errors must be shown as well.
void ScreenUpdating::Update()
{
    if (!ResourceMgr::Exists()) return;
    const ResourceMgr& assets = ResourceMgr::Instance();
    const char* status = StatusOf(assets.CurrentState());
    const float progress = assets.Progress();
    if (progress == m_progress && std::strcmp(status, m_status) == 0) return;
    m_progress = progress;
    m_status = status;
    sliderProgress->SetSilently(progress);
    labelMessage->SetText(Format(UIUtility::GetLocal(status), progress * 100));
}

} // namespace kelmor
