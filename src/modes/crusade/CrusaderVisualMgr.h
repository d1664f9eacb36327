#pragma once

#include "assets/Effects.h"
#include "assets/ModelSlot.h"
#include "engine/Gestures.h"
#include "engine/Process.h"

#include <array>

// The crusade's map: a rock for each round with its enemies, and the path between them.
namespace kelmor
{

class Animator;
class RealmEmblemPulse;
namespace proto
{
struct CrusaderLevel;
}

// Stones that rise one after the other, form a path and float there.
class CrusaderVisualStep : public Component
{
    COMPONENT(CrusaderVisualStep)
    float depth = 14; // how far below their place they start
    void Hide();
    void Show(bool atOnce);

protected:
    void Update() override;

private:
    struct Stone
    {
        Ref<Object> object;
        Vec3 place, axis{0, 1, 0};
        Quat turn;
        float speed = 0, angle = 0; // of its spin, in degrees; 360: it has settled
        double settled = 0;         // game time
    };
    std::vector<Stone> m_stones;
};

// The place of a round.
class CrusaderNode : public Component
{
    COMPONENT(CrusaderNode)
    static constexpr std::size_t kHeroes = 5;
    int toc_level = 0;            // its round
    Ref<CrusaderVisualStep> path; // leads here; null for the first round
    Ref<Animator> chest;
    Ref<RealmEmblemPulse> rock; // pulses while this is the current round
    float depth = 18;

    void Bob(bool atOnce); // raises it
    void Sink();
    bool IsUp() const { return m_isUp; }
    Vec3 Place() const { return m_place; }                // the final position after rising
    void Populate(const proto::CrusaderLevel* opponents); // null: no enemies
    enum class Chest
    {
        None,
        Closed,
        Open
    };
    void SetChest(Chest chest);
    void Active(bool isNext); // whether it is the current round

protected:
    void Created() override;

private:
    std::array<Ref<ModelSlot>, kHeroes> m_heroes;
    Vec3 m_place{0};
    EffectHandle m_focus;
    bool m_isUp = false;
};

// Controls the map, on its camera. A process shows each change of the run; a newer change replaces it.
class CrusaderVisualMgr : public SwipeListener
{
    COMPONENT(CrusaderVisualMgr)
    Vec3 overview{0, 13, -25}, detail{0, 5.5f, -11}; // from a node to the camera
    float down = 27, near = 16;                      // the camera's downward angle in degrees

    static CrusaderVisualMgr* Current(); // null in other worlds
    void Begin();
    bool RewardTocVisual(); // takes a waiting chest; false: there is none
    void OnRewardConfirm(); // continues after the chest's content was shown
    void EnterDetail(int round);
    CrusaderNode* Node(int round) const;
    int View() const { return m_view; }              // the round in view
    static int GetSceneSetting(int tier, int count); // index of the scene's visual setting

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void StateChanged();
    Process Show(bool atOnce);
    Process ShakeCamera();
    Process OpenRewards();
    Process GoOn();
    Process EnterWhenSeen(int round);
    bool IsEntering() const { return m_isClose && m_showing.IsRunning(); } // on the way to a round's set-up screen
    void TellOfNewTier();
    void LookAt(int round, bool closely, double seconds);
    void ScreenChanges(const std::string& from, const std::string& to);
    void Swiped(const Gesture& gesture);
    void Tapped(const Gesture& gesture);

    std::vector<Ref<CrusaderNode>> m_nodes;
    Process m_showing;
    bool m_isOpening = false; // a chest is being opened; changes are shown afterwards
    bool m_isClose = false;
    int m_view = 0;
    std::int64_t m_run = 0; // the start time of the run that is shown
    double m_swiped = 0;
};

} // namespace kelmor
