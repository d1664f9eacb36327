#pragma once

#include "modes/arena/PvpMgr.h"
#include "ui/Dialog.h"
#include "ui/RewardTiers.h"

namespace kelmor
{

// The rewards of the seven days of a week, from Sunday on.
struct PvpDayInfo
{
    int day = 0;
    std::optional<Thing> thing; // none on this day
    proto::PvpType type = proto::Pvp;
    std::string Key() const { return std::to_string(day); }
};
struct PvpRankingRewardTipsInfo
{
    std::vector<PvpDayInfo> rewardInfo;
};

class UIPvpRankingRotateRewardItem : public Component
{
    COMPONENT(UIPvpRankingRotateRewardItem)
    Ref<UILabel> dayValue;
    Ref<UIThingCell> thing;
    Ref<UISprite> currencyIcon; // of the reward that is the same each day
    Ref<UILabel> itemName;
    bool Show(const PvpDayInfo& day);
};
class GameDialogPvpRankingRewardTips : public Dialog<PvpRankingRewardTipsInfo>
{
    COMPONENT(GameDialogPvpRankingRewardTips)
    Ref<UILabel> labelTitle;
    Rows<UIPvpRankingRotateRewardItem> rewardItems;
    Ref<UIButton> buttonClose;

protected:
    void Created() override;
    void Fill(const PvpRankingRewardTipsInfo& info) override;

private:
    void Leave() { Reply(true); }
};

// Shows a higher-ranked player before a challenge. The answer tells whether the player confirms it.
class GameDialogPvpChallenge : public Dialog<UIPVPPlayerTeamInfo>
{
    COMPONENT(GameDialogPvpChallenge)
    Ref<UILabel> labelTitle;
    Ref<UIPvpTeamPanel> challengeTeam;
    Ref<UIAmount> costTicketValue, ticket; // gems, and the try that each fight costs
    Ref<UIButton> buttonFight, buttonClose;

protected:
    void Fill(const UIPVPPlayerTeamInfo& team) override;

private:
    void Fight() { Reply(true); }
    void Leave() { Reply(false); }
};

// The arena's rankings: a board for each league with its rewards, and challenges to higher-ranked players.
namespace PvpTiersSnapshot
{
void Add(); // the board "PvpRanking"
void HandleLeaderBorardRsp(const proto::MsgPvpLeaderBoardRsp& answer);
// The weekday of the next reward, 0 for Sunday; from `settleHour` on, the following day's.
int RewardDay(DateTime now, int settleHour);
std::vector<RewardTier> GetRewardList(proto::LeagueType league, int day); // the best first
std::vector<PvpDayInfo> GetRewardTips(proto::LeagueType league);          // the whole week's
} // namespace PvpTiersSnapshot

} // namespace kelmor
