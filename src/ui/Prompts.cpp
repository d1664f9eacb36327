#include "ui/Prompts.h"

#include "config/Session.h"
#include "ui/Dialog.h"

namespace kelmor
{

namespace
{
struct State
{
    struct Waiting
    {
        Text title;
        std::string icon;
        Process opening;
    };
    std::vector<Waiting> waiting;
};
Session<State> s;
} // namespace

Outcome<bool> MessageBox(UIMessageInfo info) { return ShowDialog("Message", std::move(info)); }
Outcome<bool> MessageBoxLarge(UIMessageInfo info) { return ShowDialog("MessageLarge", std::move(info)); }
Outcome<bool> MessageBoxTop(UIMessageInfo info) { return ShowDialog("MessageTop", std::move(info)); }
void CloseMessageBox() { GameUI::CloseDialog("Message"); }

Outcome<CallbackDetail> Prompt(UIPromptInfo info) { return ShowDialog("Prompt", std::move(info)); }
Outcome<CallbackDetail> PettyPrompt(UIPromptInfo info) { return ShowDialog("PettyPrompt", std::move(info)); }
Outcome<CallbackDetail> PerfectPrompt(UIPromptInfo info) { return ShowDialog("PerfectPrompt", std::move(info)); }
void ClosePrompt() { GameUI::CloseDialog("Prompt"); }

Outcome<bool> Notification(UINotificationsInfo info) { return ShowDialog("Notification", std::move(info)); }
Outcome<bool> PromptGemCost(UIStoreRefreshConfirmationInfo info)
{
    return ShowDialog("StoreRefreshConfirmation", std::move(info));
}
Outcome<bool> ResourceCostConfirm(UIResourceCostSnapshot info) { return ShowDialog("ResourceCostConfirm", std::move(info)); }
Outcome<bool> ResourceRecharge(UIResourceRechargeInfo info) { return ShowDialog("ResourceRecharge", std::move(info)); }
Outcome<bool> LackForResource(UILackForResourceInfo info) { return ShowDialog("LackForResource", std::move(info)); }
Outcome<bool> ShowRule(UIRuleInfo info) { return ShowDialog("Rule", std::move(info)); }

Outcome<bool> CenterMessage(UICityNoticeInfo info)
{
    const Text title = info.title;
    const std::string icon = info.icon;
    const auto isCurrent = info.isCurrent;
    const bool overPages = info.overPages;
    std::erase_if(s->waiting, [&](State::Waiting& notice) {
        if (!title.IsEmpty() && notice.title == title && notice.icon == icon) notice.opening.Stop();
        return !notice.opening.IsRunning();
    });
    const auto passby = std::make_shared<DialogPassby<UICityNoticeInfo>>(std::move(info));
    if (GameUIObjects* objects = GameUI::Objects())
        s->waiting.push_back({title, icon, objects->OpenInPlay("CityNotice", passby, isCurrent, overPages)});
    return passby->answer.GetOutcome();
}

Outcome<bool> ShowGains(UIGameThingGainsSnapshot gains) { return ShowDialog("GameThingGains", std::move(gains)); }

} // namespace kelmor
