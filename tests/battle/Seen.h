#pragma once

#include "assets/Effects.h"
#include "battle/show/CameraPathMgr.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "engine/Camera.h"

#include <map>

namespace kelmor
{

// Writes down what is to be seen instead of playing it.
struct SeenEffects final : EffectPlayer
{
    std::vector<std::string> names, places; // places: the objects on which they play
    std::map<std::uint64_t, std::string> playing;

    SeenEffects() : m_before(std::exchange(s_current, this)) {}
    ~SeenEffects() override { s_current = m_before; }
    std::uint64_t Play(std::string_view name, Object& where) override
    {
        names.emplace_back(name);
        places.push_back(where.Name());
        playing[names.size()] = name;
        return names.size();
    }
    void End(std::uint64_t play, bool) override { playing.erase(play); }
    bool IsPlaying(std::uint64_t play) const override { return playing.contains(play); }

private:
    EffectPlayer* const m_before;
};

// A field's camera, with the flight over it before the fight.
inline Camera& MakeFieldCamera()
{
    Object& field = Object::Make("field");
    Object& eye = Object::Make("camera", &field);
    eye.SetTag("MainCamera");
    Object& way = Object::Make("CombatFlyover", &field);
    way.Add<CameraPath>().points = {
        {{0, 20, 60}, {30, 180, 0}, 36}, {{50, 30, 0}, {30, 270, 0}, 36}, {{0, 60, -90}, {36, 0, 0}, 36}};
    way.Add<CameraPathAnimator>();
    way.Add<CameraPathLocator>();
    auto& camera = eye.Add<Camera>();
    CombatCameraControl::Watch();
    return camera;
}

} // namespace kelmor
