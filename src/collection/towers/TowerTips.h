#pragma once

#include "collection/units/UnitRecords.h"
#include "engine/ui/UIPictures.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// The tool-tip of a tower.
class UIPopTowerInfoPanel : public Component
{
    COMPONENT(UIPopTowerInfoPanel)
    Ref<UIThingCell> towerItem;
    Ref<UISprite> qualityIcon;
    Ref<UILabel> labelTitle, labelLevel, labelPower, labelInfo, mainStats, labelSkill;
    void Show(const UIAuxiliaryItemDetailInfo& tower);
};

} // namespace kelmor
