#include "support/Bench.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Screen.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"

#include <fmt/core.h>

using namespace kelmor;

namespace
{

std::vector<UILabel*> s_labels;

// Rows as a long list has them: a card, an icon, two texts and a button.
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
    return Verdict();
}
