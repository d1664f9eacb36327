#include "ui/ProviderView.h"
#include "support/EngineTest.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{

struct Quests : PassbyRecord
{
    Event<> onUpdate;
    Resolver<bool> answer;
    int count = 1;
};

class QuestView : public ProviderScreen<Quests>
{
    PLAIN_COMPONENT(QuestView)
    int fills = 0, shown = 0;
    bool masked = false;

private:
    void Attach(Quests& quests) override
    {
        Follow(quests.onUpdate, &Self::Changed);
        Await(quests.answer.GetOutcome());
    }
    void Fill(Quests& quests) override
    {
        ++fills;
        shown = quests.count;
    }
    void Mask(bool on) override { masked = on; }
};

using ProviderViewTest = EngineTest;

TEST_F(ProviderViewTest, FillsOnceAFrameAndSwapsItsConnections)
{
    Object& object = Object::MakeInactive("view");
    auto& view = object.Add<QuestView>();
    const auto first = std::make_shared<Quests>(), second = std::make_shared<Quests>();
    second->count = 2;
    object.SetActive(true);
    view.SetPassbyObject(first);
    EXPECT_TRUE(view.masked);
    for (int i = 0; i < 25; ++i) first->onUpdate();
    Frame();
    EXPECT_EQ(view.fills, 1);
    EXPECT_EQ(view.shown, 1);

    first->answer.Resolve(false); // a bad end shows what is known
    Frame();
    EXPECT_FALSE(view.masked);

    view.SetPassbyObject(second);
    Frame();
    const int fills = view.fills;
    EXPECT_FALSE(first->onUpdate.HasHandlers());
    first->onUpdate();
    Frame();
    EXPECT_EQ(view.fills, fills);
    EXPECT_EQ(view.shown, 2);

    view.SetPassbyObject(std::make_shared<PassbyRecord>());
    EXPECT_EQ(Count(LogKind::Error), 1);
    EXPECT_EQ(view.GetProvider(), nullptr);
}

// As a screen switch does it: first the record, then the activation.
TEST_F(ProviderViewTest, ListensWhileItIsShown)
{
    Object& object = Object::MakeInactive("view");
    auto& view = object.Add<QuestView>();
    const auto quests = std::make_shared<Quests>();
    view.SetPassbyObject(quests);
    EXPECT_FALSE(quests->onUpdate.HasHandlers());
    object.SetActive(true);
    EXPECT_TRUE(view.masked);
    Frame();
    EXPECT_EQ(view.shown, 1);

    object.SetActive(false); // left in the middle of its wait
    EXPECT_FALSE(quests->onUpdate.HasHandlers());
    EXPECT_FALSE(view.masked);
    object.SetActive(true);
    EXPECT_TRUE(view.masked);
    quests->answer.Resolve(true);
    Frame();
    EXPECT_FALSE(view.masked);
}

} // namespace
} // namespace kelmor
