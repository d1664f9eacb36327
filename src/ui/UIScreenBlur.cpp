#include "ui/UIScreenBlur.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Numbers.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Smooth.h"
#include "engine/ui/UIFollow.h"
#include "engine/ui/UIPictures.h"
#include "ui/GameUI.h"

#include <algorithm>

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

int Scaled(int pixels) { return std::max(Round(pixels * RENDER_TEXTURE_SCALE), 1); }

TexturePtr BlurredPictureOf(Camera& camera)
{
    const int width = Scaled(Device::Facts().screenWidth), height = Scaled(Device::Facts().screenHeight);
    const auto seen = RenderTexture::Make("ScreenBlur", width, height, false);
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
    const int reach = kReach + std::max(static_cast<int>(*kSpread), 0);
    for (int i = 0; i < kIterations; ++i) Smooth(*picture, reach);
    return std::make_shared<Texture>("ScreenBlur", picture);
}

// Hides widgets that follow objects in the world, because they aren't blurred. Their root stays active for new ones.
void ShowFloating(bool shown)
{
    const Object* floating = UIHudRoot::Current();
    if (auto* panel = floating ? floating->Get<UIPanel>() : nullptr) panel->SetAlpha(shown ? 1 : 0);
    UIHudRoot::rests = !shown;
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
    On(UIRoot::OnScreenResized(), &Self::Renew);
    Check();
}

void UIScreenBlur::Disabled()
{
    if (Engine::IsQuitting()) return;
    std::erase(s->marks, Ref<UIScreenBlur>(*this));
    Off(UIRoot::OnScreenResized(), &Self::Renew);
    Check();
}

void UIScreenBlur::Renew()
{
    Hide();
    Check();
}

void UIScreenBlur::LateUpdate()
{
    if (s->isAllowed && Camera::Main()) Check();
}

} // namespace kelmor
