#pragma once

#include "ui/stage/UIStage.h"

namespace kelmor
{

// A character who keeps the player company beside a page. Only shown on wide screens.
//     host
//         [UIHost]
//             model: RIG_HC101_Harl
class UIHost : public UIStage
{
    COMPONENT(UIHost)
    std::string model;

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Appear();
};

} // namespace kelmor
