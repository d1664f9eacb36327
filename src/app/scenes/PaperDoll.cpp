#include "app/scenes/PaperDoll.h"

#include "assets/ModelSlot.h"
#include "collection/heroes/HeroTables.h"
#include "engine/Geometry.h"
#include "engine/Input.h"

namespace kelmor
{

static Vec3 OnGround(const Vec3& place) { return {place.x, 0, place.z}; }

// ---- the eye

void PaperDollCamera::Describe(Type<Self>& type)
{
    type.Fields<&Self::zoomEnabled, &Self::zoomScale, &Self::zoomMax, &Self::zoomDefault>();
}

void PaperDollCamera::Reset()
{
    if (!m_target) return;
    m_distance = zoomDefault;
    Look(m_target->Rotation() * kForward);
}

void PaperDollCamera::Update()
{
    if (const float wheel = Input::Wheel(); zoomEnabled && wheel != 0)
        m_distance = std::clamp(m_distance - wheel * zoomScale, zoomMin, zoomMax);
    if (m_target) Look(Direction(OnGround(GetObject().Position()) - OnGround(m_target->Position())));
}

void PaperDollCamera::Look(const Vec3& away)
{
    const Vec3 target = m_target->Position(), level = OnGround(target) + (away == Vec3(0) ? kForward : away) * m_distance;
    const Quat turned = LookAlong(OnGround(target) - level), tilt = TurnAbout(turned * kRight, m_angle);
    GetObject().SetPosition(target + tilt * (level - target));
    GetObject().SetRotation(tilt * turned);
}

// ---- the stage

void HeroPaperDoll::Describe(Type<Self>& type) { type.Fields<&Self::modelStage>(); }

void HeroPaperDoll::Started()
{
    Camera* camera = Camera::Main();
    if (auto* eye = camera ? camera->GetObject().Get<PaperDollCamera>() : nullptr) {
        eye->SetTarget(*modelStage);
        eye->SetEnabled(false); // restarted in front of the hero
        eye->SetEnabled(true);
    }
}

void HeroPaperDoll::SpawnHero(const std::string& name)
{
    const HeroDef* def = HeroTables::GetDef(name);
    const std::string model = def ? HeroTables::GetModel(*def, 1, 0) : std::string();
    if (model.empty()) return;
    if (m_hero) m_hero->Destroy();
    m_hero = Object::Make(name, modelStage.Get());
    if (const Camera* camera = Camera::Main())
        m_hero->SetRotation(LookAlong(OnGround(camera->GetObject().Position()) - OnGround(modelStage->Position())));
    m_hero->Add<ModelSlot>().Show({.model = model, .type = LoadType::Combat});
}

void HeroPaperDoll::Tell(TestPanel& panel)
{
    panel.Field(m_name);
    if (panel.Button("Spawn hero")) SpawnHero(m_name);
}

} // namespace kelmor
