#pragma once

#include "battle/team/CombatSetup.h"
#include "core/Passby.h"

// The bosses on the festival ground, by tiers. They are there in odd hours.
namespace kelmor
{

struct ResEventBossInfo;
class BattleEditTeamBasicSnapshot;

struct MgrResEventBoss
{
    static const ResEventBossInfo* GetInfo(std::string_view name); // null: there is no such boss
};

class SpecialEventBossProvider : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    explicit SpecialEventBossProvider(std::string boss);
    static bool Attack(const std::string& boss); // opens its set-up

    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    std::string_view BackName() const override { return "screen_eventboss_setup_btn_back"; }
    bool EnterEdit() override;

private:
    std::shared_ptr<BattleEditTeamBasicSnapshot> Team() const;
    const std::string m_bossName;
    const Deadline m_until; // afterwards, the event's next change is about something else
};

} // namespace kelmor
