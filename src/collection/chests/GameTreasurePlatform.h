#pragma once

#include "assets/Effects.h"
#include "engine/Animator.h"
#include "engine/Camera.h"
#include "engine/Process.h"
#include "engine/Renderer.h"
#include "engine/ui/UIWidget.h"

namespace kelmor
{

// The treasure room: chests on a turning disc, with a camera of its own. The template "treasure_room" defines its look. It
// exists while a screen shows it:
//     if (GameTreasurePlatform* room = picture->Room()) co_await room->TurnTo("Silver", false);
class GameTreasurePlatform : public Component
{
    COMPONENT(GameTreasurePlatform)
    struct Chest
    {
        std::string id; // as UIChestInfo::chestUid
        Ref<Animator> animator;
        float degree = 0;    // the disc's angle with this chest in front
        Ref<Object> shineFx; // shown while it can be opened
        using Members = MemberList<&Chest::id, &Chest::animator, &Chest::degree, &Chest::shineFx>;
    };
    Ref<Camera> platformCamera;
    Ref<Object> rotateAxis, fxAnchor;
    Ref<Object> cameraPlace, cameraFar, cameraClose; // the camera's place, and the two ends of its way
    Ref<Light> lamp;
    std::vector<Chest> chests;
    std::string fxWhenOpen, fxWhenGrandOpen;
    std::vector<std::string> fxOfLid; // the light when a chest opens, by the rank of the best thing in it

    static GameTreasurePlatform* Current(); // null while no screen shows it

    // Ends when the disc has turned. Ends at once if there is no such chest.
    Process TurnTo(std::string id, bool immediately);
    // Ends when the lid is open. False if there is no such chest.
    Outcome<bool> Open(const std::string& id, bool grand);
    void StandOpen(const std::string& id); // without animation, if the contents are already shown
    bool IsOpen() const { return static_cast<bool>(m_open); }
    void Close(); // closes the open chest and moves the camera back
    void SetFX(std::string_view id, bool shines);
    int best = 0;              // rank of the best item in the chest; set it when the contents are known
    Event<bool> onOpenTrigger; // a chest has begun to open; true if several are opened together

    static float getMinRotAngle(float degree, float yDegree); // the same direction with the smallest rotation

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
    std::vector<Ref<Camera>> m_covered; // other cameras, switched off meanwhile
    Process m_opening;
    Ref<Animator> m_open;
    float m_lamp = 1;
};

// Shows the room on the whole screen.
class UITreasureView : public UIWidget
{
    PLAIN_COMPONENT(UITreasureView)
    UITreasureView() { SetTouchable(true); }
    GameTreasurePlatform* Room() const { return m_room.Get(); }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Fit();
    Ref<GameTreasurePlatform> m_room;
};

} // namespace kelmor
