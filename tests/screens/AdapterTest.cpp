#include "engine/ui/UIPictures.h"
#include "support/ScreensTest.h"
#include "ui/AutoRectPanel.h"
#include "ui/Buttons.h"
#include "ui/ScreenAdapter.h"

namespace kelmor
{
namespace
{

class AdapterTest : public ScreensTest
{
protected:
    template <class T>
    T& Make()
    {
        Object& object = Object::MakeInactive("widget", &root->GetObject());
        object.Add<UISprite>();
        T& made = object.Add<T>();
        return made;
    }
    static void Screen(int width, int height)
    {
        Device::Facts().screenWidth = width;
        Device::Facts().screenHeight = height;
        Frame();
    }
};

TEST_F(AdapterTest, AWidgetFollowsTheShapeOfTheScreen)
{
    auto& adapter = Make<ScreenAdapter>();
    adapter.relativeHMarginMin = 0.2f;
    adapter.relativeHMarginMax = 0.1f;
    adapter.GetObject().SetActive(true);
    for (const auto& [width, scale] : {std::pair{1330, 1 / 1.2f}, {1780, 1 / 1.1f}, {2000, 0.89f / 1.1f}, {1555, 1 / 1.15f}}) {
        Screen(width, 1000);
        EXPECT_NEAR(adapter.GetObject().LocalScale().x, scale, 0.001f) << width;
    }

    auto& container = Make<ScreenAdapter>();
    container.GetObject().Get<UISprite>()->SetSize({1000, 10});
    auto& stretched = Make<StretchBasedOnWidth>();
    stretched.container = container.GetObject();
    stretched.relativeSize = 0.5f;
    stretched.initialSize = {200, 100};
    stretched.GetObject().SetActive(true);
    EXPECT_EQ(stretched.GetObject().Get<UISprite>()->Size(), Vec2(500, 250));

    Screen(2048, 1080);
    auto& scaled = Make<UIScaleBasedOnWidth>();
    scaled.initialSize = {2, 1};
    scaled.GetObject().SetActive(true);
    EXPECT_EQ(Vec2(scaled.GetObject().LocalScale()), Vec2(2, 1));

    Device::Facts().dotsPerInch = std::hypot(2048, 1080) / 6;
    const PlatformFloat size{.value = 1, .ranges = {{5, 6}, {7, 5}}, .values = {2, 3}};
    EXPECT_EQ(size, 3.0f); // the end isn't part of the range
}

TEST_F(AdapterTest, WideScreensGiveMoreRoomAndTakeItBack)
{
    Screen(1440, 1080);
    auto& wide = Make<UIOnWide>();
    auto& sprite = *wide.GetObject().Get<UISprite>();
    wide.moved = {-50, 0};
    wide.grown = {300, 0};
    wide.GetObject().SetActive(true);
    for (int round = 0; round < 2; ++round) {
        Screen(1920, 1080);
        EXPECT_EQ(sprite.Size(), Vec2(400, 100));
        EXPECT_EQ(wide.GetObject().LocalPosition().x, -50);
        Screen(1440, 1080);
        EXPECT_EQ(sprite.Size(), Vec2(100, 100));
        EXPECT_EQ(wide.GetObject().LocalPosition().x, 0);
    }
}

TEST_F(AdapterTest, ACardFitsWhatIsShownBesideIt)
{
    auto& fitted = Make<UIFitted>();
    fitted.margin = 10;
    Object& low = Object::Make("low", &root->GetObject());
    low.Add<UISprite>();
    low.SetLocalPosition({0, -200, 0});
    Object::Make("high", &root->GetObject()).Add<UISprite>();
    fitted.GetObject().SetActive(true);
    Frame();
    EXPECT_EQ(fitted.GetObject().Get<UISprite>()->Height(), 320);
    EXPECT_EQ(fitted.GetObject().LocalPosition().y, -103); // with the panel's shadow
    low.Get<UISprite>()->SetEnabled(false);
    Frame();
    EXPECT_EQ(fitted.GetObject().Get<UISprite>()->Height(), 120) << "a disabled widget isn't drawn";
    low.Get<UISprite>()->SetEnabled(true);
    low.SetActive(false);
    Frame();
    EXPECT_EQ(fitted.GetObject().Get<UISprite>()->Height(), 120);
}

TEST_F(AdapterTest, AButtonMovesItsSliderByOneStep)
{
    auto& slider = Object::Make("slider", &root->GetObject()).Add<UISlider>();
    Object& button = Object::Make("more", &slider.GetObject());
    auto& change = button.Add<ButtonSliderChange>();
    for (const auto& [steps, from, increment, to] :
         {std::tuple{5, 0.5f, true, 0.75f}, {5, 0.5f, false, 0.25f}, {5, 1.0f, true, 1.0f}, {0, 0.0f, true, 0.125f}}) {
        slider.SetSteps(steps);
        slider.SetSilently(from);
        change.increment = increment;
        button.Tell(OnClick_);
        EXPECT_FLOAT_EQ(slider.Value(), to);
    }
}

TEST_F(AdapterTest, TheChatIsAsHighAsItsMessagesUntilItIsMoved)
{
    Object& messages = Object::Make("messages", &root->GetObject());
    auto& panel = Make<AutoRectPanel>();
    panel.chatBackground = panel.GetObject().Get<UISprite>();
    panel.chatBackground->SetSize({400, 500});
    panel.backgroundOffset = 100;
    panel.chatMessageRoot = messages;
    panel.slider = Object::Make("slider", &root->GetObject()).Add<UISlider>();
    panel.sliderThumb = Object::Make("thumb", &root->GetObject()).Add<UIButton>();
    panel.GetObject().SetActive(true);
    Frame();
    EXPECT_FALSE(panel.sliderThumb->IsActive());
    const auto say = [&](float height) {
        Object::Make("message", &messages).Add<UISprite>().SetSize({300, height});
        panel.RectPanel();
        return panel.slider->Value();
    };
    EXPECT_FLOAT_EQ(say(100), 0.25f);
    EXPECT_FLOAT_EQ(say(200), 0.5f);
    panel.sliderThumb->GetObject().Tell(OnClick_);
    EXPECT_EQ(panel.slider->Value(), 0);
    EXPECT_EQ(say(300), 0);
    panel.sliderThumb->GetObject().Tell(OnClick_);
    EXPECT_FLOAT_EQ(panel.slider->Value(), 0.5f);
}

} // namespace
} // namespace kelmor
