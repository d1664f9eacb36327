#pragma once

#include "engine/Object.h"
#include "engine/Space.h"
#include "proto/city.pb.h"

namespace kelmor
{

class UIBuildingHUD;
struct ResBuildingInfo;

// Sent to the tapped object in the city (true) and to the one selected before (false).
inline Message<bool> OnSelectionChanged_{"OnSelectionChanged"};

// Calculates the bounds of everything that is drawn below an object.
struct BoundsCalculator
{
    static Bounds GetBounds(const Object& tree);
};

// Passes taps on a building's model to the building.
class BuildingSelectHelper : public Component
{
    COMPONENT(BuildingSelectHelper)
private:
    void OnSelectionChanged(const bool& selected);
};

// A building of the city's scene, which defines its looks and camera position.
class BuildingCtrl : public Component
{
    COMPONENT(BuildingCtrl)
public:
    static proto::BuildingType globalSelectRspFilter; // only this one reacts to taps; BUILDING_NONE: all do

    proto::BuildingType type = proto::BUILDING_NONE;
    std::vector<Ref<Object>> buildingLeveled; // its models: open and locked; the festival ground has more
    Vec2 cameraOffset{0};                     // CityCamera::Offset when the camera shows the building
    Ref<Object> buildingTarget;               // what is built here: the camera selects it
    int rating = 0;
    bool isLock = true;

    bool ReactsToTaps() const { return globalSelectRspFilter == proto::BUILDING_NONE || globalSelectRspFilter == type; }
    const ResBuildingInfo* StaticInfo() const;
    void LoadBuilding(int index = -1); // -1: the look of its state
    void DisableAllLevels();
    void UnLockBuilding();
    void FocusCamera();

    Object& GetHUD() const;                                 // the anchor of the plate and of notices
    UIBuildingHUD* GetBuildingHUD();                        // created by the first call
    UIBuildingHUD* ShownHUD() const { return m_HUD.Get(); } // null before that

    // ---- while it is being built, see Construction.h
    void EntryConstruction(int targetRating);
    void FinishConstruction(int level);
    void CreateConstructionEffect(Object& target);
    void DestroyConstructionEffect();
    void CreateConstructionFrame(Object& target);
    void DestroyConstructionFrame();

protected:
    void Started() override;
    void Disabled() override;
    void Destroyed() override { globalSelectRspFilter = proto::BUILDING_NONE; }

private:
    void OnSelectionChanged(const bool& selected);
    Ref<UIBuildingHUD> m_HUD;
    Ref<Object> m_constructionEffect, m_constructionFrame;
};

} // namespace kelmor
