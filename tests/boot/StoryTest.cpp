#include "BootTest.h"
#include "engine/Device.h"
#include "engine/Guard.h"
#include "engine/ui/UITouch.h"
#include "server/Handler.h"
#include "ui/SlideShow.h"

namespace kelmor
{
namespace
{

TEST_F(BootTest, TellsItsStoryToANewPlayerOnce)
{
    const auto tap = [](const Ref<UIButton>& button) {
        button->GetObject().Tell(OnClick_);
        Frame();
        Frame();
    };
    knowsStory = false;
    Start();
    ASSERT_TRUE(
        Wait("the story", [] { return UILoadingSlideMgr::Current() && UILoadingSlideMgr::Current()->CurrentGroup() == 1; }));
    UILoadingSlideMgr* show = UILoadingSlideMgr::Current();
    const auto pages = show->groups;
    tap(pages[0]->groupEndBtn);
    tap(pages[0]->groupEndBtn);
    EXPECT_EQ(show->CurrentGroup(), 2) << "a page hands over once";
    pages[0]->OnPreviousGroupBtnClick();
    EXPECT_EQ(show->CurrentGroup(), 1);
    pages[0]->OnPreviousGroupBtnClick();
    EXPECT_EQ(show->CurrentGroup(), 1);

    ASSERT_TRUE(Wait("the rest may be skipped", [&] { return show->skipBtn->IsActive(); }));
    tap(show->skipBtn);
    ASSERT_TRUE(voice->Press("INTRO/SKIP_CONTEXT", false));
    Run(10);
    EXPECT_EQ(show->CurrentGroup(), 1) << "who turns back reads at leisure";
    for (int page = 2; page <= 3; ++page) {
        Tap(Vec2(Device::Facts().screenWidth, Device::Facts().screenHeight) / 2.0f);
        Run(0.1);
        EXPECT_EQ(show->CurrentGroup(), page) << "a tap turns each page";
    }
    EXPECT_FALSE(show->skipBtn->IsActive());
    EXPECT_NE(GameUI::CurrentScreen(), "Manor") << "it waits for the player";
    tap(show->replayBtn);
    show = UILoadingSlideMgr::Current();
    ASSERT_NE(show, nullptr);
    EXPECT_EQ(show->CurrentGroup(), 1);
    ASSERT_TRUE(Wait("the end", [&] { return show->btnReady->IsActive(); }, 20));
    tap(show->btnReady);
    ASSERT_TRUE(Reach("Manor"));

    Start();
    ASSERT_TRUE(Wait(
        "the second start",
        [] {
            EXPECT_EQ(UILoadingSlideMgr::Current(), nullptr);
            return GameUI::CurrentScreen() == "Manor";
        },
        60));
}

TEST_F(BootTest, TheServerHearsWhoSkipsTheStory)
{
    using namespace proto;
    std::optional<bool> told;
    const Guard later = [usual = *practice::FindHandler(MSG_PLAYER_DATA_REQ)] {
        practice::ReplaceHandler(MSG_PLAYER_DATA_REQ, usual);
    };
    practice::ReplaceHandler(MSG_PLAYER_DATA_REQ,
                             [&, usual = *practice::FindHandler(MSG_PLAYER_DATA_REQ)](auto& player, auto& body) {
                                 told = body.Make(MessageBody::playerDataReq).skipSliderShow;
                                 usual(player, body);
                             });
    for (const bool skips : {true, false}) {
        knowsStory = !skips;
        Start();
        if (skips) {
            ASSERT_TRUE(Wait(
                "the button",
                [] {
                    const auto* show = UILoadingSlideMgr::Current();
                    return show && show->skipBtn->IsActive();
                },
                60));
            UILoadingSlideMgr::Current()->skipBtn->GetObject().Tell(OnClick_);
            ASSERT_TRUE(Wait("the question", [&] { return voice->Press("INTRO/SKIP_CONTEXT"); }));
        }
        ASSERT_TRUE(Reach("Manor"));
        EXPECT_EQ(told, skips);
    }
}

} // namespace
} // namespace kelmor
