#include "app/scenes/SmallTools.h"

#include "app/Launch.h"
#include "collection/heroscreen/AbilityWindow.h"
#include "core/GameModes.h"
#include "engine/Engine.h"
#include "engine/Fog.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Template.h"

#include <fmt/format.h>

namespace kelmor
{

// ---- a house

void TestBuildingDamage::Describe(Type<Self>& type)
{
    type.Fields<&Self::targetRenderer, &Self::damagedColor, &Self::damagedEffect>();
}

void TestBuildingDamage::OnDamage()
{
    targetRenderer->Override(kMainColor, damagedColor);
    if (!m_effect.IsPlaying() && !damagedEffect.empty()) m_effect = PlayEffect(damagedEffect, targetRenderer->GetObject());
}
void TestBuildingDamage::OnRecover()
{
    targetRenderer->SetOverrides({});
    m_effect.Stop();
}
void TestBuildingDamage::Tell(TestPanel& panel)
{
    if (panel.Button("Damage")) OnDamage();
    if (panel.Button("Recover")) OnRecover();
    if (panel.Button("Loading screen")) ShowLoading(TestLoadingTask::Make(GetObject(), 3), "test");
}

TestLoadingTask& TestLoadingTask::Make(Object& where, double duration)
{
    auto& task = where.GetOrAdd<TestLoadingTask>();
    task.m_startTime = Clock::Game();
    task.m_duration = duration;
    return task;
}
float TestLoadingTask::TaskProgress() const
{
    return static_cast<float>(std::clamp((Clock::Game() - m_startTime) / m_duration, 0.0, 1.0));
}

// ---- the scene

void EnvTestTool::Describe(Type<Self>& type) { type.Fields<&Self::objects>(); }

void EnvTestTool::Tell(TestPanel& panel)
{
    for (const Ref<Object>& object : objects)
        if (object && panel.Button(object->Name(), object->IsActive())) object->SetActive(!object->IsActiveSelf());
    const int lod = ShaderLodTestMgr::MaximumLod();
    if (panel.Button("LOD=" + std::to_string(lod))) ShaderLodTestMgr::SetMaximumLod(lod == 100 ? 300 : 100);
    if (panel.Button("FOG", Fog::isAllowed)) Fog::isAllowed = !Fog::isAllowed;
}

// Maps the three levels of detail to the usual numbers.
int ShaderLodTestMgr::MaximumLod()
{
    return SceneLook::detail == SceneLook::Detail::Low ? 100 : SceneLook::detail == SceneLook::Detail::Usual ? 300 : 600;
}
void ShaderLodTestMgr::SetMaximumLod(int lod)
{
    SceneLook::detail = lod < 200 ? SceneLook::Detail::Low : lod < 400 ? SceneLook::Detail::Usual : SceneLook::Detail::Full;
}
void ShaderLodTestMgr::Tell(TestPanel& panel)
{
    for (const int lod : LODS)
        if (panel.Button("LOD " + std::to_string(lod), lod <= MaximumLod())) SetMaximumLod(lod);
}

// ---- arranging heroes

void SortHero::Describe(Type<Self>& type) { type.Fields<&Self::num>(); }

void SortHero::SortHeroStart()
{
    constexpr int kApart = 5;
    int i = 0;
    for (Object* child : GetObject().Children()) {
        child->SetPosition(Vec3(i / num * kApart, 0, i % num * kApart));
        ++i;
    }
}

void Intro::Describe(Type<Self>& type) { type.Fields<&Self::unitRoot>(); }

void Intro::Update()
{
    if (!unitRoot || unitRoot->Children().empty()) return;
    if (Input::WentDown(Key::Space)) CopyOf(*unitRoot->Children().front(), unitRoot.Get());
    if (Input::WentDown(Key::Backspace) && unitRoot->Children().size() > 1) unitRoot->Children().back()->DestroyNow();
    if (SortHero* lines = unitRoot->Get<SortHero>()) lines->SortHeroStart();
}
void Intro::Tell(TestPanel& panel)
{
    panel.Words(fmt::format("\"Space\": Add Unit\n\"Backspace\": Del Unit\nUnit Count: {}",
                            unitRoot ? unitRoot->Children().size() : 0));
}

// ---- abilities

static IAbilityPreview* FindWindow()
{
    const auto windows = Object::FindAll<IAbilityPreview>();
    return windows.empty() ? nullptr : windows.front();
}

void AbilityWindowDebugUI::Describe(Type<Self>& type) { type.Fields<&Self::ability, &Self::character>(); }

void AbilityWindowDebugUI::CreateHero()
{
    if (IAbilityPreview* window = FindWindow()) window->CreateHero(character, "", ability);
}

void AbilityWindowDebugUI::Tell(TestPanel& panel)
{
    panel.Field(ability);
    panel.Field(character);
    if (panel.Button("Create Hero")) CreateHero();
    if (panel.Button("Fire Ability"))
        if (IAbilityPreview* window = FindWindow()) window->FireAbility();
}

// ---- ways out

void ButtonEnterManor::Tell(TestPanel& panel)
{
    if (panel.Button("Enter the city") && GameModes::Current() != proto::GAMEMODE_BATTLE)
        GameModes::Instance().ChangeGameMode(proto::GAMEMODE_MANOR);
}

void ButtonTestDebug::Describe(Type<Self>& type) { type.Fields<&Self::clickMessage>(); }
void ButtonTestDebug::Tell(TestPanel& panel)
{
    if (panel.Button(clickMessage) && !GetObject().SendUp(FindMessage(clickMessage), nullptr))
        LogError("Nobody knows '{}'", clickMessage);
}

} // namespace kelmor
