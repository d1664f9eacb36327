#pragma once

#include "engine/Object.h"
#include "engine/Space.h"
#include "proto/city.pb.h"

namespace kelmor
{

class UIBuildingHUD;
struct ResBuildingInfo;

// To what the player has tapped in the city, and to what was tapped before.
inline Message<bool> OnSelectionChanged_{"OnSelectionChanged"};

// Round everything that is drawn below an object.
struct BoundsCalculator
{
    static Bounds GetBounds(const Object& tree);
};

// On each look of a building: hands taps on to the building.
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
    std::vector<Ref<Object>> buildingLeveled; // its looks: open, locked; the event's area has more
    Vec2 cameraOffset{0};                     // where the city's camera sees it best
    Ref<Object> buildingTarget;               // what is built here: the camera selects it
    int rating = 0;
    bool isLock = true;

    const ResBuildingInfo* StaticInfo() const;
    void LoadBuilding(int index = -1); // -1: the look of its state
    void DisableAllLevels();
    void UnLockBuilding();
    void FocusCamera();

    Object& GetHUD() const;                                 // where the plate and notices are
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
