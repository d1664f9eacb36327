#pragma once

#include "battle/show/CameraEffect.h"
#include "engine/CameraPathAnimator.h"
#include "engine/Sequence.h"

namespace kelmor
{

// The cut scenes of a scene, by name.
//     SequenceMgr::Play("Arrival", {*this, &Self::GoOn});
class SequenceMgr : public Component
{
    COMPONENT(SequenceMgr)
    struct SequenceCfg
    {
        std::string name;
        Ref<Sequence> sequencer;
        using Members = MemberList<&SequenceCfg::name, &SequenceCfg::sequencer>;
    };
    std::vector<SequenceCfg> sequences;

    // Plays a cut scene of the last loaded scene. False if it has none of this name. If another one is started before the end,
    // the first `finished` isn't called.
    using Finished = Callback<const std::string&>;
    static bool Play(std::string_view name, Finished finished = {});

protected:
    void Created() override { s_instance = this; }

private:
    void HandleSequencePlaybackFinished(Sequence& sequence);
    Finished m_finished;
    std::string m_current;
    Ref<Sequence> m_playing;
    inline static Ref<SequenceMgr> s_instance;
};

// ---- what can happen in one

class USPlayBackgroundMusic : public SequenceEvent
{
    COMPONENT(USPlayBackgroundMusic)
    std::string musicName;

protected:
    void FireEvent() override;
};

class TriggerCameraFlashEvent : public SequenceEvent
{
    COMPONENT(TriggerCameraFlashEvent)
    Ref<CameraEffect> camera;
    float intensity = 0.75f, fadein = 0.1f, lasting = 0.1f, fadeout = 0.1f; // seconds but for the first

protected:
    void FireEvent() override;
};

// The camera flies along a path, or along that of the affected object.
class TriggerCameraPathEvent : public SequenceEvent
{
    COMPONENT(TriggerCameraPathEvent)
    Ref<CameraPathAnimator> cameraPath;

protected:
    void FireEvent() override;
};

} // namespace kelmor
