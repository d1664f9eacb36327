#include "ui/UIVoice.h"

#include "engine/draw/Theme.h"
#include "ui/GamePanelMessage.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"
#include "ui/accounts/ServerDialogs.h"

namespace kelmor
{
namespace
{

Color ColorOf(MessageType type)
{
    switch (type) {
    case MessageType::Warning:
        return theme::kGold;
    case MessageType::Error:
        return theme::kBad;
    case MessageType::Success:
        return theme::kGood;
    default:
        return theme::kText;
    }
}

// Belongs to GameUIObjects. If that is destroyed, the answer is "no".
Process AnswerYesOrNo(GameUIObjects&, Outcome<CallbackDetail> detail, bool backIsYes, std::shared_ptr<Resolver<bool>> answer)
{
    const CallbackDetail given = co_await detail;
    answer->Resolve(given == CallbackDetail::Yes || (backIsYes && given == CallbackDetail::BackEscape));
}

class UIVoice final : public Voice
{
    void Toast(const Text& text, MessageType type, float seconds) override
    {
        if (auto* panel = GameUI::Front<GamePanelMessage>()) panel->Append(text, seconds, ColorOf(type));
    }

    Outcome<bool> Notice(const Text& title, const Text& text, const AskOptions& options) override
    {
        const UIMessageInfo info{.title = title, .content = text, .confirmText = options.yes, .blur = options.blur};
        return options.onTop ? MessageBoxTop(info) : MessageBox(info);
    }

    Outcome<bool> Ask(const Text& title, const Text& text, const AskOptions& options) override
    {
        if (!options.costIcon.empty())
            return PromptGemCost({.title = title,
                                  .content = text,
                                  .cost = options.cost,
                                  .costIcon = options.costIcon,
                                  .isCurrent = options.isCurrent});
        const UIPromptInfo info{.title = title,
                                .content = text,
                                .confirmText = options.yes,
                                .noText = options.no,
                                .blur = options.blur,
                                .useGrayCancel = options.grayNo,
                                .useRedConfirm = options.redYes,
                                .isCurrent = options.isCurrent};
        const auto answer = std::make_shared<Resolver<bool>>();
        if (GameUIObjects* objects = GameUI::Objects())
            AnswerYesOrNo(*objects, options.onTop ? PerfectPrompt(info) : Prompt(info), options.backIsYes, answer);
        return answer->GetOutcome();
    }

    Outcome<bool> KeepOut(Closed reason) override { return ShowDialog("Maintenance", UIServerMaintenanceInfo{reason}); }
};
} // namespace

Voice& TheUIVoice()
{
    static UIVoice voice;
    return voice;
}

} // namespace kelmor
