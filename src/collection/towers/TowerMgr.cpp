#include "collection/towers/TowerMgr.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/items/ItemDef.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/ProgressTables.h"
#include "config/SheetTable.h"
#include "engine/Find.h"
#include "net/Send.h"
#include "player/Price.h"

namespace kelmor
{
using namespace proto;

static SheetTable<ShootingTowerDef> s_defs{"ShootingTowerDef", &DescribeTower};

std::string Tower::GetUid(std::string_view type, std::string_view donateOwner)
{
    return donateOwner.empty() ? std::string(type) : fmt::format("{}_{}", donateOwner, type);
}

int TowerMgr::Stones(std::string_view type) const { return m_player->ItemCount(ItemMgr::GetHeroStoneId(type)); }

bool TowerMgr::HasTowerStone() const
{
    return std::ranges::any_of(AllDefs(),
                               [this](const ShootingTowerDef& def) { return Find(def.type) || Stones(def.type) > 0; });
}

// ---- deeds

// The reason for the event is the number that has grown.
void TowerMgr::Grow(const Tower& tower, TowerBlueprint grown)
{
    const TowerChange why = grown.star > tower.info.star     ? TowerChange::StarUp
                            : grown.level > tower.info.level ? TowerChange::LevelUp
                                                             : TowerChange::Other;
    m_towers.Put(std::move(grown), why);
}

bool TowerMgr::EvolveUnit(std::string_view type)
{
    const Entry tower = Find(type);
    const ResUnitStarExp* star = tower && tower->info.star < HERO_MAX_STAR ? GetUnitStar(tower->info.star) : nullptr;
    if (!star || star->expToNext < 1) return false;
    const std::string stone = ItemMgr::GetHeroStoneId(type);
    const int count = std::max(star->expToNext - tower->info.starExp, 0);
    if (!Spend({GameItem, count, stone})) return false;
    TowerBlueprint higher = tower->info;
    GainStarExp(higher, count, UnitStars());
    Grow(*tower, std::move(higher));
    const ItemDef* item = ItemMgr::GetInfo(stone);
    Send<MSG_TOWER_ADD_STAR_REQ>(
        {.type = std::string(type), .exp = item ? count * item->exp : 0, .itemId = stone, .itemCount = count}, Ahead);
    return true;
}

int TowerMgr::RoomForExp(std::string_view uid) const
{
    const Entry tower = Find(uid);
    return tower ? TowerLevels().Room({tower->info.level, tower->info.exp}, m_player->Level(), Ladder::OneShort) : 0;
}

void TowerMgr::AddExp(std::string_view uid, int exp)
{
    const Entry tower = Find(uid);
    if (!tower) return;
    TowerBlueprint better = tower->info;
    GainExp(better, exp, m_player->Level(), TowerLevels());
    Grow(*tower, std::move(better));
}

int TowerMgr::RoomForStarExp(std::string_view uid) const
{
    const Entry tower = Find(uid);
    return tower ? UnitStars().Room({tower->info.star, tower->info.starExp}, HERO_MAX_STAR, Ladder::Nothing) : 0;
}

void TowerMgr::AddStarExp(std::string_view uid, int exp)
{
    const Entry tower = Find(uid);
    if (!tower) return;
    TowerBlueprint better = tower->info;
    GainStarExp(better, exp, UnitStars());
    Grow(*tower, std::move(better));
}

// ---- messages from the server

void TowerMgr::Load(std::vector<TowerBlueprint> blueprints)
{
    m_towers.Replace({std::move_iterator(blueprints.begin()), std::move_iterator(blueprints.end())}, TowerChange::Loaded);
}

void TowerMgr::UpdateBlueprints(std::vector<TowerBlueprint> blueprints)
{
    for (TowerBlueprint& blueprint : blueprints) {
        Tower tower(std::move(blueprint));
        const Entry known = Find(tower.uid);
        const std::string lent = tower.IsLent() ? tower.uid : std::string();
        if (lent.empty()) KeepRankUpTip(known.get(), tower.info);
        m_towers.Put(std::move(tower), known ? TowerChange::Other : TowerChange::NewTower);
        if (!lent.empty()) m_towers.See(lent); // the page that would show it as new doesn't list it
    }
}

void TowerMgr::HandleUpgradeTowerRsp(const MsgTowerUpgradeRsp& news)
{
    const Entry known = Find(news.type);
    TowerBlueprint tower = known ? known->info : TowerBlueprint{.type = news.type, .star = 1, .level = news.lv, .colorRank = 1};
    tower.exp = news.exp;
    if (news.levelup) tower.level = news.lv;
    m_towers.Put(std::move(tower), known ? TowerChange::Other : TowerChange::NewTower);
}

void TowerMgr::HandleUpgradeTowerStarRsp(const MsgTowerStarEXRsp& news)
{
    const Entry known = Find(news.type);
    TowerBlueprint tower =
        known ? known->info : TowerBlueprint{.type = news.type, .star = news.star, .level = 1, .colorRank = 1};
    tower.starExp = news.exp;
    if (news.levelup) tower.star = news.star;
    if (known)
        Grow(*known, std::move(tower)); // announces a star that only the server has counted
    else
        m_towers.Put(std::move(tower), TowerChange::NewTower);
}

// ---- what a change has brought

static UIHeroStatsChangedInfo Told(const TowerBlueprint& before, const TowerBlueprint& after)
{
    UIHeroStatsChangedInfo info{.id = after.type};
    const auto was = CreateTempTowerHero(before), is = CreateTempTowerHero(after);
    if (const HeroDef* def = is ? HeroTables::GetDef(is->Id()) : nullptr) info.name = def->DisplayName;
    if (was && is) info.stats = Changes(was->stats, is->stats);
    return info;
}

void TowerMgr::Announce(const Entry& before, const Entry& after, TowerChange why)
{
    if (why == TowerChange::LevelUp)
        onAuxiliaryLevelUp(*after, {Told(before->info, after->info), before->info.level, after->info.level});
    if (why == TowerChange::StarUp)
        onAuxiliaryStarUp(*after, {Told(before->info, after->info), before->info.star, after->info.star,
                                   TowerPowerCalc(before->info), TowerPowerCalc(after->info)});
}

// Combines several new ranks into one message, if the first hasn't been shown yet. A new rank doesn't reduce the stars.
void TowerMgr::KeepRankUpTip(const Tower* known, TowerBlueprint& now)
{
    TowerBlueprint before = known ? known->info : now;
    if (!known) before.colorRank = 1;
    if (before.colorRank >= now.colorRank) return;
    if (const auto earlier = m_rankUpTips.find({now.type, before.colorRank}); earlier != m_rankUpTips.end())
        before.colorRank = earlier->second.colorRankOld;
    now.star = std::max(now.star, before.star);
    if (m_rankUpIgnore.erase(now.type) > 0) return;
    m_rankUpTips[{now.type, now.colorRank}] = {Told(before, now), before.colorRank, now.colorRank};
}

void TowerMgr::See(std::string_view uid)
{
    m_towers.See(uid);
    std::erase_if(m_rankUpTips, [&](const auto& tip) { return tip.first.first == uid; });
}

std::optional<UIRankPromotedInfo> TowerMgr::TakeRankUpTip(std::string_view type, int rank)
{
    auto tip = m_rankUpTips.extract({std::string(type), rank});
    return tip ? std::optional(std::move(tip.mapped())) : std::nullopt;
}

// ---- tables

const ShootingTowerDef* TowerMgr::GetDef(std::string_view type) { return s_defs.Find(type); }
const std::vector<ShootingTowerDef>& TowerMgr::AllDefs() { return s_defs.Rows(); }

std::string TowerMgr::TypeOf(std::string_view heroDef)
{
    const auto* def = FindIn(AllDefs(), heroDef, &ShootingTowerDef::heroDef);
    return !def || heroDef.empty() ? std::string() : def->type;
}

int TowerMgr::TowerPowerCalc(const TowerBlueprint& tower)
{
    return EvaluateHeroPower(PowerOf{.level = tower.level, .star = tower.star, .colorRank = tower.colorRank});
}

std::optional<Hero> CreateTempTowerHero(const TowerBlueprint& tower)
{
    const ShootingTowerDef* def = TowerMgr::GetDef(tower.type);
    if (!def) return {};
    return MakeHero({.id = def->heroDef,
                     .level = tower.level,
                     .colorRank = tower.colorRank,
                     .star = tower.star,
                     .abilityLevels = {tower.level, tower.level, 0, 0, 0},
                     .state = HERO_STATE_READY,
                     .power = TowerMgr::TowerPowerCalc(tower)});
}

} // namespace kelmor
