#pragma once

#include "engine/CameraPath.h"

namespace kelmor
{

// Moves an object along the path on the animator's own object. The speed is constant, whatever the distances between the
// points. The path is a smooth curve.
//     animator.animationObject = camera.GetObject();
//     On(animator.onFinished, &Self::Arrive);
//     animator.Seek(0);
//     animator.Play();
class CameraPathAnimator : public Component
{
    COMPONENT(CameraPathAnimator)

    Ref<Object> animationObject;
    float pathSpeed = 8; // in units per second
    bool playOnStart = false;

    void Seek(float share); // to a fraction of the path
    void Play();            // continues from the current position, or restarts if it is at the end
    void Stop() { m_isPlaying = false; }
    bool IsPlaying() const { return m_isPlaying; }
    float Percentage() const { return m_share; } // 0 to 1
    CameraPath::View View() const;               // at the current position
    Event<> onFinished;

    // The path's points in world space. An index beyond the last point gives the last point.
    int NumberOfPoints() const;
    Vec3 PointPosition(int index) const;
    void SetPointPosition(int index, const Vec3& position);

protected:
    void Started() override;
    void Update() override;

private:
    void Measure();
    float ToRaw(float share) const; // converts a fraction of the length to a fraction of the points
    void Place() const;
    std::vector<float> m_lengths; // distance from the start to each of the equal sections
    float m_share = 0;
    bool m_isPlaying = false;
};

} // namespace kelmor
