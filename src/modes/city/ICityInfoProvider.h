#pragma once

#include "engine/Event.h"
#include "proto/city.pb.h"

#include <string>

namespace kelmor
{

enum class UIBuildingStatus
{
    Idle,
    Upgrading,
    Training,
    UpgradingAndTraining
};

// One building as screens show it. Texts are keys.
struct UIBuildingInfo
{
    proto::BuildingType type = proto::BUILDING_NONE;
    std::string name;
    std::string cityName; // on its plate in the city
    std::string icon;
    int level = 0;
    UIBuildingStatus status = UIBuildingStatus::Idle;
    std::string description;
    float constructionTimeRemaining = 0; // seconds
    int constructionTimeTotal = 0;
    int upgradeCost = 0; // gold
    int instantCost = 0; // gems
    bool upgradable = false;
    std::string requirement; // what isn't met for the next level; empty: nothing

    bool IsUpgrading() const
    {
        return status == UIBuildingStatus::Upgrading || status == UIBuildingStatus::UpgradingAndTraining;
    }
};

// What the city's screens show.
class ICityInfoProvider
{
public:
    virtual ~ICityInfoProvider() = default;
    virtual void ForceUpdateHUD() = 0;
    // The names over the buildings: the other way round, or as said.
    virtual void ToggleBuildingGuides(bool change, bool show) = 0;
    virtual void ResetSelection() = 0;
    virtual int BattleNum() const { return 0; }
    virtual const UIBuildingInfo* GetBuildingInfo(proto::BuildingType type) = 0; // null for BUILDING_NONE

    Event<proto::BuildingType, bool, std::string> onBuildingSelectionChanged; // selected or not; what it is counted under
    Event<proto::BuildingType> onBuildingStatusChanged;
    Event<std::string> onPlayerItemChanged;
};

} // namespace kelmor
