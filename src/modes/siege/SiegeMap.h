#pragma once

#include "assets/Effects.h"
#include "assets/ModelSlot.h"
#include "engine/Camera.h"
#include "engine/Gestures.h"
#include "modes/siege/SiegeMgr.h"
#include "ui/stage/UISceneView.h"

namespace kelmor
{

enum class SiegeFortressStatus
{
    Level1,
    Level2,
    Level3,
    Level4,
    Level5,
    Off,
    Defeat
};
SiegeFortressStatus GetStatusFromLevel(int level); // off for a level that doesn't exist

// A building on the map, with its guards and a column that fills with obsidian. Has seven possible looks.
class SiegeTowerNode : public Component
{
    COMPONENT(SiegeTowerNode)
    int slot = 0;                                // 0: the citadel
    std::vector<Ref<Object>> fortressStatusList; // by SiegeFortressStatus
    Ref<Object> meter, meterFill;                // the fill is as high as there is obsidian
    std::vector<Ref<Object>> stands;             // of its guards

    void Show(const UISiegeFortressBaseInfo& place, bool isEnemy);
    void SetProgress(float progress);
    float Progress() const { return m_progress; }

private:
    std::vector<Ref<ModelSlot>> m_guards;
    float m_progress = -1;
};

// A whole city on its hills: in the world, and in the pictures of it.
class SiegeMap : public Component
{
    PLAIN_COMPONENT(SiegeMap)
    static SiegeMap* Shown(); // the one that the player looks at

    void Show(const UISiegePlayerDetailInfo& city, bool isEnemy);
    void Follow(SiegeMgr& siege); // shows the city that it is at, and passes taps to it
    struct Place
    {
        int slot = -1; // below 0: none
        bool isMeter = false;
    };
    Place At(const Camera& eye, Vec2 share) const; // `share`: position in the picture, 0 to 1
    void ShowCollectEffect(int slot);              // shows how the building's obsidian flies to the citadel
    void ShowUpgradeFx(int slot);

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    SiegeTowerNode* Node(int slot) const;
    Process Fly(int slot);
    Process Dig();
    void Changed();
    void Refresh();
    void Tapped(const Gesture& gesture);
    std::vector<Ref<SiegeTowerNode>> m_nodes;
    Ref<SiegeMgr> m_siege;
    int m_flights = 0;
};

// The same as a picture. In the player's own city, a finger that is drawn over several buildings collects from each. In another
// city, a tap is sent upwards.
inline Message<int> OnSiegeBuildingTapped_{"OnSiegeBuildingTapped"}; // the slot
class UISiegeView : public UISceneView
{
    COMPONENT(UISiegeView)
    void Show(const UISiegePlayerDetailInfo& city, bool isEnemy);

private:
    void Press(const bool& isDown);
    void Drag() { Touch(); }
    void Touch();
    Ref<SiegeMap> m_map;
    bool m_isOwn = false;
    int m_touched = -1;        // the slot under the finger
    bool m_isToldFull = false; // the player was told during this touch that the citadel is full
};

} // namespace kelmor
