#pragma once

#include "collection/Hero.h"
#include "collection/towers/TowerRows.h"
#include "collection/units/Roster.h"
#include "collection/units/UnitRecords.h"
#include "player/Player.h"

#include <map>

// Defence towers that the player owns, or was lent by an ally.
//     TowerMgr& towers = player.Get<TowerMgr>();
//     if (const auto tower = towers.Find("ArrowTower")) level->SetText(tower->info.level);
//     towers.EvolveUnit("ArrowTower");                            one more star, for its stones
// A tower shows and fights as a hero does who stands for it: CreateTempTowerHero makes him.
namespace kelmor
{

struct Tower
{
    Tower(proto::TowerBlueprint blueprint) : info(std::move(blueprint)), uid(GetUid(info.type, info.donateOwner)) {}
    proto::TowerBlueprint info;
    std::string uid; // its type; with the ally's id before it if it is lent

    std::string_view Id() const { return uid; }
    void Settle(const Tower*) {}
    bool IsLent() const { return !info.donateOwner.empty(); }
    static std::string GetUid(std::string_view type, std::string_view donateOwner);
};

enum class TowerChange
{
    Loaded,
    Other,
    NewTower,
    LevelUp,
    StarUp
};

using UIUnitEvolvedUpInfo = UIHeroEvolvedInfo;

class TowerMgr
{
public:
    using Towers = Roster<Tower, TowerChange>;
    using Entry = Towers::Entry;

    explicit TowerMgr(Player& player) : m_player(&player) {}

    Entry Find(std::string_view uid) const { return m_towers.Find(uid); }
    const std::vector<Entry>& All() const { return m_towers.All(); }
    bool IsNew(std::string_view uid) const { return m_towers.IsNew(uid); }
    void See(std::string_view uid); // also what has been told of his ranks
    bool HasTowerStone() const;     // a tower, or a stone of one

    // ---- as screens show them
    std::vector<UIAuxiliaryItemBaseInfo> GetAuxiliaryList() const; // those that can defend
    std::vector<UIAuxiliaryItemBaseInfo> GetItemList() const;      // the player's own, and those whose stones are collected
    // As the player has it, or as it would begin; none for an unknown type. Also by the hero who stands for it.
    std::optional<UIAuxiliaryItemDetailInfo> GetAuxiliaryDetail(std::string_view uid) const;
    std::optional<UIAuxiliaryItemDetailInfo> GetTowerDetail(const proto::TowerBlueprint& tower) const; // anybody's
    std::vector<UIHeroStatEntry> GetAuxiliaryItemStats(std::string_view uid) const;

    // ---- deeds: done here first, then told to the server. False: it can't be done, and nothing has changed.
    bool EvolveUnit(std::string_view type); // a star, for its stones
    // No tower passes the player's level.
    int RoomForExp(std::string_view uid) const;
    void AddExp(std::string_view uid, int exp);
    int RoomForStarExp(std::string_view uid) const; // up to five stars
    void AddStarExp(std::string_view uid, int exp);

    // ---- what others have changed
    void Load(std::vector<proto::TowerBlueprint> blueprints);
    void UpdateBlueprints(std::vector<proto::TowerBlueprint> blueprints); // only these; tells of higher ranks
    void HandleUpgradeTowerRsp(const proto::MsgTowerUpgradeRsp& news);
    void HandleUpgradeTowerStarRsp(const proto::MsgTowerStarEXRsp& news);

    // ---- ranks rise on the server, when a tower comes that is there already: whoever shows its arrival tells of the rank, too
    std::optional<UIRankPromotedInfo> TakeRankUpTip(std::string_view type, int rank);
    void IgnoreRankUp(std::string_view type) { m_rankUpIgnore.insert(std::string(type)); } // the next one has been told
    bool HasNews() const { return !m_rankUpTips.empty() || m_towers.HasNew(); }

    // ---- what listeners hear besides Towers::OnChanged
    inline static Event<const Tower&, const UIHeroLevelUpInfo&> onAuxiliaryLevelUp;
    inline static Event<const Tower&, const UIUnitEvolvedUpInfo&> onAuxiliaryStarUp;
    static void Announce(const Entry& before, const Entry& after, TowerChange why);

    static const ShootingTowerDef* GetDef(std::string_view type); // null for an unknown one
    static const std::vector<ShootingTowerDef>& AllDefs();
    static std::string TypeOf(std::string_view heroDef); // whose tower he stands for; empty: nobody's
    static int TowerPowerCalc(const proto::TowerBlueprint& tower);

private:
    void KeepRankUpTip(const Tower* known, proto::TowerBlueprint& now);
    UIAuxiliaryItemBaseInfo ItemOf(const Tower& tower, const ShootingTowerDef& def, const HeroDef& who) const;
    int Stones(std::string_view type) const;
    void Grow(const Tower& tower, proto::TowerBlueprint grown);

    Player* m_player;
    Towers m_towers;
    std::map<std::pair<std::string, int>, UIRankPromotedInfo> m_rankUpTips; // by type and new rank
    std::set<std::string, std::less<>> m_rankUpIgnore;
};

// None for a type that no sheet knows.
std::optional<Hero> CreateTempTowerHero(const proto::TowerBlueprint& tower);

} // namespace kelmor
