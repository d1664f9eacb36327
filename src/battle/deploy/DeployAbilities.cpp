#include "battle/deploy/DeployAbilities.h"

#include "battle/CombatObjMgr.h"
#include "battle/army/ArmyTexts.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/ui/CombatArmyHUD.h"
#include "collection/abilities/AbilityLocalizationParser.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIFollow.h"

namespace kelmor
{
using namespace proto;

// A medallion whose tip points at the army that gets the bonus.
class DeployAbilityIndicator : public UIWidget
{
    PLAIN_COMPONENT(DeployAbilityIndicator)
    DeployAbilityIndicator() { SetSize({80, 80}); }

    struct Look
    {
        std::string icon;
        Vec2 toward{0, 1};
        bool helps = false, isHighlighted = false;
        bool operator==(const Look&) const = default;
    };
    void Show(const Look& look)
    {
        if (look == m_look) return;
        const bool begins = look.helps && !m_look.helps;
        m_look = look;
        Changed();
        if (!begins) return;
        GetObject().SetLocalScale(Vec3(1.5f));
        Tweens::Scale(GetObject(), Vec3(1), {.seconds = 0.25, .ease = Ease::OutBack, .name = "Pop"});
    }

private:
    void Draw(Canvas& canvas, const Rect& area) const override
    {
        const Vec2 middle = area.Center(), tip(m_look.toward.x, -m_look.toward.y), side(-tip.y, tip.x);
        const float radius = m_look.helps ? 28 : m_look.isHighlighted ? 22 : 16;
        const Color rim = m_look.helps ? theme::kGold : theme::kText.WithAlpha(0.55f);
        const float alpha = m_look.helps || m_look.isHighlighted ? 1 : 0.6f;
        canvas.Fill(Shape()
                        .From(middle + tip * (radius + 11))
                        .To(middle + side * (radius * 0.62f) + tip * (radius * 0.7f))
                        .To(middle - side * (radius * 0.62f) + tip * (radius * 0.7f))
                        .Close(),
                    rim);
        const Rect disc = Rect::Around(middle, Vec2(radius * 2));
        canvas.Fill(Shape::Oval(disc), Paint::Down({theme::kEdge.WithAlpha(alpha), theme::kPanelTop.WithAlpha(alpha)}));
        if (const TexturePtr picture = Atlas::Default()->Find(m_look.icon)) picture->Paint(canvas, disc.Grown(-5));
        if (!m_look.helps) canvas.Fill(Shape::Oval(disc), theme::kNight.WithAlpha(0.45f));
        canvas.Outline(Shape::Oval(disc), rim, m_look.isHighlighted ? 4.0f : 2.5f);
    }
    float Spill() const override { return 4; }
    Look m_look;
};

// ---- bonuses between armies

std::vector<DeployGridPosition> DeployAbilities::CellsHelpedBy(const Army& army)
{
    std::vector<DeployGridPosition> cells;
    const Ability* ability = army.ICO_Team == TEAM_FRIEND ? army.GetDeployAbility() : nullptr;
    if (!ability) return cells;
    for (const AbilityDeployTargetLoc side : ability->Data().GetDeployLocations())
        if (const auto cell = DeployArea::TargetToGrid(army.DeployCell(), side); DeployArea::IsInside(cell))
            cells.push_back(cell);
    return cells;
}

std::vector<DeployAbilities::Help> DeployAbilities::HelpFor(const Army& army)
{
    std::vector<Help> help;
    for (Army* other : CombatObjMgr::GetAllArmies()) {
        const auto cells = CellsHelpedBy(*other);
        if (army.ICO_Team == TEAM_FRIEND && Contains(cells, army.DeployCell()))
            help.push_back({other, other->GetDeployAbility()});
    }
    return help;
}

// ---- what is seen of it

void DeployAbilities::Created()
{
    On(DeployMgr::onPlaced, &DeployAbilities::Placed);
    for (const Army* army : CombatObjMgr::GetAllArmies())
        for (const Help& help : HelpFor(*army)) m_applied[army->ICO_Id].insert(help.by->ICO_Id);
}

void DeployAbilities::Destroyed()
{
    if (Engine::IsQuitting()) return;
    for (const Mark& mark : m_marks)
        if (mark.indicator) mark.indicator->GetObject().Parent()->Destroy();
}

DeployAbilities::Mark& DeployAbilities::Take(std::size_t number)
{
    if (number < m_marks.size()) return m_marks[number];
    Mark mark{.place = Object::Make("helped", &GetObject())};
    auto& follow = Object::Make("DeployAbilityIndicator", UIHudRoot::Current()).Add<UIFollow>();
    follow.diesWithTarget = false;
    follow.Follow(*mark.place);
    mark.indicator = Object::Make("medallion", &follow.GetObject()).Add<DeployAbilityIndicator>();
    return m_marks.emplace_back(mark);
}

void DeployAbilities::Update()
{
    const Camera* camera = Camera::Main();
    if (!UIHudRoot::Current() || !camera) return;
    const DeployMgr* deploying = DeployMgr::Current();
    const Army* seen = deploying ? deploying->Selected() : nullptr;
    std::size_t used = 0;
    for (const Army* army : CombatObjMgr::GetAllArmies())
        for (const DeployGridPosition& cell : CellsHelpedBy(*army)) {
            const Mark& mark = Take(used++);
            const Vec3 from = DeployArea::GridToWorld(army->DeployCell()), to = DeployArea::GridToWorld(cell);
            const Vec2 toward = Vec2(camera->WorldToScreen(to)) - Vec2(camera->WorldToScreen(from));
            const Army* helped = DeployArea::At(cell);
            // Without an army to help, it stays beside its own.
            mark.place->SetPosition(glm::mix(from, to, helped ? 0.5f : 0.28f));
            const bool isAcross = std::abs(toward.x) > std::abs(toward.y); // in steps: the camera sways
            mark.indicator->GetObject().Parent()->SetActive(true);
            mark.indicator->Show({.icon = army->GetDeployAbility()->Data().Icon,
                                  .toward = isAcross ? Vec2(toward.x > 0 ? 1 : -1, 0) : Vec2(0, toward.y > 0 ? 1 : -1),
                                  .helps = helped != nullptr,
                                  .isHighlighted = seen && (seen == army || seen == helped)});
        }
    for (; used < m_marks.size(); ++used) m_marks[used].indicator->GetObject().Parent()->SetActive(false);
}

void DeployAbilities::Placed()
{
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        std::set<int> now;
        for (const Help& help : HelpFor(*army)) now.insert(help.by->ICO_Id);
        std::set<int>& before = m_applied[army->ICO_Id];
        CombatArmyHUD* hud = now == before ? nullptr : CombatArmyHUD::Of(*army);
        const auto say = [&](const std::set<int>& all, const std::set<int>& known, std::string AbilityData::* text,
                             const Color& color) {
            for (const int id : all) {
                const Army* by = known.contains(id) ? nullptr : CombatObjMgr::GetArmy(id);
                const Ability* ability = by ? by->GetDeployAbility() : nullptr;
                if (!ability || !hud) continue;
                const std::string line = AbilityLocalizationParser::LocalizeAbilityData(
                    ability->Data().*text, ability->Level(), &by->ICO_Stats, by->ICO_TroopTacitParam());
                for (const std::string& piece : SplitLines(ReplaceAll(line, "\\n", "\n")))
                    if (!piece.empty()) hud->AddDeployText(piece, color);
            }
        };
        say(before, now, &AbilityData::DeployDeactivateText, ArmyTexts::ColorOfBuff(true));
        say(now, before, &AbilityData::DeployActivateText, ArmyTexts::ColorOfBuff(false));
        before = std::move(now);
    }
}

} // namespace kelmor
