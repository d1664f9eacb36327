#include "battle/show/camera/CombatCameraControl.h"

#include "assets/Effects.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "battle/army/Commander.h"
#include "battle/flow/CombatMgr.h"
#include "battle/show/camera/CameraInfo.h"
#include "config/SceneTools.h"
#include "engine/Engine.h"
#include "engine/Tween.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
constexpr float kPixelToUnit = 0.02f, kWheelScale = 0.1f; // of a swipe and of a pinch
constexpr float kFieldBoundary = 43;                      // half the field; armies outside are ignored
constexpr float kGlide = 0.5f;                            // seconds back to the normal view
constexpr double kBattleSize = 3, kBattleSizeFast = 6;    // seconds after deploying
constexpr float kHold = 0.5f;                             // seconds after the blow until a close-up ends
constexpr float kTroops = 5;                              // behind their leader
Ref<CombatCameraControl> s_instance;

bool IsFinite(const CameraPose& pose)
{
    const float sum = glm::dot(pose.position, Vec3(1)) + pose.rotation.x + pose.rotation.y + pose.rotation.z + pose.rotation.w +
                      pose.fieldOfView;
    return std::isfinite(sum);
}

// All visible objects of a fighter.
void AddBodies(std::vector<Ref<Object>>& bodies, const ICombatObject& fighter)
{
    bodies.emplace_back(fighter.ICO_SceneObject());
    const Army* army = CombatObjMgr::GetArmy(fighter.ICO_Id);
    if (!army) return;
    if (army->MyCommander) bodies.emplace_back(army->MyCommander->GetObject());
    for (const Ref<Object>& soldier : army->Soldiers.Bodies()) bodies.push_back(soldier);
}

// The targets are shown when the ability takes effect.
void ShowTargets(CloseUp& closeUp, const ICombatObject& caster, const Targets& targets)
{
    constexpr float kMargin = 14, kOfBosses = 12; // units
    Vec3 middle(0);
    float count = 0, reach = 0;
    bool hasBoss = false; // several times as large as a hero
    for (const auto& target : targets)
        if (target && target != &caster) {
            const Army* army = CombatObjMgr::GetArmy(target->ICO_Id);
            middle += target->ICO_Center();
            hasBoss |= army && army->IsBoss;
            ++count;
        }
    if (count == 0) return;
    closeUp.blowPoint = middle / count;
    for (const auto& target : targets)
        if (target) reach = std::max(reach, glm::distance(target->ICO_Center(), closeUp.blowPoint));
    closeUp.blowDistance = reach * 1.5f + kMargin + (hasBoss ? kOfBosses : 0);
    closeUp.blowPoint -= kUp * (hasBoss ? 0.5f : 2.0f); // the cards cover the lower part
}

// Where the flight ends, for the present size of the screen.
Vec3 EndOf(IFieldCamera::Walk walk)
{
    const CameraDeployInfo info = CameraInfo::GetDeployInfo();
    return walk == IFieldCamera::Walk::Defence    ? info.DefendFlyOverEnd
           : walk == IFieldCamera::Walk::Tutorial ? info.TutorialFlyOverEnd
                                                  : info.FlyOverEnd;
}

// Adds a light below the fighters, because the ground is hidden.
void LightUp(const ICombatObject& fighter, const char* effect)
{
    const Army* army = CombatObjMgr::GetArmy(fighter.ICO_Id);
    if (army && army->MyCommander) PlayEffect(effect, army->MyCommander->GetObject());
}
} // namespace

struct CombatCameraControl::Modules
{
    Modules(CameraPose& pose, Camera& camera)
        : normal(pose), transition(pose), deploy(pose, camera.GetObject().Parent()), hero(pose, camera), enemy(pose, camera),
          winners(pose), free(pose)
    {}
    CombatCameraModuleNormal normal;
    CombatCameraModuleTransition transition;
    CombatCameraModuleWalk deploy;
    CombatCameraModulePresentationHero hero;
    CombatCameraModulePresentationEnemy enemy;
    CombatCameraModuleWinners winners;
    CombatCameraModuleMarketing free;
    CombatCameraModulePresentationBase* presentation = &hero; // the latest
};

// ---- life

CombatCameraControl* CombatCameraControl::Instance() { return s_instance.Get(); }

void CombatCameraControl::Watch()
{
    Camera* camera = Camera::Main();
    if (!camera) return;
    auto& control = camera->GetObject().GetOrAdd<CombatCameraControl>();
    control.SetNormalCamera(); // the last fight's end may still be seen
    control.ResetWatcher();
    control.WatchSizeSoon(); // not every fight begins with a flight
}

void CombatCameraControl::Created()
{
    m_camera = GetObject().Get<Camera>();
    if (!m_camera) return Destroy();
    m_pose = {GetObject().Position(), GetObject().Rotation(), m_camera->fieldOfView};
    m_shaker = Object::Make("CameraShaker", GetObject().Parent());
    m_modules = std::make_shared<Modules>(m_pose, *m_camera);
    m_current = &m_modules->normal;
}

void CombatCameraControl::Enabled()
{
    GestureListener::Enabled();
    if (!m_modules) return;
    s_instance = this;
    IAbilityCamera::s_current = this;
    IFieldCamera::s_current = this;
    InitializeFromData();
    m_modules->normal.SetStartingValues(CameraInfo::GetBattleInfo().DistanceStart, Vec3(0));
    m_modules->normal.AlignCamera();
    SetNormalCamera();
    m_modules->normal.OnActivate(); // it may have led from the beginning: not every fight begins with a flight
    ResetWatcher();
    Gestures::GetSettings().swipeWhileDragging = true;
    On(Gestures::OnSwipe(), &CombatCameraControl::OnSwipe);
    On(Gestures::OnPinch(), &CombatCameraControl::OnPinch);
}

void CombatCameraControl::Disabled()
{
    GestureListener::Disabled();
    if (IAbilityCamera::s_current == this) IAbilityCamera::s_current = nullptr;
    if (IFieldCamera::s_current == this) IFieldCamera::s_current = nullptr;
    if (s_instance == this) s_instance = nullptr;
    if (!m_modules || Engine::IsQuitting()) return;
    SetNormalCamera(); // a close-up gives back what it has changed
    ResetWatcher();
    Gestures::GetSettings().swipeWhileDragging = false;
    Off(Gestures::OnSwipe(), &CombatCameraControl::OnSwipe);
    Off(Gestures::OnPinch(), &CombatCameraControl::OnPinch);
}

void CombatCameraControl::InitializeFromData()
{
    m_aspect = CameraInfo::GetAspectSetting();
    const CameraBattleInfo info = CameraInfo::GetBattleInfo();
    CombatCameraModuleNormal& normal = m_modules->normal;
    normal.SetLimits(info.DistanceMin, info.DistanceMax, info.AngleMin, info.AngleMax);
    normal.SetView(info.Rotation, info.FOV);
}

// ---- modules

// The callback for the end of a close-up is called last, because it may start the next one.
void CombatCameraControl::Switch(CombatCameraModuleBase& module)
{
    m_current->OnDeactivate();
    const auto tell = m_current == m_modules->presentation ? m_modules->presentation->TakeOwner() : nullptr;
    m_current = &module;
    m_current->OnActivate();
    if (tell) tell();
}

void CombatCameraControl::SetNormalCamera()
{
    m_queue.clear();
    if (m_current != &m_modules->normal) Switch(m_modules->normal);
}

void CombatCameraControl::SetMarketingCamera()
{
    if (!s_instance) return;
    s_instance->m_queue.clear();
    s_instance->Switch(s_instance->m_modules->free);
}

void CombatCameraControl::MoveOn()
{
    if (m_queue.empty()) {
        m_modules->transition.SetTransition(m_modules->normal.TargetPose(), kGlide);
        m_queue = {&m_modules->transition, &m_modules->normal};
    }
    CombatCameraModuleBase* next = m_queue.front();
    m_queue.pop_front();
    Switch(*next);
}

void CombatCameraControl::LateUpdate()
{
    if (!m_modules) return;
    if (m_aspect != CameraInfo::GetAspectSetting()) {
        InitializeFromData();
        m_modules->deploy.SetEnd(EndOf(m_walk));
    }
    const auto seconds = static_cast<float>(Clock::Frame());
    if (seconds > 0) WatchArmies();
    // The player can look around in a paused replay, also when the pause has come on the way to the normal view.
    const bool looksAround =
        Clock::TimeScale() <= 0 && (m_current == &m_modules->normal || m_current == &m_modules->transition);
    const float step = looksAround ? static_cast<float>(std::min(Clock::RealFrame(), 0.1)) : seconds;
    if (step > 0 || m_current == &m_modules->free) m_current->Update(step);
    if (step > 0 && m_current->IsFinished()) MoveOn();
    Apply();
}

// Skips invisible movements, because a resting picture is drawn in higher quality.
void CombatCameraControl::Apply()
{
    if (!IsFinite(m_pose)) return;
    const Vec3 place = m_pose.position + m_shaker->Position();
    if (glm::length(place - GetObject().Position()) > 0.02f) GetObject().SetPosition(place);
    if (AngleBetween(m_pose.rotation, GetObject().Rotation()) > 0.02f) GetObject().SetRotation(m_pose.rotation);
    m_camera->fieldOfView = m_pose.fieldOfView;
}

// ---- touches

void CombatCameraControl::OnSwipe(const Gesture& gesture)
{
    if (s_isMovingArmy && s_isMovingArmy()) return;
    if (Clock::TimeScale() <= 0 && m_current == &m_modules->deploy) return; // a paused flight would leap when it goes on
    m_current->PanCamera(gesture.movement * -kPixelToUnit);
    if (m_current == &m_modules->normal) m_battleCenterSuspend = true;
}

void CombatCameraControl::OnPinch(const Gesture& gesture)
{
    if (gesture.pinch != 0) m_current->ZoomCamera(-gesture.pinch * kWheelScale);
}

// ---- the armies

void CombatCameraControl::SetNormalBounds(const Rect& ground) { m_modules->normal.SetBounds(ground); }
void CombatCameraControl::SetDeployBounds(const Rect& ground) { m_modules->deploy.SetBounds(ground); }

void CombatCameraControl::ResetWatcher()
{
    m_watchesSize = m_watchesFast = m_battleCenterSuspend = false;
    Cancel(&CombatCameraControl::EnableBattleSizeWatcher);
    Cancel(&CombatCameraControl::EnableBattleSizeFast);
    m_modules->normal.ResetBattleDistance();
}

void CombatCameraControl::EnableBattleSizeWatcher()
{
    m_watchesSize = true;
    m_modules->normal.NormalizeBattleDistance();
}

void CombatCameraControl::EnableBattleSizeFast() { m_watchesFast = m_watchesSize; }

// Armies far behind the fight don't widen the view: they are shown at its edge.
static Vec3 NearTheFight(const Army& army)
{
    constexpr float kFar = 27; // ranged armies are 28 away
    const Vec3 place = army.Position();
    const Army* nearest = nullptr;
    for (const Army* other : CombatObjMgr::GetAllArmies())
        if (other->IsAlive() && other->IsEnemy(army) &&
            (!nearest || glm::distance(other->Position(), place) < glm::distance(nearest->Position(), place)))
            nearest = other;
    const float away = nearest ? glm::distance(nearest->Position(), place) : 0;
    return away > kFar ? nearest->Position() + (place - nearest->Position()) * (kFar / away) : place;
}

void CombatCameraControl::WatchArmies()
{
    std::vector<Vec3> points;
    const auto& all = CombatObjMgr::GetAllArmies();
    const bool hasMet = std::ranges::any_of(all, [](const Army* army) {
        return army->IsAlive() && army->CurrentTarget &&
               Battlefield::IsWithinRange(army->Position(), army->CurrentTarget->Position(), 12);
    });
    for (const Army* army : all) {
        if (!army->IsAlive() || army->IgnoresCameraWatcher || std::abs(army->Position().x) >= kFieldBoundary) continue;
        const Vec3 place = hasMet ? NearTheFight(*army) : army->Position();
        points.push_back(place);
        points.push_back(place - army->Forward() * kTroops);
        if (const float more = army->ICO_IsTower() ? 4 : army->IsBoss ? 2.5f : 0; more > 0) // taller than the others
            points.push_back(place + Vec3(0, more, 0));
    }
    if (points.empty()) return;
    CombatCameraModuleNormal& normal = m_modules->normal;
    const CameraPose view = normal.TargetPose();
    const BattleModeRow* mode = Battle::Current().mode;
    const FreeArea free = mode && mode->bossesHaveBars ? FreeArea{.top = 0.62f} : FreeArea(); // below the bosses' bars
    // The middle suits the distance from which it is seen now, also on the way to another one.
    const auto frame = [&](float least) { return FrameAll(points, view, m_camera->Aspect(), least, free); };
    const float offset = CameraInfo::GetBattleInfo().AutoCenterOffset;
    if (!m_battleCenterSuspend)
        normal.SetTargetPoint(frame(normal.GetCurrentDistance()).target - view.rotation * kForward * offset);
    if (m_watchesSize)
        normal.SetBattleDistance(frame(normal.GetTargetZoom()).distance, m_watchesFast);
    else // the fight begins as near as its armies allow
        normal.SetStartingDistance(std::min(frame(0).distance, CameraInfo::GetBattleInfo().DistanceStart));
}

// ---- before the fight

bool CombatCameraControl::BeginDeploy(Walk walk, std::function<void()> onWalkAlmostDone, std::function<void()> onWalkEnd)
{
    ResetWatcher();
    const bool isOfDefence = walk == Walk::Defence || walk == Walk::Chess; // along the player's own side
    CombatCameraModuleWalk& deploy = m_modules->deploy;
    if (!deploy.BeginWalk(isOfDefence ? "DefendFlyover" : "CombatFlyover", EndOf(walk), onWalkEnd, onWalkAlmostDone))
        return isOfDefence && BeginDeploy(Walk::Attack, std::move(onWalkAlmostDone), std::move(onWalkEnd));
    m_walk = walk;
    m_queue.clear();
    if (m_current != &deploy) Switch(deploy);
    return true;
}

void CombatCameraControl::EndDeploy()
{
    m_modules->deploy.SetComplete();
    if (m_current == &m_modules->winners) MoveOn();
    WatchSizeSoon();
}

void CombatCameraControl::WatchSizeSoon()
{
    if (!IsPending(&CombatCameraControl::EnableBattleSizeWatcher))
        Later(kBattleSize, &CombatCameraControl::EnableBattleSizeWatcher);
    if (!IsPending(&CombatCameraControl::EnableBattleSizeFast))
        Later(kBattleSizeFast, &CombatCameraControl::EnableBattleSizeFast);
}

// ---- after it

// The largest group of armies that are close together.
static std::vector<Army*> TogetherOf(proto::Team team)
{
    constexpr float kTogether = 18;
    std::vector<Army*> most;
    for (const Army* middle : CombatObjMgr::GetAllArmies()) {
        if (middle->ICO_Team != team || !middle->IsAlive()) continue;
        std::vector<Army*> group = CombatObjMgr::GetAllArmies();
        std::erase_if(group, [&](const Army* army) {
            return army->ICO_Team != team || !army->IsAlive() || army->ICO_IsTower() ||
                   glm::distance(army->Position(), middle->Position()) > kTogether;
        });
        if (group.size() > most.size()) most = std::move(group);
    }
    return most;
}

void CombatCameraControl::ShowWinners(proto::Team team)
{
    constexpr float kPitch = 19, kAside = 34, kDrift = 16, kLeast = 22;    // degrees; units
    constexpr FreeArea kAll{.sides = 0.8f, .top = 0.75f, .bottom = 0.75f}; // no cards, no clock
    std::vector<Vec3> points;
    for (const Army* army : TogetherOf(team)) points.push_back(army->Position());
    if (points.empty()) return;
    // Shows the faces from the side on which the camera already is.
    const Vec3 back = -Battlefield::GetMarchDirection(team), ahead = m_pose.rotation * kForward;
    const float side = glm::cross(back, ahead).y < 0 ? -kAside : kAside;
    CameraPose view = m_pose;
    view.rotation = LookAlong(TurnAbout(kUp, side) * back) * TurnAbout(kRight, kPitch);
    const Framing framing = FrameAll(points, view, m_camera->Aspect(), kLeast, kAll);
    // It turns back to where it came from, because houses and trees stand on the other side.
    m_modules->winners.SetView({framing.target, view.rotation, framing.distance}, m_modules->normal.GetCurrentDistance(),
                               side < 0 ? -kDrift : kDrift);
    m_queue.clear();
    Switch(m_modules->winners);
}

// ---- close-ups

void CombatCameraControl::Begin(ICombatObject& caster, const AbilityDataFXPack& look, const Targets& targets)
{
    const CameraBattleInfo info = CameraInfo::GetBattleInfo();
    const bool isFriend = caster.ICO_Team == proto::TEAM_FRIEND;
    const bool isHeroType = isFriend && !CombatMgr::UseEnemyAnimationCamera();
    if (m_current == &m_modules->deploy) WatchSizeSoon(); // the flight is cut short
    const Ref<Object> leader = caster.ICO_Commander().body;
    const Object* focus = leader ? KUtility::FindChild(*leader, "ACH_Camera") : nullptr;
    CloseUp closeUp{.focusObject = caster.ICO_SceneObject(),
                    .focusPoint = focus ? focus->Position() : caster.ICO_Center(),
                    .focusPointOffset = look.PresentationHorizontalOffset,
                    .distance =
                        (isFriend ? info.FriendAbilityDistance : info.EnemyAbilityDistance) + look.PresentationZoomOffset,
                    .startingDistance = m_modules->normal.GetCurrentDistance(),
                    .duration = look.PresentationTime};
    if (isHeroType) {
        AddBodies(closeUp.renderObjects, caster);
        for (const auto& target : targets)
            if (target) AddBodies(closeUp.renderObjects, *target);
        ShowTargets(closeUp, caster, targets);
        LightUp(caster, "fx_close_up");
        for (const auto& target : targets)
            if (target && target != &caster) LightUp(*target, "fx_close_up_target");
    }
    SetNormalCamera(); // an earlier one ends first
    Cancel(&CombatCameraControl::FinishPresentation);
    if (isHeroType)
        m_modules->presentation = &m_modules->hero;
    else
        m_modules->presentation = &m_modules->enemy;
    m_modules->presentation->SetPresentation(std::move(closeUp));
    Switch(*m_modules->presentation);
}

void CombatCameraControl::End(std::function<void()> whenOver)
{
    if (m_current != &m_modules->hero) return whenOver();
    m_modules->hero.ShowBlow();
    m_modules->hero.SetOwner(std::move(whenOver));
    Later(kHold, &CombatCameraControl::FinishPresentation);
}

void CombatCameraControl::FinishPresentation() { m_modules->presentation->FinishPresentation(); }

void CombatCameraControl::Shake(ScreenShakeSize size)
{
    const CameraShake shake = size == ScreenShakeSize::Big ? CameraInfo::BigShake() : CameraInfo::SmallShake();
    if (shake.seconds > 0) Tweens::Shake(*m_shaker, shake.amount, {.seconds = shake.seconds, .name = "Shake"});
}

} // namespace kelmor
