#include "collection/chests/GameTreasurePlatform.h"

#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/UIRoot.h"
#include "platform/Sound.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

namespace
{
const Name kOpen{"Open"}, kClose{"Close"}, kStand{"Stand"}, kRattle{"Rattle"};
constexpr Vec3 kPlace{-800, 1000, 0}; // far from any world
constexpr double kTurns = 0.6;        // seconds
constexpr double kTrembles = 0.62;    // until the lid flies up
constexpr double kCameraWaits = 0.3;  // and then looks in
Ref<GameTreasurePlatform> s_current;
std::vector<Ref<UITreasureView>> s_views;
} // namespace

// ---- the room

void GameTreasurePlatform::Describe(Type<Self>& type)
{
    type.Fields<&Self::platformCamera, &Self::rotateAxis, &Self::fxAnchor, &Self::cameraPlace, &Self::cameraFar,
                &Self::cameraClose, &Self::lamp, &Self::chests, &Self::fxWhenOpen, &Self::fxWhenGrandOpen, &Self::fxOfLid>();
}

void GameTreasurePlatform::Created()
{
    if (platformCamera) platformCamera->stage = GetObject(); // however lively the city above
    Repeat(2.5, 4, &Self::Rattle);
}

GameTreasurePlatform* GameTreasurePlatform::Current() { return s_current.Get(); }

const GameTreasurePlatform::Chest* GameTreasurePlatform::Find(std::string_view id) const
{
    return FindIn(chests, id, &Chest::id);
}

float GameTreasurePlatform::getMinRotAngle(float degree, float yDegree)
{
    const float current = yDegree < 0 ? yDegree + 360 : yDegree;
    const float alternative = degree >= 0 ? degree - 360 : degree + 360;
    const float plain = degree < 0 ? degree + 360 : degree;
    return std::abs(current - alternative) <= std::abs(current - plain) ? alternative : degree;
}

Process GameTreasurePlatform::TurnTo(std::string id, bool immediately)
{
    const Chest* chest = Find(id);
    if (!chest || !rotateAxis) co_return;
    const float now = AnglesOf(rotateAxis->LocalRotation()).y;
    const float goal = getMinRotAngle(chest->degree, now);
    const float way = std::abs(std::remainder(goal - now, 360.0f));
    if (immediately || way < 1) {
        Tweens::Stop(*rotateAxis, "focus");
        rotateAxis->SetLocalRotation(TurnAbout(kUp, goal));
        co_return;
    }
    Tweens::Turn(*rotateAxis, {0, goal, 0}, {.seconds = kTurns, .ease = Ease::InOutQuad, .name = "focus"});
    co_await Seconds(kTurns);
}

Outcome<bool> GameTreasurePlatform::Open(const std::string& id, bool grand)
{
    const Chest* chest = Find(id);
    if (!chest || !chest->animator) return false;
    best = 0;
    m_open = chest->animator;
    chest->animator->ResetTrigger(kClose); // it would shut the lid again if the chest wasn't open yet
    chest->animator->SetTrigger(kOpen);
    if (fxAnchor) PlayEffect(grand ? fxWhenGrandOpen : fxWhenOpen, *fxAnchor);
    onOpenTrigger(grand);
    Resolver<bool> opened;
    const Outcome<bool> end = opened.GetOutcome();
    m_opening.Stop();
    m_opening = Play(chest->animator, grand, std::move(opened));
    return end;
}

// The room darkens while the chest trembles. Then light shines from the chest.
Process GameTreasurePlatform::Play(Ref<Animator> chest, bool grand, Resolver<bool> opened)
{
    if (!GameUI::SkipUnlockAnimation()) {
        Shine(0.45f, 0.5f);
        PlayUISound("chest_trembles");
        co_await Seconds(kTrembles);
    }
    PlayUISound(grand ? "chest_opened_multiple" : "chest_opened_one");
    if (fxAnchor && !fxOfLid.empty())
        PlayEffect(fxOfLid[std::min(static_cast<std::size_t>(std::max(best, 0)), fxOfLid.size() - 1)], *fxAnchor);
    if (platformCamera)
        Tweens::Shake(platformCamera->GetObject(), Vec3(grand ? 0.22f : 0.12f), {.seconds = 0.4, .name = "shake"});
    Shine(0.08f, 1.5f);
    opened.Resolve(true);
    co_await Seconds(kCameraWaits);
    Shine(0.9f, 0.8f);
    if (cameraPlace && cameraClose) {
        Tweens::Move(*cameraPlace, cameraClose->LocalPosition(), {.seconds = 0.8, .ease = Ease::InOutQuad, .name = "look"});
        Tweens::Turn(*cameraPlace, AnglesOf(cameraClose->LocalRotation()),
                     {.seconds = 0.8, .ease = Ease::InOutQuad, .name = "turn"});
    }
}

// Now and then one that could be opened reminds of itself.
void GameTreasurePlatform::Rattle()
{
    if (m_open || chests.empty()) return;
    const Chest& chest = chests[static_cast<std::size_t>(Random::Whole(0, static_cast<int>(chests.size())))];
    if (chest.animator && chest.shineFx && chest.shineFx->IsActive()) chest.animator->SetTrigger(kRattle);
}

void GameTreasurePlatform::StandOpen(const std::string& id)
{
    const Chest* chest = Find(id);
    if (!chest || !chest->animator || !rotateAxis) return;
    rotateAxis->SetLocalRotation(TurnAbout(kUp, chest->degree));
    m_open = chest->animator;
    m_open->ResetTrigger(kClose);
    m_open->Play(kStand);
    if (fxAnchor && !fxOfLid.empty()) PlayEffect(fxOfLid.back(), *fxAnchor);
    if (!cameraPlace || !cameraClose) return;
    cameraPlace->SetLocalPosition(cameraClose->LocalPosition());
    cameraPlace->SetLocalRotation(cameraClose->LocalRotation());
}

void GameTreasurePlatform::Close()
{
    m_opening.Stop();
    if (m_open) {
        m_open->ResetTrigger(kOpen);
        m_open->SetTrigger(kClose);
    }
    m_open = nullptr;
    Shine(0.5f, 1);
    if (!cameraPlace || !cameraFar) return;
    Tweens::Move(*cameraPlace, cameraFar->LocalPosition(), {.seconds = 0.5, .ease = Ease::InOutQuad, .name = "look"});
    Tweens::Turn(*cameraPlace, AnglesOf(cameraFar->LocalRotation()), {.seconds = 0.5, .ease = Ease::InOutQuad, .name = "turn"});
}

void GameTreasurePlatform::Shine(float seconds, float strength)
{
    if (lamp)
        Tweens::Value(lamp->GetObject(), m_lamp, strength, {.seconds = seconds, .ease = Ease::OutQuad, .name = "light"})
            .OnStep(*this, &Self::SetLamp);
}

void GameTreasurePlatform::SetLamp(float strength)
{
    m_lamp = strength;
    lamp->strength = strength;
}

void GameTreasurePlatform::SetFX(std::string_view id, bool shines)
{
    if (const Chest* chest = Find(id); chest && chest->shineFx) chest->shineFx->SetActive(shines);
}

// Switches off drawing and touches of the city behind the room, and the room's light and fog when it is left.
void GameTreasurePlatform::SetSeen(bool isSeen)
{
    if (isSeen)
        for (Camera* camera : Camera::All())
            if (!camera->Target() && platformCamera != camera) m_covered.emplace_back(*camera);
    for (const Ref<Camera>& camera : m_covered)
        if (camera) camera->SetEnabled(!isSeen);
    if (!isSeen) m_covered.clear();
    if (platformCamera) platformCamera->SetEnabled(isSeen);
    if (lamp) lamp->SetEnabled(isSeen);
    if (auto* air = GetObject().Get<Atmosphere>()) air->SetEnabled(isSeen);
}

void GameTreasurePlatform::LeaveIfUnseen()
{
    if (s_views.empty()) GetObject().Destroy();
}

// ---- where it is seen

void UITreasureView::Enabled()
{
    UIWidget::Enabled();
    if (!s_current || s_current->GetObject().IsDestroying()) {
        const TemplatePtr source = FindTemplate("treasure_room");
        Object* room = source ? &source->Copy() : nullptr;
        if (room) room->SetLocalPosition(kPlace);
        s_current = room ? room->Get<GameTreasurePlatform>() : nullptr;
    }
    m_room = s_current;
    s_views.emplace_back(*this);
    if (m_room && s_views.size() == 1) m_room->SetSeen(true);
    On(UIRoot::OnScreenResized(), &Self::Fit);
    Fit();
}

void UITreasureView::Disabled()
{
    UIWidget::Disabled();
    Off(UIRoot::OnScreenResized(), &Self::Fit);
    std::erase_if(s_views, [this](const Ref<UITreasureView>& view) { return !view || view == this; });
    if (!m_room || !s_views.empty() || Engine::IsQuitting()) return;
    m_room->SetSeen(false);
    m_room->Later(0, &GameTreasurePlatform::LeaveIfUnseen); // another screen may show it at once
}

void UITreasureView::Fit()
{
    if (const UIRoot* root = UIRoot::Above(GetObject())) SetSize({root->ActiveWidth(), root->ActiveHeight()});
}

} // namespace kelmor
