#include "collection/troops/SoldierInfo.h"

#include "config/SheetTable.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

namespace kelmor
{

static const SheetTable<SoldierInfo> s_soldiers{"SoldierInfo",
                                                [](Columns<SoldierInfo>& column) {
                                                    column("Soldier ID", &SoldierInfo::ID).Key();
                                                    column("Name Tag", &SoldierInfo::soldierNameTag);
                                                    column("Soldier Prefab", &SoldierInfo::troopModel);
                                                    column("Icon Name", &SoldierInfo::iconName);
                                                    column("Food Cost", &SoldierInfo::foodCost);
                                                },
                                                {.repeated = Repeated::First}};

const SoldierInfo& SoldierInfo::GetSoldierInfo(std::string_view id)
{
    const SoldierInfo* row = s_soldiers.Find(id);
    if (!row) Log("SoldierInfo -- Missing Entry for soldier id: {}", id);
    return row ? *row : s_soldiers.Get("");
}

const SoldierInfo& SoldierInfo::GetSoldierInfo(proto::UnitType type)
{
    switch (type) {
    case proto::INFANTRY:
        return GetSoldierInfo("Infantry");
    case proto::CAVALRY:
        return GetSoldierInfo("Cavalry");
    case proto::ARCHER:
        return GetSoldierInfo("Archer");
    default:
        Log("SoldierInfo -- Missing Entry for soldier type: {}", EnumName(type));
        return s_soldiers.Get("");
    }
}

} // namespace kelmor
