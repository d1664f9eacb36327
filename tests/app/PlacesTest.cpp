#include "battle/flow/CombatMgr.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "support/GameTest.h"
#include "ui/hud/HudButtons.h"

namespace kelmor
{
namespace
{

using PlacesTest = GameTest;

TEST_F(PlacesTest, WhateverCanBeEnteredLeadsBackToTheCity)
{
    ASSERT_TRUE(EnterCity());
    for (const EnumEntry& place : EnumEntries<ContextNodeType>()) {
        SCOPED_TRACE(place.name);
        const auto kind = ContextNodeType(place.value);
        if (kind == ContextNodeType::Manor || !SwitchIn(kind)) continue; // not built yet, or closed to a new player
        Run(3);
        if (!CombatMgr::Instance().IsIdle()) CombatMgr::Instance().Leave(); // a field, where armies are placed
        if (ClientContext::Instance().GetStackTopType() == kind) SwitchOut(ContextNodeType::Manor);
        ASSERT_TRUE(Reach("Manor"));
        EXPECT_FALSE(ClientContext::Instance().CanSwitchOutOther());
    }
}

TEST_F(PlacesTest, AFeaturesButtonCanBeReachedFromTheCity)
{
    static int s_presses;
    s_presses = 0;
    HudButtons::Of(HudButton::Mail) = {.press = [] { ++s_presses; }};
    int gems = 0;
    server.With("player", [&](practice::Player& me) {
        me.Give({{.thing = proto::GameGemCurrency, .count = 50}});
        gems = me.Get<proto::MSG_PLAYER_DATA_RSP>().gemCurrency;
    });
    ASSERT_TRUE(EnterCity());
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->GemCurrency(), gems);
    EXPECT_TRUE(Press("buttonTopRightMenu"));
    EXPECT_TRUE(Press("MailBox"));
    Run(0.5);
    EXPECT_EQ(s_presses, 1);
    HudButtons::Of(HudButton::Mail) = {};
}

} // namespace
} // namespace kelmor
