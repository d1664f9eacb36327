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
#include "engine/draw/Tiles.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <type_traits>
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

// Combines numbers into one that changes with each of them.
class Sum
{
public:
    template <class Number>
        requires std::is_arithmetic_v<Number>
    Sum& Add(Number number)
    {
        if constexpr (std::is_same_v<Number, float>)
            m_sum = m_sum * 31 + std::bit_cast<std::uint32_t>(number);
        else
            m_sum = m_sum * 31 + static_cast<std::uint64_t>(number);
        return *this;
    }
    Sum& Add(const Color& color) { return Add(color.r).Add(color.g).Add(color.b); }
    Sum& Add(const Matrix& place)
    {
        for (int column = 0; column < 4; ++column)
            for (int row = 0; row < 3; ++row) Add(place[column][row]);
        return *this;
    }
    operator std::uint64_t() const { return m_sum; }

private:
    std::uint64_t m_sum = 0;
};

// Returns a number that changes with what the camera shows of the world.
std::uint64_t ViewOf(const Camera& camera)
{
    const Rect pixels = camera.PixelRect();
    Sum sum;
    sum.Add(camera.GetObject().Moves()).Add(camera.layers).Add(camera.fieldOfView).Add(camera.orthographicSize);
    sum.Add(camera.depth).Add(static_cast<int>(camera.clear)).Add(camera.isOrthographic);
    sum.Add(pixels.x).Add(pixels.y).Add(pixels.width).Add(pixels.height);
    return sum.Add(static_cast<int>(SceneLook::detail));
}

// Returns a number that changes with the light and the air.
std::uint64_t LightOf(const Camera& camera)
{
    const SceneLook scene = SceneLook::Of(camera);
    Sum sum;
    sum.Add(camera.background).Add(scene.fog && Fog::isAllowed ? scene.fogEnd : 0).Add(scene.fogStart);
    sum.Add(scene.shadowDistance).Add(scene.fogColor).Add(scene.ambient).Add(Sky::top);
    for (const Light* light : Before<Light>(camera)) sum.Add(light->GetObject().Moves()).Add(light->strength).Add(light->color);
    return sum;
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

// The visible faces of all solids and puppets.
struct Painting
{
    Raster raster;
    std::shared_ptr<Picture> picture;
};

// An object in the picture. Comparing it with the same object in the next frame tells where the picture changes.
struct Thing
{
    Ref<const Component> what;
    std::uint64_t look = 0; // changes with it, but not with its place
    std::uint32_t moves = 0;
    std::shared_ptr<const Solid> solid;
    Bounds bounds;
    Matrix place{1};
    bool castsShadow = false;
    std::uint32_t moved = 0; // the last frame in which it changed
};

// What a camera has drawn on the screen. Only those parts are drawn again in which something has changed.
//
// While the camera moves, or most of the picture does, the quality is lower. Soon after that, the picture is improved step by
// step. This is only noticed if changes are requested in each frame, as a window does.
struct Drawn
{
    static constexpr std::uint32_t kRest = 6;    // frames without movement until the quality improves
    static constexpr std::uint32_t kKept = 60;   // frames after which a stage at rest or a hidden camera needs no memory here
    static constexpr float kBusy = 0.35f;        // share of the picture
    static constexpr std::size_t kAtOnce = 1500; // tiles that are improved in one frame

    Ref<const Camera> camera;
    std::uint64_t view = 0, light = 0;
    // The last frames in which changes were requested, the view changed, the light changed, and something in it changed.
    std::uint32_t watched = 0, moved = 0, lit = 0, changed = 0;

    std::uint64_t drawnView = 0, drawnLight = 0;
    std::uint32_t drawn = 0; // the last frame with a picture
    std::shared_ptr<Painting> painting;
    std::vector<Thing> things;
    Tiles late;           // to be improved; they still show an earlier light or quality
    Tiles lively, coarse; // drawn with this care; to be improved later
    Tiles hidden;         // changed, but covered, or left for the next frame
    bool isRight = false; // which half was drawn last, behind a veil
    std::uint32_t lateFrames = 0;

    static Drawn& Of(const Camera& camera)
    {
        std::erase_if(All(), [](const Drawn& drawn) { return !drawn.camera; });
        for (Drawn& drawn : All())
            if ((drawn.camera->Target() || !drawn.camera->IsActive()) && Clock::Frames() - drawn.drawn > kKept)
                drawn.painting = nullptr;
        for (Drawn& drawn : All())
            if (drawn.camera == &camera) return drawn;
        const std::uint32_t longAgo = Clock::Frames() - kRest;
        return All().emplace_back(Drawn{.camera = camera,
                                        .view = ViewOf(camera),
                                        .light = LightOf(camera),
                                        .watched = longAgo,
                                        .moved = longAgo,
                                        .lit = longAgo,
                                        .changed = longAgo});
    }

    void Watch(std::uint64_t newView, std::uint64_t newLight)
    {
        watched = Clock::Frames();
        if (std::exchange(view, newView) != newView) moved = watched;
        if (std::exchange(light, newLight) != newLight) {
            if (watched - lit < kRest) moved = watched; // the light changes all the time
            lit = watched;
        }
    }
    bool IsMoving() const { return Clock::Frames() - moved < kRest; }
    bool IsLively() const { return IsMoving() || Clock::Frames() - changed < kRest; }

private:
    static std::vector<Drawn>& All()
    {
        static std::vector<Drawn> all;
        return all;
    }
};

// Returns a box in the world that contains a puppet in its current pose.
Bounds BoundsOf(const Puppet& puppet)
{
    struct Box
    {
        Vec3 low{std::numeric_limits<float>::max()}, high{std::numeric_limits<float>::lowest()};
        void Add(const Vec3& point) { low = glm::min(low, point), high = glm::max(high, point); }
        Bounds Get() const { return {(low + high) / 2.0f, high - low}; }
    };
    static std::unordered_map<std::shared_ptr<const PuppetShape>, std::vector<Box>> known; // around each part
    if (known.size() > 300) known.clear();
    const PuppetShape& shape = *puppet.Shape();
    std::vector<Box>& parts = known[puppet.Shape()];
    if (parts.empty()) {
        parts.resize(shape.parts.size());
        for (const PuppetShape::Face& face : shape.faces)
            for (int i = 0; i < face.count; ++i)
                parts[static_cast<std::size_t>(face.part)].Add(face.corners[static_cast<std::size_t>(i)]);
    }
    static std::vector<Matrix> places;
    PlaceParts(shape, puppet.Poses(), puppet.GetObject().ToWorld(), places);
    Box all;
    all.Add(puppet.GetObject().Position());
    for (std::size_t i = 0; i < places.size(); ++i) {
        if (parts[i].low.x > parts[i].high.x) continue; // a joint without faces
        const Bounds own = parts[i].Get(), part = Bounds::Of(places[i], own.center, own.size);
        all.Add(part.Low());
        all.Add(part.High());
    }
    return all.Get();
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
    View(const Camera& camera, Canvas& canvas, bool isVeiled)
        : m_camera(camera), m_canvas(canvas), m_isVeiled(isVeiled), m_pixels(camera.PixelRect())
    {
        m_scale = camera.Magnification() * m_pixels.height;
    }

    void Draw()
    {
        const auto kept = m_canvas.Keep();
        m_canvas.Clip(Rect{Corner().x, Corner().y, m_pixels.width, m_pixels.height});
        m_canvas.Move(Corner());
        Gather();
        const std::shared_ptr<const Painting> painting = PaintChanges();
        m_canvas.Copy(painting->picture, {0, 0});
        for (const Seen& seen : m_solids) DrawEmblem(seen, painting->raster);
        for (const Seen& seen : m_figures) DrawPiece(seen, painting->raster);
        DrawSprites(m_camera, {painting, &painting->raster}, m_canvas, m_pixels);
        for (const Seen& seen : m_solids) DrawCaption(seen);
        for (const Seen& seen : m_figures) DrawCaption(seen);
        DrawOverlay();
    }

private:
    struct Seen
    {
        const Renderer* renderer;
        float distance;
        std::shared_ptr<const Solid> solid{};
        Rect pixels{};         // contains it; only for pictures of which parts are drawn
        bool isMoving = false; // its shadow is drawn with those of the puppets
    };
    struct SeenPuppet
    {
        Puppet* puppet;
        Rect pixels;
    };

    void Gather();
    std::shared_ptr<const Painting> PaintChanges();
    Tiles ChangedTiles(const Drawn& drawn, std::vector<Thing>& things, bool isWindow, bool isSameView);
    std::shared_ptr<Painting> Paint(Raster::Care care, const Tiles& tiles, std::shared_ptr<Painting> before = nullptr,
                                    bool keeps = false) const;
    std::vector<Thing> Things();
    void Mark(const Thing& thing, const Vec3& toSun, float lowest, const Raster& surfaces, Tiles& tiles) const;
    Rect Extent(const Bounds& bounds) const;
    bool IsAlike(const Thing& before, const Thing& now) const;
    struct Sun
    {
        Vec3 to, light;
    };
    Sun SunOf() const;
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

    // Returns the upper left corner of the camera's rectangle in the canvas.
    Vec2 Corner() const
    {
        const float bottom = m_camera.Target() ? m_camera.Target()->Size().y : static_cast<float>(Device::Facts().screenHeight);
        return {m_pixels.x, bottom - m_pixels.Bottom()};
    }
    int Width() const { return static_cast<int>(std::ceil(m_pixels.width)); }
    int Height() const { return static_cast<int>(std::ceil(m_pixels.height)); }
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
    const bool m_isVeiled;
    const Rect m_pixels;
    float m_scale; // in pixels, of one unit at distance 1
    std::vector<Seen> m_solids, m_figures;
    std::vector<SeenPuppet> m_puppets;
};

constexpr Color kSkyLow = Color::Hex(0xC9DCEB), kFarLand = Color::Hex(0x4D6B44);

void View::Gather()
{
    // Leaves out what is so far beside the picture that not even its shadow is in it, such as the stages below the city. They
    // would make the map of shadows too coarse.
    constexpr float kBeside = 300;
    const float corner = glm::length(m_pixels.Size()) / 2 / m_scale;
    const auto isNear = [&](const Vec3& seen, float reach) {
        return seen.z + reach > m_camera.nearest && seen.z - reach < m_camera.farthest &&
               (m_camera.isOrthographic || glm::length(Vec2(seen)) - reach < std::max(seen.z + reach, 0.0f) * corner + kBeside);
    };
    for (const Renderer* renderer : Before<Renderer>(m_camera)) {
        const Form form = renderer->GetLook().form;
        if (form == Form::Nothing || !(m_camera.layers >> renderer->GetObject().Layer() & 1)) continue;
        const Bounds bounds = renderer->GetBounds();
        const Vec3 seen = m_camera.ToView(bounds.center);
        const float reach = glm::length(bounds.size) / 2;
        if (!isNear(seen, reach)) continue;
        if (form == Form::Figure)
            m_figures.push_back({renderer, seen.z});
        else
            m_solids.push_back({renderer, seen.z, SolidOf(renderer->GetLook(), renderer->MainColor())});
    }
    static_cast<void>(Puppet::Changes()); // updates their poses
    for (Puppet* puppet : Before<Puppet>(m_camera)) {
        if (!puppet->Shape() || !(m_camera.layers >> puppet->GetObject().Layer() & 1)) continue;
        const Vec3 seen = m_camera.ToView(puppet->GetObject().Position());
        const float reach = puppet->Shape()->reach * puppet->GetObject().Scale().x;
        if (isNear(seen, reach)) m_puppets.push_back({puppet, {}});
    }
    std::stable_sort(m_figures.begin(), m_figures.end(), [](const Seen& a, const Seen& b) { return a.distance > b.distance; });
}

// Returns a rectangle that contains the part of a box in front of the camera. Empty if there is none.
Rect View::Extent(const Bounds& bounds) const
{
    const float nearest = std::max(m_camera.nearest, 0.01f);
    std::array<Vec3, 8> corners;
    for (unsigned i = 0; i < corners.size(); ++i) {
        const Vec3 side(i & 1 ? 0.5f : -0.5f, i & 2 ? 0.5f : -0.5f, i & 4 ? 0.5f : -0.5f);
        corners[i] = m_camera.ToView(bounds.center + bounds.size * side);
    }
    Vec2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    const auto add = [&](const Vec3& seen) {
        low = glm::min(low, Pixel(seen));
        high = glm::max(high, Pixel(seen));
    };
    for (unsigned i = 0; i < corners.size(); ++i) {
        const Vec3& a = corners[i];
        if (a.z >= nearest) add(a);
        for (unsigned axis = 1; axis < corners.size(); axis *= 2) // edges that come through the nearest plane
            if (const Vec3& b = corners[i ^ axis]; a.z >= nearest && b.z < nearest)
                add(a + (b - a) * ((nearest - a.z) / (b.z - a.z)));
    }
    return low.x > high.x ? Rect() : Rect::Between(low, high).Grown(1);
}

// Also notes for all objects where they are in the picture.
std::vector<Thing> View::Things()
{
    std::vector<Thing> things;
    things.reserve(m_solids.size() + m_puppets.size());
    const auto add = [&](const Component& what, std::uint64_t look, std::shared_ptr<const Solid> solid, const Bounds& bounds,
                         bool castsShadow) {
        things.push_back({Ref<const Component>(what), Sum().Add(look).Add(castsShadow), what.GetObject().Moves(),
                          std::move(solid), bounds, what.GetObject().ToWorld(), castsShadow});
        return Extent(bounds);
    };
    for (Seen& seen : m_solids) {
        const Renderer& one = *seen.renderer;
        const Bounds& own = seen.solid->bounds;
        seen.pixels = add(one, one.receivesShadow, seen.solid, Bounds::Of(one.GetObject().ToWorld(), own.center, own.size),
                          one.castsShadow);
    }
    for (SeenPuppet& seen : m_puppets)
        seen.pixels = add(*seen.puppet, seen.puppet->OwnChanges(), nullptr, BoundsOf(*seen.puppet), seen.puppet->castsShadow);
    return things;
}

// Marks the tiles that show a thing or its shadow. The shadow is on the way away from the sun, where there is a surface.
void View::Mark(const Thing& thing, const Vec3& toSun, float lowest, const Raster& surfaces, Tiles& tiles) const
{
    tiles.Add(Extent(thing.bounds));
    const float reach = glm::length(thing.bounds.size) / 2;
    const float way = (thing.bounds.center.y + reach - lowest) / std::max(toSun.y, 0.1f);
    if (!thing.castsShadow || reach <= 0 || way <= 0) return;
    const int steps = std::clamp(static_cast<int>(way / reach * 2), 1, 100);
    const Vec3 step = toSun * (-way / static_cast<float>(steps));
    for (int i = 0; i < steps; ++i) {
        const Bounds part{thing.bounds.center + step * (static_cast<float>(i) + 0.5f), thing.bounds.size + glm::abs(step)};
        const float distance = m_camera.ToView(part.center).z, depth = glm::length(part.size) / 2;
        if (distance + depth < m_camera.nearest) continue;
        const Rect pixels = Extent(part);
        if (surfaces.IsBetween(pixels, std::max(distance - depth, m_camera.nearest), distance + depth)) tiles.Add(pixels);
    }
}

// Whether a solid has only moved by less than a pixel, like a distant cloud from frame to frame.
bool View::IsAlike(const Thing& before, const Thing& now) const
{
    if (!now.solid || before.solid != now.solid || before.look != now.look) return false;
    const Bounds& bounds = now.solid->bounds;
    for (int corner = 0; corner < 8; ++corner) {
        const Vec3 side(corner & 1 ? 0.5f : -0.5f, corner & 2 ? 0.5f : -0.5f, corner & 4 ? 0.5f : -0.5f);
        const Vec4 own(bounds.center + bounds.size * side, 1);
        const Vec3 a = m_camera.ToView(Vec3(before.place * own)), b = m_camera.ToView(Vec3(now.place * own));
        if (glm::length(a - b) * PixelsPerUnit(std::min(a.z, b.z)) > 1) return false;
    }
    return true;
}

// Calls a function for each thing that has come, gone or changed.
template <class IsAlike, class Use>
void Compare(const std::vector<Thing>& before, std::vector<Thing>& now, const IsAlike& isAlike, const Use& use)
{
    const auto compare = [&](const Thing& a, Thing& b) {
        const bool isSame = a.look == b.look && a.moves == b.moves && a.solid == b.solid;
        if (isSame || isAlike(a, b)) {
            const std::uint32_t moved = isSame ? a.moved : Clock::Frames();
            b = a; // differences add up until they can be seen
            b.moved = moved;
            return;
        }
        b.moved = Clock::Frames();
        use(a);
        use(b);
    };
    if (std::ranges::equal(before, now, {}, &Thing::what, &Thing::what)) {
        for (std::size_t i = 0; i < now.size(); ++i) compare(before[i], now[i]);
        return;
    }
    std::unordered_map<const Component*, const Thing*> known;
    for (const Thing& thing : before)
        if (const Component* what = thing.what.Get())
            known.emplace(what, &thing);
        else
            use(thing);
    for (Thing& thing : now) {
        if (const auto found = known.find(thing.what.Get()); found != known.end()) {
            compare(*found->second, thing);
            known.erase(found);
        } else {
            use(thing);
        }
    }
    for (const auto& [what, thing] : known) use(*thing);
}

// Returns the parts in which something has changed since the last picture. Notes in `things` when they last moved.
Tiles View::ChangedTiles(const Drawn& drawn, std::vector<Thing>& things, bool isWindow, bool isSameView)
{
    Tiles tiles(Width(), Height());
    std::vector<Thing> changed;
    Compare(
        drawn.things, things, [&](const Thing& a, const Thing& b) { return isWindow && isSameView && IsAlike(a, b); },
        [&](const Thing& thing) { changed.push_back(thing); });
    if (isWindow)
        for (std::size_t i = 0; i < m_solids.size(); ++i)
            m_solids[i].isMoving = things[i].moved > 0 && Clock::Frames() - things[i].moved < Drawn::kRest;
    if (!isSameView || changed.empty()) return tiles;
    const Vec3 toSun = SunOf().to;
    const Tiles all(Width(), Height(), true);
    float lowest = 0; // of what is in the picture; stages for viewers are far below
    for (std::size_t i = 0; i < m_solids.size(); ++i)
        if (m_solids[i].renderer->receivesShadow && all.Touch(m_solids[i].pixels))
            lowest = std::min(lowest, things[i].bounds.Low().y);
    for (const Thing& thing : changed) Mark(thing, toSun, lowest, drawn.painting->raster, tiles);
    return tiles;
}

std::shared_ptr<const Painting> View::PaintChanges()
{
    using Detail = SceneLook::Detail;
    using Care = Raster::Care;
    Drawn& drawn = Drawn::Of(m_camera);
    const std::uint32_t now = Clock::Frames();
    const std::uint64_t view = ViewOf(m_camera), light = LightOf(m_camera);
    const bool isSameView = drawn.painting && drawn.drawnView == view;
    // A window shows improvements step by step. Others want the whole picture at once.
    const bool isWindow = drawn.watched == now && now - drawn.drawn < 2 * Drawn::kRest;

    std::vector<Thing> things = Things();
    Tiles tiles = ChangedTiles(drawn, things, isWindow, isSameView);
    Tiles covered(Width(), Height());
    if (isSameView && isWindow)
        for (const Rect& part : m_canvas.Covered()) covered.AddWithin(part.Moved(-Corner()));
    // Behind a veil, movement is hard to see. The halves of the picture are drawn in turn, which takes half the time.
    Tiles spared = covered;
    if (isSameView && isWindow && m_isVeiled) {
        const float half = m_pixels.width / 2;
        drawn.isRight = !drawn.isRight;
        spared.AddWithin({drawn.isRight ? 0 : half, 0, half, m_pixels.height});
    }
    if (isSameView) {
        tiles.Add(drawn.hidden);
        drawn.hidden = tiles;
        tiles.Remove(spared);
        drawn.hidden.Remove(tiles);
    }
    if (isWindow) {
        if (tiles.Share() > Drawn::kBusy) drawn.moved = now;
        if (tiles.Count() > 0) drawn.changed = now;
    }

    const bool isLow = SceneLook::detail == Detail::Low, isFull = SceneLook::detail == Detail::Full;
    const bool isCoarse = isLow || (drawn.IsMoving() && !isFull && !m_camera.Target()); // models on a stage are large
    const Care care = isCoarse ? Care::Moving : drawn.IsLively() ? Care::Lively : Care::Still;
    const Tiles none(Width(), Height()), all(Width(), Height(), true);
    if (!isSameView) drawn.late = drawn.lively = drawn.coarse = drawn.hidden = none;
    if (care != Care::Moving) drawn.late.Add(std::exchange(drawn.coarse, none));
    if (care == Care::Still) drawn.late.Add(std::exchange(drawn.lively, none));
    if (drawn.drawnLight != light) drawn.late = all;
    if (!isSameView || (!isWindow && drawn.late.Count() > 0))
        tiles = all;
    else
        tiles.AddSome(Tiles(drawn.late).Remove(spared), Drawn::kAtOnce);
    if (tiles.Count() > 0) drawn.painting = Paint(care, tiles, std::move(drawn.painting), isSameView);
    for (Tiles* older : {&drawn.late, &drawn.lively, &drawn.coarse}) older->Remove(tiles);
    if (care != Care::Still) (care == Care::Moving ? drawn.coarse : drawn.lively).Add(tiles);
    if (Tiles(drawn.late).Add(drawn.hidden).Remove(covered).Count() > 0) ++drawn.lateFrames;
    drawn.drawnView = view;
    drawn.drawnLight = light;
    drawn.drawn = now;
    drawn.things = std::move(things);
    return drawn.painting;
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

// Without a sun, the light comes from beside the camera, so that faces are lit.
View::Sun View::SunOf() const
{
    Sun sun{m_camera.GetObject().Rotation() * glm::normalize(Vec3(0.5f, 0.62f, -0.75f)), {1.0f, 0.84f, 0.62f}};
    for (const Light* light : Before<Light>(m_camera))
        if (light->kind == Light::Kind::Sun)
            sun = {-(light->GetObject().Rotation() * kForward),
                   Vec3(light->color.r, light->color.g, light->color.b) * light->strength};
    return sun;
}

// `keeps`: the other tiles remain as they were drawn before.
std::shared_ptr<Painting> View::Paint(Raster::Care care, const Tiles& tiles, std::shared_ptr<Painting> before, bool keeps) const
{
    const Sun sun = SunOf();
    std::shared_ptr<Picture> picture = before ? before->picture : nullptr;
    if (!picture || picture->Width() != Width() || picture->Height() != Height())
        picture = std::make_shared<Picture>(Width(), Height());
    if (!keeps) before = nullptr; // its memory is reused
    const std::shared_ptr<Painting> painting(new Painting{
        Raster(m_camera, sun.to, sun.light, {DrawShadows(sun.to), DrawMovingShadows(sun.to)}, care), std::move(picture)});
    const int pieces = PiecesOf(m_solids.size(), kSolidsAtOnce);
    painting->raster.Collect(pieces + PiecesOf(m_puppets.size(), kPuppetsAtOnce), [&](int piece, const auto& add) {
        if (piece < pieces) {
            for (const Seen& seen : PieceOf(m_solids, piece, kSolidsAtOnce)) {
                if (keeps && !tiles.Touch(seen.pixels)) continue;
                ForFaces(*seen.renderer, seen.solid->faces, [&](const SolidFace& face, std::span<const Vec3> corners) {
                    add(corners, {face.color, face.kind, seen.renderer->receivesShadow});
                });
            }
            return;
        }
        for (const SeenPuppet& seen : PieceOf(m_puppets, piece - pieces, kPuppetsAtOnce)) {
            if (keeps && !tiles.Touch(seen.pixels)) continue;
            const Puppet::Look& look = seen.puppet->GetLook();
            ForFaces(*seen.puppet, [&](std::span<const Vec3> corners, const Color& color, Surface::Kind kind) {
                add(corners, {color.Mixed(look.tint, look.tint.a), kind, true, look.solidity});
            });
        }
    });
    painting->raster.Draw(*painting->picture, Background(), tiles, before ? &before->raster : nullptr);
    return painting;
}

// The result is reused when only the camera moves, because shadows don't depend on it.
std::shared_ptr<const Shadows> View::DrawShadows(const Vec3& toSun) const
{
    std::vector<Seen> casters;
    const float farthest = SceneLook::Of(m_camera).shadowDistance;
    Sum key;
    key.Add(toSun.x).Add(toSun.y).Add(toSun.z);
    for (const Seen& seen : m_solids)
        if (seen.renderer->castsShadow && !seen.isMoving && seen.distance < farthest) {
            casters.push_back(seen);
            key.Add(seen.renderer->GetObject().ToWorld()).Add(reinterpret_cast<std::uintptr_t>(seen.solid.get()));
        }
    if (casters.empty()) return nullptr;
    static std::pair<std::uint64_t, std::shared_ptr<const Shadows>> kept;
    if (kept.second && kept.first == key) return kept.second;
    const auto shadows = std::make_shared<Shadows>(toSun, ShadowSize(1536));
    shadows->Collect(PiecesOf(casters.size(), kSolidsAtOnce), [&](int piece, const auto& add) {
        for (const Seen& caster : PieceOf(casters, piece, kSolidsAtOnce))
            ForFaces(*caster.renderer, caster.solid->faces,
                     [&](const SolidFace&, std::span<const Vec3> corners) { add(corners); });
    });
    shadows->Draw();
    if (!m_camera.Target()) kept = {key, shadows}; // small pictures would remove the shadows of the main picture from the cache
    return shadows;
}

std::shared_ptr<const Shadows> View::DrawMovingShadows(const Vec3& toSun) const
{
    if (SceneLook::detail == SceneLook::Detail::Low) return nullptr;
    std::vector<Seen> solids;
    for (const Seen& seen : m_solids)
        if (seen.isMoving && seen.renderer->castsShadow) solids.push_back(seen);
    if (m_puppets.empty() && solids.empty()) return nullptr;
    const auto shadows = std::make_shared<Shadows>(toSun, ShadowSize(768));
    const int pieces = PiecesOf(solids.size(), kSolidsAtOnce);
    shadows->Collect(pieces + PiecesOf(m_puppets.size(), kPuppetsAtOnce), [&](int piece, const auto& add) {
        if (piece < pieces) {
            for (const Seen& seen : PieceOf(solids, piece, kSolidsAtOnce))
                ForFaces(*seen.renderer, seen.solid->faces,
                         [&](const SolidFace&, std::span<const Vec3> corners) { add(corners); });
            return;
        }
        for (const SeenPuppet& seen : PieceOf(m_puppets, piece - pieces, kPuppetsAtOnce))
            if (seen.puppet->castsShadow && seen.puppet->GetLook().solidity >= 0.5f)
                ForFaces(*seen.puppet, [&](std::span<const Vec3> corners, const Color&, Surface::Kind) { add(corners); });
    });
    shadows->Draw();
    return shadows;
}

// Returns a colour for each row: the sky and the distant land, a plain colour, or transparent.
std::vector<std::uint32_t> View::Background() const
{
    const auto pixel = [](const Color& color) {
        const auto byte = [](float share) { return static_cast<std::uint32_t>(std::clamp(share, 0.0f, 1.0f) * 255 + 0.5f); };
        return byte(color.a) << 24 | byte(color.r * color.a) << 16 | byte(color.g * color.a) << 8 | byte(color.b * color.a);
    };
    const auto rows = static_cast<std::size_t>(Height());
    if (m_camera.clear == Camera::Clear::Plain) return std::vector(rows, pixel(m_camera.background));
    if (m_camera.clear != Camera::Clear::Sky) return std::vector(rows, std::uint32_t{0});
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
        return m_canvas.Copy(picture, at, color.a);
    const auto visible = std::make_shared<Picture>(width, last + 1);
    for (int y = 0; y <= last; ++y)
        for (int x = 0; x < width; ++x)
            if (!isHidden(x, y)) visible->Row(y)[x] = picture->Row(y)[x];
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
    m_canvas.Copy(text, Pixel(top) - Vec2(text->Width() / 2, text->Height()));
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

void WorldPainter::Draw(const Camera& camera, Canvas& canvas, bool isVeiled)
{
    if (!camera.PixelRect().IsEmpty()) View(camera, canvas, isVeiled).Draw();
}

std::uint64_t WorldPainter::Changes(const Camera& camera)
{
    std::uint64_t changes =
        camera.stage ? ChangesOn(*camera.stage, true) : Renderer::Looks() + Particles::Changes() + MovesBefore(camera);
    if (const auto* overlay = camera.GetObject().Get<ScreenOverlay>())
        changes = changes * 31 + std::bit_cast<std::uint32_t>(overlay->IsActive() ? overlay->strength : 0.0f);
    Sum sum;
    const std::uint64_t view = ViewOf(camera), light = LightOf(camera);
    sum.Add(changes).Add(view).Add(light);
    Drawn& drawn = Drawn::Of(camera);
    drawn.Watch(view, light);
    return sum.Add(drawn.IsMoving()).Add(drawn.IsLively()).Add(drawn.lateFrames);
}

} // namespace kelmor
