#include "server/features/Chess.h"

#include "battle/ChessRows.h"
#include "collection/heroes/HeroRows.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "proto/battle.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/People.h"
#include "server/Random.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <set>

// Battle chess. The server deals the cards, keeps the board and checks the coins. Opponents are residents: their boards are
// bought by the same rules, in each league by a plan from the sheet "PracticeChess".
namespace kelmor::practice
{

namespace
{

const ServerSheet<AutoChessTiresInfo> leagues{"AutoChessTires", &DescribeChessTire};
const ServerSheet<AutoChessHeroCost> prices{"AutoChessHeroCost", &DescribeChessCost, {.repeated = Repeated::First}};
const ServerSheet<AutoChessLeagueReward> prizes{"AutoChessLeagueReward", &DescribeChessReward, {.repeated = Repeated::Collect}};
const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};

struct Idea
{
    ACLeagueType league{};
    std::vector<std::string> heroes; // in the order of purchase; a repeated hero gets another star
    int column = -1;                 // the column of all armies; below 0: archers are in the second column
    int percent = 100;               // of the player's coins that this side may spend
};
const ServerSheet<Idea> ideas{"PracticeChess", [](Columns<Idea>& column) {
                                  column("League", &Idea::league).Key();
                                  column("Heroes", &Idea::heroes, ';');
                                  column("Column", &Idea::column);
                                  column("Percent", &Idea::percent);
                              }};
const ServerSetting<bool> kEnabled{"NewEnableAutoChess", false};
const ServerSetting<std::string> kUnlock{"AutoChessUnlock", ""}, kScene{"AutoChess Scene", ""},
    kRefillCost{"PvpRefillCost", ""};
const ServerSetting<int> kBeginCoins{"AutoChessBeginCoins", 10}, kFightCoins{"AutoChessFightCoins", 5},
    kPay{"AutoChessFightPay", 20}, kTokens{"AutoChessTokenMax", 5}, kRefreshCost{"RefreshAutoChessCost", 2};

const ServerSetting<int> kRiseTokens{"AutoChessLevelUpTicket", 0};
const ChessSettings<ServerSetting> rules;

const MsgPlayerDataRsp& DataOf(const Player& player) { return player.Get<MSG_PLAYER_DATA_RSP>(); }
int Held(const Player& player, ResourceType what)
{
    const auto& held = DataOf(player).resources;
    return held.size() > static_cast<std::size_t>(what) ? held[what] : 0;
}
void Set(Player& player, ResourceType what, int amount)
{
    auto& held = player.Change<MSG_PLAYER_DATA_RSP>().resources;
    held.resize(std::max<std::size_t>(held.size(), ResEnd));
    held[what] = amount;
}
int PlacesOf(const Player& player) { return leagues.Get(ACLeagueType(DataOf(player).autochessLevel.Get())).teamSlot; }

std::vector<const HeroDef*> Pieces()
{
    std::vector<const HeroDef*> all;
    for (const HeroDef& def : defs)
        if (def.id.ends_with("_AutoChess")) all.push_back(&def);
    return all;
}

// ---- cards

// Whether new cards replace this one. Cards that cost nothing came from the board, and stay like locked ones.
bool IsReplaced(const AutoChessHeroInfo& piece) { return !piece.inBattle && !piece.heroLocked && piece.heroCost > 0; }

void Deal(Player& player)
{
    auto& pieces = player.Change<MSG_PLAYER_DATA_RSP>().autoChessHeroInfo;
    std::erase_if(pieces, &IsReplaced);
    const std::vector<const HeroDef*> all = Pieces();
    ChessGuest& guest = player.World().Change<ChessGuest>(player.Id());
    for (auto held = std::ranges::count_if(pieces, [](const auto& one) { return !one.inBattle; });
         held < rules.deck && !all.empty(); ++held) {
        const HeroDef& def = *all[static_cast<std::size_t>(ServerRandom(0, static_cast<int>(all.size())))];
        guest.last += 1;
        pieces.push_back({.heroCost = def.defaultStarRating,
                          .heroLocked = false,
                          .inBattle = false,
                          .memHero = rules.Piece(def.id, 1),
                          .chessId = guest.last});
    }
}

// Resets the player's coins, tokens, board and cards.
void Begin(Player& player)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.autoChessHeroInfo.clear();
    Set(player, ResAutoChessCoin, kBeginCoins);
    Set(player, ResAutoChessToken, std::max(Held(player, ResAutoChessToken), kTokens.Get()));
    ChessGuest& guest = player.World().Change<ChessGuest>(player.Id());
    guest.fights = guest.refills = 0;
    Deal(player);
}

void Open(Player& player)
{
    if (!kEnabled || DataOf(player).autochessLevel > 0 || !IsPlayed(player)) return;
    player.Change<MSG_PLAYER_DATA_RSP>().autochessLevel = ACLeagueIron;
    player.Change<MSG_PLAYER_DATA_RSP>().autoChessDragTutorial = true;
    Begin(player);
    PostFrom("Mirthe", player, {.title = "MAIL/CHESS_OPENS", .text = "MAIL/CHESS_OPENS_TEXT"});
}
const Counter opens{[](Player& player, const Happening& deed) {
    if (deed.kind != GAME_EVENT_TYPE_CAMPAIGN || deed.id != kUnlock.Get() || DataOf(player).autochessLevel > 0) return;
    Open(player);
    const MsgPlayerDataRsp& data = DataOf(player);
    player.Send(MSG_AUTOCHESS_UNLOCK_NTY);
    player.Send<MSG_PVP_LEVEL_CHANGED_NTY>(
        {.pvpLevel = data.autochessLevel, .rating = data.autochessRating, .pvpType = AutoChess});
    player.Send<MSG_AUTOCHESS_REFRESH_RSP>({.heroInfo = data.autoChessHeroInfo, .coin = Held(player, ResAutoChessCoin)});
}};
const BeforeEntry early{[](Player& player) { // for accounts that were older than battle chess
    const auto& history = DataOf(player).campaignHistory;
    if (Contains(history, kUnlock.Get(), &CampaignRecord::name)) Open(player);
    if (DataOf(player).autochessLevel > 0 && DataOf(player).autoChessHeroInfo.empty()) Begin(player);
    if (DataOf(player).autochessLevel > 0)
        player.Change<MSG_PLAYER_DATA_RSP>().autoChessResetRemainingTime = std::int64_t{NextStart("AutoChess") - Now()} * 1000;
}};

// ---- what the player has moved

// Whether `after` can result from `before`: each piece was dealt, each new star has used up a card, and the coins aren't more
// than purchases and sales leave. After a fall into a lower league all pieces may stay, though the board has fewer places.
bool Follows(const std::vector<AutoChessHeroInfo>& before, int coins, const MsgAutoChessSyncReq& after, int places)
{
    const auto stood = std::ranges::count_if(before, &AutoChessHeroInfo::inBattle);
    const auto most = std::max<std::ptrdiff_t>(places, stood);
    if (after.coin < 0 || std::ssize(after.battleHeroes) > most || std::ssize(after.cardDeck) > rules.deck) return false;
    std::map<int, const AutoChessHeroInfo*> left;
    for (const AutoChessHeroInfo& one : before) left[one.chessId] = &one;
    std::map<std::string, int> risen; // stars, by hero
    int richest = coins;
    const auto take = [&](int id, const std::string& hero, int star, bool isPaid) {
        const auto known = left.find(id);
        if (known == left.end() || known->second->memHero->id != hero || star < known->second->memHero->star ||
            star > rules.stars)
            return false;
        if (isPaid) richest -= known->second->heroCost;
        risen[hero] += star - known->second->memHero->star;
        left.erase(known);
        return true;
    };
    std::set<std::pair<int, int>> cells;
    std::set<std::string> heroes;
    for (const AutoChessBattleHero& one : after.battleHeroes) {
        if (!IsOnField(one.row, one.column) || !cells.emplace(one.row, one.column).second || !heroes.insert(one.heroId).second)
            return false;
        if (!take(one.chessId, one.heroId, one.star, true)) return false;
    }
    for (const AutoChessCard& one : after.cardDeck) {
        const auto known = left.find(one.chessId);
        if (known == left.end() || (one.cost != 0 && one.cost != known->second->heroCost)) return false;
        if (!take(one.chessId, one.heroId, one.star, one.cost == 0)) return false;
    }
    std::map<std::string, std::vector<int>> gone; // merged, or sold
    for (const auto& [id, one] : left) {
        richest -= one->heroCost;
        gone[one->memHero->id].push_back(one->memHero->star);
    }
    for (const auto& [hero, stars] : risen)
        if (stars > static_cast<int>(gone[hero].size())) return false;
    for (auto& [hero, stars] : gone) {
        std::ranges::sort(stars);
        for (std::size_t i = static_cast<std::size_t>(risen[hero]); i < stars.size(); ++i) richest += prices.Get(stars[i]).cost;
    }
    return after.coin <= richest;
}

const Handler<MSG_AUTOCHESS_SYNC_REQ> sync = [](Player& player, const MsgAutoChessSyncReq& request) {
    if (DataOf(player).autochessLevel < ACLeagueIron) return player.Refuse(AUTOCHESS_LEVEL_TOO_LOW);
    const std::vector<AutoChessHeroInfo> before = DataOf(player).autoChessHeroInfo;
    const int coins = Held(player, ResAutoChessCoin);
    if (!Follows(before, coins, request, PlacesOf(player)))
        return static_cast<void>(player.Send<MSG_AUTOCHESS_SYNC_RSP>({.heroInfo = before, .coinValue = coins, .reject = true}));
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.autoChessHeroInfo.clear();
    for (const AutoChessBattleHero& one : request.battleHeroes)
        data.autoChessHeroInfo.push_back({.heroCost = 0,
                                          .heroLocked = false,
                                          .inBattle = true,
                                          .memHero = rules.Piece(one.heroId, one.star),
                                          .row = one.row,
                                          .column = one.column,
                                          .chessId = one.chessId});
    for (const AutoChessCard& one : request.cardDeck)
        data.autoChessHeroInfo.push_back({.heroCost = one.cost,
                                          .heroLocked = one.locked,
                                          .inBattle = false,
                                          .memHero = rules.Piece(one.heroId, one.star),
                                          .chessId = one.chessId});
    if (!request.battleHeroes.empty()) data.autoChessDragTutorial = false;
    Set(player, ResAutoChessCoin, request.coin);
    player.Send<MSG_AUTOCHESS_SYNC_RSP>({.coinValue = request.coin});
};

const Handler<MSG_AUTOCHESS_REFRESH_REQ> refresh = [](Player& player, const MsgAutoChessRefreshReq& request) {
    if (request.needRefresh) {
        const int coins = Held(player, ResAutoChessCoin);
        if (coins < kRefreshCost) return player.Refuse(NOT_ENOUGH_AUTOCHESS_COIN);
        const auto stays = [](const AutoChessHeroInfo& one) { return !one.inBattle && !IsReplaced(one); };
        if (std::ranges::count_if(DataOf(player).autoChessHeroInfo, stays) >= rules.deck) return player.Refuse(SYSTEM);
        Set(player, ResAutoChessCoin, coins - kRefreshCost);
        Deal(player);
    }
    player.Send<MSG_AUTOCHESS_REFRESH_RSP>(
        {.heroInfo = DataOf(player).autoChessHeroInfo, .coin = Held(player, ResAutoChessCoin)});
};

const Handler<MSG_AUTOCHESS_REFILL_REQ> refill = [](Player& player, const MsgPvpRefillReq& request) {
    ChessGuest& guest = player.World().Change<ChessGuest>(player.Id());
    if (!request.isQuery) {
        const std::string listed = kRefillCost;
        const auto price = Parse<int>(std::string_view(listed).substr(0, listed.find(';')));
        const int lacking = kTokens - Held(player, ResAutoChessToken);
        if (!price || *price < 1 || lacking < 1) return player.Refuse(SYSTEM);
        if (!player.Take({{.thing = GameGemCurrency, .count = *price}})) return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
        player.Give({{.thing = GameAutoChessToken, .count = lacking}});
        guest.refills += 1;
    }
    player.Send<MSG_AUTOCHESS_REFILL_RSP>({.nowCount = guest.refills.Get()});
};

// ---- opponents

int RatingOf(const Player& player)
{
    return FindResident(player) ? std::clamp((DataOf(player).rating - 1000) * 3 / 4, 0, 640)
                                : DataOf(player).autochessRating.Get();
}

// Heroes that the player has beaten. A resident has fought as often as the rating needs.
int BeatenBy(const Player& player)
{
    return FindResident(player) ? RatingOf(player) / 8 : DataOf(player).autoChessCasualty.Get();
}

std::vector<const Player*> Ranking(Player& player, ACLeagueType league)
{
    std::vector<const Player*> people = {};
    for (const Player* one : player.World().Everybody())
        if ((FindResident(*one) || DataOf(*one).autochessLevel > 0) && GetTierByRating(leagues, RatingOf(*one)) == league)
            people.push_back(one);
    std::ranges::stable_sort(people, std::greater(), [](const Player* one) { return RatingOf(*one); });
    return people;
}

const Player* OpponentOf(Player& player)
{
    std::vector<const Player*> people;
    for (const Player* one : player.World().Everybody())
        if (FindResident(*one)) people.push_back(one);
    std::ranges::stable_sort(people, {},
                             [own = RatingOf(player)](const Player* one) { return std::abs(RatingOf(*one) - own); });
    const int near = std::min<int>(6, static_cast<int>(people.size()));
    return near > 0 ? people[static_cast<std::size_t>(ServerRandom(0, near))] : nullptr;
}

// The opponent's board: bought with as many coins as the player has had, by the plan for the player's league.
std::vector<BattleHero> BoardOf(const Player& player)
{
    const Idea& idea = ideas.Get(ACLeagueType(DataOf(player).autochessLevel.Get()));
    const int fights = player.World().Get<ChessGuest>(player.Id()).fights;
    int coins = (kBeginCoins + kFightCoins * fights) * idea.percent / 100;
    std::vector<std::pair<std::string, int>> bought;
    for (const std::string& hero : idea.heroes) {
        const int cost = defs.Get(hero).defaultStarRating;
        auto* known = FindIn(bought, hero, &std::pair<std::string, int>::first);
        const bool isNew = !known;
        if (cost > coins || (isNew ? static_cast<int>(bought.size()) >= PlacesOf(player) : known->second >= rules.stars))
            continue;
        coins -= cost;
        isNew ? static_cast<void>(bought.emplace_back(hero, 1)) : static_cast<void>(++known->second);
    }
    constexpr std::array kRows{2, 1, 3, 0, 4};
    std::array<std::size_t, 3> used{};
    std::vector<BattleHero> board;
    for (const auto& [hero, star] : bought) {
        std::size_t column = idea.column >= 0 ? static_cast<std::size_t>(idea.column) : defs.Get(hero).type == ARCHER ? 1 : 0;
        while (column < used.size() && used[column] >= kRows.size()) ++column;
        if (column >= used.size()) continue;
        board.push_back({.memHero = rules.Piece(hero, star),
                         .row = kRows[used[column]++],
                         .column = static_cast<int>(column),
                         .enableProfession = true});
    }
    return board;
}

// ---- a fight

std::vector<MemHero> Own(const Player& player, const MsgCombatInitReq&)
{
    std::vector<MemHero> heroes;
    for (const AutoChessHeroInfo& one : DataOf(player).autoChessHeroInfo)
        if (one.inBattle) heroes.push_back(one.memHero);
    return heroes;
}
std::vector<GameThingInfo> Cost(const Player&, const MsgCombatInitRsp&) { return {{.thing = GameAutoChessToken, .count = 1}}; }

ErrorCode BeginFight(Player& player, const MsgCombatInitReq&, MsgCombatInitRsp& battle)
{
    if (Held(player, ResAutoChessToken) < 1) return AUTOCHESS_NOT_ENOUGH_TICKET_TO_START;
    const Player* other = OpponentOf(player);
    if (!other) return AUTOCHESS_OPPONENT_NOT_EXIST;
    battle.configuredHeros = BoardOf(player);
    battle.opponentUserId = other->Id();
    battle.scene = kScene.Get();
    return NONE;
}

void SetRating(Player& player, int rating)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    const int before = data.autochessLevel;
    data.autochessRating = std::max(rating, 0);
    data.autochessLevel = GetTierByRating(leagues, data.autochessRating);
    if (const int tokens = (data.autochessLevel - before) * kRiseTokens; tokens > 0)
        player.Give({{.thing = GameAutoChessToken, .count = tokens}});
    player.Send<MSG_PVP_LEVEL_CHANGED_NTY>(
        {.pvpLevel = data.autochessLevel, .rating = data.autochessRating, .pvpType = AutoChess});
}

void EndFight(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp& answer)
{
    constexpr int kWon = 40, kLost = 15;
    const bool isWon = answer.result == CombatResult_Victory;
    const int before = DataOf(player).autochessRating, after = std::max(before + (isWon ? kWon : -kLost), 0);
    answer.pvpSelfMini = CombatPvpRatingNty{.orgRating = before, .ratingOffset = after - before};
    if (const Player* other = player.Other(battle.opponentUserId))
        answer.pvpOpponent = CombatPvpEndPlayerData{.userName = DataOf(*other).name,
                                                    .level = DataOf(*other).level,
                                                    .ratingNty = CombatPvpRatingNty{.orgRating = RatingOf(*other)},
                                                    .portrait = DataOf(*other).portrait,
                                                    .portraitFrame = DataOf(*other).portraitFrame};
    answer.rewards = {{.thing = GameAutoChessCurrency, .count = kPay}, {.thing = GameAutoChessCoin, .count = kFightCoins}};
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.autoChessCasualty += static_cast<int>(answer.enemyDeadHeros.size());
    ChessGuest& guest = player.World().Change<ChessGuest>(player.Id());
    guest.fights += 1;
    guest.lastFight = Now();
    SetRating(player, after);
    Deal(player);
    answer.chessHeroInfo = DataOf(player).autoChessHeroInfo;
    answer.dayAutoChessFirstBattle = false;
}

const InPlayerData firstOfDay{[](Player& player, MsgPlayerDataRsp& data) {
    data.dayFirstAutoChessBattle = !DaysOf(player).IsToday(player.World().Get<ChessGuest>(player.Id()).lastFight);
}};

const BattleKind fights{{.mode = BATTLE_MODE_AUTOCHESS,
                         .team = BattleTeam_AutoChess,
                         .heroes = &Own,
                         .begin = &BeginFight,
                         .cost = &Cost,
                         .end = &EndFight,
                         .keepsCost = true}};

// ---- at even hours

// Pays prizes to all players who have fought since the last reset. Then all begin anew.
void Reset(World& world, const Occasion&)
{
    for (Player* one : PlayersOf(world)) {
        Player& player = *one;
        if (DataOf(player).autochessLevel < 1) continue;
        const ACLeagueType league = GetTierByRating(leagues, DataOf(player).autochessRating);
        const int rank = RankIn(Ranking(player, league), player);
        for (const AutoChessLeagueReward* row : prizes.FindAll(league)) {
            if (!row->Holds(rank) || world.Get<ChessGuest>(player.Id()).fights < 1) continue;
            Post(player, {.senderId = std::to_string(GAMEADMIN_AUTOCHESS),
                          .title = "MAIL/CHESS_REWARD",
                          .text = "MAIL/CHESS_REWARD_TEXT",
                          .attachments = InfosOf(row->itemRewards)});
            break;
        }
        if (const int lacking = kTokens - Held(player, ResAutoChessToken); lacking > 0)
            player.Give({{.thing = GameAutoChessToken, .count = lacking}});
        Begin(player);
        player.TellLater(MSG_AUTOCHESS_REFRESH_REQ);
    }
}
const InCalendar resets{"AutoChess", {.begin = &Reset}};

} // namespace

void TellChessBoard(Player& player, const MsgPvpLeaderBoardReq& request)
{
    const ACLeagueType own = GetTierByRating(leagues, DataOf(player).autochessRating),
                       league = ACLeagueType(request.leagueTypeValue.Get());
    const std::vector<const Player*> people = Ranking(player, league);
    MsgPvpLeaderBoardRsp answer{.rank = RankIn(own == league ? people : Ranking(player, own), player),
                                .pvpLevel = league,
                                .rating = DataOf(player).autochessRating.Get(),
                                .ownPvpLevel = own,
                                .pvpType = AutoChess,
                                .resetTime = std::int64_t{NextStart("AutoChess") - Now()} * 1000};
    for (const Player* one : people) {
        const MsgPlayerDataRsp& data = DataOf(*one);
        answer.pvpLeaderBoard.push_back({.userId = one->Id(),
                                         .name = data.name,
                                         .level = data.level,
                                         .rating = RatingOf(*one),
                                         .rank = static_cast<int>(answer.pvpLeaderBoard.size()) + 1,
                                         .icon = data.portrait,
                                         .frameIcon = data.portraitFrame,
                                         .casualty = BeatenBy(*one)});
        if (!data.allianceName.empty()) answer.pvpLeaderBoard.back().allianceName = data.allianceName;
    }
    player.Send<MSG_PVP_LEADER_BOARD_RSP>(std::move(answer));
}

} // namespace kelmor::practice
