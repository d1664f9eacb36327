#pragma once

#include "engine/Object.h"

// A cut scene: what happens when. Its events lie below it.
//     Arrival
//         [Sequence]
//             duration: 6
//         flight
//             [TriggerCameraPathEvent]
//                 fireTime: 0.5
//     On(sequence.onPlaybackFinished, &Self::GoOn);
//     sequence.Play();
namespace kelmor
{

class SequenceEvent : public Component
{
    COMPONENT(SequenceEvent)
    float fireTime = 0, duration = 0; // seconds from the sequence's start; how long it stays below the play head
    Ref<Object> affectedObject;       // whom it is about; not every event is about somebody

protected:
    friend class Sequence;
    virtual void FireEvent() = 0;
    virtual void ProcessEvent(float /*elapsed*/) {} // each frame while it lasts
};

class Sequence : public Component
{
    COMPONENT(Sequence)
    float duration = 0; // seconds

    void Play();
    void Stop() { m_isPlaying = false; }
    bool IsPlaying() const { return m_isPlaying; }
    void SetRunningTime(float seconds) { m_runningTime = seconds; } // what lies before it doesn't happen
    Event<Sequence&> onPlaybackFinished;

protected:
    void Update() override;

private:
    float m_runningTime = 0;
    bool m_isPlaying = false, m_isFresh = false;
};

} // namespace kelmor
