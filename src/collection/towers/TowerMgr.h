#pragma once

#include "collection/Hero.h"
#include "collection/towers/TowerRows.h"
#include "collection/units/Roster.h"
#include "collection/units/UnitRecords.h"
#include "player/Player.h"

#include <map>

// Defence towers that the player owns or has borrowed from allies.
//     TowerMgr& towers = player.Get<TowerMgr>();
//     if (const auto tower = towers.Find("ArrowTower")) level->SetText(tower->info.level);
//     towers.EvolveUnit("ArrowTower");                            one more star, for its stones
// In battles and on screens, a tower is represented by a hero: see CreateTempTowerHero.
namespace kelmor
{

struct Tower
{
    Tower(proto::TowerBlueprint blueprint) : info(std::move(blueprint)), uid(GetUid(info.type, info.donateOwner)) {}
    proto::TowerBlueprint info;
    std::string uid; // its type, preceded by the ally's id if it is borrowed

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
    void See(std::string_view uid); // also marks its new ranks as seen
    bool HasTowerStone() const;     // whether the player has any tower or tower stone

    // ---- as screens show them
    std::vector<UIAuxiliaryItemBaseInfo> GetAuxiliaryList() const; // those that can defend
    std::vector<UIAuxiliaryItemBaseInfo> GetItemList() const; // the player's towers, and those for which the player has stones
    // The player's tower, otherwise a new one; empty if the type is unknown. Also accepts the id of the tower's hero.
    std::optional<UIAuxiliaryItemDetailInfo> GetAuxiliaryDetail(std::string_view uid) const;
    std::optional<UIAuxiliaryItemDetailInfo> GetTowerDetail(const proto::TowerBlueprint& tower) const; // also of other players
    std::vector<UIHeroStatEntry> GetAuxiliaryItemStats(std::string_view uid) const;

    // ---- upgrades. They are applied at once and then sent to the server. False if the upgrade isn't possible.
    bool EvolveUnit(std::string_view type); // a star, for its stones
    // Experience; towers can't exceed the player's level.
    int RoomForExp(std::string_view uid) const;
    void AddExp(std::string_view uid, int exp);
    int RoomForStarExp(std::string_view uid) const; // until the tower has five stars
    void AddStarExp(std::string_view uid, int exp);

    // ---- updates from the server
    void Load(std::vector<proto::TowerBlueprint> blueprints);
    void UpdateBlueprints(std::vector<proto::TowerBlueprint> blueprints); // only changes these; announces higher ranks
    void HandleUpgradeTowerRsp(const proto::MsgTowerUpgradeRsp& news);
    void HandleUpgradeTowerStarRsp(const proto::MsgTowerStarEXRsp& news);

    // ---- receiving a tower that the player already owns raises its rank on the server. The new rank is shown with the tower
    std::optional<UIRankPromotedInfo> TakeRankUpTip(std::string_view type, int rank);
    void IgnoreRankUp(std::string_view type) { m_rankUpIgnore.insert(std::string(type)); } // doesn't announce the next rank
    bool HasNews() const { return !m_rankUpTips.empty() || m_towers.HasNew(); }

    // ---- events besides Towers::OnChanged
    inline static Event<const Tower&, const UIHeroLevelUpInfo&> onAuxiliaryLevelUp;
    inline static Event<const Tower&, const UIUnitEvolvedUpInfo&> onAuxiliaryStarUp;
    static void Announce(const Entry& before, const Entry& after, TowerChange why);

    static const ShootingTowerDef* GetDef(std::string_view type); // null if the type is unknown
    static const std::vector<ShootingTowerDef>& AllDefs();
    static std::string TypeOf(std::string_view heroDef); // the tower that this hero represents; empty if none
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

// Empty if the type is unknown.
std::optional<Hero> CreateTempTowerHero(const proto::TowerBlueprint& tower);

} // namespace kelmor
