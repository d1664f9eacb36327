#include "ui/stage/Stage.h"

#include "assets/AnimatorProxy.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Puppet.h"
#include "engine/Random.h"
#include "engine/Renderer.h"
#include "engine/Tween.h"
#include "platform/Sound.h"

#include <cmath>

namespace kelmor
{

namespace
{
constexpr float kBehind = 1.1f; // distance of soldiers behind the hero
constexpr float kAir = 1.04f;   // margin around equipment
constexpr float kRaised = 0.2f; // room for gestures: a staff above the head is raised by this share of what stands above it
constexpr float kGroundShare = 0.92f; // of the picture's width: the ground isn't cut off at its edges
constexpr double kShakes = 0.6;       // seconds until a statue bursts
constexpr double kCheers = 1.6;
constexpr int kSplinters = 26;
constexpr double kFlies = 1.1; // seconds that they fly
const Color kGround = Color::Hex(0x5A6B8C);
const Name kVictory{"Victory"}, kReset{"Reset"};
} // namespace

void Stage::Created()
{
    Diorama::Created();
    m_main = Add("who", Vec3(0), &Self::Arrived);
}

ModelSlot& Stage::Add(const char* name, const Vec3& place, void (Stage::*onShown)())
{
    auto& slot = Object::Make(name, &GetObject()).Add<ModelSlot>();
    slot.GetObject().SetLocalPosition(place);
    On(slot.onShown, onShown);
    return slot;
}

bool Stage::IsLoading() const { return m_isBursting ? m_next && m_next->IsLoading() : m_main->IsLoading(); }

void Stage::Enter(const StageWish& wish)
{
    m_turned = 0;
    m_isTouched = false;
    // A new viewer hasn't seen the statue, so it doesn't burst.
    if (m_wish.as == LoadType::Statue && wish.as != LoadType::Statue) m_wish = {};
    const bool isThere = wish == m_wish && Model() && !IsLoading();
    Show(wish);
    SetTurn();
    if (isThere) Perform();
}

void Stage::Show(const StageWish& wish)
{
    if (wish == m_wish) return;
    const bool isAnother = wish.name != m_wish.name;
    const bool comesToLife = !isAnother && m_wish.as == LoadType::Statue && wish.as != LoadType::Statue && Model();
    m_wish = wish;
    if (m_isBursting && !isAnother) return; // the latest wish applies when the hero appears
    m_burst.Stop();
    m_isBursting = false;
    if (comesToLife) {
        m_burst = Burst();
        return;
    }
    if (isAnother) {
        m_turned = 0;
        m_isTouched = false;
        Sweep();
    }
    Load();
}

void Stage::Load()
{
    if (IsPending(&Self::Rest)) { // otherwise it would stop the next character's cheering
        Cancel(&Self::Rest);
        Rest();
    }
    Cancel(&Self::Greet);
    m_emote.Clear();
    if (m_next) m_next->Clear();
    m_main->Show(Main());
    const LoadType beside = m_wish.as == LoadType::Statue ? LoadType::Statue : LoadType::Viewer;
    if (m_left || !m_wish.left.empty()) {
        if (!m_left) m_left = Add("left", Vec3(0), &Self::Arrange);
        m_left->Show({.model = m_wish.left, .type = beside});
    }
    if (m_right || !m_wish.right.empty()) {
        if (!m_right) m_right = Add("right", Vec3(0), &Self::Arrange);
        m_right->Show({.model = m_wish.right, .type = beside});
    }
    if (Model() && !m_main->IsLoading()) Arrange(); // the same model, for example in another size
}

void Stage::Arrived()
{
    if (!Model() || m_main->IsLoading() || m_isBursting) return;
    Arrange();
    Perform();
    onShown();
}

// Before an eye that is as near as all of them fit.
void Stage::Arrange()
{
    SetTurn();
    SetMoving(m_moves);
    m_main->GetObject().SetLocalScale(Vec3(m_wish.scale));
    CharacterDef::Info info = CharacterDef::GetInfo(m_wish.name);
    info.boundsY *= m_wish.scale;
    const float half = std::tan(glm::radians(Eye().fieldOfView / 2));
    const float tangent = half * filled.y, across = half * Eye().Aspect() * filled.x;
    float low = info.boundsY * (look.middle - look.room / 2); // the picture begins here
    float far = info.boundsY * look.room / 2 / tangent, room = 0;
    const auto* body = look.isPortrait && Model() ? Model()->GetBelow<Puppet>() : nullptr;
    const int head = body && body->Shape() ? body->Shape()->Find("Head") : -1;
    Eye().isOrthographic = head >= 0; // without perspective, so that equipment in front doesn't cover the face
    if (head >= 0) {
        const float size = Model()->LocalScale().y * 1.25f;
        Eye().orthographicSize = size / 2;
        low = body->PartInWorld(head)[3].y - GetObject().Position().y + size * 0.16f - far * tangent;
    } else if (Model()) {
        Vec2 reach = ReachOf(*Model(), {across, tangent}) * kAir;
        reach.y += std::max(reach.y - info.boundsY, 0.0f) * kRaised;
        far = std::max({far, (reach.y - low) / 2 / tangent, reach.x / across});
        if (m_wish.range != kClear) room = 2 * reach.x + 1; // shows the coloured ground
    }
    // Soldiers frame their hero; among their like they need air round them.
    float beside = -1, wide = std::max(3.0f, room), behind = 0;
    for (const Ref<ModelSlot>& slot : {m_left, m_right}) {
        if (slot && !slot->Wished().model.empty()) {
            const CharacterDef::Info& soldier = CharacterDef::GetInfo(slot->Wished().model);
            const bool isHisLike = info.boundsY <= soldier.boundsY;
            const float away = isHisLike ? 1.15f : 1.5f, air = isHisLike ? 0.8f : 0.1f;
            slot->GetObject().SetLocalPosition({beside * away, 0, kBehind});
            wide = 2 * away + 1.2f;
            behind = kBehind / 2;
            far = std::max(far, (away + soldier.boundsX / 2 + air) / across - kBehind);
        }
        beside = 1;
    }
    far = std::max(far, room / 2 / across);
    wide = std::min(wide, 2 * far * across * kGroundShare);
    const Quat turn = TurnAbout(kRight, look.down);
    Eye().background = look.behind;
    Eye().GetObject().SetLocalRotation(turn);
    const float raised = look.isPortrait ? 0 : info.viewerCameraOffset; // a portrait follows the head
    Eye().GetObject().SetLocalPosition(Vec3(0, low + far * tangent + raised, 0) - turn * kForward * far);
    if (!look.hasGround) return;
    if (!m_ground) m_ground = Object::Make("ground", &GetObject()).Add<Renderer>();
    m_ground->SetLook({.form = Renderer::Form::Drum, .size = {wide, 0.16f, wide}, .color = kGround});
    m_ground->GetObject().SetLocalPosition({0, -0.17f, behind});
    if (m_wish.range == kClear && !m_range) return;
    if (!m_range) m_range = Object::Make("range", &GetObject()).Add<Renderer>();
    m_range->SetLook(
        {.form = Renderer::Form::Disc, .size = {wide - 0.4f, 0, wide - 0.4f}, .color = kGround.Mixed(m_wish.range, 0.4f)});
    m_range->GetObject().SetActive(m_wish.range != kClear);
}

void Stage::SetTurn()
{
    for (const Ref<ModelSlot>& slot : {m_main, m_left, m_right, m_next})
        if (slot)
            slot->GetObject().SetLocalRotation(TurnAbout(
                kUp, look.faces + m_wish.turned + m_turned + CharacterDef::GetInfo(slot->Wished().model).viewerRotateAngle));
}

void Stage::Turn(float degrees)
{
    m_isTouched = true;
    m_turned += degrees;
    SetTurn();
}

void Stage::Update()
{
    if (look.statuesTurn == 0 || m_isTouched || m_wish.as != LoadType::Statue || !Model()) return;
    m_turned += look.statuesTurn * static_cast<float>(Clock::Frame());
    SetTurn();
}

void Stage::SetMoving(bool moves)
{
    m_moves = moves;
    const float speed = moves && m_wish.as != LoadType::Statue ? 1 : 0;
    for (const Ref<ModelSlot>& slot : {m_main, m_left, m_right})
        if (slot && slot->Model()) AnimatorProxy(*slot->Model()).SetSpeed(speed);
}

void Stage::Disabled()
{
    m_emote.Clear();
    m_effect.Stop();
    Cancel(&Self::Greet);
    Cancel(&Self::Rest);
    Sweep();
    if (!std::exchange(m_isBursting, false) || Engine::IsQuitting()) return;
    Load(); // when shown again, the hero is alive
}

// ---- animation

void Stage::Perform()
{
    Cancel(&Self::Greet);
    if (m_wish.as == LoadType::Statue) return;
    if (m_wish.greets) Later(look.greetsAfter, &Self::Greet);
    m_effect.Stop();
    if (!m_wish.effect.empty()) m_effect = PlayEffect(m_wish.effect, *Model());
    if (!m_wish.sound.empty()) PlayBattleSound(m_wish.sound, GetObject(), "UICombat");
}

void Stage::Greet()
{
    if (Model()) m_emote.Play(*Model(), CharacterDef::GetInfo(m_wish.name).emoteFXPack);
}

void Stage::Trigger(const Name& animation)
{
    for (const Ref<ModelSlot>& slot : {m_main, m_left, m_right})
        if (slot && slot->Model()) AnimatorProxy(*slot->Model()).SetTrigger(animation);
}

void Stage::Cheer()
{
    if (!Model() || m_wish.as == LoadType::Statue) return;
    Trigger(kVictory);
    Cancel(&Self::Rest);
    Later(kCheers, &Self::Rest);
}

void Stage::Rest()
{
    for (const Ref<ModelSlot>& slot : {m_main, m_left, m_right}) // a second cheer may still be waiting for the first one's end
        if (slot && slot->Model()) AnimatorProxy(*slot->Model()).ResetTrigger(kVictory);
    Trigger(kReset);
}

// The statue trembles and bursts, and the hero appears.
Process Stage::Burst()
{
    m_isBursting = true;
    if (!m_next) m_next = Add("next", Vec3(0), &Self::Arrived);
    m_next->GetObject().SetActive(false);
    m_next->Show(Main());
    co_await Until([this] { return !m_next->IsLoading(); });
    Tweens::Shake(m_main->GetObject(), Vec3(0.12f, 0.03f, 0.05f), {.seconds = kShakes * 1.5, .name = "Burst"});
    co_await Seconds(kShakes);
    m_isBursting = false;
    Scatter(CharacterDef::GetInfo(m_wish.name).boundsY);
    std::swap(m_main, m_next);
    m_main->GetObject().SetActive(true);
    Load();
    Arrived();
}

void Stage::Scatter(float height)
{
    Sweep();
    m_splinters = Object::Make("splinters", &GetObject());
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

void Stage::Sweep()
{
    Cancel(&Self::Sweep);
    if (m_splinters) m_splinters->Destroy();
    m_splinters = nullptr;
}

} // namespace kelmor
