#pragma once

#include "battle/CombatObjMgr.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// The name of a great ability, beside whoever casts it alone before black.
class UICastTitle : public UILabel
{
    PLAIN_COMPONENT(UICastTitle)

protected:
    void Created() override;

private:
    void OnNews(const CombatNews& news);
};

} // namespace kelmor
