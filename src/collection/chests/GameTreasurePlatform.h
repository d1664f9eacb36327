#pragma once

#include "assets/Effects.h"
#include "engine/Animator.h"
#include "engine/Camera.h"
#include "engine/Process.h"
#include "engine/Renderer.h"
#include "engine/ui/UIWidget.h"

namespace kelmor
{

// The treasure room: chests on a disc that turns, before a camera of its own. Its template "treasure_room" says how all of it
// looks. It is there as long as a screen shows it:
//     if (GameTreasurePlatform* room = picture->Room()) co_await room->TurnTo("Silver", false);
class GameTreasurePlatform : public Component
{
    COMPONENT(GameTreasurePlatform)
    struct Chest
    {
        std::string id; // as UIChestInfo::chestUid
        Ref<Animator> animator;
        float degree = 0;    // of the disc, with this chest in front
        Ref<Object> shineFx; // seen while it can be opened
        using Members = MemberList<&Chest::id, &Chest::animator, &Chest::degree, &Chest::shineFx>;
    };
    Ref<Camera> platformCamera;
    Ref<Object> rotateAxis, fxAnchor;
    Ref<Object> cameraPlace, cameraFar, cameraClose; // what moves, and between which places
    Ref<Light> lamp;
    std::vector<Chest> chests;
    std::string fxWhenOpen, fxWhenGrandOpen;
    std::vector<std::string> fxOfLid; // the light that bursts out, by how rare the best thing in it is

    static GameTreasurePlatform* Current(); // null: nobody shows it

    // Ends when it has turned; at once for a chest that isn't there.
    Process TurnTo(std::string id, bool immediately);
    // It trembles, and then its lid flies up: that is the end of it. False: there is no such chest.
    Outcome<bool> Open(const std::string& id, bool grand);
    void StandOpen(const std::string& id); // at once: what was in it is shown already
    bool IsOpen() const { return static_cast<bool>(m_open); }
    void Close(); // what was open, and the camera goes back
    void SetFX(std::string_view id, bool shines);
    int best = 0;              // rank of the best thing in the chest, as soon as that is known
    Event<bool> onOpenTrigger; // a chest has begun to open; many at once?

    static float getMinRotAngle(float degree, float yDegree); // the same direction, the short way round

protected:
    void Created() override;

private:
    friend class UITreasureView;
    void Rattle();
    const Chest* Find(std::string_view id) const;
    Process Play(Ref<Animator> chest, bool grand, Resolver<bool> opened);
    void Shine(float seconds, float strength);
    void SetLamp(float strength);
    void SetSeen(bool isSeen);
    void LeaveIfUnseen();
    std::vector<Ref<Camera>> m_covered; // that show nothing meanwhile
    Process m_opening;
    Ref<Animator> m_open;
    float m_lamp = 1;
};

// Where the room is seen: the whole screen. A finger turns it: it tells upwards by how many degrees.
inline Message<float> DragFocus_{"DragFocus"};
class UITreasureView : public UIWidget
{
    COMPONENT(UITreasureView)
    UITreasureView() { SetTouchable(true); }
    GameTreasurePlatform* Room() const { return m_room.Get(); }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Fit();
    void Drag(const Vec2& pixels);
    Ref<GameTreasurePlatform> m_room;
};

} // namespace kelmor
