#pragma once

#include "collection/heroes/HeroTables.h"
#include "collection/heroes/Teams.h"
#include "collection/units/Roster.h"
#include "collection/units/UnitRecords.h"
#include "player/Player.h"
#include "player/Price.h"

// The heroes of a player: who they are, what they do in teams, and how they get better.
//     HeroMgr& heroes = Me().Get<HeroMgr>();
//     if (const auto hero = heroes.Find("HC001")) power->SetText(hero->info.power);
//     heroes.Evolve("HC001");                                     one more star, for his stones
//     On(HeroMgr::Heroes::OnChanged, &Self::Refresh);             before, after and why
namespace kelmor
{

enum class HeroChange
{
    Loaded, // with all others
    Other,  // nothing that is celebrated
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

    // ---- who they are, in the order in which they came
    Entry Find(std::string_view id) const { return m_heroes.Find(id); }
    const std::vector<Entry>& All() const { return m_heroes.All(); }
    std::vector<Entry> ReadyHeroes() const; // who can fight
    bool IsNew(std::string_view id) const { return m_heroes.IsNew(id); }
    void See(std::string_view id) { m_heroes.See(id); }
    unsigned Revision() const { return m_heroes.Revision(); }
    // Also the tower that stands in the player's defence. With `create` also somebody whom they don't have, as he would begin.
    Entry GetHero(std::string_view id, bool create = false) const;
    static proto::MemHero GetSummonedHeroInfo(std::string_view id, proto::HeroState state = proto::HERO_STATE_READY);

    // ---- of them all
    int GetTotalMaxPower() const;
    int GetMaxHeroPower() const;
    int GetMaxHeroLevel() const;
    int GetMaxTeamPower() const;    // of the teams as they are stored
    int GetAvgTopHeroLevel() const; // the mean power of the ten strongest
    int GetReadyHeroCount(int defaultStar) const;
    std::vector<Entry> GetPlayerDefaultStarHeros(int star) const;
    // "star:3", "color:2", "level:10": at least so much, and ready. Without any term everybody passes.
    static bool FilterHeroFormula(const Hero& hero, const std::vector<std::string>& terms);
    std::vector<Entry> GetFilterHeros(const std::vector<std::string>& terms) const;

    // ---- deeds: done here first, then told to the server. False: it can't be done, and nothing has changed.
    bool Evolve(std::string_view id);                   // a star, for his stones
    bool Promote(std::string_view id);                  // a rank, once all his equipment is there
    bool Equip(std::string_view id, int slot);          // from 1: the item that this rank asks for there
    bool Summon(std::string_view id);                   // a statue comes to life; anybody else for his stones
    bool UpgradeAbility(std::string_view id, int slot); // for mana
    static std::optional<Price> GetAbilityPrice(const Hero& hero, int slot); // of its next level; none: he can't reach it now
    void ChangeSkin(std::string_view id, int slot);
    // An office, for its items. The server gives it: it is told by heroCmdUnlocked.
    bool UnlockCommander(std::string_view id, bool isSolo);
    int RoomForExp(std::string_view id) const; // he can't pass the player's level
    void AddExp(std::string_view id, int exp);

    // ---- what others have changed
    void Load(std::vector<proto::MsgHeroInfo> heroes);
    void AddHero(Hero hero, HeroChange why = HeroChange::NewHero);  // somebody who is there already stays
    void UpdateHero(Hero hero, HeroChange why = HeroChange::Other); // somebody who isn't there is skipped
    // From an answer only what was asked for: whatever else it tells of him may be older than what the player has done since.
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
    void HeroAwakening(std::string_view id, proto::MemHero hero, std::string awakeningType = {}); // and celebrates it

    // ---- what listeners hear besides Heroes::OnChanged
    inline static Event<> heroListChanged;
    inline static Event<const Hero&> onUnlockedHeroAdd; // somebody can fight from now on
    inline static Event<const Hero&, const UIHeroLevelUpInfo&> heroLevelUp;
    inline static Event<const Hero&, const UIHeroSummonedInfo&> getNewHero;
    inline static Event<const Hero&, const UIHeroEvolvedInfo&> heroEvolved;
    inline static Event<const Hero&, const UIHeroPromotedInfo&> heroPromoted;
    inline static Event<const Hero&, const UIHeroPromotedInfo&> heroCmdUnlocked; // an office, and what it lets him do
    inline static Event<const Hero&, const proto::HeroIngredient&> heroEquip;
    inline static Event<const std::vector<proto::HeroPowerInfo>&> heroPowerChanged;
    inline static Event<> heroAbilityLevelUp;
    static void Announce(const Entry& before, const Entry& after, HeroChange why);

private:
    Player* m_player;
    Heroes m_heroes;
};

// The stats that a change has raised, and the damage a second.
std::vector<UIHeroStatChangedEntry> Changes(const HeroStatsState& before, const HeroStatsState& after);

} // namespace kelmor
