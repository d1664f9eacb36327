#pragma once

#include "battle/flow/DeployArea.h"
#include "engine/Gestures.h"

#include <functional>
#include <optional>

namespace kelmor
{

// Before a fight the player can look at all armies and drag the friendly ones. An army that is dropped on another one changes
// places with it; dropped beside the field, it returns. While an army is dragged, it already counts as standing below the
// finger, so that ways and bonuses show the result in advance.
class DeployMgr : public Component
{
    PLAIN_COMPONENT(DeployMgr)
    static void Show(bool isDeploying);
    static DeployMgr* Current() { return s_current.Get(); }
    static bool IsMovingArmy() { return s_current && s_current->m_held; } // also while the finger only lies on the army
    // For buttons, which do nothing while an army is carried: then false. An army on which a finger only lies stays in its cell
    // from now on, wherever the finger moves.
    static bool LetGo();

    void SelectArmy(Army* army); // the army that the screen describes; null: none
    Army* Selected() const { return m_selected.Get(); }
    Army* Dragged() const { return m_isCarried ? m_held.Get() : nullptr; }
    // An army that is dragged from the interface onto the field, with the finger that is already down. The caller decides where
    // it may be dropped and handles the result.
    //     deploying->Bring(army, {.mayLand = [](DeployGridPosition) { return true; }, .landed = &Place});
    struct Guest
    {
        std::function<bool(DeployGridPosition)> mayLand;
        std::function<bool(const Army&)> isAimed{};                    // marked while the guest may be dropped
        std::function<void(std::optional<DeployGridPosition>)> landed; // nullopt: dropped nowhere, the army is removed
    };
    void Bring(Army& army, Guest guest);
    void CarryTo(Vec2 finger);                      // pixels
    void Release(bool isDropped = true);            // not dropped: the army returns, a guest is removed
    void Seat(Army& army, DeployGridPosition cell); // places the army in the cell

    inline static Event<Army*> onArmySelect;
    inline static Event<> onPlaced; // an army has been dropped or created anew: all positions are final

    // A lesson wants one army in one place. None: all may be moved, and everywhere.
    inline static std::function<bool(const Army&)> armySelectPreHandler;
    inline static std::function<bool(DeployGridPosition)> mayStandAt;

protected:
    void Created() override;
    void Destroyed() override;
    void LateUpdate() override;

private:
    void Touch(const Gesture& gesture);
    void Drag(const Gesture& gesture);
    void TouchEnded(const Gesture& gesture);
    void Hover(DeployGridPosition cell, bool isAllowed);
    void Exchange(DeployGridPosition one, DeployGridPosition other); // swaps the armies in the two cells, if any
    bool IsAimed(const Army& army) const;
    void PaintCells();

    // For the rules an army is in its new cell at once; its models move there gradually.
    struct Glide
    {
        Ref<Army> army;
        Vec3 shown, speed{0};
        bool lands = false; // the player has dropped it
    };
    Glide& GlideOf(Army& army);
    void MoveTo(Army& army, DeployGridPosition cell);

    inline static Ref<DeployMgr> s_current;
    Ref<Army> m_selected, m_held;
    int m_heldBy = 0;         // number of the finger
    bool m_isCarried = false; // the held one is in the air
    DeployGridPosition m_origin, m_hovered;
    bool m_isAllowed = true;       // the army can be dropped here
    std::optional<Guest> m_guest;  // set if the held army is a guest
    Vec3 m_offset{0}, m_finger{0}; // from the finger to the army's centre; the finger's position on the field
    std::vector<Glide> m_glides;
    std::vector<Ref<Object>> m_tiles;
};

} // namespace kelmor
