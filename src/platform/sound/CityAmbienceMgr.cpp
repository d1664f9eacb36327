#include "platform/sound/CityAmbienceMgr.h"

#include "config/Configurations.h"
#include "core/GameCore.h"

#include <utility>

namespace kelmor
{

static const Setting<std::string> kOutdoor{"AmbienceCityOutdoor", ""};

void CityAmbienceMgr::Created()
{
    if (GameCore::Exists()) GetObject().SetParent(&GameCore::Instance().GetObject(), Keep::Local);
    m_sound = GetObject().Add<LoopingSound>();
    m_sound->onSilent = Callback<>(*this, &Self::Silent);
}

void CityAmbienceMgr::SetEnabled(bool value, std::string_view ambience)
{
    if (!value && !Exists()) return;
    CityAmbienceMgr& self = Instance();
    if (!value) {
        self.m_continueToPlay = false;
        self.m_isEnabled = false;
        return self.m_sound->Stop();
    }
    const std::string before = std::exchange(self.m_ambience, ambience.empty() ? kOutdoor.Get() : std::string(ambience));
    if (!self.m_isEnabled) {
        self.m_isEnabled = true;
        self.BeginPlay();
    } else if (!self.m_sound->IsFadingOut()) {
        self.m_continueToPlay = true;
        self.BeginFadeout();
    } else if (before == self.m_ambience) {
        self.m_continueToPlay = false;
        self.m_sound->Fadein();
    } else
        self.m_continueToPlay = true;
}

void CityAmbienceMgr::Fadeout()
{
    if (!IsEnabled()) return;
    Instance().m_continueToPlay = false;
    Instance().BeginFadeout();
}

void CityAmbienceMgr::BeginPlay()
{
    m_continueToPlay = false;
    m_sound->Crossfade(m_ambience);
}

void CityAmbienceMgr::BeginFadeout()
{
    if (m_sound->IsPlaying())
        m_sound->Fadeout();
    else
        Silent();
}

void CityAmbienceMgr::Silent()
{
    if (m_continueToPlay)
        BeginPlay();
    else
        SetEnabled(false);
}

} // namespace kelmor
