#include "core/Nodes.h"
#include "support/GameTest.h"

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
        if (ClientContext::Instance().GetStackTopType() == kind) SwitchOut(ContextNodeType::Manor);
        ASSERT_TRUE(Reach("Manor"));
        EXPECT_FALSE(ClientContext::Instance().CanSwitchOutOther());
    }
}

} // namespace
} // namespace kelmor
