#pragma once

#include "engine/Animator.h"
#include "engine/Component.h"
#include "engine/Renderer.h"

#include <string>
#include <vector>

// Decorations on a realm's field that react to the fight.
//     RealmPropMgr::AddDecorPosition(place, 0);                    the first crystal moves there
//     if (auto* decor = RealmPropMgr::GetRealmPropDecor(0)) decor->BeginFade();
namespace kelmor
{

// Moves on with each step that the player makes: its animator has the triggers "Advance" and "Reset", and the flag
// "Continuous" for when it is decided.
class RealmProp : public Component
{
    PLAIN_COMPONENT(RealmProp)

protected:
    void Enabled() override;
    void Disabled() override;
};

// Marks a place that only the realm knows: where a goblin gathers, where a mage leaps to.
class RealmPropDecor : public Component
{
    COMPONENT(RealmPropDecor)
    std::string gameTag; // "Escape": where goblins leave the field
    int id = 0;          // of the place that it marks
    bool isPlaced = false;
    void BeginFade() const;
    void Pulse(bool isOn) const;

protected:
    void Enabled() override;
    void Disabled() override;
};

class RealmPropMgr
{
public:
    static void OnPropAdvance();
    static void OnPropContinuous(bool isOn);
    static void OnPropReset();

    static void ClearDecorPositions(); // each may be placed anew
    // Moves the next free decoration to this position, or the next one that is created.
    static void AddDecorPosition(const Vec3& place, int id);
    static RealmPropDecor* GetRealmPropDecor(int id); // the first one with this id; null: none
    static std::vector<RealmPropDecor*> FindRealmDecors(std::string_view gameTag);
};

// Changes the colour of an object and restores it at the end.
class RealmColor : public Component
{
    PLAIN_COMPONENT(RealmColor)
    float seconds = 1;

protected:
    void Enabled() override;
    void Disabled() override;
    void Show(const Color& color, float share);

private:
    std::vector<std::pair<Ref<Renderer>, Color>> m_parts; // with their own colours
};

// Fades a crystal once, when no goblin gathers there any more.
class RealmCrystalFader : public RealmColor
{
    COMPONENT(RealmCrystalFader)
    Color color{34 / 255.0f, 31 / 255.0f, 125 / 255.0f, 1};
    void BeginFade() { m_isActive = true; }

protected:
    void Enabled() override;
    void Update() override;

private:
    float m_time = 0;
    bool m_isActive = false;
};

// Pulses as long as an enemy is expected at this place, and finishes the last pulse.
class RealmEmblemPulse : public RealmColor
{
    COMPONENT(RealmEmblemPulse)
    Color restColor = kBlack, pulseColor = kWhite;
    void Pulse(bool isOn) { m_isActive = isOn; }

protected:
    void Enabled() override;
    void Update() override;

private:
    float m_time = 0;
    bool m_isActive = false;
};

} // namespace kelmor
