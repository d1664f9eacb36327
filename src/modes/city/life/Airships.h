#pragma once

#include "config/Deadline.h"
#include "engine/Object.h"

#include <string>

// Merchants come to the city by airship. Each landing place has a flight path that ends at its dock:
//     first dock
//         [CameraPath]
//         [CityEventVisualAirShipCfg]
//             instance_id: ShipSlot1
// A ship is assigned to one of them:
//     if (MerchantSelectHelper* ship = MerchantSelectHelper::Load("city/Airship")) {
//         ship->shopName = "ScheduledMerchant1";
//         if (ship->InitPath()) ship->FlyIn();
//         ship->SetLeaveTime(900);
//     }
// The ship leaves when its time is over. It is removed after it has flown away, or when the player leaves the city. When the
// player returns, call Park to show it again.
namespace kelmor
{

class CityEventVisualAirShipCfg : public Component
{
    COMPONENT(CityEventVisualAirShipCfg)
    std::string instance_id;
    float flightSeconds = 9;

    static CityEventVisualAirShipCfg* Find(const std::string& id); // null, and a line in the log: the city has no such place

    enum class Way
    {
        In,
        Docked,
        Out
    };
    void SetObj(Object& ship) { m_ship = ship; }
    void CancelObj(const Object& ship);
    void Begin(Way way);
    bool IsFlying() const { return m_ship && m_left > 0; }

protected:
    void Update() override;

private:
    void PlaceShip() const;
    Ref<Object> m_ship;
    Way m_way = Way::Docked;
    float m_left = 0; // seconds of its flight
};

class MerchantSelectHelper : public Component
{
    COMPONENT(MerchantSelectHelper)
    std::string shopName;      // which store opens when it is tapped
    std::string airShipPathId; // of its landing place

    static MerchantSelectHelper* Load(std::string_view path); // at the shop's building; null without one

    bool InitPath(); // false: the ship can't be shown
    void FlyIn() { Take(CityEventVisualAirShipCfg::Way::In); }
    void Park() { Take(CityEventVisualAirShipCfg::Way::Docked); }
    void FlyAway();
    void SetLeaveTime(double seconds) { m_leaveTime = Deadline::After(seconds); } // from now; 0: it stays

protected:
    void Update() override;
    void Disabled() override;

private:
    void Take(CityEventVisualAirShipCfg::Way way);
    void MerchatSelectionChanged(const bool& selected);
    Ref<CityEventVisualAirShipCfg> m_path;
    Deadline m_leaveTime;
    bool m_isLeaving = false;
};

} // namespace kelmor
