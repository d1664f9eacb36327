#pragma once

#include "engine/Object.h"

// A cutscene. Its events are components on the objects below it.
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
    float fireTime = 0, duration = 0; // in seconds, from the start of the sequence; how long the event lasts
    Ref<Object> affectedObject;       // null if the event doesn't concern an object

protected:
    friend class Sequence;
    virtual void FireEvent() = 0;
    virtual void ProcessEvent(float /*elapsed*/) {} // called each frame during the event
};

class Sequence : public Component
{
    COMPONENT(Sequence)
    float duration = 0; // in seconds

    void Play();
    void Stop() { m_isPlaying = false; }
    bool IsPlaying() const { return m_isPlaying; }
    void SetRunningTime(float seconds) { m_runningTime = seconds; } // skips all earlier events
    Event<Sequence&> onPlaybackFinished;

protected:
    void Update() override;

private:
    float m_runningTime = 0;
    bool m_isPlaying = false, m_isFresh = false;
};

} // namespace kelmor
