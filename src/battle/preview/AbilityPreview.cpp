#include "battle/preview/AbilityPreview.h"

#include "assets/AnimatorProxy.h"
#include "assets/characters/ModelPlaces.h"
#include "battle/Flights.h"
#include "battle/abilities/AbilityEffects.h"
#include "collection/abilities/AbilityData.h"
#include "config/Configurations.h"
#include "config/SceneTools.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Guard.h"
#include "engine/Renderer.h"
#include "engine/ui/UITouch.h"
#include "platform/Sound.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr const char *kFriend = "RIG_INF_Footman", *kEnemy = "RIG_MC001_Reaver";
constexpr float kDown = 14, kMiddle = 1.3f; // the camera's downward angle in degrees; the height at which it looks
constexpr float kHigh = 3.6f, kWide = 4.4f; // half of the height and width that are always visible
constexpr double kBefore = 0.4;             // seconds until the demonstration starts
constexpr double kLongest = 3;              // time limit for the animation's event
constexpr double kShown = 2;                // seconds for which lasting effects are shown
constexpr float kRolls = 16, kFar = 9;      // a wave's speed in units per second, and its range
constexpr float kAreaScale = 0.5f;          // of effects on the ground, which are made for the battlefield
const Setting<float> kQuality{"AbilityWindowQualityFactor", 1};
const Name kAbility{"Ability01"}, kTakeHit{"TakeHit"};

const Message<> ACT_CastEvent_{"ACT_CastEvent"}, ACT_ExecuteEvent_{"ACT_ExecuteEvent"};

// On the hero's model: passes the events of its animation clips on to the preview.
class PreviewEvents : public Component
{
    COMPONENT(PreviewEvents)
    Ref<AbilityPreview> preview;

private:
    void Cast()
    {
        if (preview) preview->CastEvent();
    }
    void Execute()
    {
        if (preview) preview->ExecuteEvent();
    }
};
void PreviewEvents::Describe(Type<Self>& type)
{
    type.On(ACT_CastEvent_, &Self::Cast);
    type.On(ACT_ExecuteEvent_, &Self::Execute);
}

const AbilityDataPayload* Next(const AbilityDataPayload& payload)
{
    return payload.ChainedPayloadName.empty() ? nullptr
                                              : &AbilityDataPayload::GetAbilityDataPayload(payload.ChainedPayloadName);
}

// The number of other fighters that the ability needs; 0 if it only affects the hero.
std::size_t Wanted(const AbilityData& ability, AbilityTargetType whom)
{
    std::size_t count = 0;
    for (const AbilityDataPayload* payload : ability.Payloads)
        if (payload->TargetType == whom)
            count = std::max(count, payload->TargetShape == ATS_Single && !Next(*payload) ? std::size_t{1} : 3);
    return count;
}
} // namespace

void AbilityPreview::Describe(Type<Self>& type)
{
    type.On(OnDrag_, &Self::Turn);
    type.On(OnScroll_, &Self::Zoom);
}

void AbilityPreview::Disabled()
{
    UISceneView::Disabled();
    m_isPlaying = false;
    if (!Engine::IsQuitting()) UnloadCharacter();
}

void AbilityPreview::UnloadCharacter()
{
    for (EffectHandle& effect : m_effects) effect.Stop();
    m_effects.clear();
    for (const Actor& actor : m_actors) actor.slot->Clear();
    m_model.clear();
}

// ---- the fighters

void AbilityPreview::CreateHero(std::string model, std::string awakeningType, std::string ability)
{
    if (m_isPlaying) return;
    m_model = std::move(model);
    m_awakeningType = std::move(awakeningType);
    m_ability = std::move(ability);
    m_turned = 0;
    m_distance = 1;
    SetTouchable(true);
    if (MakeScene()) Arrange(AbilityData::GetAbilityData(m_ability));
}

void AbilityPreview::Arrange(const AbilityData& ability)
{
    if (m_actors.empty()) {
        auto& ground = Object::Make("ground", &Scene()).Add<Renderer>();
        ground.SetLook({.form = Renderer::Form::Disc, .size = {13, 0, 9}, .color = Color::Hex(0x5D7F5A)});
    }
    const std::size_t enemies = Wanted(ability, ATT_Enemy),
                      friends = std::max(Wanted(ability, ATT_Friend), Wanted(ability, ATT_OurRace));
    Place(0, m_model, {enemies + friends == 0 ? 0.0f : -2.1f, 0, 0}, ATT_Self);
    const std::size_t others = std::max(friends + enemies + 1, m_actors.size()); // some may have to leave
    for (std::size_t i = 1; i < others; ++i) {
        const bool isFriend = i <= friends, isThere = i <= friends + enemies;
        const auto place = static_cast<float>(isFriend ? i - 1 : i - 1 - friends);
        const Vec3 where(isFriend ? -0.2f + place * 1.3f : 2.1f + place * 0.7f, 0, (place - 0.5f) * (isFriend ? 1.1f : 1.5f));
        Place(i, !isThere ? "" : isFriend ? kFriend : kEnemy, where, isFriend ? ATT_Friend : ATT_Enemy);
    }
    Look();
}

void AbilityPreview::Place(std::size_t who, const std::string& model, const Vec3& where, AbilityTargetType side)
{
    while (m_actors.size() <= who) m_actors.push_back({Object::Make("actor", &Scene()).Add<ModelSlot>()});
    m_actors[who].side = side;
    ModelSlot& slot = *m_actors[who].slot;
    slot.GetObject().SetLocalPosition(where);
    slot.GetObject().SetLocalRotation(TurnAbout(kUp, side == ATT_Enemy ? 246 : 112));
    slot.Show({.model = model,
               .type = LoadType::Combat,
               .awakeningType = who == 0 ? m_awakeningType : std::string(),
               .side = side == ATT_Enemy ? CharacterDef::ENEMY_TROOP_COLOR : CharacterDef::PLAYER_TROOP_COLOR});
}

bool AbilityPreview::IsReady() const
{
    return !m_actors.empty() && Body(0) &&
           std::ranges::none_of(m_actors, [](const Actor& actor) { return actor.slot->IsLoading(); });
}

void AbilityPreview::Look()
{
    if (m_actors.empty()) return;
    const Quat look = TurnAbout(kUp, m_turned) * TurnAbout(kRight, kDown);
    const float away = std::max(kHigh, kWide / Eye().Aspect()) * 2 * Eye().Magnification() * m_distance;
    Eye().GetObject().SetLocalRotation(look);
    Eye().GetObject().SetLocalPosition(Vec3(0, kMiddle, 0) - look * kForward * away);
}

std::optional<float> AbilityPreview::Quality() const { return kQuality; }

void AbilityPreview::SizeChanged()
{
    UISceneView::SizeChanged();
    Look();
}

void AbilityPreview::Turn(const Vec2& pixels)
{
    m_turned += pixels.x * 0.5f;
    Look();
}

void AbilityPreview::Zoom(const float& notches)
{
    m_distance = std::clamp(m_distance * std::pow(0.9f, notches), 0.5f, 2.0f);
    Look();
}

// ---- the ability

void AbilityPreview::FireAbility()
{
    if (!m_isPlaying && !std::exchange(m_isAsked, true)) Cast();
}

Process AbilityPreview::Cast()
{
    const Guard isOver = [this] { m_isAsked = m_isPlaying = false; };
    do { // another hero may be requested meanwhile
        co_await Until([this] { return IsReady(); });
        co_await Seconds(kBefore);
    } while (!IsReady());
    m_isAsked = false;
    m_isPlaying = true;
    for (Actor& actor : m_actors) actor.isStruck = false;
    m_isExecuted = false;
    Object& hero = *Body(0);
    hero.GetOrAdd<PreviewEvents>().preview = *this;
    AnimatorProxy(hero).SetTrigger(kAbility);
    const double latest = Clock::Game() + kLongest;
    co_await Until([this, latest] { return m_isExecuted || Clock::Game() >= latest; });
    co_await Seconds(kShown);
    co_await Until([this] { return m_underway == 0; });
    for (EffectHandle& effect : m_effects) effect.End();
    m_effects.clear();
    m_isPlaying = false;
    onFinished();
}

void AbilityPreview::CastEvent()
{
    if (!m_isPlaying || !Body(0)) return;
    const AbilityDataFXPack& look = *AbilityData::GetAbilityData(m_ability).FXPack;
    std::ranges::copy(AbilityEffects::PlayCast(look, *Body(0)), std::back_inserter(m_effects));
    Sound(look.CastSound);
}

void AbilityPreview::ExecuteEvent()
{
    if (!m_isPlaying || !Body(0) || std::exchange(m_isExecuted, true)) return;
    const AbilityData& ability = AbilityData::GetAbilityData(m_ability);
    Sound(ability.FXPack->ExecuteSound);
    for (const AbilityDataPayload* payload : ability.Payloads) Release(*payload, 0);
}

// The payload's targets: one fighter, or all of that side.
std::vector<std::size_t> AbilityPreview::Targets(const AbilityDataPayload& payload) const
{
    std::vector<std::size_t> targets;
    const bool isUnique = payload.TargetShape == ATS_NearestUnique || payload.TargetShape == ATS_RandomUnique;
    const bool isAlone = isUnique || payload.TargetShape == ATS_Single;
    for (std::size_t i = 0; i < m_actors.size(); ++i) {
        const bool isMeant = payload.TargetType == ATT_Everyone || payload.TargetType == m_actors[i].side ||
                             (payload.TargetType == ATT_OurRace && m_actors[i].side == ATT_Friend) ||
                             (payload.TargetShape == ATS_TeamWithCaster && i == 0);
        if (isMeant && Body(i) && !(isUnique && m_actors[i].isStruck) && !(isAlone && !targets.empty())) targets.push_back(i);
    }
    return targets;
}

void AbilityPreview::Release(const AbilityDataPayload& payload, std::size_t from, int link)
{
    if (!Body(from)) return;
    Play(payload.FXPack->ExecuteFX, m_actors[from].slot->GetObject());
    if (payload.TargetShape == ATS_Wave || payload.TargetShape == ATS_Line) {
        Roll(payload);
        return;
    }
    for (const std::size_t whom : Targets(payload))
        if (payload.FXPack->Projectile.empty()) {
            Strike(whom, payload);
            GoOn(payload, whom, link);
        } else {
            Fly(payload, from, whom, link);
        }
    if (payload.Type == APT_Persistent && !payload.FXPack->TargetFX.empty()) Burn(payload);
}

// Continues a chain from the last target to the next one.
void AbilityPreview::GoOn(const AbilityDataPayload& payload, std::size_t from, int link)
{
    constexpr int kMostLinks = 8; // some lead back to themselves
    const AbilityDataPayload* next = link < kMostLinks ? Next(payload) : nullptr;
    if (next) Release(*next, from, link + 1);
}

Object& AbilityPreview::Carry(const char* name, const std::string& effect)
{
    Object& carried = Object::Make(name, &Scene());
    if (!effect.empty()) PlayEffect(effect, carried);
    ++m_underway;
    return carried;
}

// Also if the window closes meanwhile.
void AbilityPreview::Drop(const Ref<Object>& carried)
{
    --m_underway;
    if (carried && !Engine::IsQuitting()) carried->Destroy();
}

Process AbilityPreview::Fly(const AbilityDataPayload& payload, std::size_t from, std::size_t to, int link)
{
    const auto placeOf = [this](std::size_t who, const char* point) {
        const Object* place = KUtility::FindChild(*Body(who), point);
        return (place ? place : Body(who))->Position();
    };
    Sound(payload.FXPack->ProjLaunchSound);
    const FlightPath path{placeOf(from, "ACH_Projectile"), placeOf(to, "ACH_Target"), payload.ProjectileSpeed,
                          payload.Delivery == APD_HomingProjectile ? 0 : payload.ProjectileLaunchAngle};
    const Ref<Object> carried = Carry("projectile", payload.FXPack->Projectile);
    const Guard gone = [this, carried] { Drop(carried); };
    for (float time = 0; time < path.Seconds(); time += static_cast<float>(Clock::Frame())) {
        carried->SetPosition(path.At(time));
        carried->SetRotation(LookAlong(path.At(time + 0.02f) - path.At(time)));
        co_await NextFrame();
    }
    Sound(payload.FXPack->ProjHitSound);
    Strike(to, payload);
    GoOn(payload, to, link);
}

// Moves a wave over all fighters in its way.
Process AbilityPreview::Roll(const AbilityDataPayload& payload)
{
    const Ref<Object> carried = Carry("wave", payload.FXPack->TargetFX);
    carried->SetLocalScale(Vec3(kAreaScale));
    const Guard gone = [this, carried] { Drop(carried); };
    const Vec3 start = m_actors.front().slot->GetObject().LocalPosition();
    std::vector<std::size_t> ahead = Targets(payload);
    carried->SetLocalRotation(LookAlong(kRight));
    for (float way = 0; way < kFar; way += kRolls * static_cast<float>(Clock::Frame())) {
        carried->SetLocalPosition(start + kRight * way);
        std::erase_if(ahead, [&](std::size_t who) {
            const bool isReached = m_actors[who].slot->GetObject().LocalPosition().x <= start.x + way;
            if (isReached) Strike(who, payload);
            return isReached;
        });
        co_await NextFrame();
    }
}

// Repeats an area effect on the ground below its targets.
Process AbilityPreview::Burn(const AbilityDataPayload& payload)
{
    const std::vector<std::size_t> targets = Targets(payload);
    if (targets.empty()) co_return;
    const Ref<Object> carried = Carry("area", payload.FXPack->TargetFX);
    carried->SetLocalScale(Vec3(kAreaScale));
    const Guard gone = [this, carried] { Drop(carried); };
    Vec3 middle(0);
    for (const std::size_t who : targets) middle += m_actors[who].slot->GetObject().LocalPosition();
    carried->SetLocalPosition(middle / static_cast<float>(targets.size()));
    const double tick = std::max(payload.TickTime, 0.2f);
    for (double time = tick; time < std::min<double>(payload.PersistTime, kShown); time += tick) {
        co_await Seconds(tick);
        for (const std::size_t who : targets) Strike(who, payload);
    }
}

void AbilityPreview::Strike(std::size_t whom, const AbilityDataPayload& payload)
{
    Object* body = Body(whom);
    if (!body) return;
    const bool isFirst = !std::exchange(m_actors[whom].isStruck, true);
    const AbilityDataPayloadFXPack& look = *payload.FXPack;
    Play(look.Projectile.empty() ? look.SoldierHitFX : look.ProjectileHitFX, PlaceOn(*body, kTarget));
    if (isFirst) {
        Object& place = m_actors[whom].slot->GetObject(); // not the model, which has another scale
        Play(look.PersistentFX, place);
        for (const AbilityDataBehavior* behavior : payload.Behaviors)
            Play(AbilityDataBehaviorFXPack::GetBuffFxData(behavior->BuffFxName).BuffFxName, place);
    }
    if (m_actors[whom].side == ATT_Enemy) AnimatorProxy(*body).SetTrigger(kTakeHit);
}

void AbilityPreview::Play(const std::string& effect, Object& where)
{
    if (!effect.empty()) m_effects.push_back(PlayEffect(effect, where));
}

void AbilityPreview::Sound(const std::string& sound)
{
    if (!sound.empty()) PlayBattleSound(sound, Scene(), "UICombat");
}

int AbilityPreview::Struck() const { return static_cast<int>(std::ranges::count_if(m_actors, &Actor::isStruck)); }

} // namespace kelmor
