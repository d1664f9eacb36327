#pragma once

#include "engine/Renderer.h"
#include "ui/tools/TestPanel.h"

// A prototype of a map with bosses on several levels. After the last boss of a level, the camera rises to the next one;
// pinching leads back down. The scene defines the bosses.
//     ./play --scene MapPrototype
namespace kelmor
{

class BoxCollider;
class Collider;

// A section of the way to a boss. Sections are cleared in order.
class MapPrototypeRoute : public Component
{
    PLAIN_COMPONENT(MapPrototypeRoute)
    int index = 0;
    Ref<class MapPrototypeBoss> owner;
    void Finish();
};

// A boss that appears, together with the way there, while the camera is at the boss's level.
class MapPrototypeBoss : public Component
{
    COMPONENT(MapPrototypeBoss)
    static constexpr float FADE_IN_TIME = 7, FADE_OUT_TIME = 5, PATH_FADE_IN_TIME = 0.32f, PATH_FADE_OUT_TIME = 0.3f;
    // Distances by which the sections are lowered when hidden.
    static constexpr std::array ROUTE_HEIGHT{0.179f, 0.358f, 0.4296f};
    static constexpr Color defeatColor{0.8f, 0.8f, 0.8f, 1};

    float height = 1; // distance by which the boss is lowered when hidden
    Ref<Object> pathParent, flag, top;

    void Init(int level, float visualMin, float visualMax);
    void Defeat();
    void ClearPiece(int index);
    bool IsCleared(int index) const { return m_path[static_cast<std::size_t>(index)].isDefeated; }
    bool IsReached() const { return m_path.empty() || m_path.back().isDefeated; }

    int levelOwner = 0;
    bool allowVisual = false; // whether the boss can appear
    bool visual = false;      // whether the boss is visible
    bool defeat = false;

protected:
    void Update() override;

private:
    struct Piece
    {
        Ref<Object> object;
        Vec3 up, down;
        bool isDefeated = false;
    };
    void Rise(float camera);
    void Sink(float camera);
    void StopAll();
    void RaiseFlag(float delay);
    void SetTouchable(bool touchable);

    float m_min = 0, m_max = 0; // range of the camera's height in which the boss is visible
    Vec3 m_up{0}, m_down{0}, m_flagDown{0};
    std::vector<Piece> m_path;
};

class MapPrototypeCore : public TestPage
{
    COMPONENT(MapPrototypeCore)
    static constexpr float PINCH_LOST_CD = 0.05f; // seconds
    enum class State
    {
        Boss,
        Free,
        Win
    };
    int currentLevel = 0;
    std::vector<Ref<Object>> zoomLevelsBosses; // below each: "1", "2" and "3"
    std::vector<Vec3> zoomLevelPos;            // positions of the camera
    State state = State::Free;
    float timeToWinGrid = 3;
    float pinchPower = 0;

    void Tell(TestPanel& panel) override;

protected:
    void Started() override;
    void Update() override;

private:
    void Unlock(int number);
    void Tap(const struct Gesture& gesture);
    void Pinch(const struct Gesture& gesture);
    void FlyTo(int level);
    void DefeatCurrentBoss();
    std::vector<MapPrototypeBoss*> BossesOf(int level) const;
    void SetLight(bool on);

    Ref<MapPrototypeBoss> m_chosen;
    bool m_isFreeNext = false;
    float m_timeToWin = 0, m_pinchLoss = 0;
};

} // namespace kelmor
