#pragma once

#include "engine/Template.h"
#include "proto/city.pb.h"

#include <vector>

namespace kelmor
{

// Puts the tents of the festival ground where they belong.
class EventAreaControl : public Component
{
    COMPONENT(EventAreaControl)
    static constexpr const char* path = "EventAreaTent";
    std::vector<Ref<Object>> eventAreas;

protected:
    void Created() override;
};

// A shaft of light falls on a building that was tapped, for a moment.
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
