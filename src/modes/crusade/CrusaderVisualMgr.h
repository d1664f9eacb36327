#pragma once

#include "assets/Effects.h"
#include "assets/ModelSlot.h"
#include "assets/SceneVisualMgr.h"
#include "engine/Gestures.h"
#include "engine/Process.h"

#include <array>

// The crusade's map: a rock for each round, with those who wait there, and the path that has been won.
namespace kelmor
{

namespace proto
{
struct Crusader;
struct CrusaderLevel;
} // namespace proto

// Rocks that rise one after the other, and are a path from then on.
class CrusaderVisualStep : public Component
{
    COMPONENT(CrusaderVisualStep)
    float depth = 14;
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
    int toc_level = 0; // its round
    Ref<CrusaderVisualStep> path; // that leads here
    Ref<Object> closedChest, openChest;
    float depth = 18;

    void Bob(bool atOnce); // it rises
    void Sink();
    bool IsUp() const { return m_isUp; }
    void Populate(const proto::CrusaderLevel* opponents); // null: nobody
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

// Leads through the map. Each change of the run is one process; a newer one ends it.
class CrusaderVisualMgr : public SwipeListener
{
    COMPONENT(CrusaderVisualMgr)
    Ref<Object> eye;
    Vec3 overview{0, 15, -25}, detail{0, 7, -14}; // from a node to the eye
    float down = 27, near = 17;                  // degrees that it looks down
    Ref<SceneVisualMgr> lights;

    static CrusaderVisualMgr* Current(); // null while another world is shown
    void Begin();
    bool RewardTocVisual(); // a chest waits: it comes before anything else
    void EnterDetail(int round);
    static int GetSceneSetting(int tier, int count); // up and down through the lights

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void StateChanged();
    Process Show(bool atOnce);
    Process OpenRewards();
    Process EnterWhenSeen(int round);
    void LookAt(int round, bool closely, double seconds);
    void Swiped(const Gesture& gesture);
    void Tapped(const Gesture& gesture);
    CrusaderNode* Node(int round) const;

    std::vector<Ref<CrusaderNode>> m_nodes;
    Process m_showing;
    int m_view = 0, m_tier = 0; // whose round is looked at
    double m_swiped = 0;
};

} // namespace kelmor
