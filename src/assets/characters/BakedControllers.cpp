#include "assets/characters/BakedControllers.h"

#include "engine/Find.h"
#include "engine/Random.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
// States in battles. Each has a clip of the same name.
const Name kIdle{"Idle"}, kCombatReady{"CombatReady"}, kLocomotion{"Locomotion"}, kAbility{"Ability01"},
    kDefaultAttack{"DefaultAttack"}, kStun{"Stun"}, kThrowAir{"ThrowAir"}, kThrowDown{"ThrowDown"}, kDown{"Down"},
    kStandUpDown{"StandUpDown"}, kDie{"Die"}, kDead{"Dead"}, kToVictory{"ToVictory"}, kVictory{"Victory"};
const Name kAttack{"AttackDefault"}, kMoveStart{"MoveStart"}, kThrow{"Throw"}, kStandUp{"StandUp"}, kReset{"Reset"},
    kMove{"Move"}, kTurtle{"Turtle"}, kSpeedRatio{"SpeedRatio"};
// States in the city.
const Name kWalk{"Walk"}, kOneTimeIdle{"OneTimeIdle"};
} // namespace

// ---- parameters

void BakedController::Store(Name name, bool isNumber, float value)
{
    auto* known = FindIn(m_orders, name, &Order::name);
    if (!known)
        m_orders.push_back({name, isNumber, value});
    else
        *known = {name, isNumber, value};
}

float BakedController::Read(Name name, bool isNumber) const
{
    const auto* known = FindIn(m_orders, name, &Order::name);
    return known && known->isNumber == isNumber ? known->value : 0;
}

bool BakedController::CheckTrigger(Name trigger)
{
    if (!GetBool(trigger)) return false;
    SetBool(trigger, false);
    return true;
}

// ---- states

void BakedController::Initialize(BakedPlayer& player)
{
    m_player = player;
    player.SetController(*this);
    On(player.OnAnimationFinished, &BakedController::ClipEnds);
    Transition(Start());
}

void BakedController::Enabled()
{
    m_orders.clear();
    if (m_player) Transition(Start());
}

void BakedController::Step()
{
    if (m_state) Stay(m_state);
}

void BakedController::Transition(Name state)
{
    m_state = state;
    Enter(state);
}

// ---- clips

const std::vector<const AnimationClip*>& BakedController::ClipsOf(Name first)
{
    if (const AnimatorControllerPtr config = m_player ? m_player->config : nullptr; config != m_config) {
        m_config = config;
        m_groups.clear();
    }
    const auto* known = FindIn(m_groups, first, &Group::first);
    if (known) return known->clips;
    Group& group = m_groups.emplace_back(Group{first, {}});
    if (m_config)
        for (const AnimationClip& clip : m_config->clips)
            if (clip.name.Text().starts_with(first.Text())) group.clips.push_back(&clip);
    return group.clips;
}

bool BakedController::Play(Name clip)
{
    m_playing = HasClip(clip) ? m_player->config->Clip(clip) : nullptr;
    if (m_playing) m_player->Play(*m_playing);
    return m_playing;
}

bool BakedController::PlayOneOf(Name clips)
{
    const auto& found = ClipsOf(clips);
    return !found.empty() && Play(found[static_cast<std::size_t>(Random::Whole(0, static_cast<int>(found.size())))]->name);
}

void BakedController::PlayByPace(Name clips, float ratio)
{
    const auto& found = ClipsOf(clips);
    if (found.empty()) return;
    const auto count = static_cast<float>(found.size());
    const auto* wanted = found[static_cast<std::size_t>(std::clamp(std::floor(count * ratio), 0.0f, count - 1))];
    if (wanted != m_playing) Play(wanted->name);
}

// ---- in battle

Name CombatMoves::Start() const { return kIdle; }

// Only the first parameter that is set takes effect; the others remain set.
bool CombatMoves::CheckForCommonTriggers()
{
    static const std::array<std::pair<Name, Name>, 5> kWays{
        {{kDie, kDie}, {kThrow, kThrowAir}, {kAbility, kAbility}, {kMoveStart, kLocomotion}, {kAttack, kDefaultAttack}}};
    for (const auto& [trigger, state] : kWays)
        if (CheckTrigger(trigger)) return Transition(state), true;
    if (State() == kStun || (!GetBool(kStun) && !GetBool(kTurtle))) return false;
    return Transition(kStun), true;
}

void CombatMoves::Enter(Name state)
{
    if (state == kLocomotion)
        PlayByPace(kLocomotion, GetFloat(kSpeedRatio));
    else if (state == kDefaultAttack)
        PlayOneOf(kDefaultAttack) ? void() : Transition(kCombatReady);
    else if (state == kDie)
        PlayOneOf(kDie);
    else if (!Play(state) && state == kToVictory)
        Transition(kVictory);
}

void CombatMoves::Stay(Name state)
{
    if (state == kDie || state == kDead || state == kVictory) {
        if (CheckTrigger(kReset)) Transition(kIdle);
    } else if (state == kThrowAir) {
        if (CheckTrigger(kDie)) Transition(kDie);
        if (CheckTrigger(kThrowDown)) Transition(kThrowDown);
    } else if (state == kDown) {
        if (CheckTrigger(kStandUp)) Transition(kStandUpDown);
    } else if (state == kThrowDown || state == kStandUpDown || state == kToVictory || CheckForCommonTriggers()) {
        return;
    } else if (state == kAbility || state == kDefaultAttack) {
        return;
    } else if (CheckTrigger(kVictory)) {
        Transition(kToVictory);
    } else if (state == kLocomotion) {
        GetBool(kMove) ? PlayByPace(kLocomotion, GetFloat(kSpeedRatio)) : Transition(kCombatReady);
    } else if (state == kStun && !GetBool(kStun) && !GetBool(kTurtle)) {
        Transition(kCombatReady);
    }
}

void CombatMoves::ClipEnded(Name state)
{
    if (state == kAbility || state == kDefaultAttack || state == kStandUpDown)
        Transition(kCombatReady);
    else if (state == kThrowDown)
        Transition(kDown);
    else if (state == kToVictory)
        Transition(kVictory);
    else if (state == kDie && HasClip(kDead))
        Transition(kDead);
}

// ---- in the city

Name CityMoves::Start() const { return kWalk; }

void CityMoves::Stay(Name)
{
    if (CheckTrigger(kWalk))
        Transition(kWalk);
    else if (CheckTrigger(kIdle) || CheckTrigger(kOneTimeIdle))
        Transition(kIdle);
}

void CityMoves::ClipEnded(Name state)
{
    if (state == kIdle ? CheckTrigger(kWalk) : CheckTrigger(kIdle) || CheckTrigger(kOneTimeIdle))
        Transition(state == kIdle ? kWalk : kIdle);
}

void MeshAnimatorControllerCity::Enabled()
{
    CityMoves::Enabled();
    SetTrigger(kWalk);
}

// ---- frame by frame

void MeshAnimatorAdapter::Describe(Type<Self>& type) { type.Fields<&Self::animator, &Self::config>(); }

void MeshAnimatorAdapter::CreateController(bool forCombat)
{
    if (!animator) return;
    if (config) animator->config = config;
    animator->Play();
    BakedController& controller = forCombat ? static_cast<BakedController&>(GetObject().Add<MeshAnimatorControllerCombat>())
                                            : GetObject().Add<MeshAnimatorControllerCity>();
    controller.Initialize(*animator);
}

} // namespace kelmor
