#pragma once

#include "assets/Effects.h"
#include "assets/ModelSlot.h"
#include "battle/army/DeathFx.h"
#include "engine/ui/UIButton.h"
#include "ui/Screens.h"
#include "ui/tools/TestPanel.h"

// Shows single effects.
//     ./play --scene Effects
namespace kelmor
{

// An effect on a button, between two layers of the UI.
class GameDialogFXTest : public Component, public IGameDialog
{
    COMPONENT(GameDialogFXTest)
    Ref<UIButton> buttonFX, buttonClose;
    std::string effectName = "fx_ui_report_hero_levelup";

    void CreateFX();
    void OnOpen(const Passby&) override {}

private:
    EffectHandle m_levelUpFx;
};

// Plays an effect by its name. Looping ones end after runTime.
class FXTestPlayer : public TestPage
{
    COMPONENT(FXTestPlayer)
    bool looping = false;
    float runTime = 3; // seconds
    std::string fxName;

    void PlayFX();
    void Reset();
    bool IsActive() const { return m_fx.IsPlaying(); }
    void Tell(TestPanel& panel) override;

protected:
    void Update() override;

private:
    EffectHandle m_fx;
    float m_elapsedTime = 0;
    bool m_active = false, m_waitingForEnd = false;
};

// Plays a list of effects repeatedly.
class FXTester : public Component
{
    COMPONENT(FXTester)
    std::vector<std::string> fxs;
    float interval = 5, idle = 2; // seconds for each effect, and between two

protected:
    void Started() override { Later(idle, &Self::Next); }
    void Disabled() override { DestroyFX(); }

private:
    void Next();
    void StopCurrent();
    void DestroyFX() { m_fx.Stop(); }
    int m_index = -1;
    EffectHandle m_fx;
};

// A model that dies and rises again.
class DeathFxTester : public TestPage
{
    COMPONENT(DeathFxTester)
    std::string modelName;

    void BeginTest();
    void EndTest();
    void Tell(TestPanel& panel) override;

protected:
    void Ready() override;

private:
    Ref<ModelSlot> m_character;
    DeathFx m_death;
};

// A statue that bursts.
class ExploderTest : public TestPage
{
    COMPONENT(ExploderTest)
    std::string modelName;

    void Create();
    void Explode();
    void Tell(TestPanel& panel) override;

protected:
    void Created() override;
    void Ready() override { Create(); }

private:
    void OnHeroLoaded(Object* const& model);
    Ref<ModelSlot> m_character;
    std::vector<Ref<Object>> m_pieces;
};

} // namespace kelmor
