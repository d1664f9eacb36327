#pragma once

#include "assets/Effects.h"
#include "assets/ModelSlot.h"
#include "engine/Process.h"
#include "engine/Renderer.h"
#include "ui/stage/Diorama.h"
#include "ui/stage/Emotes.h"

namespace kelmor
{

struct StageWish
{
    std::string name; // the model's name; empty: no character
    LoadType as = LoadType::Viewer;
    std::string awakeningType = {};
    std::string left = {}, right = {}; // models of soldiers on both sides; empty: none
    bool greets = false;               // plays a greeting after the model has appeared
    float turned = 0;                  // rotation in degrees, added to that of the stage
    float scale = 1;
    std::string effect = {}, sound = {}; // played when the model appears
    Color range = kClear;                // colour of the ground around the model
    bool operator==(const StageWish&) const = default;
};

// The settings of a kind of viewer.
struct StageLook
{
    int most = 10;           // number of stages; further users wait until one is free
    float room = 1.25f;      // visible height, relative to the model's
    float middle = 0.52f;    // point at which the camera looks, relative to the model's height
    float down = 0;          // the camera's downward angle in degrees
    float faces = 160;       // the model's direction in degrees; 180 would face the camera
    bool hasGround = false;  // shows a pedestal
    double greetsAfter = 1;  // seconds until the greeting
    float statuesTurn = 0;   // degrees per second, until the player rotates the statue
    bool isPortrait = false; // head and shoulders only
    Color behind = kClear;
};

// Shows the model of a character, with companions if given. The latest request counts, however long models take to load; the
// previous model stays until then. A statue that comes to life bursts as soon as the hero's model has been loaded.
class Stage : public Diorama
{
    PLAIN_COMPONENT(Stage)
    StageLook look;
    Vec2 filled{1}; // share of the picture's width and height into which the characters are fitted, in its middle

    void Enter(const StageWish& wish); // the same for a new viewer: doesn't show the previous model
    void Show(const StageWish& wish);
    const StageWish& Wish() const { return m_wish; }
    void Clear() { Show({}); }
    bool IsLoading() const;
    bool IsBursting() const { return m_isBursting; }
    Object* Model() const { return m_main ? m_main->Model() : nullptr; } // null until it has been loaded
    Event<> onShown;                                                     // the model has appeared

    void Arrange();             // moves the camera so that the characters fill the picture; call it when that has another shape
    void Turn(float degrees);   // called while the player drags
    void Cheer();               // plays the cheering animation
    void SetMoving(bool moves); // false: stops all animation

protected:
    void Created() override;
    void Disabled() override;
    void Update() override;

private:
    ModelSlot& Add(const char* name, const Vec3& place, void (Stage::*onShown)());
    ModelSlot::Wish Main() const { return {.model = m_wish.name, .type = m_wish.as, .awakeningType = m_wish.awakeningType}; }
    void Load();
    void Arrived();
    void SetTurn();
    Process Burst();
    void Scatter(float height);
    void Sweep();
    void Perform();
    void Greet();
    void Rest();
    void Trigger(const Name& animation); // on the character and the soldiers beside it

    StageWish m_wish;
    Ref<ModelSlot> m_main, m_left, m_right;
    Ref<ModelSlot> m_next; // the hero that comes out of the statue
    Ref<Renderer> m_ground, m_range;
    EffectHandle m_effect;
    Ref<Object> m_splinters;
    EmotePresentation m_emote;
    Process m_burst;
    float m_turned = 0; // degrees
    bool m_isBursting = false, m_moves = true, m_isTouched = false;
};

} // namespace kelmor
