#include "modes/city/UnitDisplayInfo.h"

#include "config/SheetTable.h"

namespace kelmor
{
namespace
{
void Describe(Columns<ManorUnitMgr::UnitDisplayInfo>& column)
{
    using Info = ManorUnitMgr::UnitDisplayInfo;
    column("Unit Type", &Info::type, Match::Contains).Key();
    column("Name Tag", &Info::displayNameTag);
    column("Desc Tag", &Info::displayDescTag);
    column("Image Name", &Info::imageName);
    column("Icon Name", &Info::iconName);
}
SheetTable<ManorUnitMgr::UnitDisplayInfo> s_units{
    "UnitDisplayInfo", &Describe, {.tab = "DisplayInfo", .repeated = Repeated::Refuse}};
} // namespace

void ManorUnitMgr::Init() { s_units.Load(); }

const ManorUnitMgr::UnitDisplayInfo& ManorUnitMgr::GetDisplayInfo(proto::UnitType type)
{
    if (!s_units.Find(type))
        LogError("UnitMgr: Request for Unit Display info that does not exist for type ({})", EnumName(type));
    return s_units.Get(type);
}

} // namespace kelmor
