#include "engine/Figure.h"

#include "engine/Engine.h"
#include "engine/FieldText.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/LayoutBuilder.h"
#include "engine/Log.h"
#include "engine/Renderer.h"
#include "engine/Text.h"
#include "engine/draw/SolidBuilder.h"

#include <algorithm>
#include <cctype>
#include <unordered_map>

namespace kelmor
{
namespace
{
using Dye = PuppetShape::Dye;
using Colors = std::map<std::string, Color>;

// Parses one line of a plan.
class Solid
{
public:
    Solid(const std::string& line, const Colors& colors)
    {
        for (std::string& word : Split(line, ' '))
            if (!word.empty()) m_words.push_back(std::move(word));
        if (m_words.size() < 2) throw std::runtime_error("a solid needs a colour");
        TakeColor(m_words[1], colors);
        for (m_next = 2; m_next < m_words.size();) TakeMeasure(m_words[m_next++]);
    }

    void AddTo(PuppetShape& shape, int part) const
    {
        std::vector<SolidFace> faces = Build();
        for (SolidFace& face : faces)
            for (Vec3& corner : face.corners) corner = m_at + m_turn * corner;
        shape.AddFaces(part, faces, m_dye);
        if (!m_mirrored) return;
        for (SolidFace& face : faces) {
            for (Vec3& corner : face.corners) corner.x = -corner.x;
            std::reverse(face.corners.begin(), face.corners.begin() + face.count); // mirroring has reversed the order
        }
        shape.AddFaces(part, faces, m_dye);
    }

private:
    void TakeColor(const std::string& word, const Colors& colors)
    {
        const std::size_t star = word.find('*');
        const std::string name = word.substr(0, star);
        if (name == "side" || name == "trim") {
            m_dye = name == "side" ? Dye::Side : Dye::Trim;
            m_color = kWhite;
        } else if (const auto known = colors.find(name); known != colors.end()) {
            m_color = known->second;
        } else if (const auto read = ParseColor(name)) {
            m_color = *read;
        } else {
            throw std::runtime_error("there is no colour '" + name + "'");
        }
        if (star == word.npos) return;
        const float shade = Parse<float>(word.substr(star + 1)).value_or(1);
        m_color = shade > 1 ? m_color.Mixed(kWhite, shade - 1) : (m_color * shade).WithAlpha(1);
    }

    std::vector<float> Numbers()
    {
        std::vector<float> numbers;
        for (; m_next < m_words.size(); ++m_next) {
            const auto number = Parse<float>(m_words[m_next]);
            if (!number) break;
            numbers.push_back(*number);
        }
        if (numbers.empty()) throw std::runtime_error("a number is missing");
        return numbers;
    }

    void TakeMeasure(const std::string& word)
    {
        if (word == "mirrored") {
            m_mirrored = true;
            return;
        }
        std::vector<float> n = Numbers();
        const float first = n[0];
        n.resize(3, first);
        if (word == "at")
            m_at = {n[0], n[1], n[2]};
        else if (word == "turn")
            m_turn = TurnOf({n[0], n[1], n[2]});
        else if (word == "size")
            m_size = {n[0], n[1], n[2]};
        else if (word == "top")
            m_top = Vec2{n[0], n[1]};
        else if (word == "band")
            m_band = first;
        else if (word == "sides")
            m_sides = std::clamp(static_cast<int>(first), 3, 32);
        else
            throw std::runtime_error("solids have no '" + word + "'");
    }

    std::vector<SolidFace> Build() const
    {
        SolidBuilder build;
        const std::string& kind = m_words[0];
        if (kind == "prism:") {
            // A flat side faces forward. The size is measured between opposite flat sides.
            const int sides = m_sides ? m_sides : 6;
            const float turn = kTurn / 2 / static_cast<float>(sides), wide = 0.5f / std::cos(turn);
            const Vec2 low = Vec2(m_size.x, m_size.z) * wide, high = m_top ? *m_top * wide : low;
            build.Taper(Vec3(0), low, high, m_size.y, sides, m_color, turn, true, true);
        } else if (kind == "ball:") {
            build.Ball(Vec3(0), m_size * 0.5f, m_sides ? m_sides : 8, m_color);
        } else if (kind == "ring:") {
            BuildRing(build);
        } else {
            throw std::runtime_error("there is no solid '" + kind + "'");
        }
        return std::move(build.faces);
    }

    void BuildRing(SolidBuilder& build) const
    {
        const int sides = m_sides ? m_sides : 8;
        const float depth = m_size.z == m_size.x ? m_band : m_size.z;
        const auto at = [&](int i, float less, float z) {
            const float angle = kTurn * (static_cast<float>(i) + 0.5f) / static_cast<float>(sides);
            return Vec3(std::sin(angle) * (m_size.x / 2 - less), std::cos(angle) * (m_size.y / 2 - less), z);
        };
        const float back = -depth / 2, front = depth / 2;
        for (int i = 0; i < sides; ++i) {
            build.Quad(at(i, 0, front), at(i, 0, back), at(i + 1, 0, back), at(i + 1, 0, front), m_color);
            build.Quad(at(i, m_band, back), at(i, m_band, front), at(i + 1, m_band, front), at(i + 1, m_band, back), m_color);
            build.Quad(at(i, 0, back), at(i, m_band, back), at(i + 1, m_band, back), at(i + 1, 0, back), m_color);
            build.Quad(at(i, m_band, front), at(i, 0, front), at(i + 1, 0, front), at(i + 1, m_band, front), m_color);
        }
    }

    std::vector<std::string> m_words;
    std::size_t m_next = 0;
    Color m_color;
    Dye m_dye = Dye::Own;
    Vec3 m_at{0}, m_size{1};
    Quat m_turn = kNoTurn;
    std::optional<Vec2> m_top;
    float m_band = 0.1f;
    int m_sides = 0;
    bool m_mirrored = false;
};

void Refuse(const FigurePlan::Line& line, std::string_view why) { LogError("{}:{}: {}", line.file.Text(), line.number, why); }

std::shared_ptr<const FigureShape> Build(const FigurePlan& plan, const Colors& colors)
{
    const auto shape = std::make_shared<FigureShape>();
    for (const FigurePlan::Part& part : plan.parts) {
        std::vector<float> numbers;
        for (const std::string& word : Split(part.joint.text, ' '))
            if (const auto number = Parse<float>(word)) numbers.push_back(*number);
        if (numbers.size() != 3 && numbers.size() != 6)
            Refuse(part.joint, "a joint is written as three numbers, or as three numbers, 'turn' and three more");
        numbers.resize(6);
        const int place = shape->AddPart(part.name, shape->Find(part.parent), {numbers[0], numbers[1], numbers[2]});
        shape->rests.push_back(TurnOf({numbers[3], numbers[4], numbers[5]}));
        for (const FigurePlan::Line& solid : part.solids) {
            try {
                Solid(solid.text, colors).AddTo(*shape, place);
            } catch (const std::exception& failure) {
                Refuse(solid, failure.what());
            }
        }
    }
    return shape;
}

// Returns the shape for a plan. It is cached while in use.
std::shared_ptr<const FigureShape> ShapeOf(const FigurePlan& plan, const Colors& colors)
{
    static std::unordered_map<std::string, std::weak_ptr<const FigureShape>> shapes;
    std::string key;
    for (const auto& [name, color] : colors) key += name + ColorText(color);
    for (const FigurePlan::Part& part : plan.parts) {
        key += '\n' + part.name + '<' + part.parent + ' ' + part.joint.text;
        for (const FigurePlan::Line& solid : part.solids) key += '\n' + solid.text;
    }
    auto& known = shapes[key];
    std::shared_ptr<const FigureShape> shape = known.lock();
    if (!shape) known = shape = Build(plan, colors);
    return shape;
}

// ---- movements

Vec3 ValueAt(const std::vector<AnimationClip::Key>& keys, float time)
{
    if (keys.empty()) return Vec3(0);
    const auto next = std::ranges::find_if(keys, [time](const AnimationClip::Key& key) { return key.time > time; });
    if (next == keys.begin()) return next->value;
    const AnimationClip::Key& last = *(next - 1);
    if (next == keys.end()) return last.value;
    const float share = (time - last.time) / (next->time - last.time);
    return last.value + (next->value - last.value) * (share * share * (3 - 2 * share)); // limbs accelerate and slow down
}

Puppet::Pose Between(const Puppet::Pose& a, const Puppet::Pose& b, float share)
{
    const float near = glm::dot(a.turn, b.turn) < 0 ? -share : share;
    return {glm::normalize(a.turn * (1 - share) + b.turn * near), a.shift + (b.shift - a.shift) * share, a.size};
}
} // namespace

const FigureShape::Poses& FigureShape::Motion(const AnimationClip& clip) const
{
    const auto known = motions.find(clip.number);
    if (known != motions.end()) return known->second;
    const auto moments = static_cast<std::size_t>(std::ceil(clip.length * kMoments)) + 1;
    Poses& poses = motions[clip.number];
    poses.resize(moments * parts.size());
    for (std::size_t part = 0; part < parts.size(); ++part) {
        const auto* track = FindIn(clip.tracks, Name(parts[part].name), &AnimationClip::Track::part);
        for (std::size_t moment = 0; moment < moments; ++moment) {
            Puppet::Pose& pose = poses[moment * parts.size() + part];
            pose.turn = rests[part];
            if (!track) continue;
            const float time = std::min(static_cast<float>(moment) / kMoments, clip.length);
            pose.turn = pose.turn * TurnOf(ValueAt(track->turns, time));
            pose.shift = ValueAt(track->shifts, time);
        }
    }
    return poses;
}

// ---- the plan's text

FigurePlan::Part* FigurePlan::Find(std::string_view name) { return FindIn(parts, name, &Part::name); }

static FigurePlan::Line LineOf(const FieldText& field, std::string text)
{
    const auto [file, number] = LayoutBuilder::PlaceOf(field);
    return {std::move(text), file, number};
}

static bool ReadParts(const FieldText& text, FigurePlan& plan, const std::string& parent)
{
    for (const auto& [name, line] : text.Members()) {
        if (!std::isupper(static_cast<unsigned char>(name.front()))) {
            FigurePlan::Part* owner = plan.Find(parent);
            if (!owner) return line.Refuse("a solid belongs to a part");
            if (name == "bare")
                owner->solids.clear();
            else
                owner->solids.push_back(LineOf(line, fmt::format("{}: {}", name, line.Text())));
            continue;
        }
        FigurePlan::Part* part = plan.Find(name);
        if (!part) {
            if (line.Text().empty()) {
                line.Refuse(fmt::format("there is no part '{0}' yet; a new one needs a position, as in '{0}: 0 0.5 0'", name));
                continue;
            }
            part = &plan.parts.emplace_back(FigurePlan::Part{std::string(name), parent, {}, {}});
        }
        if (!line.Text().empty()) part->joint = LineOf(line, line.Text());
        if (!ReadParts(line, plan, std::string(name))) return false;
    }
    return true;
}
bool ReadField(const FieldText& text, FigurePlan& plan) { return ReadParts(text, plan, ""); }

bool ReadField(const FieldText& text, std::map<std::string, Color>& colors)
{
    bool isClear = true;
    for (const auto& [name, line] : text.Members()) isClear &= ReadField(line, colors[std::string(name)]);
    return isClear;
}

// ---- the figure

void Figure::Describe(Type<Self>& type) { type.Fields<&Self::parts, &Self::colors>(); }

void Figure::FieldsSet()
{
    m_figure = ShapeOf(parts, colors);
    SetShape(m_figure);
    for (std::size_t i = 0; i < m_figure->rests.size(); ++i) Poses()[i].turn = m_figure->rests[i];
}

void Figure::Enabled()
{
    Puppet::Enabled();
    m_player = GetObject().GetAbove<AnimationPlayer>(true);
    m_renderer = GetObject().Get<Renderer>();
    m_looks = 0;
    m_now = {};
    m_before.clear();
}

void Figure::TakeLook(const Renderer& renderer)
{
    static const MaterialKey kDye{"_Dye"}, kDecay{"_Decay"}, kBrightness{"_Brightness"}, kCover{"_Cover"};
    const auto number = [&](MaterialKey key, float otherwise) {
        if (renderer.Overrides().Has(key)) return renderer.Overrides().Number(key);
        const MaterialPtr material = renderer.SharedMaterial();
        return material && material->Has(key) ? material->Number(key) : otherwise;
    };
    Look look = GetLook();
    if (renderer.Overrides().Has(kDye))
        look.side = renderer.Overrides().GetColor(kDye);
    else if (const MaterialPtr material = renderer.SharedMaterial(); material && material->Has(kDye))
        look.side = material->GetColor(kDye);
    const Color color = renderer.MainColor();
    look.tint = color.WithAlpha(color.WithAlpha(1) == kWhite ? 0 : number(kCover, 0.45f));
    if (const float brightness = number(kBrightness, 1); look.tint.a == 0 && brightness != 1)
        look.tint = (brightness < 1 ? kBlack : kWhite).WithAlpha(std::min(std::abs(brightness - 1), 1.0f));
    look.solidity = std::clamp(color.a * (1 - number(kDecay, 0)), 0.0f, 1.0f);
    SetLook(look);
}

void Figure::TakePose()
{
    if (m_renderer && std::exchange(m_looks, m_renderer->Changes()) != m_renderer->Changes()) TakeLook(*m_renderer);
    if (!m_player || !m_figure) return;
    constexpr double kGlide = 0.12; // seconds to blend into another movement
    const AnimationPlayer::Moment now = m_player->Now();
    if (now.clip == m_now.clip && now.time == m_now.time && m_before.empty()) return;
    const bool isOther = now.clip != m_now.clip || (now.clip && !now.clip->loops && now.time < m_now.time);
    if (isOther && m_now.clip) {
        m_before = Poses();
        m_since = Clock::Game();
    }
    m_now = now;
    if (!now.clip) return;

    const FigureShape::Poses& motion = m_figure->Motion(*now.clip);
    std::vector<Puppet::Pose>& poses = Poses();
    const std::size_t count = poses.size(), last = motion.size() / std::max(count, std::size_t{1}) - 1;
    const float at = now.time * FigureShape::kMoments;
    const std::size_t moment = std::min(static_cast<std::size_t>(at), last), next = std::min(moment + 1, last);
    const auto glide = static_cast<float>(std::min((Clock::Game() - m_since) / kGlide, 1.0));
    for (std::size_t i = 0; i < count; ++i) {
        poses[i] = Between(motion[moment * count + i], motion[next * count + i], at - static_cast<float>(moment));
        if (glide < 1 && i < m_before.size()) poses[i] = Between(m_before[i], poses[i], glide);
    }
    if (glide >= 1) m_before.clear();
    Moved();
}

} // namespace kelmor
