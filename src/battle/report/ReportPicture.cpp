#include "battle/report/ReportPicture.h"

#include "battle/Battle.h"
#include "battle/Modes.h"

#include <algorithm>

namespace kelmor
{

std::vector<std::pair<proto::BattleMode, ReportPicture::Make>>& ReportPicture::All()
{
    static std::vector<std::pair<proto::BattleMode, Make>> s_all;
    return s_all;
}

void ReportPicture::Show(const Battle& battle, const proto::MsgCombatEndRsp& end, UIWidget& place)
{
    place.GetObject().ClearChildren();
    const auto own = std::ranges::find(All(), battle.mode->mode, &std::pair<proto::BattleMode, Make>::first);
    if (end.result != proto::CombatResult_Victory || own == All().end()) return;
    Object& frame = Object::Make("frame", &place.GetObject());
    own->second(battle, end, frame);
    auto* picture = frame.Get<UIWidget>();
    if (!picture) return;
    picture->SetSize(place.Size());
    picture->SetDepth(place.Depth());
}

} // namespace kelmor
