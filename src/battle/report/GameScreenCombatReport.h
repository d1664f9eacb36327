#pragma once

#include "battle/flow/CombatMgr.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/ProviderView.h"
#include "ui/StarRating.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// How it went, and what it brought.
class GameScreenCombatReport : public ProviderScreen<CombatMgr>
{
    COMPONENT(GameScreenCombatReport)
    Ref<UILabel> labelTitle;
    Rows<UIThingCell> rewards;
    Ref<StarRating> stars;
    Ref<UIButton> buttonConfirm;

protected:
    void Fill(CombatMgr& battle) override;
    void Disabled() override;

private:
    void Confirm();
    Process ShowStars(int count);
    bool m_isShown = false, m_lockTurnForward = false; // once for each report
};

} // namespace kelmor
