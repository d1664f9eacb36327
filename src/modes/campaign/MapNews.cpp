#include "modes/campaign/MapNews.h"

#include "core/Nodes.h"
#include "modes/campaign/CampaignMgr.h"
#include "ui/GameUI.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
// Shows one notice after another.
struct Announcer : Singleton<Announcer>
{
    PLAIN_COMPONENT(Announcer)
    Process Announce(UICityNoticeInfo notice, int chapter, UIPromptInfo question)
    {
        constexpr float kToBeRead = 6; // seconds for reading title and text
        notice.duration = std::max(notice.duration, kToBeRead);
        const bool isTapped = co_await CenterMessage(notice);
        const bool isThere = GameModes::Current() == GAMEMODE_CAMPAIGN && CampaignMgr::Instance().RegionNo() == chapter;
        if (!isTapped || question.title.IsEmpty() || isThere) co_return;
        question.isCurrent = notice.isCurrent;
        const CallbackDetail answer = co_await Prompt(question);
        co_await Until([] { return GameUI::IsIdle(); }); // wait until the question has faded out before leaving
        if (answer != CallbackDetail::Yes || !SwitchTo(ContextNodeType::Campaign, {key::IgnoreOnce = true})) co_return;
        SwitchIn(ContextNodeType::CampaignRegion,
                 {key::EnterRegion = chapter, key::Instant = false, key::OverrideLoader = true, key::IgnoreIdle = true});
    }
};
} // namespace

void TellFromTheRoad(UICityNoticeInfo notice, int chapter, UIPromptInfo question)
{
    Announcer::Instance().Announce(std::move(notice), chapter, std::move(question));
}

std::string NumberOf(int chapter)
{
    const ResChapterInfo* info = CampaignMgr::GetChapterInfo(chapter);
    return Text("CAMPAIGN/CHAPTER").Shown() + " " + (info ? info->numStr : std::to_string(chapter));
}

} // namespace kelmor
