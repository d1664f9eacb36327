#include "collection/awakening/HeroEggScreen.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "support/GameTest.h"
#include "tests/collection/Practised.h"
#include "ui/GameUI.h"

namespace kelmor
{

namespace
{

using namespace proto;

struct HeroEggTest : GameTest
{
    void Open(const std::vector<GameThingInfo>& things)
    {
        server.With("player", [&](practice::Player& player) {
            player.Give(things);
            player.Change<MSG_PLAYER_DATA_RSP>().level = 20;
            for (MsgHeroInfo& hero : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo)
                if (hero.heroInfo->id != "HC002") hero.heroInfo.Make().level = 20;
        });
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
        ASSERT_TRUE(Reach("Hero"));
        ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
        ASSERT_TRUE(Press("btnEgg"));
        ASSERT_TRUE(Reach("HeroEgg"));
        screen = Object::Find("screen_heroegg")->Get<GameScreenHeroEgg>();
        Run(0.3);
    }
    static int Held(const char* item) { return PlayerMgr::GetLocalPlayer()->ItemCount(item); }
    static const HeroEggData& EggsOf(const char* hero) { return *HeroSnapshot::Heroes().Find(hero)->info.egg; }
    Ref<GameScreenHeroEgg> screen;
};

TEST_F(HeroEggTest, ShellsMakeAnEggWhichWarmsItsHero)
{
    Open({Items("EggStone_Defender", 17)});
    EXPECT_FALSE(screen->btnAttach->IsActive());
    const UIEggCollectProgress& shells = *screen->heroEggProgressGrid->Cell(0);
    EXPECT_EQ(shells.count->GetText(), "17 / 10");
    for (int tap = 0; tap < 2; ++tap) shells.btnUnlock->Tell(OnClick_);
    ASSERT_TRUE(Wait("the egg", [] { return Held("Egg_Defender") == 1; }));
    EXPECT_EQ(server.Count(MSG_UNLOCK_HERO_EGG_REQ), 1);
    EXPECT_EQ(Held("EggStone_Defender"), 7);
    Run(0.3);
    EXPECT_EQ(shells.count->GetText(), "7 / 10");
    EXPECT_FALSE(shells.btnUnlock->IsClickable());

    const int power = HeroSnapshot::Heroes().Find("HC001")->info.power;
    const std::string promised = screen->selectEggDescription->GetText();
    ASSERT_TRUE(Press("btnAttach"));
    ASSERT_TRUE(Wait("its warmth", [] { return EggsOf("HC001").selectId == "Egg_Defender"; }));
    EXPECT_EQ(Held("Egg_Defender"), 0);
    EXPECT_GT(HeroSnapshot::Heroes().Find("HC001")->info.power, power);
    Run(0.3);
    EXPECT_EQ(screen->abilityTitle->GetText(), "Thick Shell");
    EXPECT_LT(promised.find("Level 1"), promised.find("[b]24[/b]")) << promised;
    EXPECT_LT(promised.find("[b]24[/b]"), promised.find('\n')) << promised;
    EXPECT_NE(screen->abilityDescription->GetText().find("24"), std::string::npos);
    EXPECT_FALSE(screen->btnOption->IsActive()); // the hero's only egg
}

TEST_F(HeroEggTest, OfSeveralEggsOneCounts)
{
    Open({Items("Egg_Defender", 6), Items("Egg_MeleeFighter", 1)});
    for (int level = 1; level <= 5; ++level) {
        ASSERT_TRUE(Press("btnAttach"));
        ASSERT_TRUE(Wait("a level", [&] { return GetEggLevel("Egg_Defender", EggsOf("HC001").infos) == level; }));
        Run(0.3);
    }
    EXPECT_FALSE(screen->btnAttach->IsActive()); // as warm as it gets
    screen->heroEggGrid->Cell(1)->Tell(OnClick_);
    Run(0.3);
    ASSERT_TRUE(Press("btnAttach"));
    ASSERT_TRUE(Wait("the other one", [] { return EggsOf("HC001").infos.size() == 2; }));
    EXPECT_EQ(EggsOf("HC001").selectId, "Egg_Defender");
    Run(0.3);

    ASSERT_TRUE(Press("btnOption"));
    ASSERT_TRUE(Wait("the choice", [] { return GameUI::IsDialogOpened("HeroEggSelect"); }));
    ASSERT_TRUE(Press("btnClose"));
    Run(0.5);
    EXPECT_EQ(server.Count(MSG_SELECT_HERO_EGG_REQ), 0); // nothing else was chosen
    ASSERT_TRUE(Press("btnOption"));
    ASSERT_TRUE(Wait("the choice", [] { return GameUI::IsDialogOpened("HeroEggSelect"); }));
    Run(0.5);
    Object::Find("UIHeroEggSelectHelper")->Get<UIHeroEggSelectHelper>()->grid->Cell(1)->Tell(OnClick_);
    ASSERT_TRUE(Press("btnClose"));
    ASSERT_TRUE(Wait("the other one", [] { return EggsOf("HC001").selectId == "Egg_MeleeFighter"; }));
    EXPECT_EQ(Held("Egg_Defender"), 1); // none was taken for it
}

TEST_F(HeroEggTest, ACraftWithoutAnybodyGrownUpStaysClosed)
{
    Open({});
    screen->professionGrid->Cell(4)->Tell(OnClick_); // Maren's level is too low
    Run(0.5);
    EXPECT_TRUE(GameUI::IsDialogOpened("Message"));
    EXPECT_EQ(screen->professionGrid->Chosen(), "Defender");
}

} // namespace
} // namespace kelmor
