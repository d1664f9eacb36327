#include "ui/stage/Diorama.h"

#include "config/Configurations.h"
#include "core/GameCore.h"
#include "engine/Puppet.h"
#include "engine/ui/UIRoot.h"

namespace kelmor
{

namespace
{
constexpr Vec3 kPlace{0, -5000, 0}; // out of sight of other cameras; each diorama's camera only sees its own objects
constexpr float kLens = 28;         // degrees
constexpr float kFarthest = 50, kLeastPixels = 32;
const Setting<float> kQuality{"3DCharacterQualityFactor", 1};
} // namespace

Object& Diorama::MakeRoot(std::string name)
{
    Object& root = Object::Make(std::move(name), GameCore::Exists() ? &GameCore::Instance().GetObject() : nullptr);
    root.KeepOverScenes();
    root.SetPosition(kPlace);
    return root;
}

void Diorama::Created()
{
    auto& eye = Object::Make("eye", &GetObject()).Add<Camera>();
    eye.clear = Camera::Clear::Plain;
    eye.background = kClear;
    eye.fieldOfView = kLens;
    eye.farthest = kFarthest;
    eye.stage = GetObject();
    m_eye = eye;
}

const std::shared_ptr<RenderTexture>& Diorama::Picture(Vec2 pixels)
{
    pixels = glm::max(glm::round(pixels), Vec2(kLeastPixels));
    if (!m_picture || m_picture->Size() != pixels) {
        m_picture = RenderTexture::Make(GetObject().Name(), static_cast<int>(pixels.x), static_cast<int>(pixels.y));
        m_eye->SetTarget(m_picture);
        if (m_picture) m_picture->Follow(*m_eye);
    }
    return m_picture;
}

void Diorama::ForgetPicture()
{
    m_picture = nullptr;
    m_eye->SetTarget(nullptr);
}

Vec2 Diorama::ReachOf(const Object& model, Vec2 spread)
{
    Vec2 reach(0);
    std::vector<Matrix> places;
    const Vec3 foot = model.Position();
    for (Puppet* body : model.GetAllBelow<Puppet>()) {
        static_cast<void>(body->OwnChanges()); // updates its pose
        if (!body->Shape()) continue;
        PlaceParts(*body->Shape(), body->Poses(), body->GetObject().ToWorld(), places);
        for (const PuppetShape::Face& face : body->Shape()->faces)
            for (std::size_t i = 0; i < static_cast<std::size_t>(face.count); ++i) {
                const Vec3 point = Vec3(places[static_cast<std::size_t>(face.part)] * Vec4(face.corners[i], 1)) - foot;
                reach = glm::max(reach, Vec2(std::abs(point.x), point.y) + spread * std::max(-point.z, 0.0f));
            }
    }
    return reach;
}

Vec2 Diorama::PixelsOf(const UIWidget& widget, std::optional<float> quality)
{
    const UIRoot* root = UIRoot::Above(widget.GetObject());
    return widget.Size() * (quality.value_or(kQuality) / (root ? root->UnitsPerPixel() : 1));
}

} // namespace kelmor
