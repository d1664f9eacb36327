#include "server/Residents.h"

#include "collection/heroes/HeroPower.h"
#include "collection/heroes/HeroRows.h"
#include "proto/player.pb.h"
#include "server/Players.h"
#include "server/Random.h"
#include "server/Sheet.h"
#include "server/features/Runes.h"

#include <numeric>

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
};
const ServerSheet<Rival> rivals{"PracticeRivals", [](Columns<Rival>& column) {
                                    column("Name", &Rival::name).Key();
                                    column("Percent", &Rival::percent);
                                    column("Heroes", &Rival::heroes, ';');
                                }};
const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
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
    for (const std::string& id : who.heroes) {
        MemHero hero = NewHero(id, who.star);
        while (hero.colorRank < who.rank) Promote(hero, slots);
        hero.level = who.level;
        for (std::int32_t& ability : hero.abilityLevels)
            if (ability > 0) ability = who.level;
        for (int i = 1; i < who.rank; ++i) { // whoever has come far wears some
            const auto rune = MakeRune("Rune_Silver", [](int below) { return ServerRandom(0, below); });
            if (rune && std::ranges::count(hero.runes, rune->slot, &Rune::slot) == 0) hero.runes.push_back(*rune);
        }
        data.heroInfo.push_back({.heroInfo = std::move(hero)});
    }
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

int TeamPowerOf(const Player& player)
{
    constexpr std::size_t kTeam = 5;
    std::vector<int> powers;
    for (const MsgHeroInfo& hero : player.Get<MSG_PLAYER_DATA_RSP>().heroInfo) powers.push_back(PowerOf(hero.heroInfo));
    std::ranges::sort(powers, std::greater());
    powers.resize(std::min(powers.size(), kTeam));
    return std::accumulate(powers.begin(), powers.end(), 0);
}

const Resident* FindResident(const Player& player) { return residents.Find(player.LogIn().name); }

bool IsPlayed(const Player& player) { return player.LogIn().name.find('@') == std::string::npos && !FindResident(player); }

// Level by level, one hero after the other: a whole level of all five would be a leap for a beginner.
static void Rise(Player& rival, int power)
{
    for (int step = 0; step < 1000 && TeamPowerOf(rival) < power; ++step) {
        auto& heroes = rival.Change<MSG_PLAYER_DATA_RSP>().heroInfo;
        const auto least =
            std::ranges::min_element(heroes, {}, [](const MsgHeroInfo& hero) { return int(hero.heroInfo->level); });
        MemHero& hero = least->heroInfo.Make();
        hero.level = hero.level + 1;
        for (std::int32_t& ability : hero.abilityLevels)
            if (ability > 0) ability = hero.level;
    }
}

std::vector<Player*> Rivals(Player& player)
{
    constexpr std::size_t kTeam = 5;
    const std::size_t heroes = std::min(player.Get<MSG_PLAYER_DATA_RSP>().heroInfo.size(), kTeam);
    std::vector<Player*> people;
    for (const Rival& who : rivals) {
        const std::string name = who.name + "@" + player.Id();
        Player* rival = player.World().FindByName(name);
        if (!rival) {
            rival = &player.World().Make(name);
            rival->Change<MSG_PLAYER_DATA_RSP>().name = who.name;
            rival->Change<MSG_PLAYER_DATA_RSP>().heroInfo.clear();
        }
        const auto& own = rival->Get<MSG_PLAYER_DATA_RSP>().heroInfo;
        while (own.size() < std::min(heroes, who.heroes.size()))
            rival->Change<MSG_PLAYER_DATA_RSP>().heroInfo.push_back({.heroInfo = NewHero(who.heroes[own.size()], 1)});
        Rise(*rival, TeamPowerOf(player) * who.percent / 100);
        people.push_back(rival);
    }
    return people;
}

const std::vector<Player*>& World::Everybody()
{
    if (!m_everybody.empty()) return m_everybody;
    for (const Resident& who : residents)
        if (!FindByName(who.name)) Settle(Make(who.name), who);
    m_everybody = m_players.OfGroup(m_group);
    std::erase_if(m_everybody, [](const Player* one) { return one->LogIn().name.find('@') != std::string::npos; }); // rivals
    return m_everybody;
}

} // namespace kelmor::practice
