#include "collection/Deeds.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/UseItem.h"
#include "engine/Random.h"
#include "proto/Record.h"
#include "support/PlayerTest.h"

namespace kelmor
{

namespace
{

HeroMgr& Heroes() { return PlayerMgr::GetLocalPlayer()->Get<HeroMgr>(); }
TroopOverrideMgr& Troops() { return PlayerMgr::GetLocalPlayer()->Get<TroopOverrideMgr>(); }

template <class List>
const auto& AnyOf(const List& list)
{
    return list[static_cast<std::size_t>(Random::Whole(0, static_cast<int>(std::size(list))))];
}
std::string AnyHero() { return AnyOf(HeroMgr::AllHeroDef()).id; }

TowerMgr& Towers() { return PlayerMgr::GetLocalPlayer()->Get<TowerMgr>(); }
std::string AnyTower() { return AnyOf(TowerMgr::AllDefs()).type; }

std::unique_ptr<ItemUse> s_finger;
const char* const kElixirs[] = {"Elixir_Small", "Elixir_Medium", "Elixir_Large"};
const char* const kPlans[] = {"Plan_Small", "Plan_Medium", "Plan_Large"};

const Deed star{"a star", [] { Heroes().Evolve(AnyHero()); }};
const Deed rank{"a rank", [] { Heroes().Promote(AnyHero()); }};
const Deed equipment{"a piece of equipment", [] {
                         const std::string who = AnyHero();
                         for (int slot = Random::Whole(0, 3); slot < 6; ++slot) Heroes().Equip(who, slot);
                     }};
const Deed ability{"an ability", [] { Heroes().UpgradeAbility(AnyHero(), Random::Whole(0, 6)); }};
const Deed hero{"a hero", [] { Heroes().Summon(AnyHero()); }};
const Deed skin{"a skin", [] { Heroes().ChangeSkin(AnyHero(), 0); }};
const Deed elixirs{"elixirs", [] {
                       const std::string item = AnyOf(kElixirs), unit = AnyHero();
                       for (int i = Random::Whole(1, 9); i > 0 && s_finger->Step(item, UnitKind::Hero, unit); --i) {
                       }
                       if (Random::Whole(0, 2) == 0) s_finger->End();
                   }};
const Deed stones{"stones that count as his", [] {
                      s_finger->Step(Random::Whole(0, 2) ? "Wildcard_Hero" : "Stone_People_Varn", UnitKind::Hero, AnyHero(),
                                     Random::Whole(1, 4));
                  }};
std::string AnyTroop() { return std::string(AnyOf(Troops().GetAll())->Id()); }
const Deed troopStar{"a troop's star", [] {
                         const std::string unit = AnyTroop();
                         s_finger->Step("Wildcard_Troop", UnitKind::Troop, unit, 80);
                         Troops().ImproveStar(unit);
                     }};
const Deed troop{"a troop", [] {
                     for (const auto& one : std::vector(Troops().GetAll())) {
                         s_finger->Step("Stone_" + std::string(one->info.type), UnitKind::Troop, one->Id(), 9);
                         Troops().SummonTroop(one->Id());
                     }
                 }};
const Deed troopItems{"what troops take", [] {
                          static constexpr const char* kItems[] = {"Elixir_Small",    "Elixir_Medium",   "Bond_Bread",
                                                                   "Bond_MaxOath",    "Stone_LynxGuard", "Stone_Pikemen",
                                                                   "Stone_Crossbows", "Wildcard_Troop"};
                          const std::string item = AnyOf(kItems), unit = AnyTroop();
                          for (int i = Random::Whole(1, 9); i > 0 && s_finger->Step(item, UnitKind::Troop, unit); --i) {
                          }
                      }};
const Deed farewell{"a farewell", [] {
                        if (Troops().GetAll().size() > 6) Troops().Sell(std::vector{AnyTroop()});
                    }};
const Deed towerStar{"a tower's star", [] { Towers().EvolveUnit(AnyTower()); }};
const Deed plans{"plans", [] {
                     const std::string item = AnyOf(kPlans), tower = AnyTower();
                     for (int i = Random::Whole(1, 4); i > 0 && s_finger->Step(item, UnitKind::Tower, tower); --i) {
                     }
                 }};
const Deed towerStones{"stones that count as a tower's", [] {
                           s_finger->Step(Random::Whole(0, 9) ? "Wildcard_Unit" : "Cornerstone", UnitKind::Tower, AnyTower());
                       }};
const Deed team{"a team", [] {
                    TeamBaseInfo team;
                    for (int i = 0; i < 3; ++i) team.heroes.push_back({.HeroId = AnyHero()});
                    Heroes().UpdateBattleTeams(BattleTeam_Campaign, team, true);
                }};

struct DeedsTest : OnlinePlayerTest
{
    DeedsTest() { s_finger = std::make_unique<ItemUse>(); }
    ~DeedsTest() override { s_finger.reset(); }

    void Reload()
    {
        const int loads = server.Count(MSG_PLAYER_DATA_REQ);
        PlayerMgr::Instance().UpdateLocalPlayer();
        ASSERT_TRUE(
            Wait("the player's data", [&] { return server.Count(MSG_PLAYER_DATA_REQ) > loads && Heroes().All().size() > 0; }));
    }

    // What the player owns, as the client knows it.
    static std::map<std::string, std::string> Belongings()
    {
        std::map<std::string, std::string> all;
        for (const auto& hero : Heroes().All()) all["hero " + hero->info.id] = Write(hero->info);
        for (const auto& troop : Troops().GetAll()) all["troop " + std::string(troop->Id())] = Write(troop->info);
        for (const auto& tower : Towers().All()) all["tower " + tower->uid] = Write(tower->info);
        for (const auto& [id, rune] : Me().RuneBag()) all["rune " + std::to_string(id)] = Write(rune);
        for (const auto& [id, item] : Me().Items())
            if (item.number > 0) all["item " + id] = std::to_string(item.number); // the server forgets what is used up
        for (const ResourceType type : {ResGoldCurrency, ResAbilityCurrency})
            all["resource " + EnumName(type)] = std::to_string(Me().GetResource(type));
        for (const auto& member : Heroes().FindTeam(BattleTeam_Campaign)->heroes) all["team"] += member.id + " ";
        all["gems"] = std::to_string(Me().GemCurrency());
        return all;
    }
};

// Client and server agree after random actions: the data loaded anew is the same, and no request was refused.
TEST_F(DeedsTest, AThousandDeedsAreTheSameOnBothSides)
{
    server.With("practice", [](practice::Player& player) {
        player.Give({{.thing = GameItem, .count = 300, .key = "Stone_HC001"},
                     {.thing = GameItem, .count = 60, .key = "Stone_HC012"},
                     {.thing = GameItem, .count = 300, .key = "Wildcard_Troop"}});
        auto& heroes = player.Change<MSG_PLAYER_DATA_RSP>().heroInfo;
        heroes.pop_back(); // to be called again
        for (MsgHeroInfo& hero : heroes) hero.heroInfo.Make().abilityLevels = {1, 10, 10, 10, -1};
    });
    LogIn("practice");
    Configuration().LoadGameConfig();
    Reload(); // what follows from the settings as well
    const int loads = server.Count(MSG_PLAYER_DATA_REQ);
    std::set<std::string> idle;
    for (const Deed* deed : Deed::All()) idle.insert(deed->name);
    const int deeds = 200 * static_cast<int>(Deed::All().size());
    for (int i = 0; i < deeds; ++i) {
        const Deed& deed = *AnyOf(Deed::All());
        const auto before = idle.contains(deed.name) ? Belongings() : std::map<std::string, std::string>();
        deed.act();
        if (!before.empty() && Belongings() != before) idle.erase(deed.name);
        if (i % 7 == 0) Frame();
    }
    EXPECT_THAT(idle, IsEmpty()) << "never did anything";
    s_finger->End();
    const auto after = Belongings();
    Run(3);
    EXPECT_EQ(server.Count(MSG_PLAYER_DATA_REQ), loads)
        << "something was refused: the player was loaded anew after " << testing::PrintToString(voice.toasts);

    Reload();
    EXPECT_EQ(Belongings(), after);
}

} // namespace
} // namespace kelmor
