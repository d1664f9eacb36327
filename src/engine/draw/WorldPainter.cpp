#include "engine/draw/WorldPainter.h"

#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Fog.h"
#include "engine/Geometry.h"
#include "engine/Particles.h"
#include "engine/Puppet.h"
#include "engine/Renderer.h"
#include "engine/Sky.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Emblem.h"
#include "engine/draw/Fonts.h"
#include "engine/draw/Raster.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Shadows.h"
#include "engine/draw/Solids.h"
#include "engine/draw/Sprites.h"
#include "engine/draw/TextBlock.h"

#include <array>
#include <bit>
#include <cmath>
#include <unordered_map>

namespace kelmor
{

namespace
{
using Form = Renderer::Form;

// Returns everything that a camera can see: all objects, or those on its stage.
template <class T>
std::vector<T*> Before(const Camera& camera)
{
    if (!camera.stage) return T::All();
    std::vector<T*> found = camera.stage->GetAllBelow<T>();
    std::erase_if(found, [](const T* one) { return !one->IsActive(); });
    return found;
}

// Returns a number that changes with the camera's settings or the light.
std::uint64_t SettingsOf(const Camera& camera)
{
    std::uint64_t number = camera.GetObject().Moves() + camera.layers;
    const auto add = [&](std::initializer_list<float> settings) {
        for (const float setting : settings) number = number * 31 + std::bit_cast<std::uint32_t>(setting);
    };
    const auto addColor = [&](const Color& color) { add({color.r, color.g, color.b}); };
    const Rect pixels = camera.PixelRect();
    add({camera.fieldOfView, camera.orthographicSize, camera.depth, static_cast<float>(camera.clear),
         static_cast<float>(camera.isOrthographic), pixels.x, pixels.y, pixels.width, pixels.height});
    addColor(camera.background);
    const SceneLook scene = SceneLook::Of(camera);
    add({scene.fog && Fog::isAllowed ? scene.fogEnd : 0, scene.fogStart, scene.shadowDistance,
         static_cast<float>(SceneLook::detail)});
    addColor(scene.fogColor);
    addColor(scene.ambient);
    addColor(Sky::top);
    for (const Light* light : Before<Light>(camera)) {
        number = number * 31 + light->GetObject().Moves();
        add({light->strength});
        addColor(light->color);
    }
    return number;
}

// Returns a number that changes with the objects on a stage. Other objects don't affect it.
std::uint64_t ChangesOn(const Object& stage, bool withParticles)
{
    std::uint64_t changes = 0;
    const auto add = [&](std::uint64_t number) { changes = changes * 31 + number; };
    stage.Walk([&](const Object& object) {
        if (!object.IsActive()) return false;
        add(object.Moves());
        for (Component* component : object.Components()) {
            if (!component->IsActive()) continue;
            if (auto* puppet = dynamic_cast<Puppet*>(component)) add(puppet->OwnChanges());
            if (const auto* renderer = dynamic_cast<Renderer*>(component)) add(renderer->Changes());
            if (const auto* emitter = dynamic_cast<Particles*>(component); withParticles && emitter && emitter->Count() > 0)
                add(Particles::Changes());
        }
        return true;
    });
    return changes;
}

// Returns a number that changes when something moves in front of the camera.
std::uint64_t MovesBefore(const Camera& camera)
{
    if (camera.stage) return ChangesOn(*camera.stage, false);
    static const int ui = LayerNumber("UI");
    std::uint64_t moves = Puppet::Changes();
    for (int layer = 0; layer < 32; ++layer)
        if (layer != ui && camera.layers >> layer & 1) moves += Object::MovesOnLayer(layer);
    return moves;
}

// Reduces the quality while the camera or the world moves. Soon after both have stopped, the picture is drawn again in full
// quality. Movement is only detected if changes are requested in each frame, as a window does.
struct Motion
{
    static constexpr std::uint32_t kRest = 6; // frames
    Ref<const Camera> camera;
    std::uint64_t settings = 0;
    std::uint32_t last = 0; // the last frame with a movement

    void Watch(const Camera& watched)
    {
        const std::uint64_t now = SettingsOf(watched) * 31 + MovesBefore(watched);
        if (camera != &watched)
            *this = {Ref<const Camera>(watched), now, Clock::Frames() - kRest};
        else if (std::exchange(settings, now) != now)
            last = Clock::Frames();
    }
    bool Is(const Camera& asked) const { return camera == &asked && Clock::Frames() - last < kRest; }
};
Motion s_motion;

std::uint64_t NumberOf(const Renderer& renderer)
{
    return (reinterpret_cast<std::uintptr_t>(&renderer) >> 4) + renderer.GetObject().Moves();
}

// Calls a function with each face and the positions of its corners in the world.
template <class Use>
void ForFaces(const Renderer& renderer, const std::vector<SolidFace>& faces, const Use& use)
{
    const Matrix& place = renderer.GetObject().ToWorld();
    for (const SolidFace& face : faces) {
        std::array<Vec3, 4> corners;
        for (std::size_t i = 0; i < corners.size(); ++i) corners[i] = Vec3(place * Vec4(face.corners[i], 1));
        use(face, std::span<const Vec3>(corners.data(), static_cast<std::size_t>(face.count)));
    }
}

// Draws the world once for one camera.
class View
{
public:
    View(const Camera& camera, Canvas& canvas) : m_camera(camera), m_canvas(canvas), m_pixels(camera.PixelRect())
    {
        m_scale = camera.Magnification() * m_pixels.height;
    }

    void Draw()
    {
        const float bottom =
            (m_camera.Target() ? m_camera.Target()->Size().y : static_cast<float>(Device::Facts().screenHeight));
        const auto kept = m_canvas.Keep();
        m_canvas.Clip(Rect{m_pixels.x, bottom - m_pixels.Bottom(), m_pixels.width, m_pixels.height});
        m_canvas.Move({m_pixels.x, bottom - m_pixels.Bottom()});
        Gather();
        const std::shared_ptr<const Solids> solids = DrawSolids();
        m_canvas.Copy(*solids->picture, {0, 0});
        for (const Seen& seen : m_solids) DrawEmblem(seen, solids->raster);
        for (const Seen& seen : m_figures) DrawPiece(seen, solids->raster);
        DrawSprites(m_camera, solids->raster, m_canvas, m_pixels);
        for (const Seen& seen : m_solids) DrawCaption(seen);
        for (const Seen& seen : m_figures) DrawCaption(seen);
        DrawOverlay();
    }

private:
    struct Seen
    {
        const Renderer* renderer;
        float distance;
        std::shared_ptr<const std::vector<SolidFace>> faces{};
    };
    // The visible faces of all solids.
    struct Solids
    {
        Raster raster;
        std::shared_ptr<Picture> picture;
    };

    void Gather();
    std::shared_ptr<const Solids> DrawSolids() const;
    std::shared_ptr<const Solids> PaintSolids(std::shared_ptr<Picture> picture = nullptr) const;
    std::shared_ptr<const Shadows> DrawShadows(const Vec3& toSun) const;
    std::shared_ptr<const Shadows> DrawMovingShadows(const Vec3& toSun) const;
    std::vector<std::uint32_t> Background() const;
    // Small pictures need less detail.
    int ShadowSize(int usual) const
    {
        const auto height = static_cast<unsigned>(m_pixels.height);
        return m_camera.Target() ? std::min(std::max(static_cast<int>(std::bit_ceil(height)), 128), 512) : usual;
    }
    void DrawEmblem(const Seen& seen, const Raster& raster);
    void DrawPiece(const Seen& seen, const Raster& raster);
    void DrawCaption(const Seen& seen);
    void DrawOverlay();

    // Converts a point relative to the camera to pixels of the camera's rectangle, with y pointing down.
    Vec2 Pixel(const Vec3& seen) const
    {
        const float scale = m_scale / (m_camera.isOrthographic ? 1 : seen.z);
        return {m_pixels.width / 2 + seen.x * scale, m_pixels.height / 2 - seen.y * scale};
    }
    float PixelsPerUnit(float distance) const
    {
        return m_scale / (m_camera.isOrthographic ? 1 : std::max(distance, m_camera.nearest));
    }

    const Camera& m_camera;
    Canvas& m_canvas;
    const Rect m_pixels;
    float m_scale; // in pixels, of one unit at distance 1
    std::vector<Seen> m_solids, m_figures;
    std::vector<const Puppet*> m_puppets;
};

constexpr Color kSkyLow = Color::Hex(0xC9DCEB), kFarLand = Color::Hex(0x4D6B44);

void View::Gather()
{
    for (const Renderer* renderer : Before<Renderer>(m_camera)) {
        const Form form = renderer->GetLook().form;
        if (form == Form::Nothing || !(m_camera.layers >> renderer->GetObject().Layer() & 1)) continue;
        const Bounds bounds = renderer->GetBounds();
        const Vec3 seen = m_camera.ToView(bounds.center);
        const float reach = glm::length(bounds.size) / 2;
        if (seen.z + reach < m_camera.nearest || seen.z - reach > m_camera.farthest) continue;
        if (form == Form::Figure)
            m_figures.push_back({renderer, seen.z});
        else
            m_solids.push_back({renderer, seen.z, FacesOf(renderer->GetLook(), renderer->MainColor())});
    }
    static_cast<void>(Puppet::Changes()); // updates their poses
    for (const Puppet* puppet : Before<Puppet>(m_camera)) {
        if (!puppet->Shape() || !(m_camera.layers >> puppet->GetObject().Layer() & 1)) continue;
        const Vec3 seen = m_camera.ToView(puppet->GetObject().Position());
        const float reach = puppet->Shape()->reach * puppet->GetObject().Scale().x;
        if (seen.z + reach > m_camera.nearest && seen.z - reach < m_camera.farthest) m_puppets.push_back(puppet);
    }
    std::stable_sort(m_figures.begin(), m_figures.end(), [](const Seen& a, const Seen& b) { return a.distance > b.distance; });
}

// The result is reused until the camera or a visible object changes.
std::shared_ptr<const View::Solids> View::DrawSolids() const
{
    if (m_camera.Target()) return PaintSolids();
    struct Kept
    {
        Ref<const Camera> camera;
        std::uint64_t key = 0;
        std::shared_ptr<const Solids> solids;
    };
    static Kept kept;
    std::uint64_t key = SettingsOf(m_camera);
    key += m_camera.stage ? ChangesOn(*m_camera.stage, false) : std::uint64_t{Renderer::Looks()} + Puppet::Changes();
    for (const Seen& seen : m_solids) key = key * 31 + NumberOf(*seen.renderer);
    for (const Puppet* puppet : m_puppets) key = key * 31 + puppet->GetObject().Moves();
    key = key * 31 + s_motion.Is(m_camera);
    if (kept.camera != &m_camera || kept.key != key) {
        std::shared_ptr<Picture> before = kept.solids ? kept.solids->picture : nullptr;
        kept.solids = nullptr; // its memory is reused
        kept = {Ref<const Camera>(m_camera), key, PaintSolids(std::move(before))};
    }
    return kept.solids;
}

// Calls a function with each face, the positions of its corners in the world, and its colour.
template <class Use>
void ForFaces(const Puppet& puppet, const Use& use)
{
    thread_local std::vector<Matrix> places;
    const PuppetShape& shape = *puppet.Shape();
    const Puppet::Look& look = puppet.GetLook();
    PlaceParts(shape, puppet.Poses(), puppet.GetObject().ToWorld(), places);
    for (const PuppetShape::Face& face : shape.faces) {
        const Matrix& place = places[static_cast<std::size_t>(face.part)];
        std::array<Vec3, 4> corners;
        for (std::size_t i = 0; i < corners.size(); ++i) corners[i] = Vec3(place * Vec4(face.corners[i], 1));
        const Color dyed = face.dye == PuppetShape::Dye::Side   ? look.side * face.color
                           : face.dye == PuppetShape::Dye::Trim ? look.trim * face.color
                                                                : face.color;
        use(std::span<const Vec3>(corners.data(), static_cast<std::size_t>(face.count)), dyed, face.kind);
    }
}

// Number of objects in one piece of work.
constexpr std::size_t kPuppetsAtOnce = 6, kSolidsAtOnce = 24;
int PiecesOf(std::size_t count, std::size_t atOnce) { return static_cast<int>((count + atOnce - 1) / atOnce); }
template <class Item>
std::span<const Item> PieceOf(const std::vector<Item>& all, int piece, std::size_t atOnce)
{
    const std::size_t first = static_cast<std::size_t>(piece) * atOnce;
    return std::span(all).subspan(first, std::min(atOnce, all.size() - first));
}

std::shared_ptr<const View::Solids> View::PaintSolids(std::shared_ptr<Picture> picture) const
{
    // Without a sun, the light comes from beside the camera, so that faces are lit.
    Vec3 toSun = m_camera.GetObject().Rotation() * glm::normalize(Vec3(0.5f, 0.62f, -0.75f)), sunlight(1.0f, 0.84f, 0.62f);
    for (const Light* light : Before<Light>(m_camera))
        if (light->kind == Light::Kind::Sun) {
            toSun = -(light->GetObject().Rotation() * kForward);
            sunlight = Vec3(light->color.r, light->color.g, light->color.b) * light->strength;
        }
    const auto width = static_cast<int>(std::ceil(m_pixels.width)), height = static_cast<int>(std::ceil(m_pixels.height));
    const std::vector<std::uint32_t> background = Background();
    if (!picture || picture->Width() != width || picture->Height() != height || background.empty())
        picture = std::make_shared<Picture>(width, height);
    using Detail = SceneLook::Detail;
    const auto moving = SceneLook::detail == Detail::Full ? Raster::Care::Lively : Raster::Care::Moving;
    const auto care = SceneLook::detail == Detail::Low || s_motion.Is(m_camera) ? moving : Raster::Care::Still;
    const std::shared_ptr<Solids> solids(new Solids{
        Raster(m_camera, toSun, sunlight, {DrawShadows(toSun), DrawMovingShadows(toSun)}, care), std::move(picture)});
    const int pieces = PiecesOf(m_solids.size(), kSolidsAtOnce);
    solids->raster.Collect(pieces + PiecesOf(m_puppets.size(), kPuppetsAtOnce), [&](int piece, const auto& add) {
        if (piece < pieces) {
            for (const Seen& seen : PieceOf(m_solids, piece, kSolidsAtOnce))
                ForFaces(*seen.renderer, *seen.faces, [&](const SolidFace& face, std::span<const Vec3> corners) {
                    add(corners, {face.color, face.kind, seen.renderer->receivesShadow});
                });
            return;
        }
        for (const Puppet* puppet : PieceOf(m_puppets, piece - pieces, kPuppetsAtOnce)) {
            const Puppet::Look& look = puppet->GetLook();
            ForFaces(*puppet, [&](std::span<const Vec3> corners, const Color& color, Surface::Kind kind) {
                add(corners, {color.Mixed(look.tint, look.tint.a), kind, true, look.solidity});
            });
        }
    });
    solids->raster.Draw(*solids->picture, background);
    return solids;
}

// The result is reused when only the camera moves, because shadows don't depend on it.
std::shared_ptr<const Shadows> View::DrawShadows(const Vec3& toSun) const
{
    std::vector<Seen> casters;
    const float farthest = SceneLook::Of(m_camera).shadowDistance;
    std::uint64_t key = Renderer::Looks();
    for (const float part : {toSun.x, toSun.y, toSun.z}) key = key * 31 + std::bit_cast<std::uint32_t>(part);
    for (const Seen& seen : m_solids)
        if (seen.renderer->castsShadow && seen.distance < farthest) {
            casters.push_back(seen);
            key = key * 31 + NumberOf(*seen.renderer);
        }
    if (casters.empty()) return nullptr;
    static std::pair<std::uint64_t, std::shared_ptr<const Shadows>> kept;
    if (kept.second && kept.first == key) return kept.second;
    const auto shadows = std::make_shared<Shadows>(toSun, ShadowSize(1536));
    shadows->Collect(PiecesOf(casters.size(), kSolidsAtOnce), [&](int piece, const auto& add) {
        for (const Seen& caster : PieceOf(casters, piece, kSolidsAtOnce))
            ForFaces(*caster.renderer, *caster.faces, [&](const SolidFace&, std::span<const Vec3> corners) { add(corners); });
    });
    shadows->Draw();
    if (!m_camera.Target()) kept = {key, shadows}; // small pictures would remove the shadows of the main picture from the cache
    return shadows;
}

std::shared_ptr<const Shadows> View::DrawMovingShadows(const Vec3& toSun) const
{
    if (m_puppets.empty() || SceneLook::detail == SceneLook::Detail::Low) return nullptr;
    const auto shadows = std::make_shared<Shadows>(toSun, ShadowSize(768));
    shadows->Collect(PiecesOf(m_puppets.size(), kPuppetsAtOnce), [&](int piece, const auto& add) {
        for (const Puppet* puppet : PieceOf(m_puppets, piece, kPuppetsAtOnce))
            if (puppet->castsShadow && puppet->GetLook().solidity >= 0.5f)
                ForFaces(*puppet, [&](std::span<const Vec3> corners, const Color&, Surface::Kind) { add(corners); });
    });
    shadows->Draw();
    return shadows;
}

// Returns a colour for each row: the sky and the distant land, or a plain colour. Empty: the existing picture remains visible.
std::vector<std::uint32_t> View::Background() const
{
    const auto pixel = [](const Color& color) {
        const auto byte = [](float share) { return static_cast<std::uint32_t>(std::clamp(share, 0.0f, 1.0f) * 255 + 0.5f); };
        return byte(color.a) << 24 | byte(color.r * color.a) << 16 | byte(color.g * color.a) << 8 | byte(color.b * color.a);
    };
    const bool isPlain = m_camera.clear == Camera::Clear::Plain;
    if (!isPlain && m_camera.clear != Camera::Clear::Sky) return {};
    const auto rows = static_cast<std::size_t>(std::ceil(m_pixels.height));
    if (isPlain) return std::vector(rows, pixel(m_camera.background));
    // The position of the horizon.
    Vec3 ahead = m_camera.GetObject().Rotation() * kForward;
    ahead.y = 0;
    float horizon = ahead == Vec3(0) ? 0 : m_pixels.height;
    if (const Vec3 seen = m_camera.ToView(m_camera.GetObject().Position() + Direction(ahead) * 1000.0f);
        ahead != Vec3(0) && seen.z > 0)
        horizon = std::clamp(Pixel(seen).y, 0.0f, m_pixels.height);
    const SceneLook scene = SceneLook::Of(m_camera);
    const Color haze = scene.fog && Fog::isAllowed ? scene.fogColor : kSkyLow;
    const Color top = m_camera.stage ? Sky::kUsual : Sky::top;
    const std::array sky{top, top.Mixed(haze, 0.6f), haze};
    const std::array land{haze, haze.Mixed(kFarLand, 0.6f), kFarLand, kFarLand};
    const auto flow = [](std::span<const Color> colors, float share) {
        const float at = std::clamp(share, 0.0f, 1.0f) * static_cast<float>(colors.size() - 1);
        const auto step = std::min(static_cast<std::size_t>(at), colors.size() - 2);
        return colors[step].Mixed(colors[step + 1], at - static_cast<float>(step));
    };
    std::vector<std::uint32_t> background(rows);
    for (std::size_t row = 0; row < rows; ++row) {
        const float y = static_cast<float>(row) + 0.5f;
        background[row] = pixel(y < horizon ? flow(sky, y / horizon) : flow(land, (y - horizon) / (m_pixels.height - horizon)));
    }
    return background;
}

void View::DrawEmblem(const Seen& seen, const Raster& raster)
{
    const Renderer::Look& look = seen.renderer->GetLook();
    if (look.emblem.empty() || seen.distance < m_camera.nearest) return;
    const Bounds bounds = seen.renderer->GetBounds();
    const Vec2 center = Pixel(m_camera.ToView(bounds.center));
    if (raster.IsHidden(static_cast<int>(center.x), static_cast<int>(center.y), seen.distance - glm::length(bounds.size) / 2))
        return;
    const float side = std::clamp(std::min(bounds.size.x, bounds.size.y) * PixelsPerUnit(seen.distance) * 0.5f, 12.0f, 90.0f);
    PaintEmblem(m_canvas, look.emblem, Rect::Around(center, Vec2(side)));
}

// Playing pieces look the same from all sides, so each is drawn once for each size.
struct PieceKey
{
    std::string emblem;
    std::uint32_t color;
    int height;
    bool operator==(const PieceKey&) const = default;
};
struct PieceHash
{
    std::size_t operator()(const PieceKey& key) const
    {
        return std::hash<std::string>()(key.emblem) ^ (key.color * 0x9E3779B1u) ^ (static_cast<std::size_t>(key.height) << 32);
    }
};

PictureRef PaintPiece(const PieceKey& key, const Color& color)
{
    const float height = static_cast<float>(key.height), width = height * 0.62f;
    const auto picture = std::make_shared<Picture>(static_cast<int>(std::ceil(width)), key.height);
    Canvas canvas(*picture);
    canvas.Scale(Vec2(height / 100));
    // The drawing is 62 wide and 100 high: a base, a cloak, and a head or portrait.
    const Color dark = color.Mixed(kBlack, 0.45f);
    canvas.Fill(Shape::Oval({8, 84, 54, 16}), kBlack.WithAlpha(0.25f));
    canvas.Fill(Shape::Oval({7, 82, 48, 17}), dark);
    canvas.Fill(Shape::Oval({7, 78, 48, 16}), Paint::Down({color.Mixed(kWhite, 0.25f), color}));
    canvas.Fill(Shape()
                    .From({23, 40})
                    .Curve({20, 62}, {14, 74}, {12, 85})
                    .Curve({20, 92}, {42, 92}, {50, 85})
                    .Curve({48, 74}, {42, 62}, {39, 40})
                    .Close(),
                Paint::Down({color.Mixed(kWhite, 0.2f), dark}));
    if (key.emblem.empty()) {
        canvas.Fill(Shape::Oval({18, 14, 26, 30}), Color::Hex(0xE6BE94));
        canvas.Clip(Rect{0, 0, 62, 27});
        canvas.Fill(Shape::Oval({16, 11, 30, 34}), Paint::Down({Color::Hex(0xEEF2F8), Color::Hex(0x8C99AE)}));
    } else {
        const Rect disc{8, 2, 46, 46};
        canvas.Fill(Shape::Oval(disc), Paint::Down({theme::kGold, theme::kGoldDeep}));
        canvas.Clip(Shape::Oval(disc.Grown(-3)));
        canvas.Fill(disc, dark);
        PaintEmblem(canvas, key.emblem, disc.Grown(-2));
    }
    return picture;
}

void View::DrawPiece(const Seen& seen, const Raster& raster)
{
    static std::unordered_map<PieceKey, PictureRef, PieceHash> pieces;
    const Vec3 foot = m_camera.ToView(seen.renderer->GetObject().Position());
    if (foot.z < m_camera.nearest) return;
    const float height = seen.renderer->GetBounds().size.y * PixelsPerUnit(foot.z);
    if (height < 2) return;
    const Color tint = seen.renderer->MainColor(), color = tint == kWhite ? Color::Hex(0x6E84AE) : tint;
    // Sizes are rounded to steps of 5 %, so that most pictures can be reused.
    const int step = static_cast<int>(std::round(std::log(height) * 20));
    const int rounded = std::clamp(static_cast<int>(std::lround(std::exp(static_cast<float>(step) / 20))), 2, 2000);
    const auto byte = [](float share) { return static_cast<std::uint32_t>(std::clamp(share, 0.0f, 1.0f) * 255); };
    const PieceKey key{seen.renderer->GetLook().emblem, byte(color.r) << 16 | byte(color.g) << 8 | byte(color.b), rounded};
    if (pieces.size() > 600) pieces.clear();
    PictureRef& picture = pieces[key];
    if (!picture) picture = PaintPiece(key, color);
    const Vec2 at =
        glm::round(Pixel(foot) - Vec2(static_cast<float>(picture->Width()) / 2, static_cast<float>(rounded) * 0.9f));
    if (at.x > m_pixels.width || at.y > m_pixels.height || at.x + static_cast<float>(picture->Width()) < 0 || at.y + height < 0)
        return;

    // Draw each row only where nothing hides it.
    const int left = static_cast<int>(at.x), top = static_cast<int>(at.y);
    const float distance = foot.z - seen.renderer->GetBounds().size.z / 2;
    const auto isHidden = [&](int x, int y) { return raster.IsHidden(left + x, top + y, distance); };
    const int width = picture->Width(), last = picture->Height() - 1;
    if (!isHidden(width / 2, last * 9 / 10) && !isHidden(0, last / 2) && !isHidden(width - 1, last / 2) &&
        !isHidden(width / 2, 0))
        return m_canvas.Copy(*picture, at, color.a);
    Picture visible(width, last + 1);
    for (int y = 0; y <= last; ++y)
        for (int x = 0; x < width; ++x)
            if (!isHidden(x, y)) visible.Row(y)[x] = picture->Row(y)[x];
    m_canvas.Copy(visible, at, color.a);
}

PictureRef Caption(const std::string& text, float unit)
{
    static std::unordered_map<std::string, PictureRef> captions;
    static std::pair<float, int> madeFor;
    if (const std::pair now{unit, Fonts::Edition()}; now != madeFor || captions.size() > 300) {
        madeFor = now;
        captions.clear();
    }
    PictureRef& caption = captions[text];
    if (!caption) {
        const TextBlock block(
            text,
            {.size = theme::kSmallSize * unit, .bold = true, .effect = TextEffect::Outline, .effectDistance = Vec2(2 * unit)},
            {.plain = true});
        const float edge = 4 * unit;
        const Vec2 size = glm::ceil(block.Size() + Vec2(2 * edge));
        const auto picture = std::make_shared<Picture>(static_cast<int>(size.x), static_cast<int>(size.y));
        Canvas canvas(*picture);
        block.Draw(canvas, Vec2(edge));
        caption = picture;
    }
    return caption;
}

void View::DrawCaption(const Seen& seen)
{
    const Renderer::Look& look = seen.renderer->GetLook();
    if (look.caption.empty() || seen.distance < m_camera.nearest) return;
    const Bounds bounds = seen.renderer->GetBounds();
    const Vec3 top = m_camera.ToView(bounds.center + Vec3(0, bounds.size.y / 2, 0));
    if (top.z < m_camera.nearest) return;
    const PictureRef text = Caption(look.caption, m_pixels.height / 1080);
    m_canvas.Copy(*text, Pixel(top) - Vec2(text->Width() / 2, text->Height()));
}

void View::DrawOverlay()
{
    const auto* overlay = m_camera.GetObject().Get<ScreenOverlay>();
    if (!overlay || !overlay->IsActive() || overlay->strength <= 0) return;
    // All modes multiply the existing colour and add another one. 256 means 1.
    const float strength = std::min(overlay->strength, 1.0f) * overlay->color.a;
    struct Part
    {
        std::uint32_t share = 256, added = 0;
    };
    const auto part = [&](float color) {
        const auto number = [](float value) { return static_cast<std::uint32_t>(std::clamp(value, 0.0f, 1.0f) * 256 + 0.5f); };
        switch (overlay->blend) {
        case ScreenOverlay::Blend::Over:
            return Part{number(1 - strength), number(color * strength)};
        case ScreenOverlay::Blend::Add:
            return Part{256, number(color * strength)};
        case ScreenOverlay::Blend::Multiply:
            return Part{number(std::lerp(1.0f, color, strength)), 0};
        case ScreenOverlay::Blend::Screen:
            return Part{number(1 - color * strength), number(color * strength)};
        }
        return Part{};
    };
    const std::array parts{part(overlay->color.b), part(overlay->color.g), part(overlay->color.r)};
    m_canvas.Change({0, 0, m_pixels.width, m_pixels.height}, [&](std::uint32_t* pixels, int, int, int count) {
        for (int x = 0; x < count; ++x) {
            std::uint32_t mixed = pixels[x] & 0xFF000000;
            for (int i = 0; i < 3; ++i) {
                const Part& one = parts[static_cast<std::size_t>(i)];
                const std::uint32_t byte = ((pixels[x] >> (8 * i) & 0xFF) * one.share + 255 * one.added) >> 8;
                mixed |= std::min(byte, 255u) << (8 * i);
            }
            pixels[x] = mixed;
        }
    });
}
} // namespace

void WorldPainter::Draw(const Camera& camera, Canvas& canvas)
{
    if (!camera.PixelRect().IsEmpty()) View(camera, canvas).Draw();
}

std::uint64_t WorldPainter::Changes(const Camera& camera)
{
    std::uint64_t changes =
        camera.stage ? ChangesOn(*camera.stage, true) : Renderer::Looks() + Particles::Changes() + MovesBefore(camera);
    if (const auto* overlay = camera.GetObject().Get<ScreenOverlay>())
        changes = changes * 31 + std::bit_cast<std::uint32_t>(overlay->IsActive() ? overlay->strength : 0.0f);
    if (!camera.Target()) s_motion.Watch(camera);
    return (changes * 31 + SettingsOf(camera)) * 31 + s_motion.Is(camera);
}

} // namespace kelmor
