#pragma once

#include "alliance/war/AllianceWarMgr.h"
#include "assets/Effects.h"
#include "engine/Gestures.h"
#include "engine/Renderer.h"
#include "engine/ui/UIPictures.h"
#include "ui/UIPortrait.h"
#include "ui/stage/UI3DIcon.h"
#include "ui/stage/UISceneView.h"

// The map on which alliances fight, in its scene.
namespace kelmor
{

struct Battle;

// The HUD over an occupied place: its defender and the power of the defence.
class UIAllianceWarNodeHUD : public Component
{
    COMPONENT(UIAllianceWarNodeHUD)
    Ref<UISurface> bg;
    Ref<UIPortrait> playerIcon;
    Ref<UILabel> labelPower;

    static UIAllianceWarNodeHUD* Create(Object& anchor); // null without a place for such things
    void SetHudInfo(const UIAllianceWarNodeDetailInfo& place);
    bool IsAt(Vec2 pixels) const; // whether this point of the screen is on the visible plate
};

// A place on the war map. The building shows its tier, the colours its owner.
class UIAllianceWarNode : public Component
{
    COMPONENT(UIAllianceWarNode)
    std::vector<Ref<Object>> NodeList; // one for each tier
    std::vector<Ref<Renderer>> flags;  // in the owner's colours
    Color neutral = kWhite, own = kWhite, enemy = kWhite;
    Ref<Object> top; // its label hangs there

    void SetContent(const UIAllianceWarNodeDetailInfo& place);
    void Tap();
    const std::string& Slot() const { return m_slot; }
    bool HasPlateAt(Vec2 pixels) const { return m_hud && m_hud->IsAt(pixels); }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void ShieldEnds();
    std::string m_slot;
    EffectHandle m_shield;
    Ref<UIAllianceWarNodeHUD> m_hud;
};

// A picture of a place, with the building of its tier in the owner's colours.
class UI3DIconAllianceWarNode : public UISceneView
{
    PLAIN_COMPONENT(UI3DIconAllianceWarNode)
    void SetInfo(UIAllianceWarNodeDetailInfo place);

protected:
    std::optional<float> Quality() const override { return UI3DIcon::Quality(); }
};
void ShowTakenPlace(const Battle& battle, const proto::MsgCombatEndRsp& end, Object& frame); // over the report

// Creates the war's places on the map. The children "1-0", "1-1", ... define the positions of each tier.
class AllianceWarConfig : public Component
{
    COMPONENT(AllianceWarConfig)
    std::string place; // the template of one
    UIAllianceWarNode* Find(std::string_view node) const;
    UIAllianceWarNode* FindBelowPlate(Vec2 pixels) const; // null: no plate is there

protected:
    void Created() override;

private:
    void UpdateWar();
    void UpdatePlace(const std::string& node);
    std::vector<Ref<UIAllianceWarNode>> m_nodes;
    std::int64_t m_shown = 0; // the start time of the war that is shown
    std::size_t m_sent = 0;   // the number of its places, with those that the sheet doesn't know
};

// The camera of the war map. Two fingers zoom, one moves the map, a tap selects a place.
class AllianceWarCamera : public SwipeListener
{
    COMPONENT(AllianceWarCamera)
    Vec2 least{-15, -50}, most{10, -10};         // x and z, at the widest view
    Vec2 leastNear{-15, -50}, mostNear{10, -10}; // at the closest one
    float fovMin = 20, fovMax = 30;              // degrees
    float dragScale = 8;                         // for the whole width of the screen
    float wheelScale = 0.2f;                     // degrees for each pixel
    void MoveBy(Vec2 way);
    void Zoom(float by);

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    void OnDrag(const Gesture& gesture);
    void OnPinch(const Gesture& gesture);
    void OnTap(const Gesture& gesture);
    Ref<Camera> m_camera;
};

} // namespace kelmor
