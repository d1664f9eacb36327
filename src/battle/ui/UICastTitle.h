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
    void Update() override;

private:
    void OnNews(const CombatNews& news);
};

} // namespace kelmor
