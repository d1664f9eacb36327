#include "modes/idle/GameDialogIdleGenerateInfo.h"

#include "config/Friendly.h"

#include <fmt/format.h>

namespace kelmor
{

void UIIdleGenerateInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::labelCount, &Self::labelSpeed>();
    type.Caption<&Self::labelCount>("IDLE/ALL_COUNT_DESC");
    type.Caption<&Self::labelSpeed>("IDLE/ALL_SPEED_DESC");
}

bool UIIdleGenerateInfo::Show(const IdleGenInfo& info)
{
    Thing thing = ThingOf(info.reward);
    thing.count = 0; // shown by the label instead
    icon->Show(thing);
    const std::string shown = std::exchange(m_shown, thing.Key());
    labelCount->SetPlayInfo(shown == m_shown ? labelCount->lastValue : info.Count(), info.Count(), 0.5f);
    labelSpeed->SetText(fmt::format("{} / {}", info.speed, KUtility::GetFriendlyTimeString(static_cast<float>(info.cycle))));
    return true;
}

void GameDialogIdleGenerateInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::grid, &Self::timeDesc, &Self::tip>();
    type.Button<&Self::btnClaim>(&Self::Claim);
    type.Button<&Self::btnExit>(&Self::Close);
    type.Part<&Self::btnInfo>(ShowsTip(&Self::Explain));
    type.Text<&Self::title>("IDLE/DIALOG_IDLE_TITLE");
    type.Text<&Self::btnClaim>("IDLE/CLAIM");
    type.Text<&Self::btnExit>("IDLE/LATER");
}

void GameDialogIdleGenerateInfo::OnOpen(const Passby&)
{
    btnInfo->SetText("?");
    grid->perLine = 1;
    Run();
}

Process GameDialogIdleGenerateInfo::Run()
{
    tip->Show(Deadline::After(IdleGenerateMgr::LeastTime() - IdleGenerateMgr::GetDuration()), "IDLE/CLAIM_NEED_TIME");
    for (; GetObject().IsActive(); co_await Seconds(1)) {
        grid.Show(IdleGenerateMgr::Things(), {.keepPlace = true});
        timeDesc->SetText(
            Text("IDLE/ALL_TIME_DESC", {KUtility::GetFriendlyTimeString(static_cast<float>(IdleGenerateMgr::GetDuration())),
                                        KUtility::GetFriendlyTimeString(static_cast<float>(IdleGenerateMgr::MaxTime()))}));
        const bool isReady = IdleGenerateMgr::Instance().CanClaim();
        tip->GetObject().SetActive(!isReady);
        btnClaim->GetObject().SetActive(isReady);
    }
}

Tip GameDialogIdleGenerateInfo::Explain() { return UIResTipsInfo{"IDLE/INFO_CONTENT"}; }
void GameDialogIdleGenerateInfo::Claim() { IdleGenerateMgr::Instance().Claim(); }

} // namespace kelmor
