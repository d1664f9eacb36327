#pragma once

#include "modes/city/UICityContextMenu.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// The city's screen. Passes the selected building to the menu.
class GameScreenManor : public ProviderScreen<ICityInfoProvider>
{
    COMPONENT(GameScreenManor)
public:
    Ref<UICityContextMenu> contextMenu;

protected:
    void Attach(ICityInfoProvider& city) override;
    void Fill(ICityInfoProvider& city) override;
    void Enabled() override;
    void Disabled() override;

private:
    void HandleOnBuildingSelectionChanged(proto::BuildingType building, bool selected, const std::string& context);
    void HandleOnPlayerLevelChanged(int oldLevel, int newLevel);
    proto::BuildingType m_selectedBuilding = proto::BUILDING_NONE;
};

} // namespace kelmor
