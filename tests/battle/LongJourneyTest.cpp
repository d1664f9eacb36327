/*
 * Plays the campaign through the real screens to see how far a new player gets. Begin goes from
 * the city to the campaign, Fight plays one node and comes back there, and Upgrade spends what has
 * been won. Each step relies on the last one having left the campaign screen open. One test never
 * upgrades and has to get stuck in the first chapter; the other upgrades after its fights and has
 * to leave it within a limited number of them.
 */
#include "battle/abilities/EnemyBot.h"
#include "battle/flow/CombatMgr.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/units/UseItem.h"
#include "modes/campaign/CampaignMgr.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"

#include <iostream>

namespace kelmor
{
namespace
{

// A new player on the road, fight after fight. Abilities begin as soon as they can, which is worse than a player does it.
class LongJourneyTest : public GameTest
{
protected:
    static Player& Me() { return *PlayerMgr::GetLocalPlayer(); }
    // Asked anew each time, and a victory can change the answer. Whoever needs the node after the
    // fight has to keep it beforehand.
    static const ResCampaignInfo& Next() { return *CampaignMgr::Instance().NextNode(); }

    testing::AssertionResult Begin()
    {
        // The first step that fails is returned as it is, so that the ASSERT of the caller prints
        // its reason.
        if (const auto inCity = EnterCity(); !inCity) return inCity;
        if (const auto pressed = Press("buttonBattle"); !pressed) return pressed;
        return Reach("Campaign");
    }

    // True: won. Tells of each fight, for whoever balances them.
    bool Fight(const ResCampaignInfo& node)
    {
        // ASSERT can't be used in a function that returns a value, so failures are only noted here
        // and the tests ask HasFailure between fights.
        CampaignMgr::Instance().Select(node);
        EXPECT_TRUE(Press("Fight"));
        EXPECT_TRUE(Reach("CombatDeploy"));
        static_cast<void>(Press("Begin")); // unless it was tapped away on the way there
        EXPECT_TRUE(Wait("the fight", [] { return GameUI::CurrentScreen() == "CombatNew"; }));
        EnemyBot::EnableCombat(proto::TEAM_FRIEND, true);
        // Taken once the combat screen is there, so the time printed leaves out loading and
        // deployment.
        const double begun = Clock::Game();
        EXPECT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 140));
        const proto::MsgCombatEndRsp& result = CombatMgr::Instance().Result();
        const bool isWon = result.result == proto::CombatResult_Victory;
        std::cout << fmt::format("{:15} {} {} stars, {:3.0f} s; player {}, heroes", node.uniqueName, isWon ? "won " : "lost",
                                 StarsOf(result.score), Clock::Game() - begun, Me().Level());
        for (const auto& hero : Me().Get<HeroMgr>().ReadyHeroes()) std::cout << ' ' << hero->info.level;
        std::cout << std::endl;
        EXPECT_TRUE(Press("Continue"));
        EXPECT_TRUE(Reach("Campaign"));
        return isWon;
    }

    // All that can be had is used, and everybody grows alike.
    static void Upgrade()
    {
        HeroMgr& heroes = Me().Get<HeroMgr>();
        for (const HeroDef& def : HeroMgr::AllHeroDef())
            if (def.id.starts_with("HC")) heroes.Summon(def.id);
        // Each pass feeds one item to the hero with the lowest level and then looks for the lowest
        // again; that keeps them even. The flag is cleared at the start of a pass, so the loop
        // ends when nothing could be used, also when the lowest hero has no room left. At least
        // one hero must be ready.
        for (bool grows = true; std::exchange(grows, false);) {
            const auto all = heroes.ReadyHeroes();
            const auto least = std::ranges::min_element(all, {}, [](const auto& hero) { return hero->info.level; });
            for (const ItemDef& item : ItemMgr::All())
                if (!grows && item.IsExpItem() && item.exp > 0 && Me().ItemCount(item.id) > 0 &&
                    heroes.RoomForExp((*least)->info.id) > 0)
                    grows = ItemUse().Step(item.id, UnitKind::Hero, (*least)->info.id);
        }
        for (const auto& hero : heroes.ReadyHeroes()) {
            const std::string id = hero->info.id;
            // Everything is simply tried for each hero, and what these calls return isn't looked
            // at.
            for (int slot = 1; slot <= HeroMgr::SlotNumber(); ++slot) heroes.Equip(id, slot);
            heroes.Promote(id);
            heroes.Evolve(id);
            for (int slot = 1; slot <= 4; ++slot) heroes.UpgradeAbility(id, slot);
        }
    }
};

TEST_F(LongJourneyTest, WhoNeverUpgradesStopsInTheFirstChapter)
{
    ASSERT_TRUE(Begin());
    while (Fight(Next())) ASSERT_FALSE(HasFailure());
    // The loop above ends with the first defeat, so this is the node he couldn't pass.
    EXPECT_EQ(Next().chapter, 1);
    EXPECT_GE(Next().numstr, "1-4") << "but not at once";
}

TEST_F(LongJourneyTest, WhoUpgradesComesToTheSecond)
{
    ASSERT_TRUE(Begin());
    const ResCampaignInfo* before = &Next(); // where he grows stronger after a defeat
    for (int fights = 0; Next().chapter == 1; ++fights) {
        // Repeats count as well: a defeat costs four fights, itself and the three below.
        ASSERT_LT(fights, 25);
        ASSERT_FALSE(HasFailure());
        // Kept before the fight, since after a victory Next() may already be another node.
        const ResCampaignInfo& node = Next();
        if (Fight(node))
            before = &node;
        else
            for (int i = 0; i < 3; ++i, ++fights) {
                // Upgrading before each repeat spends what the last fight brought in. The node was
                // won before, or is the very first one, so he has to win it now.
                Upgrade();
                EXPECT_TRUE(Fight(*before));
            }
        Upgrade();
    }
    EXPECT_GE(Me().Get<HeroMgr>().ReadyHeroes().size(), 5u);
}

} // namespace
} // namespace kelmor
