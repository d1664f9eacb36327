#pragma once

#include "engine/Singleton.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIInput.h"
#include "engine/ui/UIPictures.h"
#include "net/Pending.h"
#include "platform/KAccount.h"
#include "proto/account.pb.h"
#include "ui/Dialog.h"
#include "ui/UITimeLeft.h"

// Moves an account to another device, with a code that the old device shows or one from the support.
namespace kelmor
{

// Opened from the options. Asks whether this is the old or the new device.
class AccountTransfer : public Singleton<AccountTransfer>
{
    PLAIN_COMPONENT(AccountTransfer)
    Process LinkDevice();
    static bool CanLink(); // whether an outside service is available for signing in, which both devices need
    Process ShowConflict(proto::BindAccountInfo current, proto::BindAccountInfo other, Resolver<KAccount::Choice> choice);

    // Answers of the server. Both restart the client, even if the dialog that sent the request has been closed.
    void Moved(const proto::MsgTransferConfirmRsp& account);
    Process TellRecovered();
};

class GameDialogTransferShow : public Component, public IGameDialog
{
    COMPONENT(GameDialogTransferShow)
    Ref<UILabel> title, transferCodeLabel;
    Ref<UITimeLeft> timeLabel;
    Ref<UIButton> closeBtn;
    void OnOpen(const Passby&) override { AskForCode(); }

protected:
    void Created() override { closeBtn->TakeBackKey(); }

private:
    Process AskForCode();
    void TimeOut() { transferCodeLabel->SetText(Text("TRANSFER/TRANSFER_CODE_TIME_OUT")); }
    Pending m_asked;
};

// Asks for a code. The caller sets the purpose.
class GameDialogCodeInput : public Component, public IGameDialog
{
    COMPONENT(GameDialogCodeInput)
    Ref<UILabel> title;
    Ref<UIInput> inputTransferCode;
    Ref<UIButton> okBtn, cancelBtn;
    void OnOpen(const Passby&) override;

protected:
    void Created() override;
    virtual Process Use(std::string code) = 0;
    Pending m_asked;

private:
    void Typed();
    void Submit() { okBtn->GetObject().Tell(OnClick_); }
    void Okay() { Use(inputTransferCode->Value()); }
};
class GameDialogTransferInput : public GameDialogCodeInput
{
    COMPONENT(GameDialogTransferInput)
    Process Use(std::string code) override;
};
class GameDialogRecoverInput : public GameDialogCodeInput
{
    COMPONENT(GameDialogRecoverInput)
    Process Use(std::string code) override;
};

// Shows the account for a code before it is moved to this device.
struct UITransferAccountInfo
{
    std::string name;
    int level = 0, food = 0, gold = 0, gem = 0;
    std::string transferCode;
};
class GameDialogTransferAccountInfo : public Dialog<UITransferAccountInfo>
{
    COMPONENT(GameDialogTransferAccountInfo)
    Ref<UILabel> title, gamerInfoName, gamerInfoLevel, gamerInfoFood, gamerInfoGold, gamerInfoCrystal;
    Ref<UIButton> btnOk, btnCancel;

    void OnBackKey() override { Leave(); }

protected:
    void Fill(const UITransferAccountInfo& info) override;

private:
    Process Confirm();
    void Leave();
    Pending m_asked;
};

// Lists all ways to sign in on this device.
class GameDialogLogin : public Component, public IGameDialog
{
    COMPONENT(GameDialogLogin)
    Ref<UILabel> title;
    Ref<UIButton> buttonExpress, buttonFacebook, buttonWechat, buttonGameCenter, buttonGooglePlus;
    void OnOpen(const Passby&) override {}

protected:
    void Started() override;
};

} // namespace kelmor
