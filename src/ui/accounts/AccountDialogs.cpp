#include "ui/accounts/AccountDialogs.h"

#include "core/Ask.h"
#include "core/Refuse.h"
#include "core/Restart.h"
#include "engine/Find.h"
#include "platform/Services.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

#include <array>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr const char* kPlayGames =
    "GOOGLE_PLAY"; // a transferred account is bound to this service, whatever the player logs in with

Outcome<bool> TellPlayer(const Text& text)
{
    return Notice("TRANSFER/ASSOCIATED_EQUIPMENT", text, {.yes = "OKAY", .onTop = true});
}
} // namespace

// ---- which device is this?

bool AccountTransfer::CanLink() { return SignInOf(SignInKind::PlayGames).IsReady(); }

Process AccountTransfer::LinkDevice()
{
    if (!KAccount::IsAuthenticated()) {
        if (co_await Notice("TRANSFER/ASSOCIATED_EQUIPMENT", "TRANSFER/ERROR_CONTENT_AND",
                            {.yes = "TRANSFER/LOGIN_SOCIAL", .onTop = true}))
            KAccount::BindAccount(KAccount::Type::GooglePlay, {});
        co_return;
    }
    const CallbackDetail isOld = co_await Prompt({.title = "TRANSFER/ASSOCIATED_EQUIPMENT",
                                                  .content = "TRANSFER/CONTENT",
                                                  .confirmText = "TRANSFER/ORIGINAL_EQUIPMENT",
                                                  .noText = "TRANSFER/NEW_EQUIPMENT"});
    if (isOld == CallbackDetail::No) GameUI::OpenDialog("InputTransferCode");
    if (isOld != CallbackDetail::Yes) co_return;
    const CallbackDetail isSame = co_await Prompt({.title = "TRANSFER/ASSOCIATED_EQUIPMENT",
                                                   .content = "TRANSFER/EQUIPMENT_CONTENT",
                                                   .confirmText = "TRANSFER/EQUIPMENT_AND_DEVICE",
                                                   .noText = "TRANSFER/TRANSFER_CODE"});
    if (isSame == CallbackDetail::Yes) co_await TellPlayer("TRANSFER/SAME_DEVICE_AND");
    if (isSame != CallbackDetail::No) co_return;
    if (KAccount::IsSocialConnected())
        GameUI::OpenDialog("ShowTransferCode");
    else
        co_await TellPlayer("TRANSFER/SOCIAL_ERROR_CONTENT");
}

Process AccountTransfer::ShowConflict(BindAccountInfo current, BindAccountInfo other, Resolver<KAccount::Choice> choice)
{
    const auto told = [](const BindAccountInfo& account) {
        constexpr std::size_t kRoom = 16; // of the prompt, for a name
        return std::vector{UIUtility::LimitLength(account.playerName.Get(), kRoom), std::to_string(account.playerLevel.Get())};
    };
    const std::vector<std::string> mine = told(current), his = told(other);
    const CallbackDetail answer = co_await PerfectPrompt({.title = "BIND_ACCOUNT_CONFLICT_CHOOSE_TITLE",
                                                          .content = Text("BIND_ACCOUNT_CONFLICT_CHOOSE_DESC", his),
                                                          .confirmText = Text("BIND_ACCOUNT_KEEP", mine),
                                                          .noText = Text("BIND_ACCOUNT_LOAD", his)});
    choice.Resolve(answer == CallbackDetail::Yes  ? KAccount::Choice::Keep
                   : answer == CallbackDetail::No ? KAccount::Choice::Load
                                                  : KAccount::Choice::None);
}

Process AccountTransfer::TellRecovered()
{
    co_await Notice("RECOVER/RECOVER_SUCCESS_TITLE", "RECOVER/RECOVER_SUCCESS_MSG", {.yes = "CONFIRM"});
    Restart("the account has been recovered");
}

void AccountTransfer::Moved(const MsgTransferConfirmRsp& account)
{
    KAccount::Service().UpdateLocalAccount(std::string(account.puid), std::string(account.pass));
    Restart("the account has come to this device");
}

// ---- the old one shows a code

void GameDialogTransferShow::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::transferCodeLabel, &Self::timeLabel>();
    type.Button<&Self::closeBtn>(&Self::Close);
    type.Text<&Self::title>("TRANSFER/TRANSFER_CODE");
    type.Text<&Self::closeBtn>("OKAY");
}

Process GameDialogTransferShow::AskForCode()
{
    transferCodeLabel->SetText(std::string("…"));
    timeLabel->Show({});
    if (KAccount::AccountId().empty() || KAccount::AccountKey().empty()) co_return Toast("TRANSFER/NAMED_BY_HAND");
    const Answer answer = co_await m_asked.Call<MSG_TRANSFER_ACCOUNT_CODE_REQ>(
        {.puid = KAccount::AccountId(), .pass = KAccount::AccountKey(), .type = EnumName(KAccount::AccountType())});
    if (answer.isBusy) co_return;
    if (!answer) {
        transferCodeLabel->SetText(ErrorText(answer.error));
        co_return;
    }
    const auto& shown = answer.Get<MSG_TRANSFER_ACCOUNT_CODE_RSP>();
    transferCodeLabel->SetText(std::string(shown.code));
    timeLabel->Show(Deadline::At(shown.endTime), {}, &Self::TimeOut);
}

// ---- the new one types it

void GameDialogCodeInput::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::inputTransferCode>();
    type.Button<&Self::okBtn>(&Self::Okay, "CodeConfirm");
    type.Button<&Self::cancelBtn>(&Self::Close);
    type.Text<&Self::okBtn>("OKAY");
    type.Text<&Self::cancelBtn>("CANCEL");
}

void GameDialogCodeInput::Created()
{
    cancelBtn->TakeBackKey();
    On(inputTransferCode->onChanged, &Self::Typed);
    On(inputTransferCode->onSubmit, &Self::Submit);
}

void GameDialogCodeInput::OnOpen(const Passby&)
{
    inputTransferCode->SetSilently("");
    Typed();
}

void GameDialogCodeInput::Typed()
{
    const bool isEmpty = inputTransferCode->Value().empty();
    okBtn->SetClickable(!isEmpty);
}

void GameDialogTransferInput::Describe(Type<Self>& type) { type.Text<&Self::title>("TRANSFER/INPUT_CODE"); }

Process GameDialogTransferInput::Use(std::string code)
{
    const Answer answer = co_await m_asked.Call<MSG_TRANSFER_ACCOUNT_INFO_REQ>({.code = code, .provider = kPlayGames});
    if (answer.isBusy) co_return;
    Close();
    if (!answer) {
        Notice("TRANSFER/ERROR_CODE_TITLE",
               answer.error == TRANSFER_CODE_ALREADY_LINKED ? "TRANSFER/ERROR_ALREADY_LINKED" : "TRANSFER/ERROR_CODE_CONTENT",
               {.yes = "TRANSFER/CONFIRM", .onTop = true});
        co_return;
    }
    const auto& account = answer.Get<MSG_TRANSFER_ACCOUNT_INFO_RSP>();
    kelmor::Show(UITransferAccountInfo{.name = std::string(account.name),
                                       .level = account.level,
                                       .food = account.food,
                                       .gold = account.gold,
                                       .gem = account.gem,
                                       .transferCode = code});
}

void GameDialogTransferAccountInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::gamerInfoName, &Self::gamerInfoLevel, &Self::gamerInfoFood, &Self::gamerInfoGold,
               &Self::gamerInfoCrystal>();
    type.Button<&Self::btnOk>(&Self::Confirm, "TransferConfirm");
    type.Button<&Self::btnCancel>(&Self::Leave);
    type.Text<&Self::title>("TRANSFER/IS_IT_YOU");
    type.Text<&Self::btnOk>("TRANSFER/COME_HERE");
    type.Text<&Self::btnCancel>("CANCEL");
}

void GameDialogTransferAccountInfo::Fill(const UITransferAccountInfo& info)
{
    gamerInfoName->SetText(Text::Plain(info.name));
    gamerInfoLevel->SetText(Text("REPORT/LEVEL", {std::to_string(info.level)}));
    const auto line = [](const Ref<UILabel>& label, const char* what, int amount) {
        label->SetText(Text::Plain(Text(what).Shown() + ": " + UIUtility::NumFormat(amount)));
    };
    line(gamerInfoFood, "GAMETHING/FOOD", info.food);
    line(gamerInfoGold, "GAMETHING/GOLD", info.gold);
    line(gamerInfoCrystal, "GAMETHING/GEM", info.gem);
}

Process GameDialogTransferAccountInfo::Confirm()
{
    const auto user = SignInOf(SignInKind::PlayGames).User();
    if (!user || user->credential.empty()) {
        LogError("You should let social authenticated before confirm transfer");
        co_return;
    }
    const Answer answer = co_await m_asked.Call<MSG_TRANSFER_ACCOUNT_CONFIRM_REQ>(
        {.code = Info().transferCode, .authProvider = kPlayGames, .authData = user->credential, .snsId = user->id});
    if (answer.isBusy) co_return;
    if (!answer) Toast(ErrorText(answer.error), MessageType::Warning);
    Reply(static_cast<bool>(answer));
}

// Once it is confirmed, the account moves, so the dialog stays until the answer.
void GameDialogTransferAccountInfo::Leave()
{
    if (!m_asked.IsBusy()) Reply(false);
}

// ---- one from support

void GameDialogRecoverInput::Describe(Type<Self>& type) { type.Text<&Self::title>("RECOVER/TITLE"); }

Process GameDialogRecoverInput::Use(std::string code)
{
    const Answer answer = co_await m_asked.Call<MSG_RECOVER_ACCOUNT_REQ>({.code = code});
    if (answer.isBusy) co_return;
    if (answer)
        Close();
    else if (answer.error == RECOVER_CODE_INFO_NOT_FOUND || answer.error == RECOVER_CODE_PLAYER_DATA_NOT_FOUND)
        Toast("ERROR/RECOVER_CODE_INFO_NOT_FOUND", MessageType::Warning);
    else if (answer.error == SYSTEM)
        Toast("ERROR/RECOVER_CODE_ERROR", MessageType::Warning);
    else
        Refuse(answer.error);
}

// ---- all ways to sign in

void GameDialogLogin::Describe(Type<Self>& type)
{
    type.Parts<&Self::title>();
    type.Text<&Self::title>("LOGIN/TITLE");
    type.Button<&Self::buttonExpress>([] { KAccount::Login(KAccount::Type::Express); });
    type.Button<&Self::buttonFacebook>([] { KAccount::Login(KAccount::Type::Facebook); });
    type.Button<&Self::buttonWechat>([] { KAccount::Login(KAccount::Type::Wechat); });
    type.Button<&Self::buttonGameCenter>([] { KAccount::Login(KAccount::Type::GameCenter); });
    type.Button<&Self::buttonGooglePlus>([] { KAccount::Login(KAccount::Type::GooglePlay); });
    type.Text<&Self::buttonExpress>("LOGIN/AS_GUEST");
}

void GameDialogLogin::Started()
{
    using Kind = KAccount::Type;
    const auto supported = KAccount::SupportedAccountTypes();
    const std::array buttons{std::pair{&buttonExpress, Kind::Express}, std::pair{&buttonFacebook, Kind::Facebook},
                             std::pair{&buttonWechat, Kind::Wechat}, std::pair{&buttonGameCenter, Kind::GameCenter},
                             std::pair{&buttonGooglePlus, Kind::GooglePlay}};
    for (const auto& [button, kind] : buttons) {
        (*button)->GetObject().SetActive(Contains(supported, kind));
        if (kind != Kind::Express) (*button)->SetText(KAccount::GetLocalNameByType(kind));
    }
    if (supported.size() == 1) KAccount::Login(supported.front());
}

} // namespace kelmor
