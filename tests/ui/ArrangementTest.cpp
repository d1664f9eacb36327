#include "engine/Device.h"
#include "engine/Screen.h"
#include "engine/draw/Picture.h"
#include "engine/ui/UIArrangement.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "support/EngineTest.h"

#include <cstdlib>

namespace kelmor
{
namespace
{

// A screen as features write them: parts by name, no template.
class SampleScreen : public Component
{
    COMPONENT(SampleScreen)
    Ref<UILabel> title, heroName, level, power, story;
    Ref<UISprite> heroIcon;
    Ref<UIButton> buttonBack, buttonLevelUp, buttonShare, buttonDismiss;
    Ref<UIToggle> tabStats, tabRunes;
    Ref<UISlider> experience;
    void Press() {}
};
void SampleScreen::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::heroName, &Self::level, &Self::power, &Self::story, &Self::heroIcon, &Self::tabStats,
               &Self::tabRunes, &Self::experience>();
    type.Button<&Self::buttonBack>(&Self::Press);
    type.Button<&Self::buttonLevelUp>(&Self::Press, "HeroLevelUp");
    type.Button<&Self::buttonShare>(&Self::Press);
    type.Button<&Self::buttonDismiss>(&Self::Press);
}

class SampleDialog : public Component
{
    COMPONENT(SampleDialog)
    Ref<UILabel> title, content;
    Ref<UIButton> buttonYes, buttonNo, buttonClose;
    void Press() {}
};
void SampleDialog::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::content, &Self::buttonYes, &Self::buttonNo, &Self::buttonClose>();
}

class SamplePurchase : public Component
{
    COMPONENT(SamplePurchase)
    Ref<UILabel> title;
    Ref<UISurface> labelCost; // any widget that shows a price
    Ref<UIButton> buttonBuy, buttonCancel;
};
void SamplePurchase::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::labelCost, &Self::buttonBuy, &Self::buttonCancel>();
}

class SampleTip : public Component
{
    COMPONENT(SampleTip)
    Ref<UILabel> name, owned;
};
void SampleTip::Describe(Type<Self>& type)
{
    type.Parts<&Self::name, &Self::owned>();
    type.Caption<&Self::owned>("GAMETHING/OWNED");
}

class ArrangementTest : public EngineTest
{
protected:
    ArrangementTest()
    {
        root = &Object::Make("root");
        root->SetLayer(LayerNumber("UI"));
        root->Add<UIRoot>();
    }
    ~ArrangementTest() override { Device::Reset(); }

    template <class T>
    T& Show(UIForm form)
    {
        Object& made = *MakeUI("", TypeOf<T>(), *root, form);
        made.SetActive(true);
        return *made.Get<T>();
    }
    // KELMOR_PICTURES=/some/folder ./test ui saves the pictures.
    static void Save(const char* name)
    {
        const char* folder = std::getenv("KELMOR_PICTURES");
        if (!folder) return;
        Picture picture(Device::Facts().screenWidth, Device::Facts().screenHeight);
        Screen::Draw(picture);
        picture.Save(std::filesystem::path(folder) / name);
    }
    Object* root;
};

TEST_F(ArrangementTest, PartsStandApartAndOnTheScreen)
{
    auto& screen = Show<SampleScreen>(UIForm::Screen);
    screen.title->SetText("Hero hall");
    screen.heroName->SetText("Kara the Bold");
    screen.level->SetText("37");
    screen.power->SetText("12,480");
    screen.story->SetText("She held the bridge at Varn for three days.");
    screen.heroIcon->SetName("icon_hero_kara");
    screen.experience->SetSilently(0.6f);
    screen.tabStats->SetSilently(true);
    for (const Vec2 size : {Vec2(1920, 1080), Vec2(2048, 1536)}) {
        Device::Facts().screenWidth = static_cast<int>(size.x);
        Device::Facts().screenHeight = static_cast<int>(size.y);
        Frame();
        std::vector<Box> boxes;
        for (const PartInfo& part : screen.GetType().parts) {
            auto* widget = dynamic_cast<UIWidget*>(part.get(screen));
            const Box box = widget->LocalBox().Through(widget->GetObject().ToWorld());
            const Box window = root->Get<UIRoot>()->ScreenBox();
            EXPECT_TRUE(window.Contains({box.left, box.bottom}) && window.Contains({box.right, box.top})) << part.name;
            for (const Box& other : boxes)
                EXPECT_TRUE(box.Common(other).Width() <= 0 || box.Common(other).Height() <= 0) << part.name;
            boxes.push_back(box);
        }
        Save(size.x < 2000 ? "screen16x9.png" : "screen4x3.png");
    }
    // The row closes up when a button is hidden.
    const float before = screen.buttonShare->GetObject().LocalPosition().x;
    screen.buttonDismiss->GetObject().SetActive(false);
    Frame();
    EXPECT_GT(screen.buttonShare->GetObject().LocalPosition().x, before);
}

TEST_F(ArrangementTest, ThePriceStandsBeforeTheButtonThatPaysIt)
{
    auto& dialog = Show<SamplePurchase>(UIForm::Dialog);
    dialog.title->SetText("Buy it?");
    dialog.labelCost->SetSize({190, 52});
    dialog.buttonBuy->SetText("Buy");
    dialog.buttonCancel->SetText("Cancel");
    Frame();
    const auto box = [](const UIWidget& widget) { return widget.LocalBox().Through(widget.GetObject().ToWorld()); };
    EXPECT_LT(box(*dialog.buttonCancel).right, box(*dialog.labelCost).left);
    EXPECT_LT(box(*dialog.labelCost).right, box(*dialog.buttonBuy).left);
    EXPECT_EQ(dialog.labelCost->GetObject().LocalPosition().y, dialog.buttonBuy->GetObject().LocalPosition().y);
}

TEST_F(ArrangementTest, ATextThatIsEmptyAgainLosesItsCaption)
{
    auto& tip = Show<SampleTip>(UIForm::Tip);
    tip.name->SetText("Food");
    for (const char* owned : {"5", "", "7"}) {
        tip.owned->SetText(owned);
        Frame();
        EXPECT_EQ(tip.GetObject().Child("caption owned")->IsActiveSelf(), *owned != 0) << owned;
    }
}

TEST_F(ArrangementTest, ADialogFitsItsContent)
{
    auto& screen = Show<SampleScreen>(UIForm::Screen);
    screen.title->SetText("Hero hall");
    auto& dialog = Show<SampleDialog>(UIForm::Dialog);
    dialog.title->SetText("Leave the alliance?");
    dialog.content->SetText("Short.");
    Frame();
    const auto [narrow, low] =
        std::pair(dialog.GetObject().Get<UIArrangement>()->Size().x, dialog.GetObject().Get<UIArrangement>()->Size().y);
    std::string text;
    for (int i = 0; i < 30; ++i) text += "You can join another one after [F4C869]24 hours[-] only. ";
    dialog.content->SetText(text);
    Frame();
    EXPECT_GT(dialog.GetObject().Get<UIArrangement>()->Size().y, low + 100);
    EXPECT_GT(dialog.GetObject().Get<UIArrangement>()->Size().x, narrow + 100);
    Save("dialog.png");
}

} // namespace
} // namespace kelmor
