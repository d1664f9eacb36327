#include "player/PlayerSnapshot.h"

#include "engine/Localisation.h"
#include "player/PlayerMgr.h"

namespace kelmor
{

UIPlayerInfo UIPlayerInfo::Of(const Player& player)
{
    const int level = player.Level();
    return {.name = player.Name(),
            .level = level,
            .expCurrent = player.Exp() - PlayerMgr::ExpUpTo(level),
            .expTotal = PlayerMgr::GetLevelStaticInfo(std::min(level, PlayerMgr::kMostLevels - 1)).exp,
            .icon = player.Portrait(),
            .frameIcon = player.PortraitFrame(),
            .rating = player.pvpInfo.rating,
            .allianceName = player.allianceId < 1 ? Localisation::Get("ALLIANCE/NOT_IN_ALLIANCE") : player.AllianceName(),
            .gemCurrency = player.GemCurrency(),
            .playerID = player.UserId()};
}

void PlayerSnapshot::Created() { On(Player::OnPlayerDataChanged, &Self::Changed); }

UIPlayerInfo PlayerSnapshot::PlayerInfo() const { return UIPlayerInfo::Of(Me()); }

} // namespace kelmor
