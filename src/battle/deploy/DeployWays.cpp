#include "battle/deploy/DeployWays.h"

#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/deploy/DeployMgr.h"
#include "engine/Geometry.h"

namespace kelmor
{
namespace
{
// From where he stands to where he will strike.
std::vector<Vec3> WayOf(const Army& army, const TargetInfo& pair)
{
    const Vec3 from = army.Position(), enemy = pair.Target->Position();
    if (pair.TargetType == proto::COMBAT_PAIR_MATCHED) { // both come
        constexpr float kBetween = 1;
        return {from, glm::mix(from, enemy, 0.5f) - Direction(enemy - from) * kBetween};
    }
    const Vec3 ahead = Battlefield::GetMarchDirection(army.ICO_Team),
               slot = TargetMgr::GetSlotPosition(*pair.Target, pair.SlotNum);
    const Vec3 aside = Direction(enemy - slot);
    if (glm::dot(aside, ahead) > 0.7f) return {from, slot + aside * 3.0f}; // from the front
    return {from, slot - ahead * 5.0f, slot - ahead * 1.2f + aside * 1.2f, slot + aside * 4.0f};
}
} // namespace

void DeployWays::Created() { On(DeployMgr::onPlaced, &DeployWays::Shot); }

void DeployWays::Update()
{
    std::erase_if(m_ways, [](const auto& known) {
        const bool isGone = !CombatObjMgr::GetArmy(known.first);
        if (isGone && known.second.path) known.second.path->GetObject().Destroy();
        if (isGone && known.second.line) known.second.line->GetObject().Destroy();
        return isGone;
    });
    for (Army* army : CombatObjMgr::GetAllArmies()) {
        Way& way = m_ways[army->ICO_Id];
        if (!way.path) {
            const bool isOurs = army->ICO_Team == proto::TEAM_FRIEND;
            way = {GamePath::Create(GetObject(), isOurs), GameProjectile::Create(GetObject(), isOurs)};
        }
        Show(*army, way);
    }
}

void DeployWays::Show(Army& army, Way& way)
{
    constexpr float kJustAhead = 32, kShortOfTarget = 3;
    const ArmyAI* mind = CombatObjMgr::GetAI(army.ICO_Id);
    const bool isShown = mind && !mind->HideIndicators && army.IsAlive() && !army.IsHidden();
    const TargetInfo* pair = isShown ? TargetMgr::GetDeployTargetFor(*mind) : nullptr;
    std::vector<Vec3> points;
    auto style = GamePath::EndStyle::Normal;
    const Vec3 from = army.Position();
    if (pair && army.IsRanged()) {
        const Vec3 to = pair->Target->Position();
        way.line->Set(from, to - Direction(to - from) * kShortOfTarget);
    } else {
        way.line->Hide();
        if (pair) {
            points = WayOf(army, *pair);
            if (pair->BonusType == proto::COMBAT_PAIR_FLANK) style = GamePath::EndStyle::Flanking;
        } else if (isShown && !army.IsRanged() && TargetMgr::IsClearPath(*mind)) {
            points = {from, from + Battlefield::GetMarchDirection(army.ICO_Team) * kJustAhead};
        }
    }
    way.path->Set(std::move(points), style);

    const DeployMgr* deploying = DeployMgr::Current();
    const Army* seen = deploying ? deploying->Selected() : nullptr;
    const bool concerns = seen && (seen == &army || (pair && pair->Target->MyArmy.Get() == seen));
    way.path->SetHighlighted(concerns);
    way.path->SetPulsing(seen == &army && DeployMgr::IsMovingArmy());
    way.line->SetHighlighted(concerns);
}

void DeployWays::Shot()
{
    const DeployMgr* deploying = DeployMgr::Current();
    const Army* army = deploying ? deploying->Selected() : nullptr;
    if (const auto way = army ? m_ways.find(army->ICO_Id) : m_ways.end(); way != m_ways.end() && way->second.line)
        way->second.line->Flash();
}

} // namespace kelmor
