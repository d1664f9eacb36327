#pragma once

#include "engine/Template.h"
#include "proto/city.pb.h"

#include <vector>

namespace kelmor
{

// Places a tent in each of the festival ground's areas.
class EventAreaControl : public Component
{
    COMPONENT(EventAreaControl)
    static constexpr const char* path = "EventAreaTent";
    std::vector<Ref<Object>> eventAreas;

protected:
    void Created() override;
};

// Lights up a building for a moment when it is tapped.
class CityBuildingGodraysMgr : public Component
{
    COMPONENT(CityBuildingGodraysMgr)
    static constexpr double EXIST_TIME = 1;
    TemplatePtr godray;

    static void TapCityGodRayEffect(proto::BuildingType type);

protected:
    void Enabled() override;

private:
    void End();
    Ref<Object> m_shaft;
};

} // namespace kelmor
