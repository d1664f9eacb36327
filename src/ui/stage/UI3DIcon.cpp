#include "ui/stage/UI3DIcon.h"

#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Picture.h"
#include "engine/draw/Texture.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

static const Setting<float> kQuality{"IconPortraitQualityFactor", 1.5f};

// Draws a portrait that is cut out by the opacity of another picture.
static void PaintMasked(Canvas& canvas, const Rect& square, const Texture& portrait, const Texture& mask)
{
    const int side = std::max(1, static_cast<int>(std::ceil(square.width * canvas.PixelsPerUnit())));
    const Rect all{0, 0, static_cast<float>(side), static_cast<float>(side)};
    Picture shown(side, side), cut(side, side);
    {
        Canvas outline(cut);
        mask.Paint(outline, all);
    }
    {
        Canvas face(shown);
        portrait.Paint(face, all);
        face.Change(all, [&](std::uint32_t* pixels, int x, int y, int count) {
            for (int i = 0; i < count; ++i) {
                const std::uint32_t alpha = cut.Row(y)[x + i] >> 24, pixel = pixels[i];
                pixels[i] = 0;
                for (int shift = 0; shift < 32; shift += 8) pixels[i] |= (pixel >> shift & 0xFF) * alpha / 0xFF << shift;
            }
        });
    }
    canvas.Draw(shown, square);
}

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
    const std::string& mask = CharacterDef::GetInfo(m_model).iconMaskTexture;
    if (const TexturePtr cut = mask.empty() ? nullptr : Atlas::Default()->Find(mask))
        PaintMasked(canvas, square, *m_stage->Eye().Target(), *cut);
    else
        m_stage->Eye().Target()->Paint(canvas, square);
    return true;
}

} // namespace kelmor
