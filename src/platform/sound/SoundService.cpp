#include "platform/sound/SoundService.h"

#include "platform/sound/BackgroundMusicMgr.h"
#include "platform/sound/CityAmbienceMgr.h"
#include "platform/sound/SoundMgr.h"

namespace kelmor
{
namespace
{
class Service final : public SoundPlayer
{
    void PlayUISound(std::string_view name) override
    {
        if (SoundMgr::Exists()) SoundMgr::PlayUISound(name);
    }
    void PlayBattleSound(std::string_view name, Object& where, std::string_view preset) override
    {
        if (SoundMgr::Exists()) SoundObject::Of(where, preset).PlayRandom(name);
    }
    void PlayMusic(std::string_view name) override { BackgroundMusicMgr::Crossfade(std::string(name)); }
    void SetAmbience(bool isHeard, std::string_view place) override
    {
        if (!SoundMgr::Exists()) return;
        if (isHeard)
            CityAmbienceMgr::SetEnabled(true, place);
        else
            CityAmbienceMgr::Fadeout();
    }
    void SetSnapShotMode(SnapShotMode mode) override { SoundMgr::SetSnapShotMode(mode); }
};
} // namespace

void StartSounds()
{
    static Service service;
    SoundMgr::Initialize();
    SoundPlayer::s_current = &service;
}

} // namespace kelmor
