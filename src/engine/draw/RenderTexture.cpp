#include "engine/draw/RenderTexture.h"

#include "engine/draw/Canvas.h"
#include "engine/draw/WorldPainter.h"

namespace kelmor
{

namespace
{
bool s_supported = true;
}

void RenderTexture::SetSupported(bool supported) { s_supported = supported; }
bool RenderTexture::IsSupported() { return s_supported; }

RenderTexture::RenderTexture(std::string name, int width, int height, bool hasAlpha)
    : Texture(std::move(name)), m_width(width), m_height(height), m_hasAlpha(hasAlpha)
{}

std::shared_ptr<RenderTexture> RenderTexture::Make(std::string name, int width, int height, bool hasAlpha)
{
    if (!s_supported || width < 1 || height < 1 || width > 8192 || height > 8192) return nullptr;
    return std::shared_ptr<RenderTexture>(new RenderTexture(std::move(name), width, height, hasAlpha));
}

void RenderTexture::Follow(const Camera& camera)
{
    const std::uint64_t changes = WorldPainter::Changes(camera);
    if (changes == m_changes) return;
    m_changes = changes;
    m_camera = camera;
    OnChanged()();
}

void RenderTexture::Draw(const Camera& camera)
{
    m_camera = camera;
    Refresh();
    OnChanged()();
}

void RenderTexture::Refresh() const
{
    if (!m_camera) return;
    const Ref<const Camera> camera = std::exchange(m_camera, nullptr);
    if (!m_seen) m_seen = std::make_shared<Picture>(m_width, m_height);
    Canvas canvas(*m_seen);
    canvas.Clear(m_hasAlpha ? kClear : kBlack); // removes the last picture, because a transparent background wouldn't cover it
    WorldPainter::Draw(*camera, canvas);
}

PictureRef RenderTexture::Finished(Vec2 pixels) const
{
    // Stretching by a fraction of a pixel would take much longer and blur it.
    const Vec2 difference = glm::abs(pixels - Size());
    if (difference.x >= 1 || difference.y >= 1) return nullptr;
    Refresh();
    return m_seen;
}

void RenderTexture::Paint(Canvas& canvas, const Rect& to) const
{
    if (const PictureRef finished = Finished(to.Size() * canvas.PixelsPerUnit())) return canvas.Copy(finished, to.Position());
    Refresh();
    if (m_seen) canvas.Draw(m_seen, to);
}

} // namespace kelmor
