#include "player/PlayerBuffs.h"

#include "config/ServerTime.h"
#include "config/SheetTable.h"
#include "player/Player.h"

namespace kelmor
{

static SheetTable<ResPlayerBuff> s_buffs{"PlayerBuffInfo", &DescribePlayerBuff};

void PlayerBuffMgr::Init() { s_buffs.Load(); }
const ResPlayerBuff* PlayerBuffMgr::GetInfo(std::string_view id) { return s_buffs.Find(id); }

void PlayerBuffsSnapshot::Created() { On(Player::OnBuffNotify, &Self::Changed); }

std::vector<UICommonBuffInfo> PlayerBuffsSnapshot::GetBuffs()
{
    std::vector<UICommonBuffInfo> running;
    for (const proto::PlayerBuffItem& item : Me().Buffs().bonus) {
        const ResPlayerBuff* buff = PlayerBuffMgr::GetInfo(item.id);
        const double left = (KUtility::MsToUserLocalTime(item.endTime) - KUtility::UserNow()).TotalSeconds();
        if (buff && left > 0)
            running.push_back({.Id = "BUFF_" + buff->id,
                               .icon = buff->icon,
                               .leftTime = static_cast<int>(left),
                               .useSingleNum = true,
                               .locDesc = buff->locTag});
    }
    return running;
}

} // namespace kelmor
