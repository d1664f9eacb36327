#include "SourceFolder.h"
#include "support/Bench.h"

#include "app/Features.h"
#include "battle/EncounterRows.h"
#include "battle/flow/Arena.h"
#include "battle/team/CombatSetup.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/items/ItemDef.h"
#include "collection/units/UseItem.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "modes/campaign/CampaignMgr.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"
#include "proto/practice.pb.h"
#include "proto/shop.pb.h"
#include "server/Battles.h"
#include "server/Challenges.h"
#include "server/Handler.h"
#include "server/PracticeServer.h"
#include "server/Time.h"
#include "server/World.h"

#include <filesystem>
#include <fmt/format.h>
#include <unistd.h>

using namespace kelmor;
using namespace kelmor::proto;

// Two new players play the campaign. One only fights, the other one also upgrades. Enemies and rewards follow the server's own
// rules, and upgrades use the same functions as the buttons.
namespace
{

class Traveller
{
public:
    Traveller(practice::PracticeServer& server, std::string name) : m_server(server), m_name(std::move(name)) { Load(); }

    int losses = 0, mostLosses = 0, fights = 0; // losses: running
    int fallen = 0;                             // in the last fight
    double days = 0;                            // waited for food
    int spent = 0;                              // gold, in the store; since the last chapter

    static Player& Me() { return *PlayerMgr::GetLocalPlayer(); }
    static const ResCampaignInfo& Next() { return *CampaignMgr::Instance().NextNode(); }

    bool Fight(const ResCampaignInfo& node)
    {
        ++fights;
        Eat(node);
        std::vector<BattleHero> team = Team(node);
        Save(team);
        Ask<MSG_COMBAT_INIT_REQ>({.mode = BATTLE_MODE_CAMPAIGN,
                                  .campaignName = node.uniqueName,
                                  .encounterName = node.name,
                                  .encounterDifficulty = node.difficulty});
        MsgCombatInitRsp battle;
        With([&](practice::Player& me) { battle = me.Get<MSG_COMBAT_INIT_RSP>(); });
        Ask<MSG_COMBAT_START_REQ>({.battleId = battle.battleId});
        const Arena arena{
            .seed = static_cast<std::uint64_t>(battle.battleId), .players = team, .opponents = battle.configuredHeros};
        const kelmor::Fight fight = arena.Run();

        MsgCombatEndReq end{.battleId = battle.battleId,
                            .result = fight.winner == TEAM_FRIEND ? CombatResult_Victory : CombatResult_Defeat,
                            .duration = static_cast<int>(fight.seconds)};
        int own = 0, theirs = 0;
        for (const auto& [side, heroes] : {std::pair{TEAM_FRIEND, &team}, {TEAM_ENEMY, &battle.configuredHeros}})
            for (const BattleHero& hero : *heroes) {
                const auto left = fight.left.find(hero.heroId);
                end.heroStatus.push_back(
                    {.heroId = hero.memHero->id, .hp = left == fight.left.end() ? 0 : left->second, .ownedBy = side});
                (side == TEAM_FRIEND ? own : theirs) += EvaluateHeroPower(*hero.memHero);
            }
        const int before = Stars(node);
        const bool isWon = fight.winner == TEAM_FRIEND;
        fallen = static_cast<int>(std::ranges::count_if(
            end.heroStatus, [](const CombatHeroStatus& hero) { return hero.ownedBy == TEAM_FRIEND && hero.hp <= 0; }));
        Ask<MSG_COMBAT_END_REQ>(std::move(end));
        Load();
        std::string heroes;
        for (const BattleHero& hero : team)
            heroes += fmt::format(" {}/{}/{}", hero.memHero->level, hero.memHero->colorRank, hero.memHero->star);
        fmt::print("{:15} {} {:3.0f} s  {:6} against {:6}  player {:2}, heroes (level/rank/stars){}{}\n", node.uniqueName,
                   isWon ? "won " : "lost", fight.seconds, own, theirs, Me().Level(), heroes,
                   isWon ? fmt::format("  {} stars, {} fell", std::max(before, Stars(node)), fallen) : "");
        losses = isWon ? 0 : losses + 1;
        mostLosses = std::max(mostLosses, losses);
        return isWon;
    }

    std::vector<BattleHero> TeamAgainst(const std::vector<BattleHero>& enemies) const
    {
        std::vector<int> rows;
        for (const BattleHero& enemy : enemies) rows.push_back(enemy.row);
        return Team(rows);
    }

    // Uses everything available to make the fighting heroes stronger. Returns the number of purchases and upgrades.
    int Upgrade()
    {
        int bought = Shop() + OpenChests();
        HeroMgr& heroes = Me().Get<HeroMgr>();
        for (const HeroDef& def : HeroMgr::AllHeroDef())
            if (def.id.starts_with("HC")) bought += heroes.Summon(def.id);
        // Elixirs go to the hero with the least experience.
        const auto feed = [&](const std::string& id) {
            for (const ItemDef& item : ItemMgr::All())
                if (item.IsExpItem() && item.exp > 0 && Me().ItemCount(item.id) > 0 && heroes.RoomForExp(id) > 0 &&
                    ItemUse().Step(item.id, UnitKind::Hero, id))
                    return true;
            return false;
        };
        for (bool grows = true; std::exchange(grows, false);) {
            auto fighters = Fighters();
            std::ranges::stable_sort(fighters, {}, [](const auto& hero) { return hero->info.exp; });
            grows = std::ranges::any_of(fighters, [&](const auto& hero) { return feed(hero->info.id); });
            bought += grows;
        }
        for (const auto& hero : Fighters()) {
            const std::string id = hero->info.id;
            for (int slot = 1; slot <= HeroMgr::SlotNumber(); ++slot) bought += heroes.Equip(id, slot);
            bought += heroes.Promote(id);
            bought += heroes.Evolve(id);
            for (int slot = 1; slot <= 4; ++slot)
                while (heroes.UpgradeAbility(id, slot)) ++bought;
        }
        Store();
        return bought;
    }

private:
    // Buys what makes the heroes stronger, but spends at most half of the gold earned since the last chapter. Goods and
    // merchants change with the player's clock; gems pay for new goods in the store.
    int Shop()
    {
        constexpr int kFight = 180, kDay = 86400;       // seconds; the first with all that one does in between
        constexpr std::time_t kEvening = 1'800'036'000; // 15 January 2027, 18:00
        constexpr int kSparedGems = 50;
        if (!CampaignRecords::IsCampaignFinished("C1_E5_Normal")) return 0;
        practice::s_saidTime = kEvening + fights * kFight + static_cast<int>(days * kDay);
        const Guard now = [] { practice::s_saidTime = 0; };
        int bought = Buy("ScheduledMerchant1") + Buy("ItemStore");
        while (Me().GemCurrency() > kSparedGems) {
            Ask<MSG_STORE_REFRESH_REQ>({.name = "ItemStore"});
            Load();
            const int more = Buy("ItemStore");
            bought += more;
            if (more == 0) break;
        }
        return bought;
    }
    int Buy(const std::string& name)
    {
        Ask<MSG_STORE_UPDATE_REQ>({.name = name});
        PlayerStores stores;
        With([&](practice::Player& me) { stores = me.World().Get<PlayerStores>(me.Id()); });
        const std::vector<StoreGoods> goods = std::ranges::find(stores.stores, name, &proto::Store::name)->goods;
        int bought = 0;
        for (std::size_t i = goods.size(); i-- > 0;) { // equipment is listed last, but bought first
            const ItemDef* item = ItemMgr::GetInfo(goods[i].goods->key.Get());
            const bool hasEnough = item && item->IsExpItem() && Me().ItemCount(item->id) > 0;
            const int gold = Me().GetResource(ResGoldCurrency);
            if (goods[i].currency != GameGoldCurrency || hasEnough || goods[i].price > (gold - spent) / 2) continue;
            Ask<MSG_STORE_BUY_REQ>({.name = name, .goodsIndex = static_cast<int>(i)});
            Load();
            const int paid = gold - Me().GetResource(ResGoldCurrency); // 0 if it is sold out or the merchant has left
            spent += paid;
            bought += paid > 0;
        }
        return bought;
    }
    int OpenChests()
    {
        int opened = 0;
        for (const auto& [key, chest] :
             {std::pair{"ChestBronzeKey", "Bronze"}, {"ChestSilverKey", "Silver"}, {"ChestGoldKey", "Gold"}})
            for (int keys = Me().ItemCount(key); keys > 0; --keys, ++opened)
                Ask<MSG_OPEN_CHEST_REQ>({.chest = chest, .number = 1});
        if (opened > 0) Load();
        return opened;
    }
    void With(const std::function<void(practice::Player&)>& change) { m_server.With(m_name, change); }
    template <MessageId id>
    void Ask(RecordOf<id> record)
    {
        With([&](practice::Player& me) {
            MessageBody body(BodyOf<id>::kField, std::move(record));
            (*practice::FindHandler(id))(me, body);
        });
    }
    // Copies the player's data from the server to the client, and back.
    void Load()
    {
        MsgPlayerDataRsp data;
        With([&](practice::Player& me) { data = me.Get<MSG_PLAYER_DATA_RSP>(); });
        PlayerMgr::Instance().UpdatePlayer(m_name);
        TheGame().playerData.Run(Me(), data);
    }
    void Store()
    {
        With([](practice::Player& me) {
            auto& data = me.Change<MSG_PLAYER_DATA_RSP>();
            data.heroInfo.clear();
            for (const auto& hero : Me().Get<HeroMgr>().All()) data.heroInfo.push_back({.heroInfo = hero->info});
            data.items.clear();
            for (const auto& [name, item] : Me().Items()) data.items.push_back(item);
            for (std::size_t i = 0; i < data.resources.size(); ++i) data.resources[i] = Me().GetResource(ResourceType(i));
        });
    }
    static int Stars(const ResCampaignInfo& node)
    {
        const CampaignRecord* record = CampaignRecords::GetRecord(node.uniqueName);
        return record ? StarsOf(record->score) : 0;
    }

    // If there is too little food for a fight, gives the player the rest, and adds the time to produce it to `days`.
    void Eat(const ResCampaignInfo& node)
    {
        const CampaignRecord* record = CampaignRecords::GetRecord(node.uniqueName);
        const int missing = node.GetFoodCost(record ? record->playCount : 0) - Me().GetResource(ResFoodCurrency);
        if (missing <= 0) return;
        const Player::Production grows = Me().GetProduction(ResFoodCurrency);
        constexpr double kDay = 86400; // seconds
        if (grows.amount > 0) days += double(missing) * grows.interval / grows.amount / kDay;
        With([missing](practice::Player& me) { me.Give({{.thing = GameFoodCurrency, .count = missing}}); });
    }

    static bool StandsBehind(const Hero& hero)
    {
        const HeroDef* def = HeroMgr::GetDef(hero.info.id);
        return def && (def->ProfessionId == "RangedFighter" || def->ProfessionId == "Supporter");
    }
    // The strongest heroes: three in front and two behind if possible. After a defeat it is two in front and three behind.
    std::vector<HeroMgr::Entry> Fighters() const
    {
        auto heroes = Me().Get<HeroMgr>().ReadyHeroes();
        std::ranges::stable_sort(heroes, std::greater(), [](const auto& hero) { return hero->info.power; });
        std::vector<HeroMgr::Entry> team;
        std::array free = losses % 2 ? std::array{2, 3} : std::array{3, 2};
        for (const bool isStrict : {true, false})
            for (const auto& hero : heroes)
                if (team.size() < MAX_BATTLETEAM_MEMBER && !Contains(team, hero) &&
                    (!isStrict || free[StandsBehind(*hero)]-- > 0))
                    team.push_back(hero);
        return team;
    }
    // Heroes in front each face a row with enemies; the others stand behind them.
    std::vector<BattleHero> Team(const ResCampaignInfo& node) const
    {
        std::vector<int> rows;
        for (const EncounterInfo& enemy : CampaignMgr::EnemiesOf(node)) rows.push_back(enemy.Row);
        return Team(rows);
    }
    std::vector<BattleHero> Team(const std::vector<int>& theirs) const
    {
        std::vector<int> rows;
        for (const int row : theirs)
            if (!Contains(rows, row)) rows.push_back(row);
        for (const int row : {2, 1, 3, 0, 4})
            if (!Contains(rows, row)) rows.push_back(row);
        std::vector<BattleHero> team;
        std::array<std::size_t, 2> placed{};
        for (const auto& hero : Fighters()) {
            const bool isBehind = StandsBehind(*hero);
            team.push_back({.memHero = hero->info,
                            .row = rows[placed[isBehind]++],
                            .column = isBehind ? 1 : 0,
                            .heroId = (TEAM_FRIEND << 24) + 1 + static_cast<int>(team.size())});
        }
        return team;
    }
    void Save(const std::vector<BattleHero>& team)
    {
        With([&team](practice::Player& me) {
            auto& teams = me.Change<MSG_PLAYER_DATA_RSP>().battleTeam;
            std::erase_if(teams, [](const MemBattleTeam& one) { return one.type == BattleTeam_Campaign; });
            MemBattleTeam saved{.type = BattleTeam_Campaign};
            for (const BattleHero& hero : team) saved.heroes.push_back({.heroId = hero.memHero->id});
            teams.push_back(std::move(saved));
        });
    }

    practice::PracticeServer& m_server;
    std::string m_name;
};

} // namespace

// A player of several months fights once at each node of Hell's first two chapters, which should be neither trivial nor
// impossible.
static void GoThroughHell(practice::PracticeServer& server)
{
    fmt::print("\nWho has played for months, in Hell:\n");
    Traveller rich(server, "practice");
    int unscathed = 0, won = 0;
    for (const int chapter : {1, 2})
        for (const ResCampaignInfo* node : CampaignMgr::Nodes().Of(chapter, CampaignDifficultyHell)) {
            if (!CampaignMgr::Instance().CanDoCampaign(node->uniqueName) || !rich.Fight(*node)) continue;
            ++won;
            unscathed += rich.fallen == 0;
        }
    Show("places won in Hell, of fourteen", won, "", AtLeast(7));
    Show("places won without losing anybody", unscathed, "", AtMost(5));
}

// ---- what the player is told of a fight before it

static Fight Meet(const ResCampaignInfo& node, const std::vector<BattleHero>& team, std::uint64_t seed)
{
    std::vector<BattleHero> enemies;
    for (const EncounterInfo& unit : CampaignMgr::EnemiesOf(node))
        enemies.push_back({.memHero = HeroOf(unit),
                           .row = unit.Row,
                           .column = unit.Column,
                           .heroId = (TEAM_ENEMY << 24) + 1 + static_cast<int>(enemies.size()),
                           .enableProfession = unit.EnableProfession});
    return Arena{.seed = seed, .players = team, .opponents = std::move(enemies)}.Run();
}

static int Fallen(const Fight& fight, const std::vector<BattleHero>& team)
{
    return static_cast<int>(std::ranges::count_if(team, [&](const BattleHero& hero) {
        const auto left = fight.left.find(hero.heroId);
        return left == fight.left.end() || left->second <= 0;
    }));
}

// The first heroes where the game places them, after the lesson that moves Harl.
static std::vector<BattleHero> FirstTeam(int count, const std::function<MemHero(std::string, int)>& grown)
{
    constexpr struct
    {
        const char* id;
        int column, row;
    } kPlaces[]{{"HC001", 0, 1}, {"HC003", 1, 1}, {"HC002", 1, 2}, {"HC005", 0, 2}, {"HC004", 0, 3}};
    std::vector<BattleHero> team;
    for (int i = 0; i < count; ++i)
        team.push_back({.memHero = grown(kPlaces[i].id, i),
                        .row = kPlaces[i].row,
                        .column = kPlaces[i].column,
                        .heroId = (TEAM_FRIEND << 24) + 1 + i});
    return team;
}

static int TeamPower(const std::vector<BattleHero>& team)
{
    int power = 0;
    for (const BattleHero& hero : team) power += EvaluateHeroPower(*hero.memHero);
    return power;
}

// The power that a team needs for a node: halfway between the first victory and the first one without losses. The team grows by
// one level of one hero at a time.
static double NeededPower(const ResCampaignInfo& node, int shown)
{
    double needed = 0, before = 0;
    for (int step = 0, easy = 0; easy < 4 && before < 2 * shown; ++step) {
        const auto team = FirstTeam(std::min(step + 1, 5), [step](std::string id, int place) {
            MemHero hero = NewHero(std::move(id), 1);
            hero.level = 1 + std::max(0, step - place) / 5;
            hero.colorRank = 1 + hero.level / 3;
            const int ability = std::max(1, hero.level / 2);
            hero.abilityLevels = {1, ability, hero.colorRank > 1 ? ability : -1, -1, -1};
            return hero;
        });
        const int power = TeamPower(team);
        double missing = 1; // far too weak
        if (power > 0.4 * shown) {
            const Fight fight = Meet(node, team, 1);
            missing = fight.winner != TEAM_FRIEND ? 1 : Fallen(fight, team) > 0 ? 0.5 : 0;
        }
        easy = missing == 0 ? easy + 1 : 0;
        needed += missing * (power - before);
        before = power;
    }
    return needed;
}

// A fight that is shown as stronger has to be harder.
static void CompareShownPower()
{
    struct Place
    {
        std::string name;
        double shown, needed;
    };
    std::vector<Place> places;
    for (const int chapter : {1, 2, 3})
        for (const ResCampaignInfo* node : CampaignMgr::Nodes().Of(chapter, CampaignDifficultyNormal)) {
            const int shown = ArmyPower(ArmyOf(CampaignMgr::EnemiesOf(*node)));
            places.push_back({node->uniqueName, static_cast<double>(shown), NeededPower(*node, shown)});
            fmt::print("{:15} shown {:5.0f}, needs {:5.0f}\n", places.back().name, places.back().shown, places.back().needed);
        }
    constexpr double kAlike = 0.9;
    int wrong = 0;
    for (const Place& strong : places)
        for (const Place& weak : places)
            if (weak.shown < kAlike * strong.shown && strong.needed < kAlike * weak.needed) {
                fmt::print("{} is easier than {}\n", strong.name, weak.name);
                ++wrong;
            }
    Show("fights shown as stronger than harder ones", wrong, "", AtMost(0));
}

// The enemies of challenges and visitors grow until the player loses. At that point their power should be like the player's.
static void CompareVisitors(practice::PracticeServer& server, const std::string& name)
{
    const Traveller me(server, name);
    double least = 9, most = 0;
    for (const char* encounter :
         {"RandomChallenge_Ambush", "RandomChallenge_Poachers", "RandomChallenge_Deserters", "MiniBoss_Plate", "MiniBoss_Hymn",
          "MiniBoss_Ember", "Daily_Silence", "Daily_Row", "Daily_Frost", "Special_Mirror", "Special_Bows", "Special_Shields",
          "Special_Riders", "Special_Council"}) {
        const std::size_t count = practice::EnemiesOf(encounter, CampaignDifficultyNormal).size();
        int own = 0;
        const auto meet = [&](int level) {
            return practice::EnemiesOf(encounter, CampaignDifficultyNormal, practice::AllAs(count, level));
        };
        const auto wins = [&](int level) {
            const auto enemies = meet(level);
            const auto team = me.TeamAgainst(enemies);
            own = TeamPower(team);
            int won = 0;
            for (std::uint64_t seed = 1; seed <= 3; ++seed)
                won += Arena{.seed = seed, .players = team, .opponents = enemies}.Run().winner == TEAM_FRIEND;
            return won > 1;
        };
        int won = 1, lost = 120;
        while (lost - won > 1) {
            const int level = (won + lost) / 2;
            (wins(level) ? won : lost) = level;
        }
        const int shown = practice::PowerOf(meet(won));
        fmt::print("{:26} an even fight at {:5} against {:5}\n", encounter, own, shown);
        least = std::min(least, 1.0 * shown / own);
        most = std::max(most, 1.0 * shown / own);
    }
    Show("an even fight shows at least", 100 * least, "% of one's own power", AtLeast(60));
    Show("and at most", 100 * most, "%", AtMost(140));
}

// Some fights take a star if all heroes stay where the game places them. Moving the right hero to the right row saves it.
static void TryDangers()
{
    constexpr struct
    {
        const char* node;
        int heroes, level, rank; // of the team
        int moved, row;          // the hero changes places with the one in that row
    } kDangers[]{{"C1_E4_Normal", 5, 2, 1, 4, 1},
                 {"C1_E5_Normal", 5, 2, 1, 0, 0},
                 {"C1_E6_Normal", 5, 3, 1, 0, 2},
                 {"C2_E1_Normal", 5, 4, 2, 0, 4},
                 {"C2_E2_Normal", 5, 4, 2, 4, 1}};
    constexpr int kFights = 5;
    int careless = 0, careful = 0;
    for (const auto& danger : kDangers) {
        const ResCampaignInfo& node = *CampaignMgr::Nodes().Find(danger.node);
        auto team = FirstTeam(danger.heroes, [&](std::string id, int) {
            MemHero hero = NewHero(std::move(id), 1);
            hero.level = danger.level;
            hero.colorRank = danger.rank;
            hero.abilityLevels = {1, danger.rank, danger.rank > 1 ? danger.rank : -1, -1, -1};
            return hero;
        });
        const auto unscathed = [&] {
            int count = 0;
            for (int seed = 1; seed <= kFights; ++seed)
                count += Fallen(Meet(node, team, static_cast<std::uint64_t>(seed)), team) == 0;
            return count;
        };
        careless += unscathed();
        BattleHero& moved = team[static_cast<std::size_t>(danger.moved)];
        for (BattleHero& other : team)
            if (other.row == danger.row && other.column == moved.column) other.row = moved.row;
        moved.row = danger.row;
        careful += unscathed();
    }
    Show("five dangers: three stars without a thought", 100.0 * careless / (5 * kFights), "%", AtMost(20));
    Show("and with one hero moved as advised", 100.0 * careful / (5 * kFights), "%", AtLeast(80));
}

// "bench_journey hell": only the last part.
int main(int count, char**)
{
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    Engine::Begin();
    TheGame();
    Localisation::AddFolder(GameFolder() + "/texts");
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Configuration().LoadGameConfig();
    KUtility::UpdateTime();
    PlayerMgr::Load();
    const std::filesystem::path accounts = std::filesystem::temp_directory_path() / fmt::format("journey.{}", getpid());
    {
        practice::PracticeServer server({.data = accounts.string()});
        GoThroughHell(server);
        if (count > 1) return std::filesystem::remove_all(accounts), Verdict();

        CompareShownPower();
        CompareVisitors(server, "practice");
        TryDangers();

        fmt::print("Who only fights:\n");
        Traveller fighter(server, "fighter");
        while (Traveller::Next().chapter < 3 && fighter.losses < 3) fighter.Fight(Traveller::Next());
        const ResCampaignInfo& stop = Traveller::Next();
        Show("who never upgrades stops in chapter", stop.chapter, "", AtMost(1));
        Show("at its node", std::stoi(stop.numstr.substr(2)), "", AtLeast(4));

        fmt::print("\nWho upgrades:\n");
        Traveller player(server, "player");
        std::string before = Traveller::Next().uniqueName; // fought after a defeat, to grow stronger
        int idle = 0;
        std::array<int, 4> earned{}, spent{}; // gold, by chapters
        const auto walkUntil = [&](const std::string& last, int mostFights) {
            while (!CampaignRecords::IsCampaignFinished(last) && player.fights < mostFights) {
                const ResCampaignInfo& node = Traveller::Next();
                const bool isNormal = node.difficulty == CampaignDifficultyNormal;
                const bool hasTicket = isNormal || Traveller::Me().ItemCount("Challenge_Ticket") > 0; // else tickets first
                if (player.Fight(hasTicket ? node : *CampaignMgr::Nodes().Find(before))) {
                    if (isNormal) before = node.uniqueName;
                    player.Upgrade();
                    continue;
                }
                int bought = player.Upgrade();
                const int losses = player.losses;
                for (int i = 0; i < 3; ++i) {
                    player.Fight(*CampaignMgr::Nodes().Find(before));
                    bought += player.Upgrade();
                }
                player.losses = losses;
                idle += bought == 0;
            }
            return CampaignRecords::IsCampaignFinished(last);
        };
        constexpr int kMostFights = 150, kFurther = 150;
        for (std::size_t chapter = 1; chapter < spent.size(); ++chapter) {
            const int before = Traveller::Me().GetResource(ResGoldCurrency);
            player.spent = 0;
            walkUntil(fmt::format("C{}_E7_Normal", chapter), kMostFights);
            spent[chapter] = player.spent;
            earned[chapter] = Traveller::Me().GetResource(ResGoldCurrency) + player.spent - before;
        }
        const bool isDone = CampaignRecords::IsCampaignFinished("C3_E7_Normal");
        Show("who upgrades wins the last node", isDone, "", AtLeast(1));
        Show("fights", player.fights, "", AtMost(kMostFights));
        Show("defeats running", player.mostLosses, "", AtMost(1)); // players give up if they can't get any further
        Show("defeats after which nothing could be bought", idle, "", AtMost(0));
        for (std::size_t chapter = 1; chapter < spent.size(); ++chapter) {
            const double share = 100.0 * spent[chapter] / std::max(earned[chapter], 1);
            Show(fmt::format("gold earned in chapter {}", chapter), earned[chapter], "");
            Show("of which he found a use for", share, "%", AtLeast(35)); // the player keeps the other half
        }
        walkUntil("C1_E7_Elite", player.fights + kFurther);
        Show("he then wins the first chapter of Elite", CampaignRecords::IsCampaignFinished("C1_E7_Elite"), "", AtLeast(1));
        Show("days waited for food", player.days, "");
    }
    std::filesystem::remove_all(accounts);
    return Verdict();
}
