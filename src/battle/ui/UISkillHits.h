#pragma once

#include "battle/CombatObjMgr.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// The number of armies that one of the player's abilities has hit, shown as long as new hits follow.
class UISkillHits : public Component
{
    COMPONENT(UISkillHits)
    static constexpr float SKILL_HIT_DELAY = 3; // seconds after the last one
    Ref<UILabel> skillHitValues, skillHitCaption;

    void Reset();

protected:
    void Created() override;

private:
    void OnNews(const CombatNews& news);
    int m_armyId = 0, m_count = 0;
};

} // namespace kelmor
