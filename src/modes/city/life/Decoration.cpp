#include "modes/city/life/Decoration.h"

#include "config/ResourceLoader.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"

namespace kelmor
{
namespace
{
Ref<CityBuildingGodraysMgr> s_godrays;
} // namespace

void EventAreaControl::Describe(Type<Self>& type) { type.Fields<&Self::eventAreas>(); }

void EventAreaControl::Created()
{
    if (eventAreas.empty()) return;
    const TemplatePtr tent = Template::From(LoadNamed("", path, "GameObject"));
    for (const Ref<Object>& area : eventAreas)
        if (tent && area) tent->Copy(area.Get());
}

void CityBuildingGodraysMgr::Describe(Type<Self>& type) { type.Fields<&Self::godray>(); }

void CityBuildingGodraysMgr::Enabled() { s_godrays = *this; }

void CityBuildingGodraysMgr::TapCityGodRayEffect(proto::BuildingType type)
{
    const BuildingCtrl* building = BuildingBehavior::Instance().GetCtrl(type);
    if (!s_godrays || !s_godrays->IsActive() || !s_godrays->godray || !building) return;
    s_godrays->End();
    s_godrays->m_shaft = s_godrays->godray->Copy(&building->GetObject());
    s_godrays->Cancel(&Self::End);
    s_godrays->Later(EXIST_TIME, &Self::End);
}

void CityBuildingGodraysMgr::End()
{
    if (m_shaft) m_shaft->Destroy();
    m_shaft = nullptr;
}

} // namespace kelmor
