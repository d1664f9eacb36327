#include "modes/city/life/Airships.h"

#include "config/ServerTime.h"
#include "core/GameModes.h"
#include "core/Nodes.h"
#include "engine/CameraPathAnimator.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Physics.h"
#include "engine/Template.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"
#include "ui/hud/GameUICommon.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

// ---- landing places

void CityEventVisualAirShipCfg::Describe(Type<Self>& type) { type.Fields<&Self::instance_id, &Self::flightSeconds>(); }

CityEventVisualAirShipCfg* CityEventVisualAirShipCfg::Find(const std::string& id)
{
    const auto all = Object::FindAll<CityEventVisualAirShipCfg>();
    const auto found = std::ranges::find(all, id, &CityEventVisualAirShipCfg::instance_id);
    if (found != all.end()) return *found;
    LogError("City event not found instance ={}", id);
    return nullptr;
}

void CityEventVisualAirShipCfg::CancelObj(const Object& ship)
{
    if (m_ship == &ship) m_ship = nullptr;
}

void CityEventVisualAirShipCfg::Begin(Way way)
{
    m_way = way;
    m_left = way == Way::Docked ? 0 : flightSeconds;
    PlaceShip();
}

void CityEventVisualAirShipCfg::Update()
{
    if (!IsFlying()) return;
    m_left = std::max(0.0f, m_left - static_cast<float>(Clock::Frame()));
    PlaceShip();
}

// Slowly at the dock, where it also turns to its berth.
void CityEventVisualAirShipCfg::PlaceShip() const
{
    if (!m_ship) return;
    auto& path = GetObject().GetOrAdd<CameraPathAnimator>();
    const float left = flightSeconds > 0 ? m_left / flightSeconds : 0;
    const float fromDock = m_way == Way::Out ? (1 - left) * (1 - left) : left * left;
    constexpr float kAhead = 0.01f, kBerth = 0.15f;
    path.Seek(1 - std::min(fromDock + kAhead, 1.0f));
    const Vec3 outside = path.View().position;
    path.Seek(1 - fromDock);
    const CameraPath::View here = path.View();
    const Vec3 ahead = m_way == Way::Out ? outside - here.position : here.position - outside;
    m_ship->SetPosition(here.position);
    m_ship->SetRotation(Blend(here.rotation, LookAlong({ahead.x, 0, ahead.z}), fromDock / kBerth));
}

// ---- ships

void MerchantSelectHelper::Describe(Type<Self>& type)
{
    type.Fields<&Self::shopName, &Self::airShipPathId>();
    type.On(OnSelectionChanged_, &Self::MerchatSelectionChanged);
}

MerchantSelectHelper* MerchantSelectHelper::Load(std::string_view path)
{
    const BuildingCtrl* shop = BuildingBehavior::Instance().GetCtrl(BUILDING_SHOP);
    const bool hasDocks = !Object::FindAll<CityEventVisualAirShipCfg>().empty(); // else the city is still on its way
    const TemplatePtr ship = shop && hasDocks ? FindTemplate(path) : nullptr;
    return ship ? ship->Copy(&shop->GetObject()).Get<MerchantSelectHelper>() : nullptr;
}

bool MerchantSelectHelper::InitPath()
{
    m_path = CityEventVisualAirShipCfg::Find(airShipPathId);
    if (m_path) m_path->SetObj(GetObject());
    return static_cast<bool>(m_path);
}

void MerchantSelectHelper::Take(CityEventVisualAirShipCfg::Way way)
{
    m_isLeaving = way == CityEventVisualAirShipCfg::Way::Out;
    if (auto* body = GetObject().Get<Collider>()) body->SetEnabled(!m_isLeaving); // its store closes and opens
    if (m_path) m_path->Begin(way);
}

void MerchantSelectHelper::FlyAway()
{
    m_leaveTime = {};
    if (m_path && !m_isLeaving) Take(CityEventVisualAirShipCfg::Way::Out);
}

void MerchantSelectHelper::Update()
{
    if (m_leaveTime.HasPassed() && !KUtility::InRealtimeUpdateProgress()) {
        Log("{} MerchantSelectHelper time up to leave!", shopName);
        FlyAway();
    }
    if (m_isLeaving && !(m_path && m_path->IsFlying())) GetObject().Destroy();
}

// The player has left the city, or the ship was removed: it must be created again.
void MerchantSelectHelper::Disabled()
{
    if (m_path) m_path->CancelObj(GetObject());
    GetObject().Destroy();
}

void MerchantSelectHelper::MerchatSelectionChanged(const bool& selected)
{
    if (GameModes::Current() != GAMEMODE_MANOR) return Log("Forbide to enter building when not in manor screen");
    if (GameUICommon::IsManorDialogShow()) return Log("Forbide to enter building when manor dialog show");
    if (selected) SwitchIn(ContextNodeType::Store, {key::Store = shopName, key::BI = "tap_building"});
}

} // namespace kelmor
