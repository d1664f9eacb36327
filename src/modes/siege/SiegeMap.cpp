#include "modes/siege/SiegeMap.h"

#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Guard.h"
#include "engine/Renderer.h"
#include "engine/Template.h"
#include "engine/ui/UITouch.h"
#include "platform/Sound.h"
#include "ui/GameUI.h"

#include <cmath>
#include <limits>

namespace kelmor
{

namespace
{
const Setting<bool> kShowHeroes{"SiegeShowHeroesInFortress", false};
constexpr double kFlight = 1;   // seconds
constexpr float kArc = 9;       // how high it flies
constexpr float kReach = 0.12f; // radius of a touch, as a share of the picture's height
Ref<SiegeMap> s_shown;

constexpr float kNowhere = std::numeric_limits<float>::max();
// The distance at which the ray enters the first box around one of the object's parts.
float DistanceTo(const Ref<Object>& object, const Ray& ray)
{
    float nearest = kNowhere;
    if (!object || !object->IsActive()) return nearest;
    for (const Renderer* part : object->GetAllBelow<Renderer>()) {
        const Bounds box = part->GetBounds();
        const Vec3 low = (box.Low() - ray.origin) / ray.direction, high = (box.High() - ray.origin) / ray.direction;
        const Vec3 first = glm::min(low, high), last = glm::max(low, high);
        const float enters = std::max({first.x, first.y, first.z}), leaves = std::min({last.x, last.y, last.z});
        if (enters > 0 && enters <= leaves) nearest = std::min(nearest, enters);
    }
    return nearest;
}
} // namespace

SiegeFortressStatus GetStatusFromLevel(int level)
{
    return level < 1 || level > 5 ? SiegeFortressStatus::Off : SiegeFortressStatus(level - 1);
}

// ---- a building

void SiegeTowerNode::Describe(Type<Self>& type)
{
    type.Fields<&Self::slot, &Self::fortressStatusList, &Self::meter, &Self::meterFill, &Self::stands>();
}

void SiegeTowerNode::SetProgress(float progress)
{
    m_progress = std::clamp(progress, 0.0f, 1.0f);
    if (!meterFill) return;
    meterFill->SetActive(m_progress > 0);
    meterFill->SetLocalScale({1, std::max(m_progress, 0.01f), 1});
}

void SiegeTowerNode::Show(const UISiegeFortressBaseInfo& place, bool isEnemy)
{
    const SiegeFortressStatus status = place.locked     ? SiegeFortressStatus::Off
                                       : place.defeated ? SiegeFortressStatus::Defeat
                                                        : GetStatusFromLevel(place.level);
    for (std::size_t i = 0; i < fortressStatusList.size(); ++i)
        if (fortressStatusList[i]) fortressStatusList[i]->SetActive(i == static_cast<std::size_t>(status));
    if (meter) meter->SetActive(!place.locked && !place.defeated);

    const std::size_t guards = kShowHeroes && !place.defeated ? std::min(place.heroes.size(), stands.size()) : 0;
    while (m_guards.size() < guards) m_guards.emplace_back(stands[m_guards.size()]->GetOrAdd<ModelSlot>());
    for (std::size_t i = 0; i < m_guards.size(); ++i) {
        if (i >= guards) {
            m_guards[i]->Clear();
            continue;
        }
        const UIBattlePlayerHeroInfo& hero = place.heroes[i];
        m_guards[i]->Show({.model = hero.heroModel,
                           .awakeningType = hero.awakeningType,
                           .side = isEnemy ? CharacterDef::ENEMY_TROOP_COLOR : CharacterDef::PLAYER_TROOP_COLOR});
    }
}

// ---- all of them

SiegeMap* SiegeMap::Shown() { return s_shown.Get(); }

void SiegeMap::Created()
{
    for (SiegeTowerNode* node : GetObject().GetAllBelow<SiegeTowerNode>()) m_nodes.emplace_back(*node);
}
void SiegeMap::Enabled()
{
    s_shown = *this;
    if (m_siege) On(Gestures::OnTap(), &Self::Tapped);
}
void SiegeMap::Disabled()
{
    if (s_shown == this) s_shown = nullptr;
    Off(Gestures::OnTap(), &Self::Tapped);
}

SiegeTowerNode* SiegeMap::Node(int slot) const
{
    const auto* found = FindIn(m_nodes, [&](const auto& node) { return node && node->slot == slot; });
    return found ? found->Get() : nullptr;
}

void SiegeMap::Show(const UISiegePlayerDetailInfo& city, bool isEnemy)
{
    for (const UISiegeFortressBaseInfo& place : city.fortresseDefenses) {
        SiegeTowerNode* node = Node(place.fortressSlot);
        if (!node) continue;
        node->Show(place, isEnemy);
        if (place.fortressSlot == 0 && m_flights > 0) continue; // it rises when the flight arrives
        const int most = std::max(place.storeMax, 1);
        node->SetProgress(static_cast<float>(place.storeCurrency) / static_cast<float>(most));
    }
}

void SiegeMap::Follow(SiegeMgr& siege)
{
    m_siege = siege;
    On(siege.OnSiegeUpdate, &Self::Changed);
    On(Gestures::OnTap(), &Self::Tapped);
    Refresh();
    Dig();
}

// The columns rise while the player looks at them.
Process SiegeMap::Dig()
{
    for (;;) {
        co_await Seconds(2);
        if (m_siege && m_siege->isOwnerView()) m_siege->Changed();
    }
}

// Refreshes the map at most once each frame.
void SiegeMap::Changed()
{
    if (!IsPending(&Self::Refresh)) Later(0, &Self::Refresh);
}

void SiegeMap::Refresh()
{
    if (!m_siege) return;
    if (const auto city = m_siege->curPlayerDefenseInfo()) Show(*city, !m_siege->isOwnerView());
}

// What the finger touches, otherwise what is close to it.
SiegeMap::Place SiegeMap::At(const Camera& eye, Vec2 share) const
{
    Place nearest;
    float first = kNowhere;
    const auto meet = [&](const Ref<Object>& object, Place place) {
        if (const float distance = DistanceTo(object, eye.ViewportRay(share)); distance < first) {
            first = distance;
            nearest = place;
        }
    };
    for (const auto& node : m_nodes) {
        if (!node) continue;
        for (const Ref<Object>& look : node->fortressStatusList) meet(look, {node->slot, false});
        meet(node->meter, {node->slot, true});
    }
    if (nearest.slot >= 0) return nearest;

    float least = kReach;
    const auto look = [&](const Vec3& point, Place place) {
        const Vec2 away = (Vec2(eye.WorldToViewport(point)) - share) * Vec2(eye.Aspect(), 1);
        if (const float length = glm::length(away); length < least) {
            least = length;
            nearest = place;
        }
    };
    for (const auto& node : m_nodes) {
        if (!node) continue;
        look(node->GetObject().Position() + kUp * 4.0f, {node->slot, false});
        if (node->meter && node->meter->IsActive()) look(node->meter->Position() + kUp * 2.5f, {node->slot, true});
    }
    return nearest;
}

void SiegeMap::Tapped(const Gesture& gesture)
{
    const Camera* eye = Camera::Main();
    if (gesture.beganOnUI || !eye || !m_siege || GameUI::CurrentScreen() != "Siege") return;
    const Place place = At(*eye, Vec2(eye->ScreenToViewport(Vec3(gesture.position, 0))));
    if (place.slot < 0) return;
    if (place.isMeter && place.slot > 0 && m_siege->isOwnerView()) {
        m_siege->Collect(place.slot);
        return;
    }
    PlayUISound("siege_fortress_tap");
    m_siege->Select(place.slot);
}

void SiegeMap::ShowCollectEffect(int slot)
{
    if (slot > 0 && Node(slot) && Node(0)) Fly(slot);
}

Process SiegeMap::Fly(int slot)
{
    const SiegeTowerNode *from = Node(slot), *to = Node(0);
    const Vec3 start = from->GetObject().Position() + kUp * 3.0f, end = to->GetObject().Position() + kUp * 6.0f;
    Object& flying = Object::Make("collected", &GetObject());
    const Ref<Object> held(flying);
    const Guard land = [this, held] {
        --m_flights;
        if (held) held->Destroy();
    };
    ++m_flights;
    flying.SetPosition(start);
    PlayUISound("siege_collect");
    PlayEffect("fx_ui_siege_col_origin", from->GetObject());
    PlayEffect("fx_ui_siege_collect", flying);
    for (const double begin = Clock::Game(); Clock::Game() < begin + kFlight;) {
        const float share = static_cast<float>((Clock::Game() - begin) / kFlight);
        if (held) held->SetPosition(glm::mix(start, end, share) + kUp * (kArc * 4 * share * (1 - share)));
        co_await NextFrame();
    }
    PlayEffect("fx_ui_siege_col_destination", to->GetObject());
    Changed();
}

void SiegeMap::ShowUpgradeFx(int slot)
{
    if (const SiegeTowerNode* node = Node(slot))
        PlayEffect(slot == 0 ? "fx_ui_siege_upgrade_storage" : "fx_ui_siege_upgrade_fortress", node->GetObject());
}

// ---- as a picture

void UISiegeView::Describe(Type<Self>& type)
{
    type.On(OnPress_, &Self::Press);
    type.On(OnDrag_, &Self::Drag);
}

void UISiegeView::Show(const UISiegePlayerDetailInfo& city, bool isEnemy)
{
    if (!MakeScene()) return;
    if (!m_map) {
        SetTouchable(true);
        const TemplatePtr map = FindTemplate("maps/Siege");
        if (!map) return;
        m_map = map->Copy(&Scene()).Get<SiegeMap>();
        Eye().farthest = 400;
        Eye().fieldOfView = 30;
        Eye().GetObject().SetLocalPosition({0, 44, -70});
        Eye().GetObject().SetLocalRotation(TurnAbout(kRight, 27));
    }
    m_isOwn = !isEnemy;
    m_map->Show(city, isEnemy);
}

void UISiegeView::Press(const bool& isDown)
{
    m_touched = -1;
    m_isToldFull = false;
    if (isDown) Touch();
}

void UISiegeView::Touch()
{
    const UIFinger* finger = UITouch::Current();
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!finger || !root || !m_map) return;
    const Vec4 world = root->GetObject().ToWorld() * Vec4(root->FromScreen(finger->position), 0, 1);
    const Vec2 own(glm::inverse(GetObject().ToWorld()) * world);
    const SiegeMap::Place place = m_map->At(Eye(), own / Size() + 0.5f);
    if (std::exchange(m_touched, place.slot) == place.slot || place.slot < (m_isOwn ? 1 : 0)) return;
    if (!m_isOwn) return SendUp(OnSiegeBuildingTapped_, place.slot);
    const bool isFull = SiegeMgr::IsCitadelFull();
    if (isFull && m_isToldFull) return;
    SiegeMgr& siege = SiegeMgr::Instance();
    m_isToldFull = isFull && siege.GetOwnDefense().fortresseDefenses.at(static_cast<std::size_t>(place.slot)).storeCurrency > 0;
    siege.Collect(place.slot);
}

} // namespace kelmor
