#include "modes/city/GameScreenManor.h"

#include "engine/Engine.h"
#include "player/PlayerDialogs.h"
#include "player/PlayerMgr.h"
#include "ui/Dialog.h"

namespace kelmor
{

using namespace proto;

void GameScreenManor::Describe(Type<Self>& type) { type.Parts<&Self::contextMenu>(); }

void GameScreenManor::Attach(ICityInfoProvider& city)
{
    m_selectedBuilding = BUILDING_NONE;
    city.ResetSelection();
    Follow(city.onBuildingSelectionChanged, &Self::HandleOnBuildingSelectionChanged);
    Follow(city.onBuildingStatusChanged, &Self::Changed);
}

void GameScreenManor::Fill(ICityInfoProvider& city)
{
    contextMenu->SetInfoProvider(&city);
    contextMenu->SetContext(m_selectedBuilding, true, "");
}

void GameScreenManor::HandleOnBuildingSelectionChanged(BuildingType building, bool selected, const std::string& context)
{
    m_selectedBuilding = selected ? building : BUILDING_NONE;
    contextMenu->SetInfoProvider(GetProvider());
    contextMenu->SetContext(m_selectedBuilding, !selected, context);
}

void GameScreenManor::Enabled()
{
    On(Player::OnPlayerLevelChanged, &Self::HandleOnPlayerLevelChanged);
    if (ICityInfoProvider* city = GetProvider()) city->ForceUpdateHUD();
}

void GameScreenManor::Disabled()
{
    if (Engine::IsQuitting()) return;
    if (ICityInfoProvider* city = GetProvider()) city->ToggleBuildingGuides(false, false);
    Detach();
    Off(Player::OnPlayerLevelChanged, &Self::HandleOnPlayerLevelChanged);
}

void GameScreenManor::HandleOnPlayerLevelChanged(int oldLevel, int newLevel)
{
    if (newLevel > oldLevel) TellOfLevels(oldLevel, newLevel, "screen_manor_level_up");
}

} // namespace kelmor
