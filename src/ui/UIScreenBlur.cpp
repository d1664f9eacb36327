#include "ui/UIScreenBlur.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/RenderTexture.h"
#include "engine/ui/UIFollow.h"
#include "engine/ui/UIPictures.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace kelmor
{
namespace
{
const Setting<bool> kEnabled{"ScreenBlurEnabled", true};
const Setting<int> kIterations{"UIScreenBlurIterations", 2};
const Setting<float> kSpread{"UIScreenBlurSpread", 0};
constexpr float RENDER_TEXTURE_SCALE = 0.5f;
constexpr int kReach = 6;     // pixels on each side that flow into one
constexpr int kDepth = -1000; // behind all screens

struct State
{
    std::vector<Ref<UIScreenBlur>> marks; // active ones
    bool isAllowed = true;
    Ref<Camera> resting;
    Ref<UITexture> picture;
};
Session<State> s;

// Each pixel becomes the mean of its neighbours in one direction. The window slides: one pixel comes in, one leaves.
void Smooth(Picture& picture, bool across, int reach)
{
    const int lines = across ? picture.Height() : picture.Width(), length = across ? picture.Width() : picture.Height();
    const std::uint32_t share = 65536 / static_cast<std::uint32_t>(2 * reach + 1) + 1; // of one pixel in the mean
    std::vector<std::uint32_t> line(static_cast<std::size_t>(length));
    const auto pixel = [&](int place) { return line[static_cast<std::size_t>(std::clamp(place, 0, length - 1))]; };
    for (int number = 0; number < lines; ++number) {
        const auto at = [&](int place) -> std::uint32_t& {
            return across ? picture.Row(number)[place] : picture.Row(place)[number];
        };
        for (int i = 0; i < length; ++i) line[static_cast<std::size_t>(i)] = at(i);
        std::array<std::uint32_t, 4> sums{};
        for (int i = -reach; i <= reach; ++i)
            for (std::size_t byte = 0; byte < 4; ++byte) sums[byte] += pixel(i) >> (8 * byte) & 0xFF;
        for (int i = 0; i < length; ++i) {
            const std::uint32_t in = pixel(i + reach + 1), out = pixel(i - reach);
            std::uint32_t mean = 0;
            for (std::size_t byte = 0; byte < 4; ++byte) {
                mean |= (sums[byte] * share >> 16) << (8 * byte);
                sums[byte] += (in >> (8 * byte) & 0xFF) - (out >> (8 * byte) & 0xFF);
            }
            at(i) = mean;
        }
    }
}

int Scaled(int pixels) { return std::max(static_cast<int>(std::nearbyint(pixels * RENDER_TEXTURE_SCALE)), 1); }

TexturePtr BlurredPictureOf(Camera& camera)
{
    const int width = Scaled(Device::Facts().screenWidth), height = Scaled(Device::Facts().screenHeight);
    const auto seen = RenderTexture::Make("ScreenBlur", width, height, 16, false);
    if (!seen) return nullptr;
    const auto before = camera.Target();
    camera.SetTarget(seen);
    camera.DrawOnce();
    camera.SetTarget(before);
    const auto picture = std::make_shared<Picture>(width, height);
    {
        Canvas canvas(*picture);
        seen->Paint(canvas, {0, 0, static_cast<float>(width), static_cast<float>(height)});
    }
    for (int i = 0; i < kIterations; ++i)
        for (const bool across : {true, false}) Smooth(*picture, across, kReach + std::max(static_cast<int>(*kSpread), 0));
    return std::make_shared<Texture>("ScreenBlur", picture);
}

// What follows things in the world isn't blurred with it. It stays active: new things may come.
void ShowFloating(bool shown)
{
    const Object* floating = UIHudRoot::Current();
    if (auto* panel = floating ? floating->Get<UIPanel>() : nullptr) panel->SetAlpha(shown ? 1 : 0);
}

void Hide()
{
    if (s->picture) s->picture->GetObject().SetActive(false);
    if (s->resting) s->resting->SetEnabled(true);
    ShowFloating(true);
    s->resting = nullptr;
}

void Show(Camera& camera)
{
    UIRoot* root = GameUI::PrimaryUI();
    const TexturePtr blurred = root ? BlurredPictureOf(camera) : nullptr;
    if (!blurred) return;
    if (!s->picture) {
        Object& object = Object::Make("screen blur", &root->GetObject());
        object.Add<UIPanel>().SetDepth(kDepth);
        s->picture = object.Add<UITexture>();
    }
    s->picture->SetSize({root->ActiveWidth(), root->ActiveHeight()});
    s->picture->SetTexture(blurred);
    s->picture->GetObject().SetActive(true);
    s->resting = camera;
    ShowFloating(false);
    camera.SetEnabled(false);
}

void Check()
{
    std::erase_if(s->marks, [](const Ref<UIScreenBlur>& mark) { return !mark; });
    if (s->marks.empty() || !s->isAllowed || !kEnabled) return Hide();
    Camera* camera = Camera::Main(); // none while it rests
    if (!camera) return;
    Hide();
    Show(*camera);
}
} // namespace

void UIScreenBlur::Set(Object& object, bool blurs)
{
    if (blurs)
        object.GetOrAdd<UIScreenBlur>().SetEnabled(true);
    else if (auto* mark = object.Get<UIScreenBlur>())
        mark->SetEnabled(false);
}

void UIScreenBlur::SetAllowed(bool allowed)
{
    if (std::exchange(s->isAllowed, allowed) != allowed) Check();
}

bool UIScreenBlur::IsVisible() { return static_cast<bool>(s->resting); }

void UIScreenBlur::Enabled()
{
    s->marks.emplace_back(*this);
    Check();
}

void UIScreenBlur::Disabled()
{
    if (Engine::IsQuitting()) return;
    std::erase(s->marks, Ref<UIScreenBlur>(*this));
    Check();
}

void UIScreenBlur::LateUpdate()
{
    if (s->isAllowed && Camera::Main()) Check();
}

} // namespace kelmor
