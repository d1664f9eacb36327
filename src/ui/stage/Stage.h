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
    std::string name; // of the model; empty: nobody
    LoadType as = LoadType::Viewer;
    std::string awakeningType = {};
    std::string left = {}, right = {}; // soldiers beside and a little behind; empty: nobody
    bool greets = false;               // moves a little once he has arrived
    float turned = 0;                  // degrees more than his stage lets him look aside
    float scale = 1;
    std::string effect = {}, sound = {}; // of what he can, as he arrives
    Color range = kClear;                // of the ground round him
    bool operator==(const StageWish&) const = default;
};

// How a kind of viewer shows somebody.
struct StageLook
{
    int most = 10;           // stages at once: who comes later waits until one is free
    float room = 1.25f;      // round him, of his height
    float middle = 0.52f;    // of his height: where the eye looks
    float down = 0;          // degrees that it looks down
    float faces = 160;       // degrees: he doesn't look straight at one
    bool hasGround = false;  // a stone to stand on
    double greetsAfter = 1;  // seconds after his arrival
    float statuesTurn = 0;   // degrees a second, until a finger turns them
    bool isPortrait = false; // head and shoulders only
    Color behind = kClear;
};

// Somebody in person, with those who stand beside him. The latest wish wins, however long the models take to arrive; until
// then whoever stands there stays. A statue that is to come to life bursts as soon as the living one is there.
class Stage : public Diorama
{
    PLAIN_COMPONENT(Stage)
    StageLook look;

    void Enter(const StageWish& wish); // for somebody who has just come to look: nobody was here before
    void Show(const StageWish& wish);
    const StageWish& Wish() const { return m_wish; }
    void Clear() { Show({}); }
    bool IsLoading() const;
    bool IsBursting() const { return m_isBursting; }
    Object* Model() const { return m_main ? m_main->Model() : nullptr; } // null until he has arrived
    Event<> onShown;                                                     // he has arrived

    void Turn(float degrees);   // by a finger
    void Cheer();               // something went well
    void SetMoving(bool moves); // else he stands as still as a statue

protected:
    void Created() override;
    void Disabled() override;
    void Update() override;

private:
    ModelSlot& Add(const char* name, const Vec3& place, void (Stage::*onShown)());
    ModelSlot::Wish Main() const { return {.model = m_wish.name, .type = m_wish.as, .awakeningType = m_wish.awakeningType}; }
    void Load();
    void Arrived();
    void Arrange();
    void SetTurn();
    Process Burst();
    void Scatter(float height);
    void Sweep();
    void Perform();
    void Greet();
    void Rest();

    StageWish m_wish;
    Ref<ModelSlot> m_main, m_left, m_right;
    Ref<ModelSlot> m_next; // who steps out of the statue
    Ref<Renderer> m_ground, m_range;
    EffectHandle m_effect;
    Ref<Object> m_splinters;
    EmotePresentation m_emote;
    Process m_burst;
    float m_turned = 0; // degrees
    bool m_isBursting = false, m_moves = true, m_isTouched = false;
};

} // namespace kelmor
