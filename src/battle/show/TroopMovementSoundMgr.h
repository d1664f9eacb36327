#pragma once

#include "engine/Singleton.h"
#include "platform/sound/Fades.h"
#include "proto/collection.pb.h"

#include <array>
#include <string>

namespace kelmor
{

// The footsteps of marching infantry and archers. More soldiers add more layers of sound.
class TroopMovementSoundMgr : public Singleton<TroopMovementSoundMgr>
{
    PLAIN_COMPONENT(TroopMovementSoundMgr)
public:
    static void Enable() { Instance().m_enabled = true; }
    static void Disable();
    int Layers(proto::UnitType type) const; // number of layers that are playing

protected:
    void Created() override;
    void Update() override;

private:
    struct TroopMovementSound
    {
        proto::UnitType type{};
        struct Layer
        {
            std::string name;
            Ref<LoopingSound> sound;
            bool isOn = false;
        };
        std::array<Layer, 3> layers; // from small to large
        void SetTroopCount(int count);
    };
    std::array<TroopMovementSound, 2> m_sounds;
    double m_nextCount = 0; // real time
    bool m_enabled = false;
};

} // namespace kelmor
