#include "engine/Physics.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/CampaignConfig.h"
#include "modes/campaign/map/CampaignNode.h"
#include "modes/campaign/map/CampaignRegion.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

class RiseTest : public PlayerTest
{
protected:
    CampaignNode& MakeNode(const std::string& name, int place, float height = 4)
    {
        Object& object = Object::Make(name, &region);
        object.SetPosition({10.0f * static_cast<float>(place), 0, 0});
        object.Add<BoxCollider>();
        auto& node = object.Add<CampaignNode>();
        node.keyName = name;
        node.bobSequence = place;
        node.bobTotalTime = 1;
        node.sinkTotalTime = 1;
        if (height > 0) {
            node.top = Object::Make("top", &object);
            node.top->SetLocalPosition({0, height, 0});
        }
        return node;
    }
    Object& region = Object::Make("region");
};

struct Listener : Component
{
    PLAIN_COMPONENT(Listener)
    void Hear() { ++count; }
    int count = 0;
};

TEST_F(RiseTest, FiveNodesRiseThenCanBeTappedAndSinkTogether)
{
    std::vector<CampaignNode*> nodes;
    for (int i = 5; i > 0; --i) nodes.push_back(&MakeNode("C1_E" + std::to_string(i), i));
    auto& chapter = region.Add<CampaignChapter>();
    chapter.Init(1, nodes);
    EXPECT_EQ(chapter.Nodes().front()->keyName, "C1_E1");
    auto& risen = region.Add<Listener>();
    risen.On(nodes.front()->onRegionBobFinish, &Listener::Hear);
    const auto tappable = [&] {
        return std::ranges::count_if(nodes, [](const CampaignNode* node) { return node->GetCollider()->IsEnabled(); });
    };
    EXPECT_FLOAT_EQ(nodes.front()->GetObject().Position().y, -4);

    chapter.ShowChapter(true, 0.5f, false);
    Run(1.3);
    EXPECT_EQ(tappable(), 0) << "they are on their way";
    Run(0.4);
    EXPECT_EQ(tappable(), 5);
    EXPECT_EQ(risen.count, 1);

    chapter.ShowChapter(false, 0, false);
    EXPECT_EQ(tappable(), 0);
    Run(0.5);
    chapter.ShowChapter(true, 0, true);
    Run(0.1);
    EXPECT_EQ(tappable(), 5) << "whatever they were doing";
    chapter.ShowChapter(false, 0, false);
    Run(1.1);
    for (const CampaignNode* node : nodes) EXPECT_EQ(node->NodeState(), CampaignNode::State::SinkEnd);
}

TEST_F(RiseTest, ANodeOfNoHeightIsThereAtOnce)
{
    CampaignNode& node = MakeNode("C1_E1", 1, 0);
    node.Init(1);
    node.Bob({}, false);
    Run(0.1);
    EXPECT_EQ(node.NodeState(), CampaignNode::State::BobEnd);
    EXPECT_EQ(node.Sink(0), 0);
    Run(0.1);
    EXPECT_EQ(node.NodeState(), CampaignNode::State::SinkEnd);
    EXPECT_EQ(node.GetObject().Position(), Vec3(10, 0, 0));
}

TEST_F(RiseTest, APathWithoutLengthIsOverAtOnce)
{
    auto& path = Object::Make("path").Add<CameraPath>();
    path.points = {{.position = {1, 2, 3}}, {.position = {1, 2, 3}}};
    EXPECT_EQ(CampaignConfig::PathUnion({1, 2, 3}, kNoTurn, path).At(0.5f).position, Vec3(1, 2, 3));
    // Half of the way is the straight one.
    path.points = {{.position = {0, 0, 10}}, {.position = {0, 0, 20}}};
    const CampaignConfig::PathUnion way({0, 0, 0}, kNoTurn, path);
    EXPECT_NEAR(way.At(0.25f).position.z, 5, 0.01f);
    EXPECT_NEAR(way.At(0.75f).position.z, 15, 0.01f);
}

TEST_F(RiseTest, WhatBelongsToTheWorldFadesInAChapter)
{
    Object& home = Object::Make("home");
    home.Add<BoxCollider>();
    home.Add<CampaignWorldObject>();
    CampaignMgr::Instance().onViewChanged(false, 0);
    Run(0.1);
    EXPECT_FALSE(home.Get<BoxCollider>()->IsEnabled());
    CampaignMgr::Instance().onViewChanged(true, 0);
    Run(0.7);
    EXPECT_TRUE(home.Get<BoxCollider>()->IsEnabled());
}

} // namespace
} // namespace kelmor
