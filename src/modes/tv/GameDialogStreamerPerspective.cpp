#include "modes/tv/GameDialogStreamerPerspective.h"

#include "config/Friendly.h"
#include "config/ServerTime.h"
#include "core/Ask.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "modes/tv/TvMatch.h"
#include "net/Send.h"
#include "proto/battle.pb.h"

#include <algorithm>

namespace kelmor
{

void GameDialogStreamerPerspective::Describe(Type<Self>& type)
{
    type.Parts<&Self::titleLabel, &Self::contentLabel>();
    type.Button<&Self::btnOkay>(&Self::Leave);
    type.Button<&Self::btnCancle>(&Self::Leave);
    type.Button<&Self::btnConfirm>(&Self::HandleButtonConfrimClick);
    type.Text<&Self::btnOkay>("OKAY");
    type.Text<&Self::btnCancle>("CANCEL");
    type.Text<&Self::btnConfirm>("CONFIRM");
}

void GameDialogStreamerPerspective::Fill(const UIStreamerPerspectiveInfo& info)
{
    titleLabel->SetText(Text(info.willLived ? "TV/FEATURING_OPPORTUNITY_TITLE" : "TV/FEATURING_CONFIRMED_TITLE"));
    btnOkay->GetObject().SetActive(info.willLived);
    btnConfirm->GetObject().SetActive(!info.willLived);
    btnCancle->GetObject().SetActive(!info.willLived);
    Cancel(&Self::Tick);
    Repeat(1, 1, &Self::Tick);
    UpdateTime();
}

// While the server is asked for its time, the last text stays.
void GameDialogStreamerPerspective::Tick()
{
    if (!Info().willLived || !KUtility::InRealtimeUpdateProgress()) UpdateTime();
}

void GameDialogStreamerPerspective::UpdateTime()
{
    const UIStreamerPerspectiveInfo& info = Info();
    if (info.channelId == 0) return Cancel(&Self::Tick); // the dialog is closing
    const double left = std::max(info.until - Clock::Real(), 0.0);
    contentLabel->SetText(
        Text(info.willLived ? "TV/FEATURING_OPPORTUNITY_CONTENT" : "TV/FEATURING_CONFIRMED_CONTENT",
             {KUtility::GetFriendlyTimeString(left), Localisation::Get(GetTVChannel(info.channelId).NameLocKey)}));
    if (left > 0) return;
    Cancel(&Self::Tick);
    if (!info.willLived) Leave();
}

void GameDialogStreamerPerspective::HandleButtonConfrimClick()
{
    const UIStreamerPerspectiveInfo& info = Info();
    if (info.battleId < 1) return Toast("TV/UNKNOWN_BATTLEID", MessageType::Error);
    Send<proto::MSG_TV_STREAMER_PERSPECTIVE_REQ>({.battleId = info.battleId, .value = true, .channelId = info.channelId});
    Leave();
}

} // namespace kelmor
