#pragma once

#include "assets/Effects.h"
#include "assets/ModelSlot.h"
#include "engine/ui/UIButton.h"
#include "ui/Screens.h"
#include "ui/tools/TestPanel.h"

// Effects one by one, outside of any place of the game.
//     ./play --scene Effects
namespace kelmor
{

// One on a button, between two layers of the interface.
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

// Plays one when it is told to; a looping one ends after its time.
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

// All of a list, one after the other, for ever.
class FXTester : public Component
{
    COMPONENT(FXTester)
    std::vector<std::string> fxs;
    float interval = 5, idle = 2; // seconds that each is shown, and between two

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

// A statue that flies into pieces.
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
