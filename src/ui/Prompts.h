#pragma once

#include "ui/Things.h"

// The common dialogs, with what each shows. Most words to the player need none of this: see Toast, Notice and Ask in
// core/Ask.h. All of them are awaited:
//     if (co_await PettyPrompt({.title = "RUNE/SELL_TITLE", .content = "RUNE/SELL_TEXT"}) == CallbackDetail::Yes) Sell();
// An empty title, "yes" or "no" shows the dialog's own words.
namespace kelmor
{

// Answers whether it was confirmed.
struct UIMessageInfo
{
    Text title, content, confirmText;
    bool blur = false;
    bool canClose = false;       // closing isn't confirming
    bool showCloseButton = true; // the button that confirms
};

enum class CallbackDetail
{
    Close, // by somebody else, or it never opened
    Yes,
    No,
    BackEscape
};
struct UIPromptInfo
{
    using Answer = CallbackDetail;
    Text title, content, confirmText, noText;
    bool blur = false;
    bool useGrayCancel = true;
    bool useRedConfirm = false;
};

// Whether the game may send notifications.
struct UINotificationsInfo
{
    Text title, content1, content2, confirmText, cancelText;
};

// A price in one currency, and whether to pay it.
struct UIStoreRefreshConfirmationInfo
{
    Text title, content;
    int cost = 0;
    std::string costIcon;
    bool canOffer = true; // else the price is red and can't be confirmed
};

// A cost of several things.
struct UIResourceCostSnapshot
{
    Text title, content, confirmText, noText;
    std::vector<Thing> items;
};

// Something is short: whether to go and get more.
struct UIResourceRechargeInfo
{
    Text desc, additionalDesc;
    proto::GameThing thing = proto::GameGoldCurrency; // what "yes" leads to; GameNone: the asker sees to it
};

struct UILackForResourceInfo
{
    Text title, content, confirmStr;
    proto::GameThing resource{};
    int resourceCount = 0, resourceCapacity = 0;
};

// The rules of a feature.
struct UIRuleInfo
{
    Text title, content;
    Text extra;        // goes on behind the content
    std::string QAUrl; // a page with questions and answers
};

// Something has happened, told in the middle of the screen for a while.
struct UICityNoticeInfo
{
    Text title, content;
    std::string icon;
    float duration = 3; // real seconds
};

struct UICinematicInfo
{
    std::string path;
};

Outcome<bool> MessageBox(UIMessageInfo info);
Outcome<bool> MessageBoxLarge(UIMessageInfo info);
Outcome<bool> MessageBoxTop(UIMessageInfo info);
Outcome<CallbackDetail> Prompt(UIPromptInfo info);
Outcome<CallbackDetail> PettyPrompt(UIPromptInfo info);
Outcome<CallbackDetail> PerfectPrompt(UIPromptInfo info);
Outcome<bool> Notification(UINotificationsInfo info);
Outcome<bool> PromptGemCost(UIStoreRefreshConfirmationInfo info);
Outcome<bool> ResourceCostConfirm(UIResourceCostSnapshot info);
Outcome<bool> ResourceRecharge(UIResourceRechargeInfo info);
Outcome<bool> LackForResource(UILackForResourceInfo info);
Outcome<bool> ShowRule(UIRuleInfo info);
Outcome<bool> CenterMessage(UICityNoticeInfo info); // waits while the game is paused
void CloseMessageBox();                             // the answer is "no" then
void ClosePrompt();

} // namespace kelmor
