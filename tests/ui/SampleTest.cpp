#include "engine/Device.h"
#include "engine/Screen.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "support/EngineTest.h"

#include <array>
#include <cstdlib>

namespace kelmor
{
namespace
{

// A screen as features have them, with texts as players and translators write them.
struct Sample
{
    std::string id, icon, name, text;
    const std::string& Key() const { return id; }
};

class SampleRow : public Component
{
    COMPONENT(SampleRow)
    Ref<UISprite> icon;
    Ref<UILabel> heroName, text;
    Ref<UIButton> buttonVisit;
    bool Show(const Sample& sample)
    {
        icon->SetName(sample.icon);
        heroName->SetText(Text::Plain(sample.name));
        text->SetText(sample.text);
        return true;
    }
};
void SampleRow::Describe(Type<Self>& type) { type.Parts<&Self::icon, &Self::heroName, &Self::text, &Self::buttonVisit>(); }

class SampleList : public Component
{
    COMPONENT(SampleList)
    Ref<UILabel> title;
    Ref<UIToggle> tabFriends, tabAlliance, tabWorld;
    Ref<UIButton> buttonBack, buttonInvite;
    Rows<SampleRow> rows;
};
void SampleList::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::tabFriends, &Self::tabAlliance, &Self::tabWorld, &Self::buttonBack, &Self::buttonInvite,
               &Self::rows>();
}

class SampleQuestion : public Component
{
    COMPONENT(SampleQuestion)
    Ref<UILabel> title, content;
    Ref<UIButton> buttonYes, buttonNo, buttonClose;
};
void SampleQuestion::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::content, &Self::buttonYes, &Self::buttonNo, &Self::buttonClose>();
}

TEST(SampleTest, EveryScriptFindsItsPlace)
{
    static constexpr std::array<std::array<const char*, 2>, 6> kTexts{{
        {"Kara", "She held the bridge at Varn for three days."},
        {"Bartholomew of the Endless Northern Marches", "[F4C869]+120[-] power since [b]yesterday[/b]"},
        {"Всеволод Быстрый", "Продержался на мосту три дня и вернулся домой с победой."},
        {"سلطان الشمال", "حافظ على الجسر ثلاثة أيام ثم عاد إلى بيته منتصرا."},
        {"北境之王", "他在桥上坚守了三天，然后凯旋而归。援军在黎明时分抵达。"},
        {"ราชาแห่งทิศเหนือ", "เขายืนหยัดบนสะพานเป็นเวลาสามวัน"},
    }};
    Engine::Begin();
    Object& root = Object::Make("root");
    root.SetLayer(LayerNumber("UI"));
    root.Add<UIRoot>();
    const auto show = [&](const TypeInfo& type, UIForm form) -> Object& {
        Object& made = *MakeUI("", type, root, form);
        made.SetActive(true);
        return made;
    };
    auto& list = *show(TypeOf<SampleList>(), UIForm::Screen).Get<SampleList>();
    list.title->SetText("Companions");
    list.tabFriends->SetSilently(true);
    std::vector<Sample> samples;
    for (int i = 0; i < 1000; ++i) {
        const auto& [name, text] = kTexts[static_cast<std::size_t>(i) % kTexts.size()];
        samples.push_back({std::to_string(i), fmt::format("icon_hc{:03}", i + 1), name, text});
    }
    list.rows.Show(samples);
    Object* question = nullptr;
    for (const bool asks : {false, true}) {
        if (asks) {
            question = &show(TypeOf<SampleQuestion>(), UIForm::Dialog);
            question->Get<SampleQuestion>()->title->SetText("Leave?");
            question->Get<SampleQuestion>()->content->SetText("You can join another alliance after [F4C869]24 hours[-] only.");
        }
        for (const auto& [width, height] : {std::pair{1920, 1080}, {2048, 1536}}) {
            Device::Facts().screenWidth = width;
            Device::Facts().screenHeight = height;
            Engine::Step(0.02);
            for (const UILabel* label : root.GetAllBelow<UILabel>()) {
                EXPECT_LE(label->PrintedSize().x, label->Width() + 1) << label->GetText();
                EXPECT_GE(label->PrintedFontSize(), 14) << label->GetText();
            }
            if (const char* folder = std::getenv("KELMOR_PICTURES"))
                Screen::Save(std::filesystem::path(folder) / fmt::format("sample{}{}.png", width, asks ? "dialog" : ""));
        }
    }
    Engine::Quit();
    Device::Reset();
}

} // namespace
} // namespace kelmor
