#pragma once

#include "collection/heroes/HeroTables.h"
#include "collection/heroes/Teams.h"
#include "collection/units/Roster.h"
#include "collection/units/UnitRecords.h"
#include "player/Player.h"
#include "player/Price.h"

// The heroes of a player, their teams and their upgrades.
//     HeroMgr& heroes = Me().Get<HeroMgr>();
//     if (const auto hero = heroes.Find("HC001")) power->SetText(hero->info.power);
//     heroes.Evolve("HC001");                                     one more star, paid with stones
//     On(HeroMgr::Heroes::OnChanged, &Self::Refresh);             the hero before and after, and the reason
namespace kelmor
{

enum class HeroChange
{
    Loaded, // all heroes have been loaded
    Other,  // not announced to the player
    NewHero,
    LevelUp,
    ImproveRarity,  // a star
    ImproveQuality, // a rank
    UseEquip,
    AbilityLeveling,
    UnlockCmdAbility,
    AwakeningLevelUp,
    BindinTroop,
    Power,
    Removed
};

class HeroMgr : public HeroTables, public BattleTeams
{
public:
    using Heroes = Roster<Hero, HeroChange>;
    using Entry = Heroes::Entry;

    explicit HeroMgr(Player& player) : m_player(&player) {}

    // ---- the heroes, in the order in which the player got them
    Entry Find(std::string_view id) const { return m_heroes.Find(id); }
    const std::vector<Entry>& All() const { return m_heroes.All(); }
    std::vector<Entry> ReadyHeroes() const; // heroes that can fight
    bool IsNew(std::string_view id) const { return m_heroes.IsNew(id); }
    void See(std::string_view id) { m_heroes.See(id); }
    // Also finds the tower of the player's defence. With `create`, returns a new hero if the player doesn't own this one.
    Entry GetHero(std::string_view id, bool create = false) const;
    static proto::MemHero GetSummonedHeroInfo(std::string_view id, proto::HeroState state = proto::HERO_STATE_READY);

    // ---- all heroes together
    int GetTotalMaxPower() const;
    int GetMaxHeroPower() const;
    int GetMaxHeroLevel() const;
    int GetMaxTeamPower() const;    // of the stored teams
    int GetAvgTopHeroLevel() const; // the average power of the ten strongest
    int GetReadyHeroCount(int defaultStar) const;
    std::vector<Entry> GetPlayerDefaultStarHeros(int star) const;
    // Terms such as "star:3", "color:2" and "level:10" are minimums; the hero must also be ready. Without terms, all heroes
    // pass.
    static bool FilterHeroFormula(const Hero& hero, const std::vector<std::string>& terms);
    std::vector<Entry> GetFilterHeros(const std::vector<std::string>& terms) const;

    // ---- upgrades. They are applied at once and then sent to the server. False if the upgrade isn't possible.
    bool Evolve(std::string_view id);                   // a star, for the hero's stones
    bool Promote(std::string_view id);                  // a rank; needs all equipment
    bool Equip(std::string_view id, int slot);          // puts on the item for this slot, counted from 1
    bool Summon(std::string_view id);                   // revives a statue, or calls a hero for stones
    bool UpgradeAbility(std::string_view id, int slot); // costs mana
    // The price of the ability's next level; empty if the hero can't reach it now.
    static std::optional<Price> GetAbilityPrice(const Hero& hero, int slot);
    void ChangeSkin(std::string_view id, int slot);
    // Requests an office, paid with items. When the server grants it, heroCmdUnlocked is raised.
    bool UnlockCommander(std::string_view id, bool isSolo);
    int RoomForExp(std::string_view id) const; // limited by the player's level
    void AddExp(std::string_view id, int exp);

    // ---- updates from the server
    void Load(std::vector<proto::MsgHeroInfo> heroes);
    void AddHero(Hero hero, HeroChange why = HeroChange::NewHero);  // has no effect if the player already owns the hero
    void UpdateHero(Hero hero, HeroChange why = HeroChange::Other); // has no effect if the player doesn't own the hero
    // Takes only these fields from an answer, because the others may be older than the player's latest changes.
    //     heroes.UpdateHero(answer.hero, HeroChange::Other, &proto::MemHero::egg);
    template <class... Fields>
    void UpdateHero(const proto::MemHero& told, HeroChange why, Fields proto::MemHero::*... fields)
    {
        const Entry known = Find(told.id);
        Hero hero = known ? *known : Hero{.info = told};
        ((hero.info.*fields = told.*fields), ...);
        UpdateHero(std::move(hero), why);
    }
    void RemoveHero(std::string_view id) { m_heroes.Remove(id, HeroChange::Removed); }
    void UpdateHeroPower(const std::vector<proto::HeroPowerInfo>& infos);
    void HeroBindinTroop(const std::vector<proto::MemHero>& heroes);
    void HeroAwakening(std::string_view id, proto::MemHero hero, std::string awakeningType = {}); // also shows it to the player

    // ---- events besides Heroes::OnChanged
    inline static Event<> heroListChanged;
    inline static Event<const Hero&> onUnlockedHeroAdd; // a hero has become ready to fight
    inline static Event<const Hero&, const UIHeroLevelUpInfo&> heroLevelUp;
    inline static Event<const Hero&, const UIHeroSummonedInfo&> getNewHero;
    inline static Event<const Hero&, const UIHeroEvolvedInfo&> heroEvolved;
    inline static Event<const Hero&, const UIHeroPromotedInfo&> heroPromoted;
    inline static Event<const Hero&, const UIHeroPromotedInfo&> heroCmdUnlocked; // with the office's ability
    inline static Event<const Hero&, const proto::HeroIngredient&> heroEquip;
    inline static Event<const std::vector<proto::HeroPowerInfo>&> heroPowerChanged;
    inline static Event<> heroAbilityLevelUp;
    static void Announce(const Entry& before, const Entry& after, HeroChange why);

private:
    Player* m_player;
    Heroes m_heroes;
};

// The stats that have increased, and the damage per second.
std::vector<UIHeroStatChangedEntry> Changes(const HeroStatsState& before, const HeroStatsState& after);

} // namespace kelmor
