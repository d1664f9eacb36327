#include "battle/deploy/DeployWays.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/flow/CreateArmy.h"
#include "battle/flow/DeployArea.h"
#include "engine/Geometry.h"
#include "player/UserMgr.h"

namespace kelmor
{
namespace
{
// The way along the army's row or column, then to its place beside the enemy. Two armies that walk towards each other keep to
// their left.
std::vector<Vec3> WayOf(const Army& army, const TargetInfo& pair)
{
    constexpr float kOn = 3;
    const ArmyAI& target = *pair.Target;
    const proto::Team enemy = target.MyArmy->ICO_Team;
    const Vec3 place = TargetMgr::GetSlotPosition(target, pair.SlotNum),
               end = place + Direction(target.Position() - place) * kOn;
    const DeployGridPosition cell = DeployArea::CellOf(enemy, place);
    const bool isInFront = pair.SlotNum == 1;
    const Vec3 turn =
        isInFront ? PlaceOf(army.ICO_Team, cell.y, army.ICO_DeployCol()) : PlaceOf(enemy, army.ICO_DeployRow(), cell.x);
    const Vec3 ahead = Battlefield::GetMarchDirection(army.ICO_Team), aside = isInFront ? Vec3(-ahead.z, 0, ahead.x) : Vec3(0);
    return {army.Position() + aside, turn + aside, place + aside, end + aside};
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
    const bool isWanted = !Battle::Current().isDefence && // there is no enemy yet
                          (army.ICO_Team == proto::TEAM_FRIEND || UserMgr::EnemyDeployTargetLines);
    const bool isPlaced = army.IsPositionValid() && !army.IsMine();
    const bool isShown = isWanted && isPlaced && mind && !mind->HideIndicators && army.IsAlive() && !army.IsHidden();
    const TargetInfo* pair = isShown ? TargetMgr::GetDeployTargetFor(*mind) : nullptr;
    const bool isLost = pair && !pair->Target->MyArmy->IsPositionValid(); // its target is being moved
    if (isLost) pair = nullptr;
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
        } else if (isShown && !isLost && !army.IsRanged() && TargetMgr::IsClearPath(*mind)) {
            points = {from, from + Battlefield::GetMarchDirection(army.ICO_Team) * kJustAhead};
        }
    }
    constexpr float kQuick = 6.5f; // the ways of fast armies are drawn faster
    const bool isKnown = pair && way.target == pair->Target && way.slot == pair->SlotNum;
    way.path->Set(std::move(points), style, !pair ? 50 : isKnown ? 0 : army.ArmySpeed() > kQuick ? 160 : 100);
    if (!isLost) {
        way.target = pair ? pair->Target : Ref<ArmyAI>();
        way.slot = pair ? pair->SlotNum : 0;
    }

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
