#include "config/ServerTime.h"
#include "config/Session.h"
#include "config/SheetSource.h"
#include "engine/Input.h"
#include "engine/Screen.h"
#include "player/PlayerMgr.h"
#include "player/Price.h"
#include "support/ScreensTest.h"
#include "ui/UIGameResourcePanel.h"

#include <cstdlib>

namespace kelmor
{
namespace
{

using namespace proto;

class BarScreen : public Component, public IGameScreen
{
    COMPONENT(BarScreen)
    Ref<UILabel> title, story;
    Ref<UIButton> buttonBack, buttonVisit;
    Ref<UIGameResourcePanel> resPanel;
};
void BarScreen::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::story, &Self::buttonBack, &Self::buttonVisit>();
    type.Part<&Self::resPanel>(ShowsResources({GameFoodCurrency, GameGoldCurrency, {GameItem, "ChestGoldKey"}}));
}

TEST_F(ScreensTest, TheResourceBarCountsAndExplains)
{
    static GameThing s_wanted;
    s_wanted = GameNone;
    OnMoreWanted().Add([](const Price& price, const std::string&) { s_wanted = price.thing; });
    SessionBase::DropAll();
    SetSheetSource(std::make_shared<FolderSheets>(GameFolder() + "/sheets"));
    KUtility::UpdateTime();
    PlayerMgr::Instance().UpdatePlayer("me");
    Player& player = *PlayerMgr::GetLocalPlayer();
    player.SetLevel(4);
    player.foodProductTime = KUtility::NowSecond();
    player.UpdateResource(ResGoldCurrency, 900);
    player.UpdateResource(ResFoodCurrency, 20);

    Object* made = MakeUI("", TypeOf<BarScreen>(), root->GetObject(), UIForm::Screen);
    made->SetActive(true);
    made->Get<BarScreen>()->title->SetText("The old tower");
    Frame();
    const auto indicators = made->GetAllBelow<UIResourceIndicator>();
    ASSERT_EQ(indicators.size(), 3u);
    EXPECT_EQ(indicators[2]->GetText(), "0");
    EXPECT_EQ(indicators[0]->GetText(), "20/100");
    UIResourceIndicator* gold = indicators[1];
    EXPECT_EQ(gold->GetText(), "900");

    player.UpdateResource(ResGoldCurrency, 1500);
    player.UpdateItem("ChestGoldKey", 2);
    Run(0.5);
    EXPECT_TRUE(gold->GetText().starts_with("1,2") || gold->GetText().starts_with("1,1")) << gold->GetText();
    Run(0.6);
    EXPECT_EQ(gold->GetText(), "1,500");
    EXPECT_EQ(indicators[2]->GetText(), "2");

    const Vec2 finger = root->ToScreen(WidgetBounds(indicators[0]->GetObject(), root->GetObject()).Center());
    Input::Press(0, finger);
    Run(0.4);
    ASSERT_NE(Tips::Shown(), nullptr);
    EXPECT_NE(dynamic_cast<UIPopLootCommonPanel&>(*Tips::Shown()).labelRateInfo->GetText().find("come in"), std::string::npos);
    if (const char* folder = std::getenv("KELMOR_PICTURES")) Screen::Save(std::filesystem::path(folder) / "resourcebar.png");
    Input::Release(0);
    Frame();
    EXPECT_EQ(s_wanted, GameNone); // it was no tap
    Input::Press(0, finger);
    Frame();
    Input::Release(0);
    Frame();
    EXPECT_EQ(s_wanted, GameFoodCurrency);
    OnMoreWanted().Clear();
    SetSheetSource(nullptr);
    SessionBase::DropAll();
}

} // namespace
} // namespace kelmor
