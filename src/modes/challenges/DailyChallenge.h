#pragma once

#include "battle/team/CombatSetup.h"
#include "core/Passby.h"
#include "engine/Event.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "modes/challenges/ChallengeRows.h"
#include "proto/error_code.pb.h"
#include "proto/event.pb.h"
#include "ui/Dialog.h"

// One fight a day. The player may ask for help in the chat; a helper who wins it gets half of the rewards.
namespace kelmor
{

class BattleEditTeamBasicSnapshot;
struct EntranceFigure;
struct ChatLine;

struct MgrResDailyChallenge
{
    static const ResDailyChallenge* GetResDailyChallenge(std::string_view id); // null: there is none
};

// The purse of a mode by the settings "DailyChallengeGoldMultiply2" and so on, as lists show it.
std::vector<Thing> ChallengePurseOf(const std::string& mode, int power, float share = 1);
// The first or last boss of an army, or its first hero, as a figure for the city and the map.
std::optional<EntranceFigure> FigureOf(const std::vector<UIBattlePveHeroInfo>& army, bool isLast = false);

struct DailyChallengeMgr
{
    enum class DailyChallengeState
    {
        NotInited,
        NotStart,
        Progressing,
        Ended,
        Done
    };
    static DailyChallengeState CurrentState();
    static const proto::DailyChallenge* Mine(); // null: none yet
    static Deadline Until();
    static Event<>& OnUpdate();
    static void Initial(const proto::DailyChallenge& challenge);

    static void OpenMyDailyChallenge();
    static void OpenDailyChallenge(const std::string& userId, const std::string& challengeId, int startTime);
    static void HandleDailyChallengeRsp(proto::ErrorCode error, const proto::MsgDailyChallengeRsp* answer);

    static int GetCostFood(); // for a helper
    static int GetHelpLevelUpLimit();
    static int GetHelpLevelLowLimit();
    static int GetHelpRequestCooldown(); // s
    static float DailyChallengeSharePercent();
    static Deadline HelpRests(); // until then the player can neither ask again nor fight
    static void HelpAsked();
};

class DailyChallengeProvider : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    // `owner`: the player who is being helped; empty: the challenge is the local player's own.
    explicit DailyChallengeProvider(proto::DailyChallenge challenge, std::string owner = {}, int foodCost = 0);
    bool IsOwnChallenge() const { return m_owner.empty(); }
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    Event<>* Updated() override { return &DailyChallengeMgr::OnUpdate(); }
    std::string_view BackName() const override { return "screen_eventboss_setup_btn_back"; }
    bool EnterEdit() override;
    void RequestHelp() const;

private:
    Price Cost() const;
    bool TellRest(const char* text) const;
    std::shared_ptr<BattleEditTeamBasicSnapshot> Team() const;
    const proto::DailyChallenge m_challenge;
    const std::string m_owner;
    const int m_foodCost;
    const Deadline m_until;
    std::optional<UICampaignBaseInfo> m_info; // made once: models and loot are looked up for it
};

struct UIDailyChallengeInfo
{
    std::string enemiesPower;
};
class GameDialogDailyChallengeHelp : public Dialog<UIDailyChallengeInfo>
{
    COMPONENT(GameDialogDailyChallengeHelp)
    Ref<UILabel> labelTitle, content;
    Ref<UIToggle> tgeAlliance, tgeWorld;
    Ref<UIButton> btnSend, btnClose;

protected:
    void Created() override;
    void Fill(const UIDailyChallengeInfo& info) override;

private:
    void HandleToogeValue();
    void HandleSendMsg();
    void Leave() { Reply(true); }
};

} // namespace kelmor
