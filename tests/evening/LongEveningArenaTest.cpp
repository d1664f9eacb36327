#include "Evening.h"

#include "battle/team/OpponentCards.h"
#include "collection/heroes/HeroRows.h"
#include "modes/arena/PvpMgr.h"
#include "server/Deeds.h"
#include "ui/GameUI.h"

#include <algorithm>

namespace kelmor
{
namespace
{

// A player that has unlocked the arena fights there.
class LongEveningArenaTest : public EveningTest, public testing::WithParamInterface<unsigned>
{
protected:
    LongEveningArenaTest() : EveningTest(GetParam())
    {
        settings["TutorialEnabled"] = "false";
        server.With("player", [](practice::Player& player) {
            proto::MsgPlayerDataRsp& data = player.Change<proto::MSG_PLAYER_DATA_RSP>();
            data.level = 9;
            data.hasSetName = true;
            data.heroInfo.clear();
            for (const char* id : {"HC001", "HC002", "HC003", "HC004", "HC005", "HC010"}) {
                proto::MemHero hero = NewHero(id, 2);
                hero.level = 9;
                for (std::int32_t& ability : hero.abilityLevels)
                    if (ability > 0) ability = 9;
                data.heroInfo.push_back({.heroInfo = std::move(hero)});
            }
            for (proto::BuildingInfo& building : player.Change<proto::MSG_MANOR_ENTER_RSP>().buildings) building.isLock = false;
            player.Give({{.thing = proto::GameGoldCurrency, .count = 50'000}});
            Did(player, {.kind = proto::GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E7_Normal", .count = 90});
        });
    }

    Outcome FightInTheArena(bool isCareful) // isCareful: against the weakest opponent
    {
        const auto isOnTheWay = [] { return GameUI::CurrentScreen() != "Manor"; };
        for (int taps = 0; taps < 3 && !isOnTheWay(); ++taps) { // a message may appear at this moment
            if (!Wait("a free view", [this] { return !HearOut(); })) break;
            EnterDoor("Arena");
            if (Wait("the arena", isOnTheWay, 3)) break;
        }
        Come("BattlePvpSetup");
        if (!Wait("opponents", [this] { return !HearOut() && !Seen<UISelectPvpOpponentItem>().empty(); }))
            GiveUp("nobody is offered in the arena");
        const auto power = [](const auto& one) {
            const proto::CombatOpponentInfo* who = PvpMgr::Instance().FindOpponent(one.first->PlayerId());
            return who ? int(who->power) : 0;
        };
        const auto offered = Seen<UISelectPvpOpponentItem>();
        Touch((isCareful ? std::ranges::min(offered, {}, power) : std::ranges::max(offered, {}, power)).second, "an opponent");
        Go("btnFight", "BattlePvpEditTeam");
        const Outcome outcome = FightOn();
        if (outcome == Outcome::BrokenOff) return outcome;
        Go("Continue", "BattlePvpSetup");
        if (outcome == Outcome::Lost) Take("btnRefresh"); // other opponents may be weaker
        Go("btnBack", "Manor");
        return outcome;
    }
};

TEST_P(LongEveningArenaTest, HeWinsSomeAndLosesSome)
{
    int won = 0, lost = 0;
    try {
        Start(kBegun);
        for (int i = 0; i < 30 && (won == 0 || lost == 0); ++i) {
            if (PvpMgr::Tickets() < 1) ComeBackLater("the arena");
            if (PvpMgr::Tickets() < 1) continue;
            const Outcome outcome = FightInTheArena(won == 0);
            won += outcome == Outcome::Won;
            lost += outcome == Outcome::Lost;
            m_losses = outcome == Outcome::Won ? 0 : m_losses + 1; // changes the team after defeats
        }
    } catch (const Stuck&) { // already reported
    }
    EXPECT_GT(won, 0);
    EXPECT_GT(lost, 0);
    for (const std::string& complaint : Complaints())
        if (!complaint.ends_with("Tutorial is Disabled")) ADD_FAILURE() << complaint;
}

INSTANTIATE_TEST_SUITE_P(, LongEveningArenaTest, testing::Range(1u, 4u));

} // namespace
} // namespace kelmor
