#include "core/Nodes.h"
#include "engine/Screen.h"
#include "modes/chess/AutoChessMgr.h"
#include "modes/tournament/GameScreenTournament.h"
#include "modes/tournament/TournamentHeroSelect.h"
#include "proto/practice.pb.h"
#include "server/Time.h"
#include "server/World.h"
#include "tests/battle/FieldTest.h"
#include "ui/ScreenStates.h"

namespace kelmor
{
struct ZzPictures : FieldTest
{};
TEST_F(ZzPictures, All)
{
    practice::s_saidTime = 20'447LL * 86'400 + 43'200;
    server.With("player", [](practice::Player& me) {
        me.Change<proto::MSG_PLAYER_DATA_RSP>().level = 20;
        me.Change<proto::MSG_PLAYER_DATA_RSP>().autochessLevel = 1;
        me.Change<proto::MSG_PLAYER_DATA_RSP>().autochessRating = 60;
        me.Change<proto::MSG_PLAYER_DATA_RSP>().autoChessCasualty = 23;
        me.Give({{.thing = proto::GameTournamentToken, .count = 3}});
    });
    ASSERT_TRUE(EnterCity());
    Run(2);
    const std::string to = std::getenv("PICTURES");
    SwitchIn(ContextNodeType::AutoChessMain);
    ASSERT_TRUE(Reach("AutoChessMain"));
    Run(4);
    Screen::Save(to + "/chess.png");
    SwitchOut();
    Run(2);
    TournamentMgr::Instance().OpenView();
    ASSERT_TRUE(Reach("TournamentHeroSelect"));
    Run(4);
    Screen::Save(to + "/choice0.png");
    ASSERT_TRUE(Press("HeroFill"));
    Run(2);
    Screen::Save(to + "/choice12.png");
    for (const ScreenState& state : ScreenState::All())
        if (state.screen == std::string("Tournament")) {
            state.show();
            Run(6);
            Screen::Save(to + "/" + state.name + ".png");
        }
}
} // namespace kelmor
