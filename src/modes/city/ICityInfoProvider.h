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

// A building for screens. Texts are keys.
struct UIBuildingInfo
{
    proto::BuildingType type = proto::BUILDING_NONE;
    std::string name;
    std::string cityName; // on its name plate in the city
    std::string icon;
    int level = 0;
    UIBuildingStatus status = UIBuildingStatus::Idle;
    std::string description;
    float constructionTimeRemaining = 0; // seconds
    int constructionTimeTotal = 0;
    int upgradeCost = 0; // gold
    int instantCost = 0; // gems
    bool upgradable = false;
    std::string requirement; // the unmet requirement for the next level; empty if there is none

    bool IsUpgrading() const
    {
        return status == UIBuildingStatus::Upgrading || status == UIBuildingStatus::UpgradingAndTraining;
    }
};

// The data for the city's screens.
class ICityInfoProvider
{
public:
    virtual ~ICityInfoProvider() = default;
    virtual void ForceUpdateHUD() = 0;
    // Shows or hides the names over the buildings. With `change`, toggles them and ignores `show`.
    virtual void ToggleBuildingGuides(bool change, bool show) = 0;
    virtual void ResetSelection() = 0;
    virtual int BattleNum() const { return 0; }
    virtual const UIBuildingInfo* GetBuildingInfo(proto::BuildingType type) = 0; // null for BUILDING_NONE

    Event<proto::BuildingType, bool, std::string> onBuildingSelectionChanged; // whether it is selected; context for statistics
    Event<proto::BuildingType> onBuildingStatusChanged;
    Event<std::string> onPlayerItemChanged;
};

} // namespace kelmor
