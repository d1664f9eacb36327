#include "modes/city/BuildingBehavior.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/report/CombatReport.h"
#include "config/SheetTable.h"
#include "core/GameModes.h"
#include "core/Happenings.h"
#include "core/Lessons.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/ManorMgr.h"
#include "player/CampaignRecords.h"
#include "player/Player.h"
#include "player/PlayerDialogs.h"
#include "ui/Prompts.h"

namespace kelmor
{

using namespace proto;

namespace
{
constexpr float kNoticeSeconds = 3;
constexpr const char* kRuneFlag = "tutorial_flag_get_rune";

SheetTable<ResBuildingInfo> s_buildings{"BuildingInfo", &DescribeBuilding};

std::map<BuildingType, CityFeature>& Features() // they outlive restarts
{
    static std::map<BuildingType, CityFeature> all;
    return all;
}

// Whether the building can open now. The condition depends on its type.
bool OpensNow(BuildingInst& building)
{
    switch (building.type) {
    case BUILDING_TREASURE:
        return CampaignRecords::IsCampaignFinished("C1_E5_Normal");
    case BUILDING_FORTRESS:
        return Me().pvpInfo.CanPvP();
    case BUILDING_FORTUNETELLER:
    case BUILDING_ALLIANCE:
        return building.CheckUnLock(Me().Level());
    default:
        const auto isOpen = CityFeatures::Of(building.type).isOpen;
        return isOpen && isOpen();
    }
}

// Orders buildings by the victories that open them. Those that need none come first.
std::pair<int, const ResCampaignInfo*> PlaceOfVictory(BuildingType type)
{
    const ResBuildingInfo* row = BuildingBehavior::GetStatic(type, 1);
    const ResCampaignInfo* node = row ? CampaignMgr::Nodes().Find(row->pveReq) : nullptr;
    return {node ? node->difficulty : 0, node};
}
} // namespace

CityFeature& CityFeatures::Of(BuildingType type) { return Features()[type]; }
const std::map<BuildingType, CityFeature>& CityFeatures::All() { return Features(); }

// ---- the sheet

void BuildingBehavior::Init() { s_buildings.Load(); }

const ResBuildingInfo* BuildingBehavior::GetStatic(BuildingType type, int rating)
{
    return rating > 0 && rating < RATINGS ? s_buildings.Find(type, rating) : nullptr;
}

const ResBuildingInfo* BuildingBehavior::GetBuildingInfo(int playerLevel)
{
    for (int type = BUILDING_NONE; type < BUILDING_END; ++type)
        for (int rating = 0; rating < RATINGS; ++rating)
            if (const ResBuildingInfo* row = s_buildings.Find(BuildingType(type), rating);
                row && row->playerLevel == playerLevel)
                return row;
    return nullptr;
}

void BuildingBehavior::AddRewards(int level, std::vector<Thing>& rewards)
{
    if (const ResBuildingInfo* row = GetBuildingInfo(level); row && !row->item.empty())
        rewards.push_back(ThingOf(GameItem, 0, row->item));
}

int BuildingBehavior::GetTopBuildingRating(BuildingType type) { return s_buildings.Find(type, 1) ? 1 : 0; }

ErrorCode BuildingBehavior::CheckBuildingCondition(BuildingType type, int rating)
{
    return rating > GetTopBuildingRating(type) ? MANOR_BUILD_WRONG_REQUEST : NONE;
}

ErrorCode BuildingBehavior::CheckBuildingComplete(BuildingType type, int gemCost)
{
    if (!GetInst(type)) return MANOR_BUILD_WRONG_REQUEST;
    return Me().GemCurrency() < gemCost ? PLAYER_GEM_CURRENCY_NOT_ENOUGH : NONE;
}

// ---- the player's buildings

const ResBuildingInfo* BuildingInst::StaticInfo() const { return BuildingBehavior::GetStatic(type, rating); }

bool BuildingInst::CanUnlock(int playerLevel) const
{
    const ResBuildingInfo* row = StaticInfo();
    return isLock && row && row->playerLevel > 0 && playerLevel >= row->playerLevel &&
           (row->pveReq.empty() || CampaignRecords::IsCampaignFinished(row->pveReq));
}

bool BuildingInst::IsClosed() const { return isLock && !CanUnlock(Me().Level()); }

bool BuildingInst::CheckUnLock(int playerLevel)
{
    if (!CanUnlock(playerLevel)) return false;
    isLock = false;
    return true;
}

BuildingInst* BuildingBehavior::GetInst(BuildingType type) { return FindIn(m_instances, type, &BuildingInst::type); }

BuildingCtrl* BuildingBehavior::GetCtrl(BuildingType type) const
{
    const auto found = m_controllers.find(type);
    return found == m_controllers.end() ? nullptr : found->second.Get();
}

void BuildingBehavior::ResetBuildingInst(const std::vector<BuildingInfo>& buildings)
{
    m_instances.clear();
    for (const BuildingInfo& building : buildings) {
        BuildingInst* known = GetInst(building.type);
        (known ? *known : m_instances.emplace_back()) = {.type = building.type, .isLock = building.isLock};
    }
    // The server doesn't know that a spell book has opened the brewery before the campaign did.
    if (BuildingInst* mine = GetInst(BUILDING_GEMMINE); mine && !mine->CanUnlock(Me().Level()) && OpensNow(*mine))
        mine->isLock = false;
}

void BuildingBehavior::ResetBuildingScene()
{
    m_lastRuneLock = !Lessons::IsDone(kRuneFlag);
    m_controllers.clear();
    for (BuildingCtrl* controller : Object::FindAll<BuildingCtrl>()) {
        m_controllers[controller->type] = *controller;
        if (const BuildingInst* building = GetInst(controller->type)) {
            controller->rating = building->rating;
            controller->isLock = building->isLock;
            controller->LoadBuilding();
        } else {
            LogWarning("{} isn't shown: the server hasn't sent it", EnumName(controller->type));
            controller->DisableAllLevels();
        }
        if (const auto placed = CityFeatures::Of(controller->type).placed) placed(*controller);
    }
    for (const BuildingInst& building : m_instances) {
        if (!GetCtrl(building.type)) LogWarning("{} has no place in the city's scene", EnumName(building.type));
        if (!building.StaticInfo()) LogWarning("{} has no row in the sheet BuildingInfo", EnumName(building.type));
    }
}

void BuildingBehavior::ClearBuildingScene()
{
    for (const auto& [type, controller] : m_controllers)
        if (controller) controller->DisableAllLevels();
}

void BuildingBehavior::UpdateEventArea(int index)
{
    if (BuildingCtrl* area = GetCtrl(BUILDING_EVENTAREA)) area->LoadBuilding(index);
}

// ---- unlocking

void BuildingBehavior::Created()
{
    On(OnLevelRewardsAsked, &BuildingBehavior::AddRewards);
    On(OnVictoryReported, &BuildingBehavior::TellOfOpening);
    On(OnReportOpened, &BuildingBehavior::TellOfRunes);
}

void BuildingBehavior::InitPlayerRegister()
{
    On(OnHappened(GAME_EVENT_TYPE_PLAYERLEVEL), &BuildingBehavior::CheckUnlockBuilding);
    On(Player::OnPlayerItemChanged, &BuildingBehavior::CheckSpellBuildingUnlock);
}

void BuildingBehavior::CheckUnlockBuilding()
{
    if (GameModes::Current() != GAMEMODE_MANOR) return;
    const int level = Me().Level();
    for (BuildingInst& building : m_instances)
        if (building.CheckUnLock(level)) Unlock(building, true);
    PlayUnlockBuilding();
}

void BuildingBehavior::CheckFeatureUnlock(BuildingType type, bool inCity)
{
    BuildingInst* building = GetInst(type);
    if (building && building->isLock && OpensNow(*building)) Unlock(*building, inCity);
}

// Tells the player about a new building. Its opening is shown later, in the city.
void BuildingBehavior::TellOfOpening()
{
    for (const BuildingInst& building : m_instances)
        if (building.CanUnlock(Me().Level()) && m_told.insert(building.type).second) Notice(*building.StaticInfo());
}

void BuildingBehavior::Notice(const ResBuildingInfo& building)
{
    CenterMessage({.title = building.unlockNoticeTitle,
                   .content = {building.unlockNoticeContent, {std::to_string(building.playerLevel)}},
                   .icon = building.icon,
                   .duration = kNoticeSeconds});
}

void BuildingBehavior::Unlock(BuildingInst& building, bool inCity)
{
    building.isLock = false;
    if (const auto unlocked = CityFeatures::Of(building.type).unlocked) unlocked();
    if (inCity)
        m_playUnlockType.push_back(building.type);
    else if (const ResBuildingInfo* row = building.StaticInfo())
        Notice(*row);
}

void BuildingBehavior::CheckSpellBuildingUnlock()
{
    BuildingInst* mine = GetInst(BUILDING_GEMMINE);
    if (!mine || !mine->isLock || !OpensNow(*mine)) return;
    mine->isLock = false;
    const ResBuildingInfo* row = mine->StaticInfo();
    if (row && m_told.insert(mine->type).second) Notice(*row); // the next report won't: it only tells of locked buildings
    if (BuildingCtrl* controller = GetCtrl(BUILDING_GEMMINE)) controller->UnLockBuilding();
}

void BuildingBehavior::TellOfRunes(const Battle& battle)
{
    if (battle.mode->mode == BATTLE_MODE_DUNGEON) CheckRuneTabUnlock();
}

bool BuildingBehavior::CheckRuneTabUnlock()
{
    const bool isLocked = !Lessons::IsDone(kRuneFlag);
    if (!std::exchange(m_lastRuneLock, isLocked) || isLocked) return false;
    CenterMessage({.title = "TUTORIAL/RUNE_UNLOCK_TITLE",
                   .content = "TUTORIAL/RUNE_UNLOCK_CONTENT",
                   .icon = "icon_quest_runes",
                   .duration = kNoticeSeconds});
    return true;
}

void BuildingBehavior::PlayUnlockBuilding()
{
    bool isFocused = false;
    auto waiting = std::exchange(m_playUnlockType, {});
    std::ranges::stable_sort(waiting, {}, &PlaceOfVictory);
    // The latest first: that is the one to be seen.
    for (; !waiting.empty(); waiting.pop_back()) {
        BuildingCtrl* controller = GetCtrl(waiting.back());
        if (!controller) continue;
        if (!std::exchange(isFocused, true)) controller->FocusCamera();
        controller->UnLockBuilding();
    }
    if (isFocused) ManorMgr::Instance().ShowNamePlatesSoon();
}

Process BuildingBehavior::PlayBuildingUnlock()
{
    if (m_playUnlockType.empty()) co_return;
    PlayUnlockBuilding();
    co_await Seconds(PLAY_UNLOCK_CAMERA_MOVE_INTERVAL);
}

} // namespace kelmor
