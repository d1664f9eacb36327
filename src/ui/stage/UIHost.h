#pragma once

#include "ui/stage/UIStage.h"

namespace kelmor
{

// A character who keeps the player company beside a page. Only shown on wide screens. The character stands still, so that the
// page takes no time while nothing happens.
//     host
//         template: ui/Host
//         position: -690 -60
//         [UIHost]
//             model: RIG_HC101_Harl
class UIHost : public UIStage
{
    COMPONENT(UIHost)
    std::string model;

protected:
    void Enabled() override;
    void Disabled() override;
    void Arrived() override { SetMoving(false); }

private:
    void Appear();
};

} // namespace kelmor
