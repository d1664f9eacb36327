#pragma once

#include "battle/team/CombatSetup.h"
#include "core/Passby.h"
#include "engine/ui/UIButton.h"
#include "modes/challenges/ChallengeRows.h"
#include "proto/event.pb.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"
#include "ui/stage/UIStage.h"

// The special challenge, on every third day. Its tiers become harder and harder. Tiers that the player has won on an earlier
// day can be swept.
namespace kelmor
{

struct EntranceFigure;

struct MgrResSpecialChallenge
{
    static const ResSpecialChallengeTier* GetChallengeTier(std::string_view tier);
    static const ResSpecialChallengeTier* GetChallengeTier(std::string_view challenge, int fights);
    static const ResSpecialChallenge* GetChallenge(std::string_view id);
};
struct MgrResSpecialChallengeRankReward
{
    static void Init();
    static std::vector<const ResSpecialChallengeRankReward*> Of(std::string_view challenge);
};

struct SpecialChallengeMgr
{
    static const proto::SpecialChallengeNetwork* Challenge(); // null: none runs
    static bool IsEnd();
    static bool IsRefreshed(); // refreshes are on, and it isn't waiting for one
    static Deadline Until();
    static bool ShowInTopLeft(); // beside the city, instead of standing in it and on the festival ground
    static const ResSpecialChallengeTier* GetMySpecialChallengeTier(); // null: it is over
    static bool CanRaid();
    static int FoodCost(); // of the next step
    static int GetCurrentTier();
    static bool IsUnbelievebleVictory();
    static Event<>& OnUpdate();

    static void OpenSpecialChallenge();
    static void OnSpecialChallengeRsp(const proto::MsgSpecialChallengeRsp* answer);
    static void OnSpecialRefreshRsp(const proto::MsgSpecialChallengeRsp& answer);
    static void HandleSpecialChallengeRaidRsp(const proto::MsgSpecialChallengeRaidRsp& answer);
};

class SpecialChallengeProvider : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    SpecialChallengeProvider();
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    std::string_view BackName() const override { return "screen_eventboss_setup_btn_back"; }
    bool EnterEdit() override;

private:
    void Make();
    std::optional<UICampaignBaseInfo> m_info;
    int m_fights = -1; // that it was made for
};

struct UISpecialChallengeRefresh
{
    std::string model; // of the boss
    int gems = 0;
};
class GameDialogSpecialChallengeRefresh : public Dialog<UISpecialChallengeRefresh>
{
    COMPONENT(GameDialogSpecialChallengeRefresh)
    Ref<UILabel> labelTitle, content;
    Ref<UIStage> previewTexture;
    Ref<UIAmount> labelPrice;
    Ref<UIButton> btnAgain, btnClose;

protected:
    void Fill(const UISpecialChallengeRefresh& info) override;

private:
    Process Again();
    void Leave() { Reply(true); }
};

} // namespace kelmor
