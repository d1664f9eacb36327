#include "battle/deploy/GamePath.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Renderer.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
constexpr float kStillSame = 1.5f; // an end that moves less doesn't make them come anew
constexpr float kAboveGround = 0.1f;
constexpr float kRim = 0.22f, kBelow = 0.05f; // width of the rim, and how far it lies below the piece

// The side's colour, paler if the way isn't highlighted.
Color ColorOf(bool isPlayer, bool isHighlighted)
{
    const Color side = Color::Hex(isPlayer ? 0x2B73FF : 0xFF4227);
    return isHighlighted ? side : side.Mixed(kWhite, isPlayer ? 0.45f : 0.35f);
}

// Without a dark rim, players who can't tell red from green don't see red on grass. White: no rim.
Color RimOf(bool isPlayer) { return isPlayer ? kWhite : Color::Hex(0x3A0E08); }

Object& Make(Object& parent, const char* name, Renderer::Look look)
{
    Object& object = Object::Make(name, &parent);
    auto& renderer = object.Add<Renderer>();
    renderer.castsShadow = false;
    renderer.SetLook(look);
    return object;
}

void PaintPiece(Object& piece, const Color& color, const Color& trim)
{
    auto& renderer = *piece.Get<Renderer>();
    Renderer::Look look = renderer.GetLook();
    look.color = color;
    look.trim = trim;
    renderer.SetLook(look);
}

// An arrow's head; the tip points ahead. The middles of its sides keep the smoothed outline from crossing itself.
Renderer::Look HeadLook(float width, float length)
{
    const std::array corners{Vec2(0, length), Vec2(width / 2, 0), Vec2(-width / 2, 0)};
    Renderer::Look look{.form = Renderer::Form::Land, .size = {kRim, 0, 0}};
    for (std::size_t i = 0; i < corners.size(); ++i) {
        look.outline.push_back(corners[i]);
        look.outline.push_back((corners[i] + corners[(i + 1) % corners.size()]) / 2.0f);
    }
    return look;
}

Renderer::Look DotLook()
{
    constexpr float kRadius = 0.48f;
    constexpr int kPoints = 8; // of a smooth curve
    Renderer::Look look{.form = Renderer::Form::Land, .size = {kRim, 0, 0}};
    for (int i = 0; i < kPoints; ++i) {
        const float turn = 6.2831853f * static_cast<float>(i) / kPoints;
        look.outline.push_back(kRadius * Vec2(std::sin(turn), std::cos(turn)));
    }
    return look;
}

float LengthOf(std::span<const Vec3> points)
{
    float length = 0;
    for (std::size_t i = 1; i < points.size(); ++i) length += glm::distance(points[i - 1], points[i]);
    return length;
}

struct Spot
{
    Vec3 place, ahead;
};
Spot At(std::span<const Vec3> points, float distance)
{
    Spot spot{points.front(), kForward};
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Vec3 leg = points[i] - points[i - 1];
        const float length = glm::length(leg);
        if (length <= 0) continue; // an empty way
        spot = {points[i - 1] + leg * std::min(distance / length, 1.0f), leg / length};
        if (distance <= length) break;
        distance -= length;
    }
    return spot;
}
} // namespace

// ---- melee armies

GamePath& GamePath::Create(Object& parent, bool isPlayer)
{
    auto& path = Object::Make("GamePath", &parent).Add<GamePath>();
    path.m_isPlayer = isPlayer;
    return path;
}

std::vector<float> GamePath::NodesOf(std::span<const Vec3> points)
{
    std::vector<float> nodes;
    const float length = LengthOf(points);
    if (length <= 0) return nodes;
    float last = 0; // leg that has a length
    for (std::size_t i = 1; i < points.size(); ++i)
        if (const float leg = glm::distance(points[i - 1], points[i]); leg > 0) last = leg;
    for (float at = segSpacing; at <= length - endMargin - endSpacingMin; at += segSpacing) nodes.push_back(at);
    nodes.push_back(length - (last > endMargin ? endMargin : last * 0.9f));
    return nodes;
}

void GamePath::Set(std::vector<Vec3> points, EndStyle style, float leadSpeed)
{
    if (leadSpeed > 0) m_leadSpeed = leadSpeed; // otherwise dots that are on their way go on
    if (points == m_points && style == m_style) return;
    const bool isNearlySame = points.size() == m_points.size() && !points.empty() && style == m_style &&
                              glm::distance(points.back(), m_points.back()) < kStillSame;
    m_points = std::move(points);
    m_style = style;
    m_length = LengthOf(m_points);
    m_nodes = NodesOf(m_points);
    m_lead = isNearlySame || leadSpeed <= 0 ? m_length : 0;
    if (m_end) m_end->DestroyNow();
    if (!m_nodes.empty()) {
        const bool isFlanking = style == EndStyle::Flanking;
        m_end = Make(GetObject(), "end", isFlanking ? HeadLook(4.2f, 4) : HeadLook(2.7f, 2.6f));
    }
    while (m_dots.size() + 1 < m_nodes.size()) m_dots.emplace_back(Make(GetObject(), "dot", DotLook()));
    Paint();
    Place(m_lead);
}

void GamePath::SetHighlighted(bool isHighlighted)
{
    if (std::exchange(m_isHighlighted, isHighlighted) != isHighlighted) Paint();
}

void GamePath::Paint()
{
    const Color color = ColorOf(m_isPlayer, m_isHighlighted), rim = RimOf(m_isPlayer);
    for (const auto& dot : m_dots) PaintPiece(*dot, color, rim);
    if (m_end) PaintPiece(*m_end, m_style == EndStyle::Flanking && m_isPlayer ? Color::Hex(0xF4C869) : color, rim);
}

void GamePath::SetPulsing(bool isPulsing)
{
    if (std::exchange(m_isPulsing, isPulsing) == isPulsing || isPulsing) return;
    for (const auto& dot : m_dots) dot->SetLocalScale(Vec3(1));
}

void GamePath::Update()
{
    if (m_isPulsing)
        for (std::size_t i = 0; i + 1 < m_nodes.size(); ++i) {
            constexpr float kLength = 9, kSpeed = 18; // units, and units a second
            const auto now = static_cast<float>(std::fmod(Clock::Game() * kSpeed, kLength));
            const float crest = std::cos((m_nodes[i] - now) / kLength * 6.2831853f);
            m_dots[i]->SetLocalScale(Vec3(1 + 0.45f * std::max(crest, 0.0f)));
        }
    if (m_lead >= m_length) return;
    m_lead = std::min(m_lead + m_leadSpeed * static_cast<float>(Clock::Frame()), m_length);
    Place(m_lead);
}

void GamePath::Place(float lead)
{
    const auto put = [&](Object& piece, float node, bool turns) {
        const float at = node - (m_length - lead);
        piece.SetActive(at >= 0);
        if (at < 0) return;
        const Spot spot = At(m_points, at);
        piece.SetPosition(spot.place + kUp * kAboveGround);
        if (turns) piece.SetRotation(LookAlong(spot.ahead * Vec3(1, 0, 1)));
    };
    const std::size_t dots = m_nodes.empty() ? 0 : m_nodes.size() - 1;
    for (std::size_t i = 0; i < m_dots.size(); ++i) i < dots ? put(*m_dots[i], m_nodes[i], false) : m_dots[i]->SetActive(false);
    if (m_end) put(*m_end, m_nodes.back(), true);
}

// ---- ranged armies

GameProjectile& GameProjectile::Create(Object& parent, bool isPlayer)
{
    auto& line = Object::Make("GameProjectile", &parent).Add<GameProjectile>();
    line.m_isPlayer = isPlayer;
    Object& object = line.GetObject();
    // One unit long, and scaled to the length of the line.
    constexpr float kWidth = 0.45f, kThick = 0.04f;
    line.m_shaft = Make(object, "shaft", {.form = Renderer::Form::Box, .size = {kWidth, kThick, 1}});
    if (!isPlayer) {
        Object& rim = Make(*line.m_shaft, "rim", {.size = {kWidth + 2 * kRim, kThick, 1}, .color = RimOf(isPlayer)});
        rim.SetLocalPosition({0, -kBelow, 0});
    }
    line.m_head = Make(object, "head", HeadLook(1.9f, 2.2f));
    line.m_shot = Make(object, "shot", {.form = Renderer::Form::Ball, .size = Vec3(0.9f), .color = Color::Hex(0xFFF08C)});
    line.Paint();
    line.Hide();
    return line;
}

float GameProjectile::HeightOf(float distance)
{
    constexpr float heightMin = 0, heightMax = 5, distanceMin = 35, distanceMax = 70;
    return heightMin + (heightMax - heightMin) * std::clamp((distance - distanceMin) / (distanceMax - distanceMin), 0.0f, 1.0f);
}

void GameProjectile::Hide()
{
    m_from = m_to = Vec3(0);
    GetObject().SetActive(false);
}

void GameProjectile::Set(const Vec3& from, const Vec3& to)
{
    if (from == m_from && to == m_to) return;
    m_from = from;
    m_to = to;
    const float distance = glm::distance(from, to);
    GetObject().SetActive(distance > 0);
    if (distance <= 0) return;
    constexpr float kHead = 2;
    const Vec3 ahead = (to - from) / distance, raised = kUp * (HeightOf(distance) + kAboveGround);
    const Quat turn = LookAlong(ahead);
    m_shaft->SetPosition((from + to - ahead * kHead) / 2.0f + raised);
    m_shaft->SetRotation(turn);
    m_shaft->SetLocalScale({1, 1, std::max(distance - kHead, 0.1f)});
    m_head->SetPosition(to - ahead * kHead + raised);
    m_head->SetRotation(turn);
    m_shot->SetActive(false);
    m_flash = 1;
}

void GameProjectile::SetHighlighted(bool isHighlighted)
{
    if (std::exchange(m_isHighlighted, isHighlighted) != isHighlighted) Paint();
}

void GameProjectile::Paint()
{
    for (const auto& piece : {m_shaft, m_head}) PaintPiece(*piece, ColorOf(m_isPlayer, m_isHighlighted), RimOf(m_isPlayer));
}

void GameProjectile::Flash() { m_flash = 0; }

void GameProjectile::Update()
{
    constexpr float flashTime = 0.5f;
    if (m_flash >= 1) return;
    m_flash = std::min(m_flash + static_cast<float>(Clock::Frame()) / flashTime, 1.0f);
    m_shot->SetActive(m_flash < 1);
    const float height = HeightOf(glm::distance(m_from, m_to)) + 0.5f;
    m_shot->SetPosition(glm::mix(m_from, m_to, m_flash) + kUp * height);
}

} // namespace kelmor
