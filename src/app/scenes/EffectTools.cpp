#include "app/scenes/EffectTools.h"

#include "assets/AnimatorProxy.h"
#include "assets/effects/FXMgr.h"
#include "battle/CombatTimebase.h"
#include "core/Game.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Physics.h"
#include "engine/Random.h"
#include "engine/Renderer.h"
#include "ui/GameUI.h"

namespace kelmor
{

// ---- on a button

void GameDialogFXTest::Describe(Type<Self>& type)
{
    type.Button<&Self::buttonFX>(&Self::CreateFX);
    type.Button<&Self::buttonClose>(&Self::Close);
    type.Text<&Self::buttonFX>("CONSOLE/EFFECT");
    type.Fields<&Self::effectName>();
}

void GameDialogFXTest::CreateFX()
{
    m_levelUpFx.Stop();
    m_levelUpFx = PlayEffect(effectName, buttonFX->GetObject());
}

static const Feature tools = [](Game& game) { game.dialogs.Add<GameDialogFXTest>("FXTest"); };

// ---- in the world

void FXTestPlayer::Describe(Type<Self>& type) { type.Fields<&Self::looping, &Self::runTime, &Self::fxName>(); }

void FXTestPlayer::PlayFX()
{
    if (m_active || fxName.empty()) return;
    Log("Playing {}", fxName);
    m_fx = PlayEffect(fxName, GetObject());
    m_active = m_fx.IsPlaying();
}

void FXTestPlayer::Update()
{
    if (!m_active) return;
    m_elapsedTime += static_cast<float>(Clock::Frame());
    if (looping && !m_waitingForEnd && m_elapsedTime >= runTime) {
        if (FXInstance* effect = FXMgr::Find(m_fx.Id())) effect->EndFX(); // what flies lives out its life
        m_waitingForEnd = true;
        Log("Anim {} Stopped.", fxName);
    } else if (!m_fx.IsPlaying()) {
        Log("Anim {} Done.", fxName);
        Reset();
    }
}

void FXTestPlayer::Reset()
{
    m_fx.Stop();
    m_elapsedTime = 0;
    m_active = m_waitingForEnd = false;
}

void FXTestPlayer::Tell(TestPanel& panel)
{
    panel.Field(fxName);
    if (panel.Button("PlayFX")) PlayFX();
    if (panel.Button("Reset")) Reset();
    if (panel.Button("On a button")) GameUI::OpenDialog("FXTest");
}

void FXTester::Describe(Type<Self>& type) { type.Fields<&Self::fxs, &Self::interval, &Self::idle>(); }

void FXTester::Next()
{
    if (fxs.empty()) return;
    m_index = (m_index + 1) % static_cast<int>(fxs.size());
    m_fx = PlayEffect(fxs[static_cast<std::size_t>(m_index)], GetObject());
    Later(interval, &Self::StopCurrent);
}

void FXTester::StopCurrent()
{
    DestroyFX();
    Later(idle, &Self::Next);
}

// ---- a death

void DeathFxTester::Describe(Type<Self>& type) { type.Fields<&Self::modelName>(); }

void DeathFxTester::Ready()
{
    CombatTimebase::Instance(); // the effects run on the battle's clock
    m_character = GetObject().GetOrAdd<ModelSlot>();
    m_character->Show({.model = modelName, .type = LoadType::Combat});
}

void DeathFxTester::BeginTest()
{
    Object* model = m_character ? m_character->Model() : nullptr;
    if (!model) return;
    AnimatorProxy(*model).SetTrigger(Name("Die"));
    m_death = DeathFx::OfCommander(*model);
    m_death.Start();
}

void DeathFxTester::EndTest()
{
    const Object* model = m_character ? m_character->Model() : nullptr;
    if (!model) return;
    m_death.Restore();
    const AnimatorProxy animator(*model);
    if (!animator.IsState(Name("Idle"))) animator.SetTrigger(Name("Reset"));
}

void DeathFxTester::Tell(TestPanel& panel)
{
    if (panel.Button("BeginTest")) BeginTest();
    if (panel.Button("EndTest")) EndTest();
}

// ---- a statue

void ExploderTest::Describe(Type<Self>& type) { type.Fields<&Self::modelName>(); }

void ExploderTest::Created()
{
    m_character = Object::Make("statue", &GetObject()).Add<ModelSlot>();
    On(m_character->onShown, &Self::OnHeroLoaded);
}

void ExploderTest::Create()
{
    if (m_character->IsLoading()) return;
    for (const Ref<Object>& piece : std::exchange(m_pieces, {}))
        if (piece) piece->Destroy();
    m_character->Clear();
    m_character->Show({.model = modelName, .type = LoadType::Statue});
}

void ExploderTest::OnHeroLoaded(Object* const& model)
{
    if (model) m_character->GetObject().SetLocalRotation(TurnAbout(kUp, 135));
}

// Replaces the model by blocks that fly apart and fall.
void ExploderTest::Explode()
{
    const Object* model = m_character->Model();
    if (!model) return;
    constexpr int kPieces = 40;
    constexpr float kTall = 2, kWide = 0.5f, kFast = 5;
    for (int i = 0; i < kPieces; ++i) {
        const Vec3 from(Random::Real(-kWide, kWide), Random::Real(0.0f, kTall), Random::Real(-kWide, kWide));
        Object& piece = *m_pieces.emplace_back(Object::Make("piece", &GetObject()));
        piece.SetLocalPosition(from);
        piece.Add<Renderer>().SetLook({.size = Vec3(Random::Real(0.08f, 0.25f)), .color = Color::Hex(0xB9B4A8)});
        auto& body = piece.Add<Body>();
        body.velocity = Direction(from - Vec3(0, kTall / 3, 0)) * Random::Real(kFast / 2, kFast);
        body.turning = from * 300.0f;
    }
    m_character->Clear();
}

void ExploderTest::Tell(TestPanel& panel)
{
    if (panel.Button("Create")) Create();
    if (panel.Button("Explode")) Explode();
}

} // namespace kelmor
