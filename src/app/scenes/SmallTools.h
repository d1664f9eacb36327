#pragma once

#include "assets/Effects.h"
#include "core/ITask.h"
#include "engine/Renderer.h"
#include "ui/tools/TestPanel.h"

// Several small tools in one scene.
//     ./play --scene Tools
namespace kelmor
{

// Damages and repairs a building.
class TestBuildingDamage : public TestPage
{
    COMPONENT(TestBuildingDamage)
    Ref<Renderer> targetRenderer;
    Color damagedColor = Color::Hex(0x5A4A42);
    std::string damagedEffect;

    void OnDamage();
    void OnRecover();
    void Tell(TestPanel& panel) override;

private:
    EffectHandle m_effect;
};

// Keeps the loading screen open for a given time.
class TestLoadingTask : public Component, public ITask
{
    PLAIN_COMPONENT(TestLoadingTask)
    static TestLoadingTask& Make(Object& where, double duration); // game seconds
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override;
    std::string TaskDescription() const override { return "This is a test loading task!"; }

private:
    double m_startTime = 0, m_duration = 1;
};

// Switches objects of the scene, their shader quality and the fog.
class EnvTestTool : public TestPage
{
    COMPONENT(EnvTestTool)
    std::vector<Ref<Object>> objects;
    void Tell(TestPanel& panel) override;
};

class ShaderLodTestMgr : public TestPage
{
    PLAIN_COMPONENT(ShaderLodTestMgr)
    static constexpr std::array LODS{600, 500, 400, 300, 200, 150, 100, 0};
    static int MaximumLod();
    static void SetMaximumLod(int lod);
    void Tell(TestPanel& panel) override;
};

// Arranges its children in lines.
class SortHero : public Component
{
    COMPONENT(SortHero)
    int num = 5; // per line
    void SortHeroStart();

protected:
    void Started() override { SortHeroStart(); }
};

class Intro : public TestPage
{
    COMPONENT(Intro)
    Ref<Object> unitRoot; // the first one is copied
    void Tell(TestPanel& panel) override;

protected:
    void Update() override;
};

// Shows heroes' abilities.
class AbilityWindowDebugUI : public TestPage
{
    COMPONENT(AbilityWindowDebugUI)
    std::string ability = "Hero11_1_Active", character = "RIG_HC002_L01";
    void Tell(TestPanel& panel) override;

protected:
    void Ready() override { CreateHero(); }

private:
    void CreateHero();
};

// Returns to the game. Further buttons send a message upwards.
class ButtonEnterManor : public TestPage
{
    PLAIN_COMPONENT(ButtonEnterManor)
    void Tell(TestPanel& panel) override;
};
class ButtonTestDebug : public TestPage
{
    COMPONENT(ButtonTestDebug)
    std::string clickMessage;
    void Tell(TestPanel& panel) override;
};

} // namespace kelmor
