#include "ui/stage/UIStage.h"

#include "assets/AnimatorProxy.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Process.h"
#include "engine/Random.h"
#include "engine/Renderer.h"
#include "engine/Tween.h"
#include "engine/ui/UITouch.h"

#include <cmath>

namespace kelmor
{

namespace
{
constexpr float kRoom = 1.25f, kMoves = 1.42f; // round him, of his height; where he lifts what he holds
constexpr float kSide = 160;                   // degrees: he doesn't look straight at one
constexpr float kDown = 7;                     // degrees that the eye looks down where he stands on something
constexpr float kTurnsBy = 0.5f;               // degrees a pixel
constexpr double kShakes = 0.6;                // seconds until a statue bursts
constexpr double kGreetsAfter = 1;             // seconds after his arrival
constexpr double kCheers = 1.6;                // seconds
constexpr int kSplinters = 26;
constexpr double kFlies = 1.1; // seconds that they fly
const Name kVictory{"Victory"}, kReset{"Reset"};
} // namespace

void UIStage::Describe(Type<Self>& type)
{
    type.Fields<&Self::hasGround>();
    type.On(OnDrag_, &Self::Turn);
}

void UIStage::Disabled()
{
    UISceneView::Disabled();
    if (!std::exchange(m_isBursting, false) || Engine::IsQuitting()) return;
    Load(); // whoever comes back finds him alive
}

ModelSlot& UIStage::Slot(Ref<ModelSlot>& slot, const char* name, const Vec3& place)
{
    if (!slot) {
        slot = Object::Make(name, &Scene()).Add<ModelSlot>();
        slot->GetObject().SetLocalPosition(place);
        slot->GetObject().SetLocalRotation(TurnAbout(kUp, kSide));
    }
    return *slot;
}

void UIStage::Show(StageWish wish)
{
    if (wish == m_wish) return;
    const bool comesToLife =
        m_wish.as == LoadType::Statue && wish.as == LoadType::Viewer && wish.name == m_wish.name && Model() && IsActive();
    const bool isAnother = wish.name != m_wish.name;
    m_wish = std::move(wish);
    if (m_isBursting && !isAnother) return;
    m_isBursting = false;
    if (comesToLife) {
        Burst();
        return;
    }
    if (isAnother) m_turned = 0;
    Load();
}

void UIStage::Load()
{
    if (m_wish.name.empty() && !m_main) return;
    if (!MakeScene()) return;
    ModelSlot& main = Slot(m_main, "who", Vec3(0));
    On(main.onShown, &Self::Arrived);
    main.Show({.model = m_wish.name, .type = m_wish.as, .awakeningType = m_wish.awakeningType});
    if (m_left || !m_wish.left.empty()) Slot(m_left, "left", {-1.5f, 0, 1.1f}).Show({.model = m_wish.left});
    if (m_right || !m_wish.right.empty()) Slot(m_right, "right", {1.5f, 0, 1.1f}).Show({.model = m_wish.right});
}

void UIStage::Arrived(Object* model)
{
    if (!model) return;
    const CharacterDef::Info& info = CharacterDef::GetInfo(m_wish.name);
    m_main->GetObject().SetLocalRotation(TurnAbout(kUp, kSide + info.viewerRotateAngle + m_turned));
    const float far = info.boundsY * (hasGround ? kMoves : kRoom) / 2 / std::tan(glm::radians(Eye().fieldOfView / 2));
    const Quat look = TurnAbout(kRight, hasGround ? kDown : 0);
    Eye().GetObject().SetLocalRotation(look);
    Eye().GetObject().SetLocalPosition(Vec3(0, info.boundsY * (hasGround ? 0.5f : 0.52f), 0) - look * kForward * far);
    if (hasGround && !Scene().Child("ground")) {
        auto& ground = Object::Make("ground", &Scene()).Add<Renderer>();
        ground.SetLook({.form = Renderer::Form::Drum, .size = {3, 0.16f, 3}, .color = Color::Hex(0x5A6B8C)});
        ground.GetObject().SetLocalPosition({0, -0.17f, 0});
    }
    Changed();
    Cancel(&Self::Greet);
    if (m_wish.greets && m_wish.as == LoadType::Viewer) Later(kGreetsAfter, &Self::Greet);
}

void UIStage::Turn(const Vec2& pixels)
{
    if (!m_main) return;
    m_turned -= pixels.x * kTurnsBy;
    m_main->GetObject().SetLocalRotation(
        TurnAbout(kUp, kSide + CharacterDef::GetInfo(m_wish.name).viewerRotateAngle + m_turned));
}

// ---- what he does

void UIStage::Greet()
{
    if (IsActive()) Cheer();
}

void UIStage::Cheer()
{
    if (!Model() || m_wish.as == LoadType::Statue) return;
    AnimatorProxy(*Model()).SetTrigger(kVictory);
    Cancel(&Self::Rest);
    Later(kCheers, &Self::Rest);
}

void UIStage::Rest()
{
    if (Model()) AnimatorProxy(*Model()).SetTrigger(kReset);
}

// It trembles, flies apart, and he steps out of it.
Process UIStage::Burst()
{
    m_isBursting = true;
    Tweens::Shake(*Model(), Vec3(0.12f, 0.03f, 0.05f), {.seconds = kShakes * 1.5, .name = "Burst"});
    co_await Seconds(kShakes);
    if (!std::exchange(m_isBursting, false)) co_return; // somebody else stands here by now
    Scatter(CharacterDef::GetInfo(m_wish.name).boundsY);
    Load();
}

void UIStage::Scatter(float height)
{
    Sweep();
    m_splinters = Object::Make("splinters", &Scene());
    for (int i = 0; i < kSplinters; ++i) {
        Object& splinter = Object::Make("splinter", m_splinters.Get());
        const float size = Random::Real(0.12f, 0.34f);
        splinter.Add<Renderer>().SetLook(
            {.form = Renderer::Form::Rock, .size = Vec3(size), .color = Color::Hex(i % 3 ? 0xA9A69C : 0xD8D3C4)});
        const Vec3 from(Random::Real(-0.5f, 0.5f), Random::Real(0.2f, height), Random::Real(-0.4f, 0.4f));
        const Vec3 away(from.x * 5 + Random::Real(-0.8f, 0.8f), from.y * 0.9f + Random::Real(-0.6f, 0.9f), from.z * 5 - 0.6f);
        splinter.SetLocalPosition(from);
        Tweens::Move(splinter, away, {.seconds = kFlies, .ease = Ease::OutExpo});
        Tweens::TurnBy(splinter, Vec3(Random::Real(-1, 1), Random::Real(-1, 1), 0), {.seconds = kFlies});
        Tweens::Scale(splinter, Vec3(0), {.seconds = 0.6, .delay = 0.5, .ease = Ease::InQuad});
    }
    Later(kFlies, &Self::Sweep);
}

void UIStage::Sweep()
{
    if (m_splinters) m_splinters->Destroy();
    m_splinters = nullptr;
}

} // namespace kelmor
