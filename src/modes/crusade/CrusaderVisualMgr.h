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
namespace proto
{
struct CrusaderLevel;
}

// Stones that rise one after the other, and are a path from then on.
class CrusaderVisualStep : public Component
{
    COMPONENT(CrusaderVisualStep)
    float depth = 14; // from how far below they come
    void Hide();
    void Show(bool atOnce);

private:
    std::vector<Vec3> m_places; // of its children
};

// One round's place.
class CrusaderNode : public Component
{
    COMPONENT(CrusaderNode)
    static constexpr std::size_t kHeroes = 5;
    int toc_level = 0;            // its round
    Ref<CrusaderVisualStep> path; // that leads here; the first one needs none
    Ref<Animator> chest;
    float depth = 18;

    void Bob(bool atOnce); // it rises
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
    void Active(bool isNext); // it is the one to be fought

protected:
    void Created() override;

private:
    std::array<Ref<ModelSlot>, kHeroes> m_heroes;
    Vec3 m_place{0};
    EffectHandle m_focus;
    bool m_isUp = false;
};

// Leads through the map, on its camera. Each change of the run is one process; a newer one ends it.
class CrusaderVisualMgr : public SwipeListener
{
    COMPONENT(CrusaderVisualMgr)
    Vec3 overview{0, 13, -25}, detail{0, 5.5f, -11}; // from a node to the eye
    float down = 27, near = 16;                      // degrees that it looks down

    static CrusaderVisualMgr* Current(); // null while another world is shown
    void Begin();
    bool RewardTocVisual(); // takes a waiting chest; false: there is none
    void OnRewardConfirm(); // the player has seen what was in it
    void EnterDetail(int round);
    CrusaderNode* Node(int round) const;
    int View() const { return m_view; }              // the round that is looked at
    static int GetSceneSetting(int tier, int count); // up and down through the lights

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void StateChanged();
    Process Show(bool atOnce);
    Process Quake();
    Process OpenRewards();
    Process GoOn();
    Process EnterWhenSeen(int round);
    void TellOfNewTier();
    void LookAt(int round, bool closely, double seconds);
    void Swiped(const Gesture& gesture);
    void Tapped(const Gesture& gesture);

    std::vector<Ref<CrusaderNode>> m_nodes;
    Process m_showing;
    bool m_isOpening = false; // a chest: what changes meanwhile is shown after it
    int m_view = 0;
    std::int64_t m_run = 0; // the start time of the run that is shown
    double m_swiped = 0;
};

} // namespace kelmor
