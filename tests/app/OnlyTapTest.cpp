#include "app/OnlyTap.h"
#include "engine/ui/UIButton.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

class OnlyTapTest : public EngineTest
{
protected:
    OnlyTapTest() : m_root(Object::Make("root"))
    {
        m_root.SetLayer(LayerNumber("UI"));
        m_root.Add<UIRoot>();
    }
    UIButton& Put(const char* name, Vec2 place, Vec2 size)
    {
        Object& object = Object::Make(name, &m_root);
        object.SetLocalPosition(Vec3(place, 0));
        auto& button = object.Add<UIButton>();
        button.SetSize(size);
        button.SetDepth(++m_depth);
        button.AddClick(Callback<>([this] { ++clicks; }));
        return button;
    }
    int ClicksInASecond()
    {
        clicks = 0;
        for (int i = 0; i < 60; ++i) {
            Frame();
            TapOnlyButton();
        }
        return clicks;
    }
    int clicks = 0;

private:
    Object& m_root;
    int m_depth = 0;
};

TEST_F(OnlyTapTest, LeavesEveryChoiceToThePlayer)
{
    EXPECT_EQ(ClicksInASecond(), 0);
    Put("continue", {0, 0}, {200, 80});
    EXPECT_EQ(ClicksInASecond(), 2);
    UIButton& shop = Put("shop", {400, 0}, {200, 80});
    EXPECT_EQ(ClicksInASecond(), 0);
    shop.SetRole(ButtonRole::Quiet);
    EXPECT_EQ(ClicksInASecond(), 2) << "a way out is no choice";
    Put("tap anywhere", {0, 0}, {1920, 1080});
    EXPECT_EQ(ClicksInASecond(), 2) << "what is covered can't be pressed";
}

} // namespace
} // namespace kelmor
