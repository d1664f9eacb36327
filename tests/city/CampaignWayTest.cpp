#include "CityTest.h"
#include "core/TestWorlds.h"

namespace kelmor
{
namespace
{

// Into the chapter that was left open, else to where the next battle waits, else to the whole map.
TEST_F(CityTest, TheWayToTheBattles)
{
    Nodes().AddMode(GAMEMODE_CAMPAIGN, &CampaignWorld::Instance);
    Screens().Add<TestPlace>("Campaign");
    Enter();
    struct Case
    {
        int region, progress;
        const char* settings;
        ContextNodeType place;
        const char* shown; // chapter and difficulty
    };
    using enum ContextNodeType;
    for (const Case& one : {Case{3, 5, "", CampaignRegion, "chapter 3 2"},
                            {-1, 1, "", CampaignRegion, "chapter 1 1"},
                            {-1, 5, "", Campaign, "chapter 0 2"},
                            {-1, 5, "RedirectMapEnabled=true\nRedirectNodeUnlock=C2_E1\n", CampaignRegion, "chapter 4 2"},
                            {-1, 5, "RedirectMapEnabled=true\nRedirectNodeUnlock=C9_E9\n", Campaign, "chapter 0 2"}}) {
        Configuration().Load(one.settings, "test");
        CampaignWorld& map = CampaignWorld::Instance();
        map.region = one.region;
        map.progress = one.progress;
        map.last = {4, CampaignDifficultyElite};
        Story();
        Object& button = Object::FindAll<UICityContextMenu>().front()->buttonBattle->GetObject();
        button.Tell(OnClick_);
        button.Tell(OnClick_); // while the first one takes effect
        ASSERT_TRUE(Wait("the map", [] { return GameUI::CurrentScreen() == "Campaign" && GameUI::IsIdle(); })) << one.settings;
        EXPECT_EQ(ClientContext::Instance().GetStackTopType(), one.place) << one.settings;
        std::vector<std::string> story = Story();
        std::erase_if(story, [](const std::string& line) { return !line.starts_with("chapter"); });
        ASSERT_FALSE(story.empty());
        EXPECT_THAT(story.front(), testing::StartsWith(one.shown)) << one.settings;
        SwitchTo(ContextNodeType::Manor);
        ASSERT_TRUE(Arrives());
    }
}

} // namespace
} // namespace kelmor
