#include "battle/army/PlainTroop.h"

#include "battle/army/Army.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/draw/Theme.h"

#include <cmath>

namespace kelmor
{
namespace
{
constexpr Color kSkin = Color::Hex(0xE6BE94), kSteel = Color::Hex(0xB9C2CC), kLeather = Color::Hex(0x6B4A2E);
enum Part
{
    Trunk,
    Head,
    ArmLeft,
    LegLeft,
    ArmRight,
    LegRight
};

std::shared_ptr<const PuppetShape> MakeBody(bool isLeader, bool isArcher)
{
    const auto shape = std::make_shared<PuppetShape>();
    const auto add = [&](int part, PuppetShape::Dye dye, auto build) {
        SolidBuilder solid;
        build(solid);
        shape->AddFaces(part, solid.faces, dye);
    };
    const int trunk = shape->AddPart("Trunk", -1, {0, 0.6f, 0});
    add(trunk, PuppetShape::Dye::Side, [](SolidBuilder& solid) {
        solid.Taper({0, -0.12f, 0}, {0.32f, 0.24f}, {0.24f, 0.17f}, 0.56f, 8, kWhite, 0.4f, true, true);
    });
    const int head = shape->AddPart("Head", trunk, {0, 0.45f, 0});
    add(head, PuppetShape::Dye::Own, [&](SolidBuilder& solid) {
        solid.Ball({0, 0.27f, 0}, Vec3(0.26f), 8, kSkin);
        solid.Taper({0, 0.3f, 0}, Vec2(0.3f), isLeader ? Vec2(0.2f) : Vec2(0), 0.3f, 8, isLeader ? theme::kGold : kSteel);
    });
    if (isLeader)
        add(trunk, PuppetShape::Dye::Side, [](SolidBuilder& solid) { // a cloak
            solid.Taper({0, -0.45f, -0.2f}, {0.34f, 0.08f}, {0.22f, 0.06f}, 0.85f, 6, kWhite, 0, true, true);
        });
    for (const float side : {-1.0f, 1.0f}) {
        const int arm = shape->AddPart(side < 0 ? "ArmLeft" : "ArmRight", trunk, {0.28f * side, 0.36f, 0});
        add(arm, PuppetShape::Dye::Own, [&](SolidBuilder& solid) {
            solid.Block({0, -0.42f, 0}, {0.12f, 0.44f, 0.12f}, kSkin, true);
            if (isArcher && side < 0) {
                for (const float end : {-1.0f, 1.0f})
                    solid.Taper({0, -0.4f + (end < 0 ? -0.55f : 0.0f), 0.18f - 0.06f * end}, {0.03f, 0.04f}, {0.03f, 0.04f},
                                0.55f, 4, kLeather, 0, true, true);
            } else if (!isArcher) {
                if (side < 0)
                    solid.Taper({0, -0.46f, 0.12f}, {0.28f, 0.05f}, {0.28f, 0.05f}, 0.56f, 8, kLeather, 0, true, true);
                else
                    solid.Taper({0, -0.42f, 0.05f}, {0.035f, 0.05f}, {0.08f, 0.02f}, 1.15f, 4, kSteel, 0, true, true);
            }
        });
        const int leg = shape->AddPart(side < 0 ? "LegLeft" : "LegRight", trunk, {0.12f * side, -0.08f, 0});
        add(leg, PuppetShape::Dye::Own, [](SolidBuilder& solid) {
            solid.Taper({0, -0.52f, 0}, {0.12f, 0.14f}, {0.1f, 0.1f}, 0.52f, 6, kLeather, 0, true, true);
        });
    }
    return shape;
}

const std::shared_ptr<const PuppetShape>& BodyOf(bool isLeader, bool isArcher)
{
    static const std::shared_ptr<const PuppetShape> bodies[]{MakeBody(false, false), MakeBody(false, true),
                                                             MakeBody(true, false), MakeBody(true, true)};
    return bodies[isLeader * 2 + isArcher];
}
} // namespace

void PlainTroop::Show(Army& army)
{
    m_army = army;
    constexpr int kSoldiers = 12, kInRow = 4;
    for (int i = 0; i <= kSoldiers; ++i) {
        Object& object = Object::Make(i == 0 ? "leader" : "soldier", &GetObject());
        const int place = i - 1;
        Figure figure;
        if (i > 0)
            figure.place = {(static_cast<float>(place % kInRow) - 1.5f) * 1.5f, 0,
                            -1.7f - 1.35f * static_cast<float>(place / kInRow)};
        object.SetLocalPosition(figure.place);
        if (i == 0) object.SetLocalScale(Vec3(army.IsBoss ? 3.4f : 1.65f));
        figure.body = object.Add<Puppet>();
        figure.body->SetShape(BodyOf(i == 0, army.ICO_IsRanged()));
        figure.body->SetLook({.side = Color::Hex(army.ICO_Team == proto::TEAM_FRIEND ? 0x2B73FF : 0xFF4227)});
        figure.stride = static_cast<float>(i) * 1.7f;
        m_figures.push_back(figure);
    }
    On(army.ICO_OnBasicAbilityFired, &PlainTroop::Swing);
}

void PlainTroop::LateUpdate()
{
    if (!m_army) return;
    const auto seconds = static_cast<float>(Clock::Frame());
    m_swing += seconds;
    // The soldiers are the health one sees.
    const float share = static_cast<float>(m_army->Health()) / static_cast<float>(std::max(m_army->ICO_Stats.MaxHp(), 1));
    const auto standing = static_cast<std::size_t>(std::ceil(share * static_cast<float>(m_figures.size() - 1)));
    for (std::size_t i = 0; i < m_figures.size(); ++i) {
        if (i > standing || !m_army->IsAlive()) m_figures[i].isDown = true;
        Move(m_figures[i], i == 0, seconds);
    }
}

void PlainTroop::Move(Figure& figure, bool isLeader, float seconds)
{
    if (!figure.body || !figure.body->IsActive()) return;
    Puppet& body = *figure.body;
    std::vector<Puppet::Pose>& poses = body.Poses();
    if (figure.isDown) {
        figure.fallen += seconds;
        const float down = std::min(figure.fallen * 3, 1.0f);
        body.GetObject().SetLocalRotation(TurnAbout(kRight, -85 * down * down));
        Puppet::Look look = body.GetLook();
        look.solidity = std::clamp(2.6f - figure.fallen, 0.0f, 1.0f);
        body.SetLook(look);
        if (look.solidity <= 0) body.GetObject().SetActive(false);
        return;
    }
    const bool walks = m_army->IsMoving();
    if (!walks && m_swing > 1 && !isLeader && figure.stride == 0) return;
    if (walks) figure.stride += seconds * 9;
    const float step = walks ? std::sin(figure.stride) * 34 : 0;
    const float blow = m_swing < 0.6f ? std::sin(m_swing / 0.6f * 3.1416f) * 130 : 0;
    poses[LegLeft].turn = TurnAbout(kRight, step);
    poses[LegRight].turn = TurnAbout(kRight, -step);
    poses[ArmLeft].turn = TurnAbout(kRight, -step * 0.6f - 20);
    poses[ArmRight].turn = TurnAbout(kRight, step * 0.6f - 25 - blow);
    poses[Trunk].shift = {0, walks ? std::abs(std::cos(figure.stride)) * 0.05f : 0, 0};
    body.Moved();
}

} // namespace kelmor
