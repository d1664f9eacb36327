#include "server/Residents.h"

#include "collection/heroes/HeroPower.h"
#include "collection/heroes/HeroRows.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "player/LevelRows.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Players.h"
#include "server/Random.h"
#include "server/Sheet.h"
#include "server/features/Heroes.h"
#include "server/features/Runes.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <tuple>

namespace kelmor::practice
{

namespace
{

const ServerSheet<Resident> residents{"PracticePeople", [](Columns<Resident>& column) {
                                          column("Name", &Resident::name).Key();
                                          column("Level", &Resident::level);
                                          column("Star", &Resident::star);
                                          column("Rank", &Resident::rank);
                                          column("Heroes", &Resident::heroes, ';');
                                          column("Portrait", &Resident::portrait);
                                          column("Frame", &Resident::frame);
                                          column("Alliance", &Resident::alliance);
                                          column("Rating", &Resident::rating);
                                          column("Likes", &Resident::likes);
                                          column("HidesStats", &Resident::hidesStats);
                                          column("DungeonTier", &Resident::dungeonTier);
                                          column("CrusaderTier", &Resident::crusaderTier);
                                          column("ChallengeTier", &Resident::challengeTier);
                                          column("WarScore", &Resident::warScore);
                                          column("Position", &Resident::position);
                                          column("AwayDays", &Resident::awayDays);
                                      }};

struct Rival
{
    std::string name;
    int percent = 100; // of the player's best five
    std::vector<std::string> heroes;
    std::string alliance, portrait;
};
const ServerSheet<Rival> rivals{"PracticeRivals", [](Columns<Rival>& column) {
                                    column("Name", &Rival::name).Key();
                                    column("Percent", &Rival::percent);
                                    column("Heroes", &Rival::heroes, ';');
                                    column("Alliance", &Rival::alliance);
                                    column("Portrait", &Rival::portrait);
                                }};

struct Defence
{
    std::string name;
    std::vector<std::string> heroes, cells; // "row.column"
};
const ServerSheet<Defence> defences{"PracticeDefences", [](Columns<Defence>& column) {
                                        column("Name", &Defence::name).Key();
                                        column("Heroes", &Defence::heroes, ';');
                                        column("Cells", &Defence::cells, ';');
                                    }};
const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
const ServerSheet<LevelStaticInfo> levels{"LevelInfo", &DescribeLevel};
const ServerSheet<HeroAbilityUnlockDef> slots{"AbilityUnlock", &DescribeAbilityUnlock};

void Settle(Player& player, const Resident& who)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.name = who.name;
    data.level = who.level;
    data.portrait = who.portrait;
    data.portraitFrame = who.frame;
    data.allianceName = who.alliance;
    data.rating = who.rating;
    data.belikedTwice = who.likes;
    data.heroInfo.clear();
    std::vector<std::string> heroes = who.heroes;
    for (const std::string& id : defences.Get(who.name).heroes)
        if (!Contains(heroes, id)) heroes.push_back(id);
    for (const std::string& id : heroes) {
        MemHero hero = NewHero(id, who.star);
        while (hero.colorRank < who.rank) Promote(hero, slots);
        hero.level = who.level;
        for (std::int32_t& ability : hero.abilityLevels)
            if (ability > 0) ability = who.level;
        for (int i = 1; i < who.rank; ++i) { // heroes of higher ranks wear some runes
            const auto rune = MakeRune("Rune_Silver", [](int below) { return ServerRandom(0, below); });
            if (rune && !Contains(hero.runes, rune->slot, &Rune::slot)) hero.runes.push_back(*rune);
        }
        data.heroInfo.push_back({.heroInfo = std::move(hero)});
    }
}

// The resident's row as a text. It is stored to detect changes of the sheet, and readable in the world's files.
std::string RowOf(const Resident& who)
{
    return fmt::format("{}, level {}, star {}, rank {}, {}, {}, {}, {}, rating {}, likes {}", who.name, who.level, who.star,
                       who.rank, fmt::join(who.heroes, " "), who.portrait, who.frame, who.alliance, who.rating, who.likes);
}
} // namespace

int PowerOf(const MemHero& hero)
{
    if (hero.state != HERO_STATE_READY) return 0;
    const std::span<const std::int32_t> levels(hero.abilityLevels);
    const float plain =
        PlainHeroPower(hero.level, hero.star, hero.colorRank, levels.subspan(std::min<std::size_t>(levels.size(), 1)));
    return static_cast<int>(plain * (1 + std::max(0.0f, static_cast<float>(defs.Get(hero.id).defaultStarRating - 2) * 0.06f)));
}

int ShownPowerOf(const MemHero& hero) { return Round(static_cast<float>(PowerOf(hero)) * RuneFactorOf(hero)); }

HeroInfo InfoOf(const MemHero& hero)
{
    return {.id = hero.id,
            .level = hero.level,
            .colorRank = hero.colorRank,
            .star = hero.star,
            .mainAbilityLv = hero.abilityLevels.size() > 1 ? hero.abilityLevels[1] : 0,
            .power = ShownPowerOf(hero),
            .skinSlot = hero.skinSlot,
            .awakening = hero.awakening};
}

static std::vector<std::pair<int, std::string>> Best(const Player& player)
{
    constexpr std::size_t kTeam = 5;
    std::vector<std::pair<int, std::string>> heroes;
    for (const MsgHeroInfo& hero : player.Get<MSG_PLAYER_DATA_RSP>().heroInfo)
        if (const int power = PowerOf(hero.heroInfo); power > 0) heroes.emplace_back(power, hero.heroInfo->id);
    std::ranges::stable_sort(heroes, std::greater(), &std::pair<int, std::string>::first);
    heroes.resize(std::min(heroes.size(), kTeam));
    return heroes;
}

int TeamPowerOf(const Player& player)
{
    int power = 0;
    for (const auto& hero : Best(player)) power += hero.first;
    return power;
}

std::vector<std::string> BestFive(const Player& player)
{
    std::vector<std::string> heroes;
    for (auto& hero : Best(player)) heroes.push_back(std::move(hero.second));
    return heroes;
}

int PercentOf(const Player& rival, const Player& player) { return TeamPowerOf(rival) * 100 / std::max(TeamPowerOf(player), 1); }

DefenderInfo DefenceOf(const Player& player)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    const std::string& name = player.LogIn().name;
    const Defence* row = defences.Find(name.substr(0, name.find('@')));
    if (!data.defenders->heros.empty() || !row) return data.defenders;
    DefenderInfo placed;
    for (std::size_t i = 0; i < std::min(row->heroes.size(), row->cells.size()); ++i) {
        const std::string& cell = row->cells[i];
        if (FindHero(player, row->heroes[i]) && cell.size() == 3)
            placed.heros.push_back({.id = row->heroes[i], .row = cell[0] - '0', .column = cell[2] - '0'});
    }
    return placed;
}

const Resident* FindResident(const Player& player) { return residents.Find(player.LogIn().name); }

bool IsSimulated(const std::string& account) { return account.find('@') != std::string::npos || residents.Find(account); }
bool IsPlayed(const Player& player) { return !IsSimulated(player.LogIn().name); }

static constexpr std::size_t kTeam = 5;

static void Teach(MemHero& hero, int level)
{
    hero.level = level;
    for (std::int32_t& ability : hero.abilityLevels)
        if (ability > 0) ability = level;
}

// Raises one hero by one level at a time, because a level for all five would be a big step against a beginner. Heroes of the
// last level rise by ranks and then by stars.
static void Rise(Player& rival, int power)
{
    const int last = levels.Rows().back().level;
    const auto isAbove = [&](const MsgHeroInfo& hero) { return hero.heroInfo->level > last; };
    if (std::ranges::any_of(rival.Get<MSG_PLAYER_DATA_RSP>().heroInfo, isAbove)) // in older accounts
        for (MsgHeroInfo& hero : rival.Change<MSG_PLAYER_DATA_RSP>().heroInfo)
            if (isAbove(hero)) Teach(hero.heroInfo.Make(), last);
    while (TeamPowerOf(rival) < power) {
        const auto height = [](const MsgHeroInfo& hero) {
            return std::tuple(int(hero.heroInfo->level), int(hero.heroInfo->colorRank), int(hero.heroInfo->star));
        };
        MemHero& hero = std::ranges::min_element(rival.Change<MSG_PLAYER_DATA_RSP>().heroInfo, {}, height)->heroInfo.Make();
        if (hero.level < last)
            ++hero.level;
        else if (hero.colorRank < HERO_MAX_COLOR)
            Promote(hero, slots);
        else if (hero.star < HERO_MAX_STAR)
            ++hero.star;
        else
            return; // so have all others
        Teach(hero, hero.level);
    }
}

// Gives the rival's heroes as many stars and ranks as the player's best have. Otherwise they would need impossible levels.
static void Train(Player& rival, const Player& player)
{
    std::vector<MemHero> best;
    for (const MsgHeroInfo& hero : player.Get<MSG_PLAYER_DATA_RSP>().heroInfo) best.push_back(hero.heroInfo);
    std::ranges::sort(best, std::greater(), &PowerOf);
    best.resize(std::min(best.size(), kTeam));
    if (best.empty()) return;
    int star = 0, rank = 0;
    for (const MemHero& hero : best) star += hero.star, rank += hero.colorRank;
    star /= static_cast<int>(best.size());
    rank /= static_cast<int>(best.size());
    const auto lacks = [&](const MsgHeroInfo& hero) { return hero.heroInfo->star < star || hero.heroInfo->colorRank < rank; };
    if (std::ranges::none_of(rival.Get<MSG_PLAYER_DATA_RSP>().heroInfo, lacks)) return;
    const int before = TeamPowerOf(rival);
    for (MsgHeroInfo& member : rival.Change<MSG_PLAYER_DATA_RSP>().heroInfo) {
        MemHero& hero = member.heroInfo.Make();
        hero.star = std::max<int>(hero.star, star);
        while (hero.colorRank < rank) Promote(hero, slots);
        hero.level = 1;
        for (std::int32_t& ability : hero.abilityLevels) ability = std::min(ability, 1);
    }
    Rise(rival, before); // a rival never gets weaker
}

std::vector<Player*> Rivals(Player& player)
{
    const std::size_t heroes = std::min(player.Get<MSG_PLAYER_DATA_RSP>().heroInfo.size(), kTeam);
    std::vector<Player*> people;
    for (const Rival& who : rivals) {
        const std::string name = who.name + "@" + player.Id();
        Player* rival = player.World().FindByName(name);
        if (!rival && player.World().IsTaken(name)) continue; // the rival's file can't be read
        if (!rival) {
            rival = &player.World().Make(name);
            MsgPlayerDataRsp& data = rival->Change<MSG_PLAYER_DATA_RSP>();
            data.name = who.name;
            data.portrait = who.portrait;
            data.allianceName = who.alliance;
            data.heroInfo.clear();
        }
        const auto& own = rival->Get<MSG_PLAYER_DATA_RSP>().heroInfo;
        while (own.size() < std::min(heroes, who.heroes.size()))
            rival->Change<MSG_PLAYER_DATA_RSP>().heroInfo.push_back({.heroInfo = NewHero(who.heroes[own.size()], 1)});
        Train(*rival, player);
        Rise(*rival, TeamPowerOf(player) * who.percent / 100);
        int level = 5; // the lowest level that may write in the chat
        for (const MsgHeroInfo& hero : own) level = std::max<int>(level, hero.heroInfo->level);
        if (rival->Get<MSG_PLAYER_DATA_RSP>().level != level) rival->Change<MSG_PLAYER_DATA_RSP>().level = level;
        people.push_back(rival);
    }
    return people;
}

const std::vector<Player*>& World::Everybody()
{
    if (!m_everybody.empty()) return m_everybody;
    const auto& settled = Get<SettledPeople>().rows;
    std::vector<std::string> rows;
    for (const Resident& who : residents) {
        std::string row = RowOf(who);
        const bool isSettled = Contains(settled, row);
        Player* known = FindByName(who.name);
        const bool isDamaged = !known && IsTaken(who.name); // must not be replaced
        if (!isDamaged && !(known && isSettled)) Settle(known ? *known : Make(who.name), who);
        if (!isDamaged || isSettled) rows.push_back(std::move(row));
    }
    if (settled != rows) Change<SettledPeople>().rows = std::move(rows);
    m_everybody = m_players.OfGroup(m_group);
    std::erase_if(m_everybody, [](const Player* one) { return one->LogIn().name.find('@') != std::string::npos; }); // rivals
    return m_everybody;
}

std::vector<Player*> PlayersOf(World& world)
{
    std::vector<Player*> players = world.Everybody();
    std::erase_if(players, [](const Player* one) { return !IsPlayed(*one); });
    return players;
}

} // namespace kelmor::practice
