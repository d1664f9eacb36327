#pragma once

#include "engine/CameraPath.h"

namespace kelmor
{

// Leads an object along the path on its own object, as fast as it is told whatever the points' distances. From point to
// point the way is round.
//     animator.animationObject = camera.GetObject();
//     On(animator.onFinished, &Self::Arrive);
//     animator.Seek(0);
//     animator.Play();
class CameraPathAnimator : public Component
{
    COMPONENT(CameraPathAnimator)

    Ref<Object> animationObject;
    float pathSpeed = 8; // units a second
    bool playOnStart = false;

    void Seek(float share); // of the way
    void Play();            // from there; at the end: from the start
    void Stop() { m_isPlaying = false; }
    bool IsPlaying() const { return m_isPlaying; }
    float Percentage() const { return m_share; } // 0 to 1
    CameraPath::View View() const;               // where it is now
    Event<> onFinished;

    // The path's points, in the world. The one behind the last is the last one, too.
    int NumberOfPoints() const;
    Vec3 PointPosition(int index) const;
    void SetPointPosition(int index, const Vec3& position);

protected:
    void Started() override;
    void Update() override;

private:
    void Measure();
    float ToRaw(float share) const; // the same place, counted by points
    void Place() const;
    std::vector<float> m_lengths; // from the start to each of its even pieces
    float m_share = 0;
    bool m_isPlaying = false;
};

} // namespace kelmor
