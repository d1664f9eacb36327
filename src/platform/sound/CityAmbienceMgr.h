#pragma once

#include "engine/Singleton.h"
#include "platform/sound/Fades.h"

#include <string>

namespace kelmor
{

// Plays the background sounds of the city, or of the fortune teller's place.
class CityAmbienceMgr : public Singleton<CityAmbienceMgr>
{
    PLAIN_COMPONENT(CityAmbienceMgr)
public:
    static void SetEnabled(bool value, std::string_view ambience = {}); // `ambience` is the name of a setting; empty: outdoors
    static void Fadeout();
    static bool IsEnabled() { return Exists() && Instance().m_isEnabled; }
    const LoopingSound& Sound() const { return *m_sound; }

protected:
    void Created() override;

private:
    void BeginPlay();
    void BeginFadeout();
    void Silent();

    Ref<LoopingSound> m_sound;
    std::string m_ambience;
    bool m_isEnabled = false;
    bool m_continueToPlay = false; // once the current sound has faded out
};

} // namespace kelmor
