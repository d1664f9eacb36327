#include "collection/towers/UnitsProvider.h"

#include "collection/items/ItemDef.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Performance.h"
#include "collection/units/ProgressTables.h"
#include "player/Lock.h"
#include "player/Player.h"
#include "player/Price.h"

namespace kelmor
{
using namespace proto;

TowerMgr& UnitsProvider::Towers() { return Me().Get<TowerMgr>(); }

void UnitsProvider::Created()
{
    On(TowerMgr::Towers::OnChanged, &Self::RosterChanged);
    On(Player::OnPlayerItemChanged, &Self::Renew);
    On(Player::OnPlayerLevelChanged, &Self::Renew);
}

void UnitsProvider::RosterChanged(const TowerMgr::Entry& before, const TowerMgr::Entry& after, TowerChange)
{
    if (!before || !after) SomebodyCameOrWent();
    Renew();
}

UnitsProvider& UnitsProvider::Collection() { return Show(false); }
UnitsProvider& UnitsProvider::Defence() { return Show(true); }

UnitsProvider& UnitsProvider::Show(bool isDefence)
{
    UnitsProvider& units = Instance();
    if (std::exchange(units.m_isDefence, isDefence) != isDefence) units.OthersThanBefore();
    return units;
}

std::vector<UIHeroSelectInfo> UnitsProvider::List()
{
    std::vector<UIHeroSelectInfo> rows;
    for (const UIAuxiliaryItemBaseInfo& tower : m_isDefence ? Towers().GetAuxiliaryList() : Towers().GetItemList())
        rows.push_back({.id = tower.id,
                        .level = tower.level,
                        .starRating = tower.starRating,
                        .colorRank = tower.colorRank,
                        .icon = tower.icon,
                        .heroState = tower.invalid ? HERO_STATE_INACTIVE : HERO_STATE_READY,
                        .CanBeSummoned = tower.canUnLock,
                        .notice = tower.dotNotice,
                        .towerType = tower.type});
    return rows;
}

UIAuxiliaryItemDetailInfo UnitsProvider::Load(const std::string& uid) const
{
    return uid.empty() ? UIAuxiliaryItemDetailInfo() : Towers().GetAuxiliaryDetail(uid).value_or(UIAuxiliaryItemDetailInfo());
}

UnitLook UnitsProvider::Look()
{
    const UIAuxiliaryItemDetailInfo& tower = Current();
    const ResUnitColorInfo* color = GetUnitColor(tower.rarity);
    const ShootingTowerDef* def = TowerMgr::GetDef(tower.type);
    return {.id = tower.id,
            .name = tower.name,
            .profession = color ? color->Desc : std::string(),
            .star = tower.starRating,
            .power = tower.power,
            .model = Performing(
                {.name = tower.model, .scale = def ? def->modelScale : 1, .range = color ? color->FrameColor : kClear},
                tower.specialSkill.name),
            .iconRarity = color ? color->Icon : std::string(),
            .locTagRarityDesc = color ? color->Desc : std::string(),
            .isOwned = !tower.invalid,
            .canSummon = tower.invalid && tower.starExp >= GetUnlockStoneCount(tower.starRating)};
}

bool UnitsProvider::SummonHero()
{
    const UIAuxiliaryItemDetailInfo& tower = Current();
    const Price stones{GameItem, GetUnlockStoneCount(tower.starRating), ItemMgr::GetHeroStoneId(tower.type)};
    if (!tower.invalid || !ItemMgr::GetInfo(stones.item)) return false;
    if (!stones.IsHeld()) {
        Toast(Text("ERROR/NOT_ENOUGH", {stones.Name().Shown()}), MessageType::Warning);
        return false;
    }
    m_summon.Join<MSG_UNIT_UNLOCK_REQ>({.unitId = tower.type, .isTower = true, .itemId = stones.item, .count = stones.amount});
    return true;
}

std::optional<Text> GetUnitExistlock(SpellUnitType type)
{
    const ResUnitLock* row = GetUnitLock(type);
    if (!row) return {};
    if (!row->node.empty() && !Lock{.node = row->node.c_str()}.IsOpen()) return Text(row->nodeTip, {row->node});
    if (!Lock{.level = row->levelReq}.IsOpen()) return Text(row->levelTip, {std::to_string(row->levelReq)});
    if (type != SUT_TOWER || !UnitsProvider::Towers().HasTowerStone()) return Text(row->noItemTip);
    return {};
}

} // namespace kelmor
