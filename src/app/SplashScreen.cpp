#include "app/SplashScreen.h"

#include "engine/Scenes.h"

#include <fmt/format.h>

namespace kelmor
{

void SplashScreen::Describe(Type<Self>& type)
{
    type.Parts<&Self::logo, &Self::infoLabel>();
    type.Fields<&Self::mainLevel, &Self::initTweener, &Self::loopTweener, &Self::loadMainLevelDelay>();
}

void SplashScreen::Created()
{
    logo->SetAlpha(0);
    infoLabel->GetObject().SetActive(false);
    for (const Ref<Tweener>& tweener : {initTweener, loopTweener}) tweener->SetEnabled(false);
}

void SplashScreen::Started() { initTweener->PlayForward().Then(*this, &Self::OnInitTweenerFinished); }

Process SplashScreen::OnInitTweenerFinished()
{
    loopTweener->PlayForward();
    infoLabel->GetObject().SetActive(true);
    const auto tell = [this](double percent) { infoLabel->SetText(fmt::format("Loading... {:04.1f}%", percent)); };
    for (tell(0); !Scenes::CanLoad(mainLevel);) co_await Seconds(0.1);
    tell(100);
    co_await Seconds(loadMainLevelDelay);
    Scenes::Load(mainLevel);
}

} // namespace kelmor
