#pragma once

#include "battle/team/HeroItems.h"

namespace kelmor
{

// The tool-tip of a fighter of either side.
class UIPopOpponentHeroPanel : public Component
{
    COMPONENT(UIPopOpponentHeroPanel)
    Ref<UIBattleOpponentHeroItem> heroItem;
    Ref<UILabel> labelName, labelUnit, labelOwnerName, labelPower, labelGenerate, labelInfo;
    void Show(const UIBattlePveHeroInfo& hero);

protected:
    void Created() override;

private:
    void NamesCame(const std::vector<proto::IdNameMapping>& people);
    UIBattlePveHeroInfo m_hero;
};

} // namespace kelmor
