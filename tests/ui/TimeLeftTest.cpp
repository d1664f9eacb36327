#include "config/Session.h"
#include "engine/Localisation.h"
#include "engine/Tweener.h"
#include "support/EngineTest.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{
namespace
{

class Sale : public Component
{
    COMPONENT(Sale)
    Ref<UITimeLeft> timeLeft;
    Ref<UISlider> bar;
    int ends = 0;
    void End() { ++ends; }
    void EndAndBeginAnew()
    {
        ++ends;
        timeLeft->Show(Deadline::After(100), "", &Self::End);
    }
};
void Sale::Describe(Type<Self>& type) { type.Parts<&Self::timeLeft, &Self::bar>(); }

class TimeLeftTest : public EngineTest
{
protected:
    TimeLeftTest() : sale(Object::Make("sale").Add<Sale>()), label(*sale.timeLeft)
    {
        SessionBase::DropAll();
        Localisation::Clear();
        Localisation::Add("English", "TIME_SECOND = {0}s\nTIME_MINUTE = {0}m\nTIME_MINUTE_SECOND = {0}m {1}s\n"
                                     "ENDS = Ends in {0}!\nLEFT = Left:\n");
        Localisation::SetLanguage("English");
    }
    Sale& sale;
    UITimeLeft& label;
};

TEST_F(TimeLeftTest, CountsDownAndEndsOnce)
{
    auto& lastMinute = label.GetObject().Add<ScaleTween>();
    label.Show(Deadline::After(75), "ENDS", &Sale::End);
    EXPECT_EQ(label.GetText(), "Ends in 1m 15s!");
    Run(14.2);
    EXPECT_FALSE(lastMinute.IsEnabled());
    Run(1);
    EXPECT_TRUE(lastMinute.IsEnabled());
    EXPECT_EQ(label.GetText(), "Ends in 1m!");
    label.ShowBar(*sale.bar, 100);
    EXPECT_NEAR(sale.bar->Value(), 0.4, 0.01);
    Run(61);
    EXPECT_EQ(sale.ends, 1);
    EXPECT_EQ(sale.bar->Value(), 1);
    Run(1);
    EXPECT_EQ(sale.ends, 1);

    label.Show(Deadline::After(5), "LEFT", {.clock = true});
    EXPECT_EQ(label.GetText(), "Left:00:05");
}

TEST_F(TimeLeftTest, WithoutADeadlineItIsHiddenAndNothingEnds)
{
    label.Show(Deadline::After(0), "", &Sale::End);
    EXPECT_FALSE(label.IsActive());
    Run(1);
    EXPECT_EQ(sale.ends, 0);
    label.Show(Deadline::After(1), "", &Sale::EndAndBeginAnew);
    EXPECT_TRUE(label.IsActive());
    Run(2);
    EXPECT_EQ(sale.ends, 1);
    EXPECT_EQ(label.GetText(), "1m 39s");
}

TEST_F(TimeLeftTest, EndsForWhoIsThereAlsoWhenTheLayoutLeavesItOut)
{
    label.GetObject().SetActive(false);
    label.Show(Deadline::After(10), "", &Sale::End);
    sale.GetObject().SetActive(false);
    Engine::Step(0.2, 100); // the app slept
    EXPECT_EQ(sale.ends, 0);
    sale.GetObject().SetActive(true);
    Run(0.2);
    EXPECT_EQ(sale.ends, 1);
}

} // namespace
} // namespace kelmor
