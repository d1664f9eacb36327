#include "support/Bench.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "ui/GameUI.h"
#include "ui/PromptDialogs.h"
#include "ui/Prompts.h"

#include <chrono>
#include <fmt/core.h>

using namespace kelmor;

namespace
{

std::vector<UILabel*> s_labels;

// Creates rows like those of a long list: a card, an icon, two texts and a button.
void MakeScreen(int widgets)
{
    Engine::Begin();
    Device::Facts().screenWidth = 1920;
    Device::Facts().screenHeight = 1080;
    Object& root = Object::Make("UI Root");
    root.SetLayer(LayerNumber("UI"));
    root.Add<UIRoot>();
    s_labels.clear();
    for (int i = 0; i * 5 < widgets; ++i) {
        Object& row = Object::Make("row", &root);
        row.SetLocalPosition({-720 + i % 4 * 480, 500 - i / 4 * 42, 0});
        const auto make = [&]<class Widget>(std::type_identity<Widget>, float x, Vec2 size, int depth) -> Widget& {
            Object& object = Object::Make("part", &row);
            object.SetLocalPosition({x, 0, 0});
            auto& widget = object.Add<Widget>();
            widget.SetSize(size);
            widget.SetDepth(depth);
            return widget;
        };
        make(std::type_identity<UISurface>(), 0, {470, 40}, 0).surface = theme::Surface::Card;
        make(std::type_identity<UISprite>(), -210, {36, 36}, 1).SetName(fmt::format("icon_hc{:03}", i));
        for (const float x : {-110.0f, 40.0f}) {
            auto& label = make(std::type_identity<UILabel>(), x, {140, 36}, 1);
            label.SetText(fmt::format("Row {}", i));
            s_labels.push_back(&label);
        }
        make(std::type_identity<UIButton>(), 170, {100, 36}, 1).SetText("Go");
    }
}

struct Line
{
    int number = 0;
};
class LineRow : public Component
{
    COMPONENT(LineRow)
    Ref<UISprite> icon;
    Ref<UILabel> lineName, info;
    Ref<UIButton> buttonGo;
    bool Show(const Line& line)
    {
        icon->SetName(fmt::format("icon_hc{:03}", line.number % 50));
        lineName->SetText(fmt::format("Line {}", line.number % 50));
        info->SetText("As long as a list has them");
        return true;
    }
};
void LineRow::Describe(Type<Self>& type) { type.Parts<&Self::icon, &Self::lineName, &Self::info, &Self::buttonGo>(); }

class LineList : public Component
{
    COMPONENT(LineList)
    Rows<LineRow> rows;
};
void LineList::Describe(Type<Self>& type) { type.Parts<&Self::rows>(); }

// Time in seconds of a frame in which the list moves by a third of a row.
double Scrolling(int count)
{
    MakeScreen(0);
    Object* made = MakeUI("", TypeOf<LineList>(), UIRoot::All().front()->GetObject(), UIForm::Screen);
    made->SetActive(true);
    auto& rows = *made->Get<LineList>()->rows;
    std::vector<Line> lines(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) lines[static_cast<std::size_t>(i)].number = i;
    rows.Show(std::move(lines));
    Picture picture(1920, 1080);
    float way = 40;
    const auto [seconds] = Fastest([&] {
        if (rows.Share().y >= 0.95f) way = -40;
        if (rows.Share().y <= 0.05f) way = 40;
        rows.ScrollBy({0, way});
        Engine::Step(0.01);
        Screen::Draw(picture);
    });
    return seconds;
}

double OpeningADialog()
{
    MakeScreen(0);
    SetLogLevel(1);
    Dialogs().Add<GameDialogPrompt>("Prompt");
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(*UIRoot::All().front());
    double fastest = 1;
    for (int i = 0; i < 50; ++i) {
        const auto begun = std::chrono::steady_clock::now();
        Prompt({.title = "TITLE", .content = Text::Plain(fmt::format("Question {}", i))});
        Engine::Step(0.01); // including the layout
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - begun;
        if (i > 0) fastest = std::min(fastest, taken.count()); // the first call creates it
        GameUI::CloseDialog("Prompt");
        for (int frame = 0; frame < 20; ++frame) Engine::Step(0.02);
    }
    GameUI::Reset();
    return fastest;
}
} // namespace

int main()
{
    MakeScreen(0);
    const auto [empty] = Fastest([] {
        Engine::Step(0.01);
        Use(Screen::Changes());
    });
    MakeScreen(500);
    Picture picture(1920, 1080);
    Screen::Draw(picture);
    const auto [idle] = Fastest([] {
        Engine::Step(0.01);
        Use(Screen::Changes());
    });
    Show("500 idle widgets", (idle - empty) * 1e3, "ms a frame", AtMost(0.1));

    const auto [whole] = Fastest([&] { Screen::Draw(picture); });
    Show("drawing 500 known widgets", whole * 1e3, "ms", AtMost(8));

    int number = 0;
    const auto [one] = Fastest([&] {
        s_labels[7]->SetText(fmt::format("{}", ++number));
        Engine::Step(0.01);
        Screen::Draw(picture);
    });
    Show("a frame in which one text changes", one * 1e3, "ms", AtMost(5));

    const auto [fresh] = Fastest([&] {
        ++number;
        for (UILabel* label : s_labels) label->SetText(fmt::format("{}", ++number));
        Engine::Step(0.01);
        Screen::Draw(picture);
    });
    Show("a frame with 200 fresh texts", fresh * 1e3, "ms", AtMost(10));

    const double few = Scrolling(100), many = Scrolling(10'000);
    Show("a frame of a scrolling list of 10,000 rows", many * 1e3, "ms", AtMost(8));
    Show("compared with 100 rows", many / few, "times", AtMost(1.2));
    Show("opening a dialog", OpeningADialog() * 1e3, "ms", AtMost(1));
    return Verdict();
}
