#include "ui/stage/UI3DIcon.h"

#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Preferences.h"
#include "engine/Text.h"

#include <algorithm>

namespace kelmor
{

static const Setting<float> kQuality{"IconPortraitQualityFactor", 1.5f};

float UI3DIcon::Quality() { return kQuality; }
bool UI3DIcon::Use3DIcon() { return ToUpper(Preferences::GetText("Use3DIcon", "true")) == "TRUE"; }

void UI3DIcon::SetModel(std::string model, std::string awakeningType, bool playAnimation)
{
    m_model = std::move(model);
    m_awakeningType = std::move(awakeningType);
    m_playAnimation = playAnimation;
    if (m_model.empty())
        Disabled();
    else if (IsActive())
        SetupStage();
}

void UI3DIcon::Enabled() { SetupStage(); }

void UI3DIcon::Disabled()
{
    Cancel(&Self::SetupStage);
    if (!m_stage || Engine::IsQuitting()) return;
    Off(m_stage->onShown, &Self::Redraw);
    Off(m_stage->Eye().Target()->OnChanged(), &Self::Redraw);
    Stages::Return(*m_stage);
    m_stage = nullptr;
}

void UI3DIcon::SetupStage()
{
    Cancel(&Self::SetupStage);
    const auto* card = GetObject().Get<UIWidget>();
    if (!card || m_model.empty() || !RenderTexture::IsSupported()) return;
    if (!m_stage) {
        m_stage = Stages::Borrow("HeroIconPortraitViewer", m_model);
        if (!m_stage) return Later(0, &Self::SetupStage);
        const Vec2 pixels = Diorama::PixelsOf(*card, Quality());
        On(m_stage->Picture(Vec2(std::min(pixels.x, pixels.y)))->OnChanged(), &Self::Redraw);
        On(m_stage->onShown, &Self::Redraw);
        if (m_stage->Model()) m_stage->Arrange(); // the model may have arrived while the stage wasn't in use
    }
    m_stage->SetMoving(m_playAnimation);
    m_stage->Show({.name = m_model, .as = LoadType::Icon, .awakeningType = m_awakeningType});
    Redraw();
}

void UI3DIcon::Redraw()
{
    if (auto* card = GetObject().Get<UIWidget>()) card->Changed();
}

bool UI3DIcon::Paint(Canvas& canvas, const Rect& square) const
{
    if (!m_stage || !m_stage->Model() || m_stage->IsLoading()) return false;
    m_stage->Eye().Target()->Paint(canvas, square);
    return true;
}

} // namespace kelmor
