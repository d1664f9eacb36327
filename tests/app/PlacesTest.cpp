#include "app/Launch.h"
#include "app/OnlyTap.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "server/PracticeServer.h"
#include "support/EngineTest.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{

// The whole game against the practice server.
struct PlacesTest : EngineTest
{
    testing::AssertionResult Arrives(const std::string& screen)
    {
        return Wait(
            screen.c_str(),
            [&] {
                TapOnlyButton();
                return GameUI::CurrentScreen() == screen && GameUI::IsIdle() && LevelMgr::Instance().IsFinished();
            },
            60);
    }
    practice::PracticeServer server{{.data = folder.path + "/server"}};
};

TEST_F(PlacesTest, WhateverCanBeEnteredLeadsBackToTheCity)
{
    std::string settings;
    for (const auto& [key, value] : server.ClientSettings()) settings += key + "=" + value + "\n";
    Install({.game = KELMOR_DATA, .kept = folder.path + "/device", .settings = settings});
    Launch();
    ASSERT_TRUE(Arrives("Manor"));

    for (const EnumEntry& place : EnumEntries<ContextNodeType>()) {
        SCOPED_TRACE(place.name);
        const auto kind = ContextNodeType(place.value);
        if (kind == ContextNodeType::Manor || !SwitchIn(kind)) continue; // not built yet, or closed to a new player
        Run(3);
        if (ClientContext::Instance().GetStackTopType() == kind) SwitchOut(ContextNodeType::Manor);
        ASSERT_TRUE(Arrives("Manor"));
        EXPECT_FALSE(ClientContext::Instance().CanSwitchOutOther());
    }
}

} // namespace
} // namespace kelmor
