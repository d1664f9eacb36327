#include "config/Configurations.h"
#include "config/Friendly.h"
#include "core/Game.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapNews.h"
#include "modes/city/CityFeatures.h"
#include "modes/events/PromoCodeMgr.h"
#include "modes/idle/GameDialogIdleGenerateInfo.h"
#include "net/Answers.h"
#include "player/CampaignRecords.h"
#include "player/PlayerData.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kBegins{"IdleGenerateNode", "C2_E4_Normal"};
const Setting<int> kMaxTime{"IdleMaxTime", 43'200}; // seconds

std::optional<IdleGenerateNetwork> Told(const auto& record)
{
    return record.Has() ? std::optional<IdleGenerateNetwork>(*record) : std::nullopt;
}

void TellOfBeginning(const CampaignRecords::Change* const& change)
{
    const bool begins = change && change->isFirstFinish && std::string_view(change->record.name) == *kBegins;
    const ResCampaignInfo* node = begins ? CampaignMgr::Nodes().Find(*kBegins) : nullptr;
    if (!node) return;
    TellFromTheRoad(
        {.title = "IDLE/CLAIM_REWARD_TITLE",
         .content = Text("IDLE/IDLE_UNLOCK_CONTENT", {KUtility::GetFriendlyTimeString(static_cast<float>(kMaxTime.Get()))}),
         .icon = "icon_box"},
        node->chapter);
}

// The answer already describes the emptied chest.
void Claimed(const MsgClaimIdleGenRsp& answer)
{
    GameUI::CloseDialog("IdleGenerateInfo");
    PromoCodeMgr::GenerateFor(answer.reward);
    IdleGenerateMgr::SetNetwork(Told(answer.idleInfo));
    ShowGains({.things = ThingsOf({answer.reward.begin(), answer.reward.end()}),
               .title = "IDLE/CLAIM_REWARD_TITLE",
               .desc = "IDLE/IDLE_UNLOCK_CONTENT"});
}
} // namespace

const Feature idleRewards = [](Game& game) {
    MapFeatures::s_idle = &IdleGenerateMgr::Instance();
    CityFeatures::s_canClaimIdleReward = [] { return IdleGenerateMgr::Instance().CanClaim(); };
    CampaignRecords::OnCampaignRecordsChanged.Add(&TellOfBeginning);
    game.dialogs.Add<GameDialogIdleGenerateInfo>("IdleGenerateInfo").sample = [] {
        IdleGenerateMgr::SetNetwork(
            IdleGenerateNetwork{.chapter = 2,
                                .info = IdleGenerateInfo{.idleId = "C2_E4_Normal",
                                                         .duration = 4000,
                                                         .rewards = {{.thing = GameGoldCurrency, .count = 1},
                                                                     {.thing = GameItem, .count = 1, .key = "Elixir_Small"}},
                                                         .growth = {8, 1},
                                                         .cycle = {60, 600},
                                                         .maxTime = 14'400}});
        IdleGenerateMgr::Instance().ShowInfo();
    };
    game.playerData.At(LoadStep::Idle, [](Player&, MsgPlayerDataRsp& data) {
        if (data.idleInfo.Has()) IdleGenerateMgr::SetNetwork(Told(data.idleInfo));
    });
    game.answers.On(
        MSG_IDLE_GENERATE_UPDATE_RSP,
        +[](const MsgIdleGenerateUpdateRsp& news) { IdleGenerateMgr::SetNetwork(Told(news.idleInfo)); });
    game.answers.On(MSG_CLAIM_IDLE_GEN_RSP, &Claimed);
};

} // namespace kelmor
