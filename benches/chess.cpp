#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "assets/LooseBundles.h"
#include "battle/CombatObjMgr.h"
#include "battle/flow/CombatMgr.h"
#include "core/GameModes.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/ui/UIFollow.h"
#include "modes/chess/AutoChessMgr.h"
#include "modes/chess/ScreenCombatAutoChessDeploy.h"
#include "player/Player.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <fmt/format.h>

using namespace kelmor;
using namespace kelmor::proto;

// Opening a board with eight armies and a full deck, and placing a card on the field.
int main()
{
    Player& player = PlayerAtHome();
    UseLooseBundles(SourceFolder("data/bundles"));
    ScreenAtHome();
    GameModes::Instance().Open("the game is here");
    Frames(60);

    constexpr int kArmies = 8, kPieces = 12;
    player.autoChessInfo.pvpLevel = ACLeagueDiamond;
    player.UpdateResource(ResAutoChessToken, 5);
    std::vector<AutoChessHeroInfo> pieces;
    for (int i = 0; i < kPieces; ++i)
        pieces.push_back({.heroCost = 1,
                          .inBattle = i < kArmies,
                          .memHero = ToAutoChessMemHero(fmt::format("HC{:03}_AutoChess", i + 1), 1 + i % 3),
                          .row = i % 4 * 2,
                          .column = i / 4,
                          .chessId = i + 1});
    AutoChessMgr& chess = AutoChessMgr::Instance();
    chess.Load(pieces, 100);

    const double begun = Spent(CLOCK_PROCESS_CPUTIME_ID);
    double longest = 0;
    chess.EnterBoard();
    for (int frame = 0; frame < 600 && !CombatMgr::Instance().IsInDeploy(); ++frame) {
        const double before = Spent();
        Engine::Step(1.0 / 60);
        if (!CombatObjMgr::GetAllArmies().empty()) longest = std::max(longest, Spent() - before);
    }
    Show("armies on the board", static_cast<double>(CombatObjMgr::GetAllArmies().size()), "", AtLeast(kArmies));
    Show("from the hall to the board", Spent(CLOCK_PROCESS_CPUTIME_ID) - begun, "s", AtMost(0.3));
    Show("the longest frame while armies come", longest * 1e3, "ms", AtMost(50));

    Frames(300);
    Object* screen = Object::Find("screen_autochessdeploy");
    double least = 1;
    for (int round = 0; screen && round < 10; ++round) { // the first round loads the model
        const double before = Spent();
        screen->Tell(OnChessCardDrawn_, kArmies + 1);
        DeployMgr::Current()->CarryTo({960, 540});
        Engine::Step(1.0 / 60);
        if (DeployMgr::Current()->Dragged()) least = std::min(least, Spent() - before);
        Frames(30);
        DeployMgr::Current()->Release();
        Frames(30);
    }
    Show("from the deck below the finger, its model being there", least * 1e3, "ms", AtMost(5));
    return Verdict();
}
