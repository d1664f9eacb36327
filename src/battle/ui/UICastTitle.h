#pragma once

#include "battle/CombatObjMgr.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// The name of an active ability, shown beside the hero in a close-up.
class UICastTitle : public UILabel
{
    PLAIN_COMPONENT(UICastTitle)

protected:
    void Created() override;

private:
    void OnNews(const CombatNews& news);
    int m_caster = 0; // the army whose ability is shown
};

} // namespace kelmor
