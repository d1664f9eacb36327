#pragma once

#include "battle/team/CombatSetup.h"
#include "core/Passby.h"
#include "engine/Event.h"
#include "proto/event.pb.h"

// A battle that the server offers for a while, somewhere on the road.
namespace kelmor
{

class BattleEditTeamBasicSnapshot;
class BattleRandomChallengeInfoProvider;

class RandomChallengeMgr
{
public:
    static void Initialize(const proto::MsgRandomChallengeRsp& news);
    static const proto::RandomChallengeInfo* ChallengeInfo(); // null: the server has offered none
    static float remainingTime();                             // seconds; 0 and below: it is over
    static int Chapter();                                     // where it waits; 0: nowhere
    static std::optional<struct EntranceFigure> Figure(bool isPartner);
    static void OpenMiniBossSetup(const std::string& which);
    static std::optional<UIBattlePveHeroInfo> GetRandomChallengeUIInfo(bool isPartner = false); // its boss
    static Event<>& onRandomChallengeUpdate();
    static std::shared_ptr<BattleRandomChallengeInfoProvider> Setup(); // null: there is nothing to fight
    static std::shared_ptr<BattleEditTeamBasicSnapshot> Team();        // likewise
};

// What waits there.
class BattleRandomChallengeInfoProvider : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    explicit BattleRandomChallengeInfoProvider(proto::RandomChallengeInfo challenge) : m_challengeInfo(std::move(challenge)) {}
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    std::vector<UIBattlePveHeroInfo> GetArmyHeros() const;
    bool EnterEdit() override;

private:
    const proto::RandomChallengeInfo m_challengeInfo;
};

} // namespace kelmor
