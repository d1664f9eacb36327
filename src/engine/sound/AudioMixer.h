#pragma once

#include "engine/Component.h"
#include "engine/MemberName.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

// Sets the volume of groups of sounds. There are several sets of volumes ("snapshots"). Groups that a snapshot doesn't contain
// have full volume. All groups belong to "Master".
//     mixer.TransitionTo("Battle", 0.25);
namespace kelmor
{

class AudioMixer : public Component
{
    COMPONENT(AudioMixer)
    struct Level
    {
        std::string snapshot, group;
        float volume = 1;
        using Members = MemberList<&Level::snapshot, &Level::group, &Level::volume>;
    };
    std::vector<Level> levels;

    bool HasGroup(std::string_view group) const;
    bool HasSnapshot(std::string_view snapshot) const;
    void TransitionTo(std::string_view snapshot, double seconds);
    float Volume(std::string_view group) const; // multiplied with Master's
    static const AudioMixer* Current();

protected:
    void Enabled() override;

private:
    float Own(std::string_view group) const;
    float Share() const;
    using Volumes = std::map<std::string, float, std::less<>>;
    Volumes m_from, m_to;
    double m_begun = 0, m_seconds = 0;
};

} // namespace kelmor
