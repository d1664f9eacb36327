#pragma once

#include "battle/team/CombatSetup.h"
#include "core/Passby.h"
#include "engine/Event.h"
#include "proto/event.pb.h"

// A battle that the server offers for a limited time in a chapter of the campaign.
namespace kelmor
{

class BattleEditTeamBasicSnapshot;
class BattleRandomChallengeInfoProvider;

class RandomChallengeMgr
{
public:
    static void Initialize(const proto::MsgRandomChallengeRsp& news);
    static const proto::RandomChallengeInfo* ChallengeInfo(); // null if there has been none
    static float remainingTime();                             // seconds; 0 or less if it is over
    static int Chapter();                                     // 0 if there is no challenge
    static std::optional<struct EntranceFigure> Figure(bool isPartner);
    static void OpenMiniBossSetup(const std::string& which);
    static std::optional<UIBattlePveHeroInfo> GetRandomChallengeUIInfo(bool isPartner = false); // the boss
    static Event<>& onRandomChallengeUpdate();
    static std::shared_ptr<BattleRandomChallengeInfoProvider> Setup(); // null if there is no challenge
    static std::shared_ptr<BattleEditTeamBasicSnapshot> Team();        // the same
};

// The challenge for its set-up screen.
class BattleRandomChallengeInfoProvider : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    explicit BattleRandomChallengeInfoProvider(proto::RandomChallengeInfo challenge) : m_challengeInfo(std::move(challenge)) {}
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    std::vector<UIBattlePveHeroInfo> GetArmyHeros() const;
    std::string_view BackName() const override { return "screen_eventboss_setup_btn_back"; }
    bool EnterEdit() override;

private:
    const proto::RandomChallengeInfo m_challengeInfo;
};

} // namespace kelmor
