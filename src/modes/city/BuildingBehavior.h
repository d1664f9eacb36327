#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "modes/city/BuildingRows.h"
#include "proto/error_code.pb.h"

#include <map>
#include <set>

namespace kelmor
{

class BuildingCtrl;
struct Battle;
struct Thing;

// A building of the player.
struct BuildingInst
{
    proto::BuildingType type = proto::BUILDING_NONE;
    int rating = 1;
    bool isLock = false;

    const ResBuildingInfo* StaticInfo() const;
    bool CanUnlock(int playerLevel) const;
    bool IsClosed() const;             // a building that the next visit to the city will open isn't closed any more
    bool CheckUnLock(int playerLevel); // true: it has just been unlocked
};

// The buildings: their rows in the sheet, the player's own ones, and their objects in the city.
class BuildingBehavior : public Singleton<BuildingBehavior>
{
    PLAIN_COMPONENT(BuildingBehavior)
public:
    static constexpr float PLAY_UNLOCK_CAMERA_MOVE_INTERVAL = 3; // seconds
    static constexpr int RATINGS = 3;

    static void Init();
    static const ResBuildingInfo* GetStatic(proto::BuildingType type, int rating); // null for rating 0
    static const ResBuildingInfo* GetBuildingInfo(int playerLevel);                // the first one that this level unlocks
    static int GetTopBuildingRating(proto::BuildingType type);
    static proto::ErrorCode CheckBuildingCondition(proto::BuildingType type, int rating);
    proto::ErrorCode CheckBuildingComplete(proto::BuildingType type, int gemCost);

    BuildingInst* GetInst(proto::BuildingType type);
    BuildingCtrl* GetCtrl(proto::BuildingType type) const;

    void InitPlayerRegister(); // the player's level counts from now on
    bool KnowsBuildings() const { return !m_instances.empty(); }
    void ResetBuildingInst(const std::vector<proto::BuildingInfo>& buildings);
    void ResetBuildingScene(); // the city has loaded: its buildings look as the player's do
    void ClearBuildingScene();
    void UpdateEventArea(int index);

    // Opens buildings that are unlocked by their feature. In the city this is animated, elsewhere a message is shown.
    void CheckFeatureUnlock(proto::BuildingType type, bool inCity);
    void CheckSpellBuildingUnlock();
    void CheckUnlockBuilding(); // by the player's level and progress
    bool CheckRuneTabUnlock();
    Process PlayBuildingUnlock();

    // ---- what a tap leads to
    // `force`: into the fortress also without a name.
    static bool LeadsSomewhere(proto::BuildingType type); // whether a tap on it opens something
    void OpenBuildingScreen(proto::BuildingType type, const std::string& context, bool buildingEnter, bool force = false,
                            int forceToTab = 0);
    void HandleBuildingSelectionChanged(proto::BuildingType type, bool select, const std::string& context);
    Event<proto::BuildingType, bool, std::string> onBuildingSelectionChanged;

protected:
    void Created() override;

private:
    void AddRewards(int level, std::vector<Thing>& rewards);
    void TellOfOpening();
    void TellOfRunes(const Battle& battle);
    static void Notice(const ResBuildingInfo& building);
    void Unlock(BuildingInst& building, bool inCity);
    void PlayUnlockBuilding();
    Process PopupSetPlayerName();
    void CloseNamePrompt();

    std::vector<BuildingInst> m_instances; // from the server
    std::map<proto::BuildingType, Ref<BuildingCtrl>> m_controllers;
    std::vector<proto::BuildingType> m_playUnlockType;
    std::set<proto::BuildingType> m_told; // announced in a report
    bool m_lastRuneLock = false;
};

} // namespace kelmor
