#include "Stranger.h"

#include "battle/Battle.h"
#include "battle/ui/UICombatCommanderBar.h"
#include "collection/awakening/HeroCouncilScreen.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroPanels.h"
#include "collection/items/GameScreenInventory.h"
#include "collection/runes/RuneCells.h"
#include "collection/troops/TroopPanels.h"
#include "engine/Engine.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

#include <iostream>

namespace kelmor
{
namespace
{

// Half an hour of an impatient player that owns something of everything. Two faults are reported: buttons that do something
// else than their text says, and quick taps that spend the player's belongings.
//     KELMOR_PICTURES=folder ./test LongMonthsLater
class LongMonthsLaterTest : public StrangerTest
{
protected:
    LongMonthsLaterTest() : StrangerTest(1) { settings["UserName"] = "practice"; }

    static int Power() { return HeroSnapshot::Heroes().Find(HeroSnapshot::Instance().Focused())->info.power; }

    // "Next star: power +1,350"
    static int PromisedBy(const std::string& label)
    {
        for (const UIView::Shown& shown : UIView::All()) {
            const auto* words = dynamic_cast<UILabel*>(shown.widget);
            if (!words || words->GetObject().Name() != label || UIView::VisibleBox(*words).IsEmpty()) continue;
            std::string text = words->GetText();
            std::erase(text, ',');
            const std::size_t number = text.find_last_of("+-", text.rfind("[-]") - 1);
            return number == std::string::npos ? 0 : std::atoi(text.c_str() + number);
        }
        return 0;
    }

    void TakeAsPromised(const std::string& label, const std::string& button)
    {
        const int promised = PromisedBy(label), before = Power();
        if (!Take(button)) return;
        if (GameUI::IsAnyDialogOpened()) EXPECT_TRUE(PlayTest::Press("buttonConfirm")); // what it costs
        static_cast<void>(Wait("what it brings", [&] { return Power() != before; }, 3));
        EXPECT_EQ(Power() - before, promised) << HeroSnapshot::Instance().Focused() << ": " << button;
        EXPECT_NE(promised, 0) << "nothing was promised by " << label;
        std::cout << fmt::format("{}: {} promised {:+}, brought {:+}\n", HeroSnapshot::Instance().Focused(), button, promised,
                                 Power() - before);
        Run(1);
        Picture(button);
        Take("btnClose"); // the celebration
        Run(0.5);
    }

    void RaiseHeroes()
    {
        Visit("Hero Temple", "HeroCouncil");
        Picture("temple");
        TouchFirst<UIHeroCouncilListItem>("a hero");
        Come("Hero");
        Picture("hero");
        for (const auto& [slot, place] : Seen<UIHeroEquipButton>()) Touch(place, "equipment");
        TakeAsPromised("labelNextRank", "buttonPromote");

        EXPECT_TRUE(Take("tabTroops"));
        const auto soldiers = Seen<UITroopSelectItem>();
        ASSERT_GT(soldiers.size(), 1u);
        Touch(soldiers[1].second, "other soldiers");
        Picture("soldiers");
        TakeAsPromised("powerChange", "btnAssign");

        EXPECT_TRUE(Take("tabRunes"));
        auto runes = Seen<UIRuneListItem>();
        std::erase_if(runes, [](const auto& one) { return dynamic_cast<UISlotRuneItem*>(one.first.Get()) != nullptr; });
        ASSERT_GT(runes.size(), 1u);
        Touch(runes[1].second, "a rune in the bag");
        Picture("runes");
        TakeAsPromised("labelPowerChange", "btnUse");
    }

    // The quickest way through the bag: "Sell", "Sell" again if the game asks because the stones have a use, and the gold
    // button.
    void SellInAHurry()
    {
        const auto all = [] {
            int sum = 0;
            for (const auto& [name, item] : Me().Items()) sum += item.number;
            return sum;
        };
        Go("buttonInventory", "Inventory");
        const int before = all();
        EXPECT_TRUE(Take("btnSell"));
        Run(0.5);
        if (CanPress("buttonConfirm")) {
            EXPECT_TRUE(PlayTest::Press("buttonConfirm"));
            Run(0.5);
        }
        Picture("sale");
        const Object* offered = Object::Find("sellCount");
        ASSERT_TRUE(offered);
        const std::string count = offered->Get<UILabel>()->GetText();
        EXPECT_TRUE(PlayTest::Press("btnConfirm"));
        Run(1);
        EXPECT_EQ(std::to_string(before - all()), count) << "as the dialog said";
        Go("buttonClose", "Hero");
    }

    void FightInHell()
    {
        Go("buttonBattle", "Campaign");
        Go("buttonFight", "BattlePveSetup");
        Picture("setup");
        Go("btnEnterBattle", "BattlePveEditTeam");
        Picture("team");
        Go("btnFight", "CombatDeploy");
        EXPECT_TRUE(Press("buttonStart"));
        const double begun = Clock::Game();
        for (double next = 10; !GameUI::CurrentScreen().ends_with("Report") && Clock::Game() < begun + 200;) {
            for (const auto& [card, place] : Seen<UICombatCommanderBarItem>())
                if (card->GetState() == UICombatCommanderBarItem::State::Ready) {
                    Touch(place, "a card");
                    break;
                }
            Run(0.7);
            if (Clock::Game() - begun > next) Picture(fmt::format("fight {:03.0f}", next)), next += 10;
        }
        Run(4);
        Picture("report");
        std::cout << fmt::format("{} took {:.0f} s\n", Battle::Current().campaign, Clock::Game() - begun);
        Go("Continue", "Campaign");
    }
};

TEST_F(LongMonthsLaterTest, WhatIsPromisedComesAndNothingGoesUnasked)
{
    try {
        Start(DateTime::Of(2026, 12, 24, 18));
        Come("Manor");
        log.clear(); // ignores messages about old lessons
        RaiseHeroes();
        SellInAHurry();
        Go("buttonReturn", "HeroCouncil");
        Go("buttonReturn", "Manor");
        FightInHell();
    } catch (const Stuck&) { // already reported
    }
    for (const std::string& complaint : Complaints()) ADD_FAILURE() << complaint;
}

} // namespace
} // namespace kelmor
