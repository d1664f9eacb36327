#pragma once

#include "engine/Process.h"
#include "engine/ui/UIRows.h"
#include "modes/idle/IdleGenerateMgr.h"
#include "ui/Screens.h"
#include "ui/UIReportLabelControl.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// A reward with its amount and its growth.
class UIIdleGenerateInfo : public Component
{
    COMPONENT(UIIdleGenerateInfo)
    Ref<UIThingCell> icon;
    Ref<UIReportLabelControl> labelCount;
    Ref<UILabel> labelSpeed;
    bool Show(const IdleGenInfo& info);

private:
    std::string m_shown; // the key of the reward
};

// Shows the rewards that the heroes have collected so far. The amounts are updated while the dialog is open.
class GameDialogIdleGenerateInfo : public Component, public IGameDialog
{
    COMPONENT(GameDialogIdleGenerateInfo)
    Ref<UILabel> title, timeDesc;
    Rows<UIIdleGenerateInfo> grid;
    Ref<UITimeLeft> tip; // until it can be claimed
    Ref<UIButton> btnClaim, btnExit, btnInfo;

    void OnOpen(const Passby&) override;

private:
    Process Run();
    void Claim();
    Tip Explain();
};

} // namespace kelmor
