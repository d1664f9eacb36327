#pragma once

#include "engine/ui/UIRows.h"
#include "ui/Dialog.h"
#include "ui/Prompts.h"
#include "ui/UIThingCell.h"

// The common dialogs about prices and gains. To open them, include ui/Prompts.h.
namespace kelmor
{

class GameDialogStoreRefreshConfirmation : public Dialog<UIStoreRefreshConfirmationInfo>
{
    COMPONENT(GameDialogStoreRefreshConfirmation)
    Ref<UILabel> labelTitle, labelMsg;
    Ref<UIAmount> cost;
    Ref<UIButton> buttonCancel, buttonConfirm;

protected:
    void Fill(const UIStoreRefreshConfirmationInfo& info) override;

private:
    void Confirm();
    void Cancel() { Reply(false); }
};

class GameDialogResourceCostConfirm : public Dialog<UIResourceCostSnapshot>
{
    COMPONENT(GameDialogResourceCostConfirm)
    Ref<UILabel> titleValue, descValue;
    Rows<UIThingCell> items;
    Ref<UIButton> btnCancel, btnOkay;

protected:
    void Fill(const UIResourceCostSnapshot& info) override;

private:
    void Okay() { Reply(true); }
    void Cancel() { Reply(false); }
};

class GameDialogResourceRecharge : public Dialog<UIResourceRechargeInfo>
{
    COMPONENT(GameDialogResourceRecharge)
    Ref<UILabel> labelTitle, desc, additionalDesc;
    Ref<UIButton> btnCancel, btnOK;

protected:
    void Fill(const UIResourceRechargeInfo& info) override;

private:
    void Okay();
    void Cancel() { Reply(false); }
};

class GameDialogLackForResource : public Dialog<UILackForResourceInfo>
{
    COMPONENT(GameDialogLackForResource)
    Ref<UILabel> labelTitle, labelContent;
    Ref<UIAmount> resource;
    Ref<UIButton> buttonConfirm;

protected:
    void Fill(const UILackForResourceInfo& info) override;

private:
    void Confirm() { Reply(true); }
    Tip ExplainResource();
};

} // namespace kelmor
