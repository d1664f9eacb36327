#include "app/MainLoop.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/Flights.h"
#include "battle/flow/DeployArea.h"
#include "core/Nodes.h"
#include "engine/Camera.h"
#include "engine/Random.h"
#include "engine/Screen.h"
#include "modes/chess/ScreenCombatAutoChessDeploy.h"
#include "player/PlayerMgr.h"
#include "proto/Record.h"
#include "proto/practice.pb.h"
#include "server/Time.h"
#include "server/World.h"
#include "social/Rankings.h"
#include "tests/battle/FieldTest.h"

#include <filesystem>

namespace kelmor
{
using namespace proto;

namespace
{

std::size_t Any(const auto& list) { return static_cast<std::size_t>(Random::Whole(0, static_cast<int>(list.size()))); }

class ChessTest : public FieldTest
{
protected:
    // Seven cards: two Jorun for 3 each, and others for 1. New ones can be had from the day's second fight on.
    void Open(int coins = 10, int league = ACLeagueIron, bool hasFought = true)
    {
        server.With("player", [&](practice::Player& me) {
            MsgPlayerDataRsp& data = me.Change<MSG_PLAYER_DATA_RSP>();
            data.hasSetName = true;
            data.autochessLevel = league;
            data.autochessRating = (league - 1) * 100;
            data.resources.resize(ResEnd);
            data.resources[ResAutoChessToken] = 5;
            data.resources[ResAutoChessCoin] = coins;
            data.autoChessHeroInfo.clear();
            int id = 0;
            for (const char* hero : {"HC004", "HC004", "HC001", "HC005", "HC007", "HC001", "HC011"})
                data.autoChessHeroInfo.push_back({.heroCost = std::string_view(hero) == "HC004" ? 3 : 1,
                                                  .heroLocked = false,
                                                  .inBattle = false,
                                                  .memHero = ToAutoChessMemHero(std::string(hero) + "_AutoChess", 1),
                                                  .chessId = ++id});
            me.World().Change<ChessGuest>(me.Id()).last = id;
            me.World().Change<ChessGuest>(me.Id()).lastFight = hasFought ? practice::Now() : 0;
        });
    }
    static void Picture(const char* name)
    {
        if (const char* folder = std::getenv("KELMOR_PICTURES")) Screen::Save(std::filesystem::path(folder) / name);
    }
    testing::AssertionResult EnterBoard()
    {
        if (const auto city = EnterCity(); !city) return city;
        SwitchIn(ContextNodeType::AutoChessMain);
        if (const auto done = Reach("AutoChessMain"); !done) return done;
        if (const auto done = TakeSteps({{"ChessEnter", "AutoChessDeploy"}}); !done) return done;
        Run(8); // the camera arrives
        return testing::AssertionSuccess();
    }
    static const ScreenCombatAutoChessDeploy& Board()
    {
        return *Object::Find("screen_autochessdeploy")->Get<ScreenCombatAutoChessDeploy>();
    }
    static Vec2 FingerOn(DeployGridPosition cell)
    {
        return Vec2(Camera::Main()->WorldToScreen(DeployArea::GridToWorld(cell) + Vec3(0, 1, 0)));
    }
    // Drags the card with this number over the field.
    static testing::AssertionResult Carry(int chessId, DeployGridPosition cell, int finger = 0)
    {
        for (const UIView::Shown& shown : UIView::All()) {
            const auto* card = dynamic_cast<const UIBattleAutoChessDeployItem*>(shown.widget);
            const auto from = card && card->ChessId() == chessId ? UITouch::PlaceOf(shown) : std::nullopt;
            if (!from) continue;
            const Vec2 to = FingerOn(cell);
            Input::Press(finger, *from);
            for (int i = 1; i <= 12; ++i) {
                Input::Move(finger, glm::mix(*from, to, static_cast<float>(i) / 12));
                Frame();
            }
            return testing::AssertionSuccess();
        }
        return testing::AssertionFailure() << "card " << chessId << " can't be touched";
    }
    // The same, and drops it there.
    static testing::AssertionResult Draw(int chessId, DeployGridPosition cell, const char* picture = nullptr,
                                         bool isInterrupted = false)
    {
        if (const auto carried = Carry(chessId, cell); !carried) return carried;
        if (picture) {
            Run(0.6);
            Picture(picture);
        }
        isInterrupted ? Input::Clear() : Input::Release(0);
        Run(0.4);
        return testing::AssertionSuccess();
    }
    MsgAutoChessSyncReq Kept()
    {
        MsgAutoChessSyncReq kept;
        server.With("player", [&](practice::Player& me) {
            ChessBoard board;
            board.Load(me.Get<MSG_PLAYER_DATA_RSP>().autoChessHeroInfo);
            board.coins = me.Get<MSG_PLAYER_DATA_RSP>().resources[ResAutoChessCoin];
            kept = board.State();
        });
        return kept;
    }
};

TEST_F(ChessTest, CardsBecomePiecesAndEqualOnesMerge)
{
    Open(10, ACLeagueIron, false);
    ASSERT_TRUE(EnterBoard());
    Picture("ChessEmpty.png");
    EXPECT_FALSE(CanPress("ChessRefresh")) << "before the day's first fight";
    const ChessBoard& board = AutoChessMgr::Instance().Board();
    EXPECT_EQ(board.places, 3);
    ASSERT_TRUE(Draw(1, {0, 2}, nullptr, true));
    EXPECT_EQ(board.coins, 10) << "the window has lost the focus, so nothing is bought";
    EXPECT_EQ(CombatObjMgr::GetAllArmies().size(), 0u);
    ASSERT_TRUE(Carry(1, {0, 2}));
    ASSERT_TRUE(Carry(3, {1, 2}, 1));
    Input::Release(1);
    Run(0.4);
    EXPECT_EQ(board.coins, 10) << "the other thumb neither drops the first card nor takes a second one";
    Input::Clear();
    Frame();
    ASSERT_TRUE(Draw(1, {0, 2}, "ChessCarried.png"));
    EXPECT_EQ(board.coins, 7);
    ASSERT_EQ(board.heroes.size(), 1u);
    ASSERT_TRUE(DeployArea::At({0, 2}));
    const int weak = DeployArea::At({0, 2})->ICO_Stats.MaxHp();
    ASSERT_TRUE(Draw(2, {1, 2}));
    EXPECT_EQ(board.coins, 4) << "the hero who stands there gets a star, wherever his card is dropped";
    EXPECT_EQ(board.heroes[0].star, 2);
    Picture("ChessRisen.png");
    EXPECT_GT(DeployArea::At({0, 2})->ICO_Stats.MaxHp(), weak);
    EXPECT_EQ(CombatObjMgr::GetAllArmies().size(), 1u);
    ASSERT_TRUE(Draw(3, {0, 12}));
    EXPECT_EQ(board.heroes.size(), 1u) << "beside the field he is gone again";
    DeployMgr::Current()->SelectArmy(DeployArea::At({0, 2}));
    Run(0.5);
    Picture("ChessPiece.png");

    Gestures::Press(1, FingerOn({0, 2}), false);
    Gestures::Move(1, FingerOn({0, 2}) + Vec2(20, 0));
    ASSERT_TRUE(Press("ChessFight")) << "while a thumb lies on a piece";
    Gestures::Release(1);
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }, 40));
    EXPECT_EQ(server.Count(MSG_AUTOCHESS_SYNC_REQ), 1);
    EXPECT_EQ(server.Count(MSG_COMBAT_INIT_REQ), 1);
    EXPECT_EQ(Kept().coin, 4);
    EXPECT_EQ(Kept().battleHeroes[0].star, 2);
    EXPECT_GT(CombatObjMgr::GetAllArmies().size(), 1u);
    EXPECT_EQ(CommandRunner::CombatInitData().playerHeroes.front().troopTacitParam, 1) << "for replays";
    Run(2);
    Picture("ChessFight.png");
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport" && GameUI::IsIdle(); }, 150));
    Run(4);
    Picture("ChessReport.png");
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("AutoChessDeploy")) << "to the next fight";
    EXPECT_EQ(AutoChessMgr::Tokens(), 4);
    EXPECT_EQ(board.coins, 9) << "each fight brings five";
    EXPECT_EQ(board.deck.size(), 7u);
    ASSERT_TRUE(DeployArea::At({0, 2})) << "where he stood";
    Run(8);
    EXPECT_TRUE(CanPress("ChessRefresh"));
    ASSERT_TRUE(Press("ChessFight"));
    ASSERT_TRUE(Wait("the second fight", [] { return CombatMgr::Instance().IsInCombat(); }, 40));
    EXPECT_EQ(Flights::Count(), 0) << "nothing of the first is in the air";
}

TEST_F(ChessTest, PiecesActInTheOrderInWhichTheyAreListed)
{
    Open();
    ASSERT_TRUE(EnterBoard());
    for (const int card : {3, 4, 5}) ASSERT_TRUE(Draw(card, {card % 3, 2}));
    const auto& heroes = AutoChessMgr::Instance().Board().heroes;
    const auto expectSameOrder = [&] {
        const auto& armies = CombatObjMgr::GetAllArmies();
        ASSERT_EQ(heroes.size(), 3u);
        ASSERT_EQ(armies.size(), 3u);
        for (std::size_t i = 0; i < heroes.size(); ++i) EXPECT_EQ(armies[i]->ICO_HeroId(), heroes[i].heroId);
    };
    ASSERT_TRUE(Draw(7, {1, 2})); // on the second one, in whose place it acts
    EXPECT_EQ(heroes[1].heroId, "HC011_AutoChess");
    expectSameOrder();
    DeployMgr::Current()->SelectArmy(CombatObjMgr::GetAllArmies().front());
    Run(0.5);
    const Vec2 sold = FingerOn(CombatObjMgr::GetAllArmies().front()->DeployCell());
    Gestures::Press(1, sold, false);
    ASSERT_TRUE(Press("ChessSell"));
    Gestures::Move(1, sold + Vec2(30, 0)); // the thumb that has chosen the piece rolls
    ASSERT_TRUE(Press("buttonConfirm"));
    Run(0.5);
    Gestures::Release(1);
    Gestures::Press(1, FingerOn(CombatObjMgr::GetAllArmies().front()->DeployCell()), false);
    EXPECT_FALSE(DeployMgr::Current()->Dragged()) << "a touch alone lifts nobody";
    Gestures::Release(1);
    ASSERT_TRUE(Draw(1, {0, 1}));
    EXPECT_EQ(heroes[2].heroId, "HC004_AutoChess");
    expectSameOrder();
}

TEST_F(ChessTest, ClosingTheGameKeepsTheBoard)
{
    Open();
    ASSERT_TRUE(EnterBoard());
    ASSERT_TRUE(Draw(1, {0, 2}));
    EXPECT_TRUE(Kept().battleHeroes.empty());
    FinishSaving();
    EXPECT_EQ(Kept().battleHeroes.size(), 1u);
    EXPECT_EQ(Kept().coin, 7);
}

TEST_F(ChessTest, ForgedCoinsAreNotBelieved)
{
    Open();
    ASSERT_TRUE(EnterBoard());
    ASSERT_TRUE(Draw(1, {0, 2}));
    AutoChessMgr::Instance().Board().coins = 500;
    ASSERT_TRUE(Press("ChessFight"));
    ASSERT_TRUE(Reach("AutoChessMain"));
    EXPECT_EQ(server.Count(MSG_COMBAT_INIT_REQ), 0);
    EXPECT_EQ(AutoChessMgr::Instance().Board().coins, 10);
    EXPECT_TRUE(AutoChessMgr::Instance().Board().heroes.empty());
}

TEST_F(ChessTest, AtAnEvenHourAllBeginAnew)
{
    constexpr int kTwoHours = 7200;
    for (const bool isOnBoard : {false, true}) {
        SCOPED_TRACE(isOnBoard);
        practice::s_saidTime = 20'447LL * 86'400 + kTwoHours * (isOnBoard ? 2 : 1) - 180; // seconds before an even hour
        Open();
        ASSERT_TRUE(EnterBoard());
        ASSERT_TRUE(Draw(1, {0, 2}));
        if (!isOnBoard) ASSERT_TRUE(Press("ChessBack"));
        if (!isOnBoard) ASSERT_TRUE(Reach("AutoChessMain"));
        server.With("player", [](practice::Player& me) { me.Change<MSG_PLAYER_DATA_RSP>().resources[ResAutoChessToken] = 0; });
        if (!isOnBoard) { // new tokens come while the player is asked whether to buy some
            Me().UpdateResource(ResAutoChessToken, 0);
            ASSERT_TRUE(Press("ChessRefill"));
            ASSERT_TRUE(Wait("the question", &GameUI::IsPrompting));
        }
        for (int second = 0; second < 190; ++second) {
            practice::s_saidTime += 1;
            Run(1);
        }
        ASSERT_TRUE(Reach("AutoChessMain"));
        EXPECT_FALSE(GameUI::IsPrompting());
        EXPECT_EQ(AutoChessMgr::Tokens(), 5);
        EXPECT_TRUE(AutoChessMgr::Instance().Board().heroes.empty());
        EXPECT_GT(AutoChessMgr::Instance().ResetTime().Remaining(), 7000);
    }
}

TEST_F(ChessTest, AfterARiseTheHallShowsTheNewLeague)
{
    Open();
    ASSERT_TRUE(EnterBoard());
    Me().autoChessInfo.pvpLevel = ACLeagueBronze;
    ASSERT_TRUE(Press("ChessBack"));
    ASSERT_TRUE(Reach("AutoChessMain"));
    EXPECT_EQ(Object::FindAll<UIRankingList>().front()->Tab(), 1);
}

TEST_F(ChessTest, PiecesStayAfterAFallIntoALowerLeague)
{
    Open(10, ACLeagueIron);
    server.With("player", [](practice::Player& me) { // one piece more than this league has places for
        auto& pieces = me.Change<MSG_PLAYER_DATA_RSP>().autoChessHeroInfo;
        for (const char* hero : {"HC001", "HC005", "HC007", "HC011"}) {
            const int place = static_cast<int>(pieces.size()) - 7;
            pieces.push_back({.heroCost = 0,
                              .heroLocked = false,
                              .inBattle = true,
                              .memHero = ToAutoChessMemHero(std::string(hero) + "_AutoChess", 1),
                              .row = place,
                              .column = 0,
                              .chessId = place + 8});
        }
        me.World().Change<ChessGuest>(me.Id()).last = 11;
    });
    ASSERT_TRUE(EnterBoard());
    ASSERT_TRUE(Press("ChessRefresh"));
    Run(1);
    EXPECT_EQ(AutoChessMgr::Instance().Board().coins, 8);
    ASSERT_TRUE(Press("ChessFight"));
    EXPECT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }, 40));
}

TEST_F(ChessTest, NothingMovesWhileNewCardsCome)
{
    Open();
    ASSERT_TRUE(EnterBoard());
    ASSERT_TRUE(Draw(1, {0, 2}));
    server.Next({.on = "MSG_AUTOCHESS_REFRESH_REQ", .delay = 1.5});
    ASSERT_TRUE(Press("ChessRefresh"));
    static_cast<void>(Draw(3, {1, 2})); // if it can be touched
    EXPECT_EQ(AutoChessMgr::Instance().Board().heroes.size(), 1u);
    Run(4);
    EXPECT_EQ(GameUI::CurrentScreen(), "AutoChessDeploy");
    ASSERT_EQ(AutoChessMgr::Instance().Board().heroes.size(), 1u);
    for (const auto& card : std::vector(AutoChessMgr::Instance().Board().deck)) // some may cost more than is left
        if (AutoChessMgr::Instance().Board().heroes.size() < 2) ASSERT_TRUE(Draw(card.chessId, {1, 2}));
    EXPECT_EQ(AutoChessMgr::Instance().Board().heroes.size(), 2u) << "now it does";
}

TEST_F(ChessTest, NewCardsCostNothingWhileAllStay)
{
    Open();
    server.With("player", [](practice::Player& me) {
        for (AutoChessHeroInfo& card : me.Change<MSG_PLAYER_DATA_RSP>().autoChessHeroInfo) card.heroLocked = true;
    });
    ASSERT_TRUE(EnterBoard());
    ASSERT_TRUE(Press("ChessRefresh"));
    Run(1);
    EXPECT_EQ(server.Count(MSG_AUTOCHESS_REFRESH_REQ), 0);
    const Outcome<Answer> dealt = Send<MSG_AUTOCHESS_REFRESH_REQ>({.needRefresh = true});
    ASSERT_TRUE(Wait("the refusal", [&] { return dealt.IsDone(); }));
    EXPECT_EQ(Kept().coin, 10);
    EXPECT_EQ(AutoChessMgr::Instance().Board().coins, 10);
}

// Otherwise the player couldn't fight before the next reset.
TEST_F(ChessTest, CoinsForAHeroRemain)
{
    Open(4);
    server.With("player", [](practice::Player& me) { // only two dear cards
        auto& cards = me.Change<MSG_PLAYER_DATA_RSP>().autoChessHeroInfo;
        cards.resize(2);
    });
    ASSERT_TRUE(EnterBoard());
    const ChessBoard& board = AutoChessMgr::Instance().Board();
    ASSERT_TRUE(Press("ChessRefresh"));
    Run(3);
    EXPECT_EQ(board.coins, 4) << "two would be left, and a card may cost three";
    ASSERT_TRUE(Draw(1, {0, 2}));
    ASSERT_EQ(board.coins, 1);
    DeployMgr::Current()->SelectArmy(DeployArea::At({0, 2}));
    Run(0.5);
    ASSERT_TRUE(Press("ChessSell"));
    Run(1);
    EXPECT_FALSE(GameUI::IsPrompting()) << "nobody could take its place";
}

// A server may leave out numbers that are 0.
TEST_F(ChessTest, APieceWithoutAPlaceStandsInTheFirst)
{
    Open();
    server.With("player", [](practice::Player& me) {
        me.Change<MSG_PLAYER_DATA_RSP>().autoChessHeroInfo.push_back(
            {.inBattle = true, .memHero = ToAutoChessMemHero("HC002_AutoChess", 1), .chessId = 8});
    });
    ASSERT_TRUE(EnterBoard());
    EXPECT_TRUE(DeployArea::At({0, 0}));
}

// Client and server agree after random moves: the data loaded anew is the same.
TEST_F(ChessTest, AThousandMovesAreFollowed)
{
    Open(400, ACLeagueDiamond);
    ASSERT_TRUE(EnterCity());
    ChessBoard& board = AutoChessMgr::Instance().Board();
    board.places = 8;
    board.coins = 400;
    Random::Seed(5);
    for (int move = 0; move < 1000; ++move) {
        const int card = board.deck.empty() ? 0 : board.deck[Any(board.deck)].chessId.Get();
        const int hero = board.heroes.empty() ? 0 : board.heroes[Any(board.heroes)].chessId.Get();
        switch (Random::Whole(0, 6)) {
        case 0:
        case 1: {
            const int row = Random::Whole(0, 5), column = Random::Whole(0, 3);
            const bool isFree =
                std::ranges::none_of(board.heroes, [&](const auto& one) { return one.row == row && one.column == column; });
            if (isFree) board.Deploy(card, row, column);
            break;
        }
        case 2:
            board.StarUp(card, hero);
            break;
        case 3:
            board.Replace(card, hero);
            break;
        case 4:
            board.Remove(hero);
            break;
        default:
            if (move % 5 == 0) board.Sell(hero);
        }
        if (move % 25 != 24) continue;
        const Outcome<Answer> told = Send<MSG_AUTOCHESS_SYNC_REQ>(board.State());
        ASSERT_TRUE(Wait("the server", [&] { return told.IsDone(); }));
        ASSERT_FALSE(told.Get().Get<MSG_AUTOCHESS_SYNC_RSP>().reject) << "move " << move;
        const Outcome<Answer> dealt = Send<MSG_AUTOCHESS_REFRESH_REQ>({.needRefresh = true});
        ASSERT_TRUE(Wait("cards", [&] { return dealt.IsDone(); }));
    }
    EXPECT_EQ(Write(Kept()), Write(board.State()));
}

} // namespace

} // namespace kelmor
