#pragma once

#include "ui/Things.h"

#include <functional>

// The common dialogs and their records. For most messages and questions, use Toast, Notice and Ask in core/Ask.h. Wait for the
// answer:
//     if (co_await PettyPrompt({.title = "RUNE/SELL_TITLE", .content = "RUNE/SELL_TEXT"}) == CallbackDetail::Yes) Sell();
// If title, "yes" or "no" are empty, the dialog's default texts are shown.
namespace kelmor
{

// The answer is whether the player confirmed it.
struct UIMessageInfo
{
    Text title, content, confirmText;
    bool blur = false;
    bool canClose = false;       // whether it can be closed without confirming
    bool showCloseButton = true; // shows the confirming button
};

enum class CallbackDetail
{
    Close, // closed by other code, or never opened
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
    std::function<bool()> isCurrent{}; // see AskOptions
};

// Whether the game may send notifications.
struct UINotificationsInfo
{
    Text title, content1, content2, confirmText, cancelText;
};

// Asks whether to pay a price in one currency.
struct UIStoreRefreshConfirmationInfo
{
    Text title, content;
    int cost = 0;
    std::string costIcon;
    bool canOffer = true;              // false: the price is red and can't be confirmed
    std::function<bool()> isCurrent{}; // see AskOptions
};

// Asks whether to pay several things.
struct UIResourceCostSnapshot
{
    Text title, content, confirmText, noText;
    std::vector<Thing> items;
    std::function<bool()> isCurrent{}; // see AskOptions
};

// Asks whether the player wants to get more of something that is missing.
struct UIResourceRechargeInfo
{
    Text desc, additionalDesc;
    // "yes" leads to the place where it can be bought; GameNone: the caller handles the answer.
    proto::GameThing thing = proto::GameGoldCurrency;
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
    Text extra;        // added after the content
    std::string QAUrl; // a page with questions and answers
};

// A message that is shown in the middle of the screen for a while.
struct UICityNoticeInfo
{
    Text title, content;
    std::string icon;
    float duration = 3;                // real seconds
    std::function<bool()> isCurrent{}; // the message is dropped or closed once this is false; empty: it stays current
    bool overPages = true;             // false: waits until the player is in the city or on the map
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
// Waits while the game is paused, during battles and their reports, and behind dialogs. A new message with the same title and
// icon replaces the waiting one. The answer to a dropped message is false.
Outcome<bool> CenterMessage(UICityNoticeInfo info);
void CloseMessageBox(); // the answer is "no"
void ClosePrompt();

} // namespace kelmor
