#include "ui/UIScreenBlur.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/RenderTexture.h"
#include "engine/ui/UIPictures.h"
#include "ui/GameUI.h"

#include <algorithm>

namespace kelmor
{
namespace
{
const Setting<bool> kEnabled{"ScreenBlurEnabled", true};
const Setting<int> kIterations{"UIScreenBlurIterations", 2};
constexpr int kShrink = 4, kReach = 3; // the picture is that much smaller than the screen; pixels of it on each side
constexpr int kDepth = -1000;          // behind all screens

struct State
{
    std::vector<Ref<UIScreenBlur>> marks; // active ones
    bool isAllowed = true;
    Ref<Camera> resting;
    Ref<UITexture> picture;
};
Session<State> s;

// Each pixel becomes the mean of its neighbours in one direction.
void Smooth(Picture& picture, bool across)
{
    const int lines = across ? picture.Height() : picture.Width(), length = across ? picture.Width() : picture.Height();
    std::vector<std::uint32_t> line(static_cast<std::size_t>(length));
    const auto at = [&](int number, int place) -> std::uint32_t& {
        return across ? picture.Row(number)[place] : picture.Row(place)[number];
    };
    for (int number = 0; number < lines; ++number) {
        for (int i = 0; i < length; ++i) line[static_cast<std::size_t>(i)] = at(number, i);
        for (int i = 0; i < length; ++i) {
            std::uint32_t sums[4] = {};
            for (int k = i - kReach; k <= i + kReach; ++k) {
                const std::uint32_t pixel = line[static_cast<std::size_t>(std::clamp(k, 0, length - 1))];
                for (int byte = 0; byte < 4; ++byte) sums[byte] += pixel >> (8 * byte) & 0xFF;
            }
            std::uint32_t mean = 0;
            for (int byte = 0; byte < 4; ++byte) mean |= sums[byte] / (2 * kReach + 1) << (8 * byte);
            at(number, i) = mean;
        }
    }
}

TexturePtr BlurredPictureOf(Camera& camera)
{
    const int width = std::max(Device::Facts().screenWidth / kShrink, 1),
              height = std::max(Device::Facts().screenHeight / kShrink, 1);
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
        for (const bool across : {true, false}) Smooth(*picture, across);
    return std::make_shared<Texture>("ScreenBlur", picture);
}

void Hide()
{
    if (s->picture) s->picture->GetObject().SetActive(false);
    if (s->resting) s->resting->SetEnabled(true);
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
