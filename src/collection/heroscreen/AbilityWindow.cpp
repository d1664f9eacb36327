#include "collection/heroscreen/AbilityWindow.h"

#include "config/Configurations.h"
#include "engine/Preferences.h"

namespace kelmor
{

static const Setting<float> kFullscreenDelay{"AbilityWindowFullscreenDelay", 3};

void UIAbilityWindow::Describe(Type<Self>& type)
{
    type.Parts<&Self::frame, &Self::uiTexture>();
    type.Button<&Self::buttonClose>(&Self::Vanish);
    type.Button<&Self::buttonFullscreen>(&Self::SwitchFullscreen);
}

void UIAbilityWindow::Created()
{
    buttonClose->TakeBackKey();
    m_place = GetObject().LocalPosition();
    m_size = m_fits = frame->Size();
    if (IAbilityPreview* stage = Stage()) On(stage->onFinished, &Self::Finished);
}

void UIAbilityWindow::Enabled()
{
    On(UIRoot::OnScreenResized(), &Self::Fit);
    Fit();
}

void UIAbilityWindow::Disabled()
{
    Off(UIRoot::OnScreenResized(), &Self::Fit);
    Cancel(&Self::Fire);
}

// ---- its size

bool UIAbilityWindow::Fullscreen() { return Preferences::GetInt(PREFS_KEY_FULLSCREEN) > 0; }

void UIAbilityWindow::SwitchFullscreen()
{
    Preferences::SetInt(PREFS_KEY_FULLSCREEN, !Fullscreen());
    Fit();
}

// Everything on the frame keeps its distance from the edges.
void UIAbilityWindow::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    const bool isFull = Fullscreen() && root;
    GetObject().SetLocalPosition(m_place);
    if (isFull) GetObject().SetPosition(root->GetObject().Position());
    const Vec2 size = isFull ? Vec2(root->ActiveWidth(), root->ActiveHeight()) : m_size;
    const Vec2 more = size - std::exchange(m_fits, size);
    frame->SetSize(size);
    uiTexture->SetSize(uiTexture->Size() + more);
    const auto move = [](UIButton& button, Vec2 by) {
        button.GetObject().SetLocalPosition(button.GetObject().LocalPosition() + Vec3(by, 0));
    };
    move(*buttonClose, more / 2.0f);
    move(*buttonFullscreen, Vec2(-more.x, more.y) / 2.0f);
}

// ---- what it shows

bool UIAbilityWindow::IsPlaying() const { return IsActive() && Stage() && Stage()->IsPlaying(); }

void UIAbilityWindow::Preview(const std::string& model, const std::string& awakeningType, const std::string& ability)
{
    IAbilityPreview* stage = Stage();
    if (!stage || IsPlaying()) return;
    Cancel(&Self::Vanish);
    Cancel(&Self::Fire);
    GetObject().SetActive(true);
    stage->CreateHero(model, awakeningType, ability);
    Fullscreen() ? Later(kFullscreenDelay, &Self::Fire) : Fire();
}

void UIAbilityWindow::Vanish()
{
    Cancel(&Self::Vanish);
    GetObject().SetActive(false);
}

} // namespace kelmor
