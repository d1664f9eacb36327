#pragma once

#include "engine/Singleton.h"
#include "platform/sound/Fades.h"

#include <string>

namespace kelmor
{

// What the city sounds like, outdoors or where the fortune teller sits.
class CityAmbienceMgr : public Singleton<CityAmbienceMgr>
{
    PLAIN_COMPONENT(CityAmbienceMgr)
public:
    static void SetEnabled(bool value, std::string_view ambience = {}); // a setting's name, or none: outdoors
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
    bool m_continueToPlay = false; // once what fades out is silent
};

} // namespace kelmor
