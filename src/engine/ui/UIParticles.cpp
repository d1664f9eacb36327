#include "engine/ui/UIParticles.h"

#include "engine/Particles.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Sprites.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

namespace kelmor
{

void UIParticles::Describe(Type<Self>& type) { type.Fields<&Self::fits>(); }

// Centres the effect on the widget, whatever its pivot.
void UIParticles::Enabled()
{
    UIWidget::Enabled();
    const Object* parent = GetObject().Parent();
    const auto* bearer = parent ? parent->Get<UIWidget>() : nullptr;
    if (!bearer) return;
    const Box box = bearer->LocalBox();
    GetObject().SetLocalPosition({(box.left + box.right) / 2, (box.bottom + box.top) / 2, 0});
    if (fits) GetObject().SetLocalScale(Vec3(std::max(bearer->Width() / Width(), bearer->Height() / Height())));
}

void UIParticles::LateUpdate()
{
    const auto emitters = GetObject().GetAllBelow<Particles>();
    const bool flies = std::ranges::any_of(emitters, [](const Particles* emitter) { return emitter->Count() > 0; });
    if (std::exchange(m_isFlying, flies) || flies) Changed();
}

void UIParticles::Draw(Canvas& canvas, const Rect& area) const
{
    const float scale = canvas.PixelsPerUnit();
    const Box box = LocalBox();
    const Matrix toPixels = glm::translate(glm::scale(Matrix(1), Vec3(scale, -scale, 1)), -Vec3(box.left, box.top, 0)) *
                            glm::inverse(GetObject().ToWorld());
    const Rect pixels{area.x, area.y, area.width * scale, area.height * scale};
    DrawSprites(GetObject().GetAllBelow<Particles>(), toPixels, canvas, pixels);
}

} // namespace kelmor
