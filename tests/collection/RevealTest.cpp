#include "collection/units/Reveals.h"
#include "support/PlayerTest.h"

namespace kelmor
{

namespace
{

struct RevealTest : PlayerTest
{
    static GameDialogHeroSummoned* Shown(const char* dialog)
    {
        if (!GameUI::IsDialogOpened(dialog)) return nullptr;
        for (const char* name :
             {"dialog_hero_summoned", "dialog_hero_summoned_ex", "dialog_tower_summoned", "dialog_tower_summoned_ex"})
            if (const Object* object = Object::Find(name)) return object->Get<GameDialogHeroSummoned>();
        return nullptr;
    }
};

TEST_F(RevealTest, StarsDecideHowGrandlySomebodyArrives)
{
    struct Case
    {
        UIHeroSummonedInfo info;
        const char* dialog;
    };
    const Case cases[]{{{.id = "HC001", .star = 2}, "HeroSummoned"},
                       {{.id = "HC001", .star = 3}, "HeroSummonedEx"},
                       {{.id = "HC001", .star = 5, .chestRelic = true}, "HeroSummoned"},
                       {{.unitType = TOWER, .star = 4}, "TowerSummonedEx"},
                       {{.unitType = TROOP, .star = 4, .towerUpgraded = true}, "TowerSummoned"}};
    for (const Case& one : cases) {
        const Outcome<bool> end = Reveal(one.info);
        ASSERT_TRUE(Wait(one.dialog, [&] { return Shown(one.dialog); }));
        EXPECT_FALSE(end.IsDone());
        Run(0.7); // in the middle of it
        Shown(one.dialog)->Close();
        ASSERT_TRUE(Wait("its end", [&] { return end.IsDone(); }));
    }
    log.clear();
    Run(6);
    EXPECT_EQ(Count(LogKind::Error) + Count(LogKind::Exception), 0) << "nothing of it comes later";
}

TEST_F(RevealTest, WhoIsThereAlreadyBecomesStones)
{
    Reveal({.id = "HC001", .star = 1, .chestRelic = true, .itemStone = {.thing = GameItem, .id = "Stone_HC001", .count = 7}});
    ASSERT_TRUE(Wait("the dialog", [] { return Shown("HeroSummoned"); }));
    GameDialogHeroSummoned& dialog = *Shown("HeroSummoned");
    EXPECT_FALSE(dialog.itemStone->IsActive());
    Run(2);
    EXPECT_TRUE(dialog.itemStone->IsActive());
    EXPECT_EQ(dialog.itemStone->Shown().count, 7);
}

TEST_F(RevealTest, ExperienceFillsTheBarPastItsEndIntoTheNextRank)
{
    UIHeroSummonedInfo info{.id = "Watchtower", .unitType = TOWER, .star = 1, .chestRelic = true};
    info.towerExpInfo = UIRankUpExpInfo{.oldExp = 40, .oldExpMax = 100, .newExp = 20, .newExpMax = 200};
    info.towerRankUpInfo = UIRankPromotedInfo{};
    info.towerRankUpInfo->colorRankNew = 2;
    Reveal(info);
    ASSERT_TRUE(Wait("the dialog", [] { return Shown("TowerSummoned"); }));
    auto& dialog = dynamic_cast<GameDialogTowerSummoned&>(*Shown("TowerSummoned"));
    Run(1);
    EXPECT_NEAR(dialog.towerRankExpBar->Value(), 0.4, 0.01);
    EXPECT_FALSE(dialog.panelEvolveup->IsActive());
    Run(4);
    EXPECT_NEAR(dialog.towerRankExpBar->Value(), 0.1, 0.01);
    EXPECT_TRUE(dialog.panelEvolveup->IsActive());
}

} // namespace
} // namespace kelmor
