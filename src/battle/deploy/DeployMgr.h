#pragma once

#include "battle/flow/DeployArea.h"
#include "engine/Gestures.h"

#include <functional>
#include <optional>

namespace kelmor
{

// The player looks at the armies and moves his own by finger. Over another one both change places, beside the field it goes
// back. What follows from it is seen before he lets go: while he carries an army, it already counts as standing below his
// finger.
class DeployMgr : public Component
{
    PLAIN_COMPONENT(DeployMgr)
    static void Show(bool isDeploying);
    static DeployMgr* Current() { return s_current.Get(); }
    static bool IsMovingArmy() { return s_current && s_current->m_held; }

    void SelectArmy(Army* army); // of whom the screen tells; null: nobody
    Army* Selected() const { return m_selected.Get(); }
    Army* Dragged() const { return m_isCarried ? m_held.Get() : nullptr; }
    // Somebody who isn't on the field yet, drawn out of the interface: the finger that lies there carries him. Where he may be
    // let go, and what comes of it, is the bringer's to say.
    //     deploying->Bring(army, {.mayLand = [](DeployGridPosition) { return true; }, .landed = &Place});
    struct Guest
    {
        std::function<bool(DeployGridPosition)> mayLand;
        std::function<void(std::optional<DeployGridPosition>)> landed; // nowhere: he goes again
    };
    void Bring(Army& army, Guest guest);
    void CarryTo(Vec2 finger); // pixels
    void Release();
    void Seat(Army& army, DeployGridPosition cell); // he comes down there

    inline static Event<Army*> onArmySelect;
    inline static Event<> onPlaced; // somebody has let go: everybody stands where he will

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
    void Hover(DeployGridPosition cell, bool isAllowed);
    void Exchange(DeployGridPosition one, DeployGridPosition other); // whoever stands there
    void PaintCells();

    // An army stands in its cell at once, as far as rules are asked; its people follow.
    struct Glide
    {
        Ref<Army> army;
        Vec3 shown, speed{0};
        bool lands = false; // the finger let it go
    };
    Glide& GlideOf(Army& army);
    void MoveTo(Army& army, DeployGridPosition cell);

    inline static Ref<DeployMgr> s_current;
    Ref<Army> m_selected, m_held;
    bool m_isCarried = false; // the held one is in the air
    DeployGridPosition m_origin, m_hovered;
    bool m_isAllowed = true;       // to let go there
    std::optional<Guest> m_guest;  // the held one is one
    Vec3 m_offset{0}, m_finger{0}; // from the finger to his middle; where that is now
    std::vector<Glide> m_glides;
    std::vector<Ref<Object>> m_tiles;
};

} // namespace kelmor
