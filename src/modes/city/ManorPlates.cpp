#include "core/ScreenHost.h"
#include "engine/Device.h"
#include "engine/Numbers.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/CityCamera.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/ManorMgr.h"
#include "modes/city/UIBuildingHUD.h"
#include "player/UserMgr.h"
#include "ui/GameUI.h"

#include <algorithm>

// The data for the city's screens: names, records and notices of the buildings.

namespace kelmor
{

using namespace proto;

// ---- name plates

namespace
{
// The number, as on the map, of the node whose victory opens the building. Empty on tablets, where the names are too close
// together for it.
std::string OpensAfter(const BuildingInst& building)
{
    const DeviceFacts& device = Device::Facts();
    if (2 * device.screenWidth <= 3 * device.screenHeight) return {};
    const ResBuildingInfo* row = building.StaticInfo();
    const ResCampaignInfo* node = row ? CampaignMgr::Nodes().Find(row->pveReq) : nullptr;
    if (!node) return {};
    const bool isElite = node->difficulty == CampaignDifficultyElite;
    return isElite ? Text("CAMPAIGN/DIFFICULTY_ELITE").Shown() + " " + node->numstr : node->numstr;
}
} // namespace

void ManorMgr::ShowNamePlatesSoon()
{
    Cancel(&ManorMgr::InitBuildingsHUD);
    Later(1, &ManorMgr::InitBuildingsHUD);
}

void ManorMgr::InitBuildingsHUD()
{
    Cancel(&ManorMgr::InitBuildingsHUD);
    m_showBuildingNames = UserMgr::BuildingName;
    for (int type = BUILDING_CASTLE; type < BUILDING_END; ++type) UpdateBuildingHUD(BuildingType(type));
}

void ManorMgr::UpdateBuildingHUD(BuildingType type)
{
    const BuildingInst* building = BuildingBehavior::Instance().GetInst(type);
    BuildingCtrl* controller = BuildingBehavior::Instance().GetCtrl(type);
    if (!building || !controller || !controller->IsActive()) return;
    UIBuildingHUD* plate = controller->GetBuildingHUD();
    if (!plate) return;
    plate->ResetFollowTarget(controller->GetHUD());
    plate->SetName(GetBuildingInfo(type)->cityName, building->isLock,
                   m_showBuildingNames && BuildingBehavior::LeadsSomewhere(type), OpensAfter(*building));
    GameUI::CurrentScreen() == "Manor" ? plate->Show() : plate->Hide();
}

void ManorMgr::ToggleBuildingGuides(bool change, bool show)
{
    m_showBuildingNames = change ? !m_showBuildingNames : show;
    if (GameModes::Current() != GAMEMODE_MANOR) return;
    for (int type = BUILDING_CASTLE; type < BUILDING_END; ++type) {
        UpdateBuildingHUD(BuildingType(type));
        const BuildingCtrl* building = change || show ? nullptr : BuildingBehavior::Instance().GetCtrl(BuildingType(type));
        if (UIBuildingHUD* plate = building ? building->ShownHUD() : nullptr) plate->Hide(); // the city's screen closes
    }
}

// ---- records

const UIBuildingInfo* ManorMgr::GetBuildingInfo(BuildingType type)
{
    if (type == BUILDING_NONE) return nullptr;
    UIBuildingInfo& info = m_UIBuildingInfos[type];
    info.type = type;
    const BuildingInst* building = BuildingBehavior::Instance().GetInst(type);
    if (!building) return &info;
    info.level = building->rating;
    const ResBuildingInfo* row = building->StaticInfo();
    if (!row) row = BuildingBehavior::GetStatic(type, 1);
    if (!row) return &info;
    info.name = row->name;
    info.cityName = row->cityName;
    info.description = row->description;
    info.icon = row->icon;
    info.upgradable = building->rating < BuildingBehavior::GetTopBuildingRating(type);
    const ErrorCode missing = BuildingBehavior::CheckBuildingCondition(type, building->rating + 1);
    info.requirement = missing == NONE ? "" : EnumName(missing);
    return &info;
}

// ---- selection

void ManorMgr::NotifyBuildingSelectionChanged(BuildingType type, bool selected, const std::string& context)
{
    if (selected == (type == m_buildingSelectionType)) return;
    m_buildingSelectionType = selected ? type : BUILDING_NONE;
    onBuildingSelectionChanged(type, selected, context);
    if (selected) InitBuildingsHUD();
}

void ManorMgr::ResetSelection()
{
    m_buildingSelectionType = BUILDING_NONE;
    onBuildingSelectionChanged(BUILDING_NONE, false, "");
    ForgetSelection();
}

void ManorMgr::PlayerItemChanged(std::string_view item, Player::ItemEvent) { onPlayerItemChanged(std::string(item)); }

// ---- notices

namespace
{
bool HasNewsIn(BuildingType type, const CityFeature& feature)
{
    const BuildingInst* building = feature.hasNews ? BuildingBehavior::Instance().GetInst(type) : nullptr;
    return building && !building->IsClosed() && feature.hasNews();
}
// The effects have the size of a person. For a building they are enlarged, but not raised: it would be above the roof.
Object& PlaceOfNotice(Object& anchor)
{
    if (Object* place = anchor.Child("notice")) return *place;
    Object& place = Object::Make("notice", &anchor);
    place.SetLocalPosition({0, -2, 0});
    place.SetLocalScale({2.4f, 0.9f, 2.4f});
    return place;
}
} // namespace

bool ManorMgr::HasNews()
{
    return std::ranges::any_of(CityFeatures::All(), [](const auto& entry) { return HasNewsIn(entry.first, entry.second); });
}

void ManorMgr::Update()
{
    if (!m_cityTagForFx || ++m_hudFreeUpdateCounter <= FX_FREE_UPDATE_RATE) return;
    m_hudFreeUpdateCounter = 0;
    UpdateNotices();
}

void ManorMgr::UpdateNotices()
{
    for (const auto& [type, feature] : CityFeatures::All()) {
        EffectHandle& effect = m_notices[type];
        BuildingCtrl* building = m_cityTagForFx ? BuildingBehavior::Instance().GetCtrl(type) : nullptr;
        const bool shows = building && HasNewsIn(type, feature);
        if (!shows)
            effect.Stop();
        else if (!effect.IsPlaying())
            effect = PlayEffect(feature.newsEffect, PlaceOfNotice(building->GetHUD()));
        if (UIBuildingHUD* plate = building ? building->ShownHUD() : nullptr) plate->SetNotice(shows);
    }
}

} // namespace kelmor
