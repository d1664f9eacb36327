#include "collection/heroscreen/AbilityWindow.h"

#include "assets/AnimatorProxy.h"
#include "collection/abilities/AbilityData.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Guard.h"
#include "engine/Renderer.h"
#include "engine/Tween.h"
#include "platform/Sound.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr const char *kFriend = "RIG_INF_Footman", *kEnemy = "RIG_MC001_Reaver";
constexpr float kAway = 15.5f, kDown = 14;                   // units and degrees of the eye
constexpr double kBefore = 0.4, kExecutes = 0.8, kAfter = 2; // seconds: until he begins, until the blow falls, until the end
constexpr double kFlight = 0.35;
constexpr float kBreast = 1.5f; // height at which things fly
const Name kAbility{"Ability01"}, kTakeHit{"TakeHit"};

// Nobody else is needed where he only strengthens himself.
std::size_t Wanted(const AbilityData& ability, AbilityTargetType whom)
{
    std::size_t count = 0;
    for (const AbilityDataPayload* payload : ability.Payloads)
        if (payload->TargetType == whom) count = std::max(count, payload->TargetShape == ATS_Single ? std::size_t{1} : 3);
    return count;
}
} // namespace

void UIAbilityStage::Disabled()
{
    UISceneView::Disabled();
    m_isPlaying = false;
    if (!Engine::IsQuitting()) UnloadCharacter();
}

void UIAbilityStage::UnloadCharacter()
{
    for (EffectHandle& effect : m_lasting) effect.Stop();
    m_lasting.clear();
    for (const Ref<ModelSlot>& actor : m_actors) actor->Clear();
    m_model.clear();
}

void UIAbilityStage::CreateHero(std::string model, std::string awakeningType, std::string ability)
{
    m_model = std::move(model);
    m_awakeningType = std::move(awakeningType);
    m_ability = std::move(ability);
    if (MakeScene()) Stage(AbilityData::GetAbilityData(m_ability));
}

void UIAbilityStage::Stage(const AbilityData& ability)
{
    if (m_actors.empty()) {
        auto& ground = Object::Make("ground", &Scene()).Add<Renderer>();
        ground.SetLook({.form = Renderer::Form::Disc, .size = {13, 0, 9}, .color = Color::Hex(0x5D7F5A)});
        const Quat look = TurnAbout(kRight, kDown);
        Eye().GetObject().SetLocalRotation(look);
        Eye().GetObject().SetLocalPosition(Vec3(0, 1.3f, 0) - look * kForward * kAway);
    }
    m_enemies = Wanted(ability, ATT_Enemy);
    m_friends = std::max(Wanted(ability, ATT_Friend), Wanted(ability, ATT_OurRace));
    const bool isAlone = m_enemies + m_friends == 0;
    Place(0, m_model, {isAlone ? 0.0f : -2.1f, 0, 0}, 112, false);
    const float side = m_friends > 0 ? -0.2f : 2.1f;
    const std::size_t others = std::max(m_friends + m_enemies, m_actors.size() - 1); // some may have to leave
    for (std::size_t i = 0; i < others; ++i) {
        const bool isFriend = i < m_friends;
        const auto place = static_cast<float>(isFriend ? i : i - m_friends);
        const Vec3 where(isFriend ? side + place * 1.3f : 2.1f + place * 0.7f, 0, (place - 0.5f) * (isFriend ? 1.1f : 1.5f));
        Place(i + 1, i < m_friends + m_enemies ? isFriend ? kFriend : kEnemy : "", where, isFriend ? 112 : 246, !isFriend);
    }
}

void UIAbilityStage::Place(std::size_t who, const std::string& model, const Vec3& where, float faces, bool isEnemy)
{
    while (m_actors.size() <= who) m_actors.emplace_back(Object::Make("actor", &Scene()).Add<ModelSlot>());
    ModelSlot& actor = *m_actors[who];
    actor.GetObject().SetLocalPosition(where);
    actor.GetObject().SetLocalRotation(TurnAbout(kUp, faces));
    actor.onShown.Clear();
    actor.onShown.Add(*this, [isEnemy](Object* shown) {
        if (shown && isEnemy) CharacterDef::SetDyeColor(*shown, CharacterDef::ENEMY_TROOP_COLOR);
    });
    actor.Show({.model = model, .type = LoadType::Combat, .awakeningType = who == 0 ? m_awakeningType : std::string()});
}

bool UIAbilityStage::IsReady() const
{
    return !m_actors.empty() && m_actors.front()->Model() &&
           std::ranges::none_of(m_actors, [](const Ref<ModelSlot>& actor) { return actor->IsLoading(); });
}

void UIAbilityStage::FireAbility()
{
    if (!std::exchange(m_isPlaying, true)) Cast();
}

Process UIAbilityStage::Cast()
{
    co_await Until([this] { return IsReady(); });
    co_await Seconds(kBefore);
    if (!IsReady()) co_return;
    const AbilityData& ability = AbilityData::GetAbilityData(m_ability);
    Object& hero = *m_actors.front()->Model();
    AnimatorProxy(hero).SetTrigger(kAbility);
    for (const std::string* effect : {&ability.FXPack->CoreCastFX, &ability.FXPack->AbilityCastFX, &ability.FXPack->HandCastFX})
        if (!effect->empty()) m_lasting.push_back(PlayEffect(*effect, hero));
    if (!ability.FXPack->CastSound.empty()) PlayUISound(ability.FXPack->CastSound);
    co_await Seconds(kExecutes);
    if (!ability.FXPack->ExecuteSound.empty()) PlayUISound(ability.FXPack->ExecuteSound);
    for (const AbilityDataPayload* payload : ability.Payloads) Execute(*payload);
    co_await Seconds(kAfter);
    for (EffectHandle& effect : m_lasting) effect.End();
    m_lasting.clear();
    m_isPlaying = false;
    onFinished();
}

void UIAbilityStage::Execute(const AbilityDataPayload& payload)
{
    Object* hero = m_actors.front()->Model();
    if (!hero) return;
    if (!payload.FXPack->ExecuteFX.empty()) PlayEffect(payload.FXPack->ExecuteFX, *hero);
    if (payload.TargetType == ATT_Self) return Strike(*hero, payload);
    const bool isForEnemies = payload.TargetType == ATT_Enemy;
    const std::size_t first = isForEnemies ? m_friends : 0, end = isForEnemies ? m_friends + m_enemies : m_friends;
    for (std::size_t i = first; i < end; ++i) {
        Object* whom = m_actors[i + 1]->Model();
        if (!whom) continue;
        if (payload.FXPack->Projectile.empty())
            Strike(*whom, payload);
        else
            Fly(payload.FXPack->Projectile, *whom, payload);
    }
}

Process UIAbilityStage::Fly(std::string effect, Ref<Object> to, const AbilityDataPayload& payload)
{
    if (!payload.FXPack->ProjLaunchSound.empty()) PlayUISound(payload.FXPack->ProjLaunchSound);
    Object& carried = Object::Make("projectile", &Scene());
    const Guard gone = [flying = Ref<Object>(carried)] { // also if the window closes meanwhile
        if (flying && !Engine::IsQuitting()) flying->Destroy();
    };
    const Vec3 from = m_actors.front()->GetObject().LocalPosition() + kUp * kBreast;
    const Vec3 way = m_actors.front()->GetObject().Position() - to->Position();
    carried.SetLocalPosition(from);
    carried.SetLocalRotation(TurnAbout(kUp, glm::degrees(std::atan2(-way.x, -way.z))));
    PlayEffect(effect, carried);
    Tweens::Move(carried, from - Vec3(way.x, 0, way.z), {.seconds = kFlight, .ease = Ease::Linear});
    co_await Seconds(kFlight);
    if (to) Strike(*to, payload);
}

void UIAbilityStage::Strike(Object& whom, const AbilityDataPayload& payload)
{
    const AbilityDataPayloadFXPack& look = *payload.FXPack;
    for (const std::string* effect : {&look.TargetFX, &look.ProjectileHitFX, &look.SoldierHitFX})
        if (!effect->empty()) PlayEffect(*effect, whom);
    if (!look.PersistentFX.empty()) m_lasting.push_back(PlayEffect(look.PersistentFX, whom));
    for (const AbilityDataBehavior* behavior : payload.Behaviors) {
        const std::string& buff = AbilityDataBehaviorFXPack::GetBuffFxData(behavior->BuffFxName).BuffFxName;
        if (!buff.empty()) m_lasting.push_back(PlayEffect(buff, whom));
    }
    if (payload.TargetType == ATT_Enemy) AnimatorProxy(whom).SetTrigger(kTakeHit);
}

// ---- the window

void UIAbilityWindow::Describe(Type<Self>& type)
{
    type.Parts<&Self::uiTexture>();
    type.Button<&Self::buttonClose>(&Self::Vanish);
}

void UIAbilityWindow::Preview(const std::string& model, const std::string& awakeningType, const std::string& ability)
{
    if (IsPlaying()) return;
    Cancel(&Self::Vanish);
    GetObject().SetActive(true);
    uiTexture->CreateHero(model, awakeningType, ability);
    uiTexture->FireAbility();
}

void UIAbilityWindow::Vanish()
{
    Cancel(&Self::Vanish);
    GetObject().SetActive(false);
}

} // namespace kelmor
